/*
 * Plays the Java side for native code: it fills the JNI function tables with functions that work
 * on plain C++ objects. A test defines methods with their answers; native code looks them up, and
 * its calls come together in State::call, which writes a line to the record and fetches the
 * answer. Objects travel as counted references, so a test can find those not given back. One mutex
 * guards the shared state, while a pending exception belongs to its thread. Definitions have to
 * come before the lookups that need them.
 */
#include "RecordedJava.h"

#include "engine/base/Utf8.h"
#include "engine/platform/Jni.h"

#include <algorithm>
#include <array>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <set>
#include <thread>

namespace
{

constexpr const char* StringClass = "java/lang/String";

// Its address serves as the jmethodID, so it has to stay in place while native code keeps the id.
// Defining the same class, name and signature again replaces it and ends the ids given out before.
struct Method
{
    std::string className;
    std::string name;
    std::string signature;
    RecordedJava::Answer answer;
    // The lookup then gives null without a pending exception, unlike for a method that was never
    // defined.
    bool hidden = false;
};

/// What a jobject points to.
struct Reference
{
    // Shared, so dropping one reference leaves the object to the others.
    JavaPointer object;
    bool global = false;
};

// Follows the pointer without asking whether the reference is still live, so it must not have been
// dropped. Null gives null.
JavaPointer objectOf(jobject reference)
{
    return reference ? reinterpret_cast<Reference*>(reference)->object : nullptr;
}

/// The kinds of a method's parameters, one letter each; texts, arrays and objects are all "L".
std::string parametersOf(const std::string& signature)
{
    std::string kinds;
    // Starts behind the opening bracket. "(I[JLjava/lang/String;)V" gives "ILL": a number, an
    // array and a text.
    for (size_t i = 1; i < signature.size() && signature[i] != ')'; ++i)
    {
        const bool isArray = signature[i] == '[';
        while (signature[i] == '[')
            ++i;
        kinds += isArray ? 'L' : signature[i];
        // Jumps to the semicolon, so that the letters of a class name aren't taken for more
        // parameters. This holds for arrays of objects too, as i already stands on their "L".
        if (signature[i] == 'L')
            i = signature.find(';', i);
    }
    return kinds;
}

} // namespace

struct RecordedJava::State
{
    // JNI functions receive nothing but the environment or the machine. These derived structs
    // carry the way back to the state, so of() may be used just with pointers that came from here.
    struct Env : JNIEnv_
    {
        State* state;
    } env;
    struct Machine : JavaVM_
    {
        State* state;
    } machine;
    JNINativeInterface_ functions{};
    JNIInvokeInterface_ invokers{};

    // Recursive, because globalReferences holds it while it calls localReferences, which locks
    // again.
    mutable std::recursive_mutex mutex;
    // FindClass relies on the sorted order of the keys.
    std::map<std::string, std::unique_ptr<Method>> methods; // by class, name and signature
    std::map<std::string, JavaPointer> classes;
    std::set<std::unique_ptr<Reference>> references;
    std::set<std::thread::id> attached;
    std::vector<std::string> calls;
    // Failed lookups count as well, so a test can tell whether native code keeps its ids or asks
    // anew.
    int lookups = 0;
    static inline thread_local bool pending = false; // an exception belongs to its thread

    State();
    void fillCalls();
    void fillTexts();
    void fillArrays();

    static State& of(JNIEnv* env) { return *static_cast<Env*>(env)->state; }
    static State& of(JavaVM* machine) { return *static_cast<Machine*>(machine)->state; }

    // Makes a new reference even for an object that has one already, so addresses of references
    // say nothing about sameness. The caller holds the mutex. A null object gives null and adds
    // nothing to the count.
    jobject refer(const JavaPointer& object, bool global = false)
    {
        if (!object)
            return nullptr;
        const auto [place, isNew] = references.insert(std::make_unique<Reference>(Reference{object, global}));
        return reinterpret_cast<jobject>(place->get());
    }

    // Searches by address instead of following the pointer, so a reference that is gone can be
    // told without touching it. Null is ignored, anything else not found stops the process. The
    // caller holds the mutex.
    void drop(jobject reference)
    {
        const auto found = std::find_if(references.begin(), references.end(), [reference](const auto& r) {
            return reinterpret_cast<jobject>(r.get()) == reference;
        });
        if (found != references.end())
            references.erase(found);
        else if (reference)
            fatal("a reference is given back twice");
    }

    [[noreturn]] static void fatal(const char* fault)
    {
        std::fprintf(stderr, "The recorded Java side stops: %s\n", fault);
        std::abort();
    }

    [[noreturn]] static void unsupported() { fatal("a JNI function that it doesn't know was called"); }

    static JavaPointer toObject(const JavaValue& value);
    static JavaValue toValue(const JavaPointer& object);

    jobject classNamed(const std::string& name);
    jmethodID findMethod(jclass type, const char* name, const char* signature);
    JavaValue call(jobject receiver, jmethodID id, va_list arguments);
};

// Texts and lists become new objects, so converting the same text twice gives two objects that
// IsSameObject tells apart. Numbers, flags and exceptions give null.
JavaPointer RecordedJava::State::toObject(const JavaValue& value)
{
    if (const auto* object = std::get_if<JavaPointer>(&value))
        return *object;

    auto object = std::make_shared<JavaObject>();
    if (const auto* text = std::get_if<std::string>(&value))
    {
        object->className = StringClass;
        object->characters = engine::utf8::toUtf16(*text);
        return object;
    }
    if (const auto* elements = std::get_if<std::vector<JavaValue>>(&value))
    {
        // Not a Java name but a mark, by which toValue knows a list again.
        object->className = "[]";
        object->elements = *elements;
        return object;
    }
    return nullptr;
}

// Undoes toObject. A list comes out as a copy of its elements, so later changes to the array don't
// reach an argument already read.
JavaValue RecordedJava::State::toValue(const JavaPointer& object)
{
    if (!object)
        return {};
    if (object->className == StringClass)
        return engine::utf8::fromUtf16(object->characters);
    if (object->className == "[]")
        return object->elements;
    return object;
}

jobject RecordedJava::State::classNamed(const std::string& name)
{
    // One object stands for a class as long as the state lives, so two lookups of a class are the
    // same to IsSameObject. It bears the name of the class that it stands for, which findMethod
    // and NewObjectV read from it.
    JavaPointer& type = classes[name];
    if (!type)
        type = std::make_shared<JavaObject>(JavaObject{name, {}, {}, {}});
    return refer(type);
}

jmethodID RecordedJava::State::findMethod(jclass type, const char* name, const char* signature)
{
    std::lock_guard lock(mutex);
    ++lookups;
    const std::string className = objectOf(type)->className;
    // The key is put together as in define: class "a/B", method "run" and signature "(I)V" give
    // "a/B.run(I)V".
    const auto found = methods.find(className + "." + name + signature);
    if (found != methods.end())
        return found->second->hidden ? nullptr : reinterpret_cast<jmethodID>(found->second.get());

    // As in Java, a failed lookup leaves an exception, which native code has to clear before its
    // next call.
    pending = true;
    return nullptr;
}

JavaValue RecordedJava::State::call(jobject receiver, jmethodID id, va_list list)
{
    const Method& method = *reinterpret_cast<Method*>(id);
    std::vector<JavaValue> arguments;
    // A va_list doesn't tell its types, so the signature decides how each argument is read.
    // Passing through "..." turns a float into a double, and boolean, byte, char and short into
    // int, hence the shared branches.
    for (const char kind : parametersOf(method.signature))
    {
        if (kind == 'L')
            arguments.push_back(toValue(objectOf(va_arg(list, jobject))));
        else if (kind == 'J')
            arguments.push_back(int64_t(va_arg(list, jlong)));
        else if (kind == 'F' || kind == 'D')
            arguments.push_back(va_arg(list, double));
        else if (kind == 'Z')
            arguments.push_back(va_arg(list, int) != 0);
        else
            arguments.push_back(int64_t(va_arg(list, jint)));
    }

    // The package is left out: "com/a/Shop" with method "buy" and argument 3 gives "Shop.buy(3)".
    // For a name without a slash rfind gives npos, and npos + 1 is 0, so the whole name stays.
    std::string line = method.className.substr(method.className.rfind('/') + 1) + "." + method.name + "(";
    for (size_t i = 0; i < arguments.size(); ++i)
        line += (i > 0 ? ", " : "") + arguments[i].text();
    {
        // Held just for the record, so other threads can go on while the answer's function runs.
        std::lock_guard lock(mutex);
        // JNI forbids such a call, so native code that forgot to check for an exception stops here
        // instead of passing unnoticed.
        if (pending)
            fatal("a Java method is called while an exception is pending");
        calls.push_back(line + ")");
    }

    const JavaPointer object = objectOf(receiver);
    // An answer kept by the object itself goes before the defined one and is found by name alone,
    // whatever the signature. With neither, the result is empty, which the callers turn into 0 or
    // null.
    const bool answersItself = object && object->answers.contains(method.name);
    JavaValue result = answersItself   ? object->answers.at(method.name)
                       : method.answer ? method.answer(arguments)
                                       : JavaValue();
    if (std::holds_alternative<JavaException>(result))
    {
        // The caller sees 0 or null and learns of the exception by asking for it, as with real
        // JNI.
        pending = true;
        return {};
    }
    return result;
}

namespace
{

using State = RecordedJava::State;

// Casts to the type that the JNI function promises, so 2.7 as a jint gives 2. A text, a list, an
// object or an empty value gives 0.
template <class T>
T numberOf(const JavaValue& value)
{
    if (const auto* number = std::get_if<int64_t>(&value))
        return T(*number);
    if (const auto* number = std::get_if<double>(&value))
        return T(*number);
    if (const auto* flag = std::get_if<bool>(&value))
        return T(*flag);
    return T();
}

// Receiver is a parameter so that one body fits the table's types for both kinds of call: jobject
// for a method of an object, jclass for a static one.
template <class T, class Receiver>
T callNumber(JNIEnv* env, Receiver receiver, jmethodID method, va_list arguments)
{
    return numberOf<T>(State::of(env).call(receiver, method, arguments));
}

template <class Receiver>
jobject callObject(JNIEnv* env, Receiver receiver, jmethodID method, va_list arguments)
{
    State& state = State::of(env);
    // Called before the lock is taken, so that the answer doesn't run under it. The new local
    // reference is for native code to give back.
    const JavaValue result = state.call(receiver, method, arguments);
    std::lock_guard lock(state.mutex);
    return state.refer(State::toObject(result));
}

template <class Receiver>
void callVoid(JNIEnv* env, Receiver receiver, jmethodID method, va_list arguments)
{
    State::of(env).call(receiver, method, arguments);
}

// Start and count are in UTF-16 units, not bytes, and have to lie within the text.
void copyRegion(JNIEnv*, jstring text, jsize start, jsize count, jchar* out)
{
    std::copy_n(objectOf(text)->characters.begin() + start, count, out);
}

// Gives the array's own elements, not a copy, so writing to them changes the array for all who
// refer to it.
std::vector<JavaValue>& elementsOf(jarray array)
{
    return objectOf(array)->elements;
}

} // namespace

RecordedJava::State::State()
{
    // Every function that isn't known says so instead of crashing.
    std::array<void (*)(), sizeof functions / sizeof(void*)> all;
    all.fill([] { unsupported(); });
    // Has to come before the known functions are set, as it overwrites the whole table.
    std::memcpy(static_cast<void*>(&functions), all.data(), sizeof functions);
    env.functions = &functions;
    env.state = this;
    machine.functions = &invokers;
    machine.state = this;
    // The thread that makes the recorder counts as attached; others are told JNI_EDETACHED until
    // they attach themselves.
    attached.insert(std::this_thread::get_id());

    invokers.GetEnv = [](JavaVM* vm, void** env, jint) -> jint {
        State& state = of(vm);
        std::lock_guard lock(state.mutex);
        const bool known = state.attached.contains(std::this_thread::get_id());
        *env = known ? &state.env : nullptr;
        return known ? JNI_OK : JNI_EDETACHED;
    };
    // All threads share one environment here. What has to differ by thread, the pending exception,
    // is thread_local.
    invokers.AttachCurrentThread = [](JavaVM* vm, void** env, void*) -> jint {
        State& state = of(vm);
        std::lock_guard lock(state.mutex);
        state.attached.insert(std::this_thread::get_id());
        *env = &state.env;
        return JNI_OK;
    };
    invokers.AttachCurrentThreadAsDaemon = invokers.AttachCurrentThread;
    invokers.DetachCurrentThread = [](JavaVM* vm) -> jint {
        State& state = of(vm);
        std::lock_guard lock(state.mutex);
        // A thread that wasn't attached, or has detached already, gets JNI_ERR.
        return state.attached.erase(std::this_thread::get_id()) ? JNI_OK : JNI_ERR;
    };

    functions.GetVersion = [](JNIEnv*) -> jint { return JNI_VERSION_1_8; };
    functions.GetJavaVM = [](JNIEnv* e, JavaVM** vm) -> jint {
        *vm = &of(e).machine;
        return JNI_OK;
    };
    functions.FindClass = [](JNIEnv* e, const char* name) {
        State& state = of(e);
        std::lock_guard lock(state.mutex);
        ++state.lookups;
        const std::string start = std::string(name) + ".";
        // A class is known by having a defined method. The first key not below "a/B." belongs to
        // the class if there is one, and the dot keeps "a/BC.run()V" from passing for "a/B".
        // String needs no method.
        const auto known = state.methods.lower_bound(start);
        if (name == std::string(StringClass) || (known != state.methods.end() && known->first.starts_with(start)))
            return static_cast<jclass>(state.classNamed(name));
        state.pending = true;
        return jclass(nullptr);
    };
    functions.GetObjectClass = [](JNIEnv* e, jobject object) {
        State& state = of(e);
        std::lock_guard lock(state.mutex);
        return static_cast<jclass>(state.classNamed(objectOf(object)->className));
    };
    functions.GetMethodID = [](JNIEnv* e, jclass type, const char* name, const char* signature) {
        return of(e).findMethod(type, name, signature);
    };
    // Static methods and those of objects share one lookup, so a definition serves for both.
    functions.GetStaticMethodID = functions.GetMethodID;

    functions.NewLocalRef = [](JNIEnv* e, jobject object) {
        std::lock_guard lock(of(e).mutex);
        return of(e).refer(objectOf(object));
    };
    functions.NewGlobalRef = [](JNIEnv* e, jobject object) {
        std::lock_guard lock(of(e).mutex);
        return of(e).refer(objectOf(object), true);
    };
    functions.DeleteLocalRef = [](JNIEnv* e, jobject object) {
        std::lock_guard lock(of(e).mutex);
        of(e).drop(object);
    };
    functions.DeleteGlobalRef = functions.DeleteLocalRef;
    // Compares what the references point to, since two references to one object have different
    // addresses.
    functions.IsSameObject = [](JNIEnv*, jobject a, jobject b) -> jboolean { return objectOf(a) == objectOf(b); };

    functions.ExceptionCheck = [](JNIEnv* e) -> jboolean { return of(e).pending; };
    functions.ExceptionClear = [](JNIEnv* e) { of(e).pending = false; };
    functions.ExceptionDescribe = [](JNIEnv*) { std::fprintf(stderr, "(a recorded Java exception)\n"); };
    // Gives a new local reference, to be given back like others, and leaves the exception pending
    // until ExceptionClear.
    functions.ExceptionOccurred = [](JNIEnv* e) -> jthrowable {
        std::lock_guard lock(of(e).mutex);
        return of(e).pending ? static_cast<jthrowable>(of(e).classNamed("java/lang/Throwable")) : nullptr;
    };

    fillCalls();
    fillTexts();
    fillArrays();
}

void RecordedJava::State::fillCalls()
{
    // The constructor isn't recorded and its arguments are passed over. The new object knows just
    // its class and has no answers of its own, so its methods answer as defined.
    functions.NewObjectV = [](JNIEnv* e, jclass type, jmethodID, va_list) {
        std::lock_guard lock(of(e).mutex);
        return of(e).refer(std::make_shared<JavaObject>(JavaObject{objectOf(type)->className, {}, {}, {}}));
    };
    // The variadic wrappers of JNIEnv's C++ interface forward to these V forms, so ordinary calls
    // arrive here. The forms that take a jvalue array stay unsupported and stop the process.
    functions.CallVoidMethodV = callVoid<jobject>;
    functions.CallObjectMethodV = callObject<jobject>;
    functions.CallBooleanMethodV = callNumber<jboolean, jobject>;
    functions.CallIntMethodV = callNumber<jint, jobject>;
    functions.CallLongMethodV = callNumber<jlong, jobject>;
    functions.CallFloatMethodV = callNumber<jfloat, jobject>;
    functions.CallDoubleMethodV = callNumber<jdouble, jobject>;
    functions.CallStaticVoidMethodV = callVoid<jclass>;
    functions.CallStaticObjectMethodV = callObject<jclass>;
    functions.CallStaticBooleanMethodV = callNumber<jboolean, jclass>;
    functions.CallStaticIntMethodV = callNumber<jint, jclass>;
    functions.CallStaticLongMethodV = callNumber<jlong, jclass>;
    functions.CallStaticFloatMethodV = callNumber<jfloat, jclass>;
    functions.CallStaticDoubleMethodV = callNumber<jdouble, jclass>;
}

void RecordedJava::State::fillTexts()
{
    functions.NewString = [](JNIEnv* e, const jchar* units, jsize count) {
        auto object = std::make_shared<JavaObject>();
        object->className = StringClass;
        object->characters.assign(reinterpret_cast<const char16_t*>(units), size_t(count));
        std::lock_guard lock(of(e).mutex);
        return static_cast<jstring>(of(e).refer(object));
    };
    functions.NewStringUTF = [](JNIEnv* e, const char* text) {
        std::lock_guard lock(of(e).mutex);
        return static_cast<jstring>(of(e).refer(toObject(text)));
    };
    functions.GetStringLength = [](JNIEnv*, jstring text) { return jsize(objectOf(text)->characters.size()); };
    functions.GetStringRegion = copyRegion;
    functions.GetStringUTFChars = [](JNIEnv*, jstring text, jboolean* isCopy) {
        if (isCopy)
            *isCopy = true;
        // A copy made by strdup, so it has to go back through ReleaseStringUTFChars, which frees
        // it.
        return const_cast<const char*>(strdup(engine::utf8::fromUtf16(objectOf(text)->characters).c_str()));
    };
    functions.ReleaseStringUTFChars = [](JNIEnv*, jstring, const char* text) { std::free(const_cast<char*>(text)); };
}

void RecordedJava::State::fillArrays()
{
    functions.GetArrayLength = [](JNIEnv*, jarray array) { return jsize(elementsOf(array).size()); };
    functions.NewObjectArray = [](JNIEnv* e, jsize count, jclass, jobject) {
        std::lock_guard lock(of(e).mutex);
        // The elements start empty and read back as null until they are set.
        return static_cast<jobjectArray>(of(e).refer(toObject(std::vector<JavaValue>(size_t(count)))));
    };
    functions.GetObjectArrayElement = [](JNIEnv* e, jobjectArray array, jsize i) {
        std::lock_guard lock(of(e).mutex);
        // Texts are kept as values, so each read makes a new string object with a local reference
        // that native code has to give back, or a loop over the array piles them up.
        return of(e).refer(toObject(elementsOf(array).at(size_t(i))));
    };
    functions.SetObjectArrayElement = [](JNIEnv*, jobjectArray array, jsize i, jobject value) {
        // Stores the value and not the reference, which stays with the caller to give back.
        elementsOf(array).at(size_t(i)) = toValue(objectOf(value));
    };
    functions.GetIntArrayRegion = [](JNIEnv*, jintArray array, jsize start, jsize count, jint* out) {
        const std::vector<JavaValue>& elements = elementsOf(array);
        std::transform(elements.begin() + start, elements.begin() + start + count, out, numberOf<jint>);
    };
    functions.GetIntArrayElements = [](JNIEnv*, jintArray array, jboolean* isCopy) {
        if (isCopy)
            *isCopy = true;
        const std::vector<JavaValue>& elements = elementsOf(array);
        // Belongs to native code until ReleaseIntArrayElements deletes it; nothing is written back
        // to the array.
        jint* out = new jint[elements.size() + 1];
        std::transform(elements.begin(), elements.end(), out, numberOf<jint>);
        return out;
    };
    functions.ReleaseIntArrayElements = [](JNIEnv*, jintArray, jint* elements, jint) { delete[] elements; };
}

// Gives the form in which arguments stand in the record: texts in quotes, objects by their class,
// lists in brackets, such as [1, "a", null]. Tests compare with these lines, so a change here
// changes what they have to expect.
std::string JavaValue::text() const
{
    if (const auto* flag = std::get_if<bool>(this))
        return *flag ? "true" : "false";
    if (const auto* number = std::get_if<int64_t>(this))
        return std::to_string(*number);
    if (const auto* number = std::get_if<double>(this))
    {
        char line[32];
        // Six significant digits at most: 0.5 stays 0.5, and 1000000 becomes 1e+06.
        std::snprintf(line, sizeof line, "%g", *number);
        return line;
    }
    if (const auto* string = std::get_if<std::string>(this))
        return "\"" + *string + "\"";
    if (const auto* object = std::get_if<JavaPointer>(this))
        return *object ? (*object)->className : "null";
    if (const auto* elements = std::get_if<std::vector<JavaValue>>(this))
    {
        std::string line = "[";
        for (const JavaValue& element : *elements)
            line += (line.size() > 1 ? ", " : "") + element.text();
        return line + "]";
    }
    return "null";
}

RecordedJava::RecordedJava() : m_state(std::make_unique<State>())
{
    // The flag is static and outlives a recorder, so what an earlier one left on this thread is
    // cleared.
    State::pending = false;
    engine::jni::setVirtualMachine(&m_state->machine);
}

RecordedJava::~RecordedJava()
{
    // Leaves no machine rather than an earlier one, so recorders can't be nested.
    engine::jni::setVirtualMachine(nullptr);
}

void RecordedJava::define(const std::string& className, const std::string& method, const std::string& signature,
                          JavaValue answer)
{
    define(className, method, signature, [answer](const std::vector<JavaValue>&) { return answer; });
}

void RecordedJava::define(const std::string& className, const std::string& method, const std::string& signature,
                          Answer answer)
{
    std::lock_guard lock(m_state->mutex);
    m_state->methods[className + "." + method + signature] =
        std::make_unique<Method>(Method{className, method, signature, std::move(answer)});
}

// The method stays in the map, so FindClass still knows the class by it while the lookup of the
// method gives null.
void RecordedJava::hide(const std::string& className, const std::string& method, const std::string& signature)
{
    define(className, method, signature);
    m_state->methods[className + "." + method + signature]->hidden = true;
}

std::vector<std::string> RecordedJava::calls() const
{
    std::lock_guard lock(m_state->mutex);
    return m_state->calls;
}

void RecordedJava::forgetCalls()
{
    std::lock_guard lock(m_state->mutex);
    m_state->calls.clear();
}

int RecordedJava::lookups() const
{
    std::lock_guard lock(m_state->mutex);
    return m_state->lookups;
}

// Includes those made by reference, text and texts, so a test has to drop its own or compare with
// the count before.
int RecordedJava::localReferences() const
{
    std::lock_guard lock(m_state->mutex);
    const auto& all = m_state->references;
    return int(std::count_if(all.begin(), all.end(), [](const auto& reference) { return !reference->global; }));
}

int RecordedJava::globalReferences() const
{
    std::lock_guard lock(m_state->mutex);
    return int(m_state->references.size()) - localReferences();
}

// Tells of the asking thread alone.
bool RecordedJava::isExceptionPending() const
{
    return m_state->pending;
}

JNIEnv* RecordedJava::env()
{
    return &m_state->env;
}

// The local reference that it returns is the test's to give back.
jobject RecordedJava::reference(const JavaValue& value)
{
    std::lock_guard lock(m_state->mutex);
    return m_state->refer(State::toObject(value));
}

jstring RecordedJava::text(const std::string& utf8)
{
    return static_cast<jstring>(reference(utf8));
}

jobjectArray RecordedJava::texts(const std::vector<std::string>& utf8)
{
    return static_cast<jobjectArray>(reference(std::vector<JavaValue>(utf8.begin(), utf8.end())));
}
