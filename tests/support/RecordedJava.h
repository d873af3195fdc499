#pragma once

#include <jni.h>

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <variant>
#include <vector>

struct JavaObject;
using JavaPointer = std::shared_ptr<JavaObject>;

/// Makes the call end in a Java exception.
struct JavaException
{
};

/// What goes in and out of Java methods. A vector is an array: of ints when the signature says "[I".
struct JavaValue : std::variant<std::monostate, bool, int64_t, double, std::string, std::vector<JavaValue>, JavaPointer,
                                JavaException>
{
    using variant::variant;
    JavaValue(int value) : variant(int64_t(value)) {}
    JavaValue(const char* value) : variant(std::string(value)) {}

    /// As it stands in the list of calls: 1, 0.5, true, "text", [1, 2], null, or a class name.
    std::string text() const;
};

/// An object of the Java side: what its methods without arguments answer, by name.
struct JavaObject
{
    std::string className; // "com/example/Pair"
    std::map<std::string, JavaValue> answers;
    std::vector<JavaValue> elements; // of an array
    std::u16string characters;       // of a string
};

/// Stands in for the app's Java side while it lives: finds the methods it was told of, answers their calls and writes
/// them down. From any thread.
class RecordedJava
{
public:
    RecordedJava();
    ~RecordedJava();
    RecordedJava(const RecordedJava&) = delete;

    using Answer = std::function<JavaValue(const std::vector<JavaValue>& arguments)>;

    /// Makes a method known. Others aren't found and leave an exception pending, as in a real machine.
    void define(const std::string& className, const std::string& method, const std::string& signature,
                JavaValue answer = {});
    void define(const std::string& className, const std::string& method, const std::string& signature, Answer answer);
    /// A method whose lookup gives null without an exception.
    void hide(const std::string& className, const std::string& method, const std::string& signature);

    /// "Helper.method(1, "text")" for each call, with the last part of the class name.
    std::vector<std::string> calls() const;
    void forgetCalls();
    /// How often classes and methods were looked up.
    int lookups() const;
    /// References that nobody has given back: a leak when it grows.
    int localReferences() const;
    int globalReferences() const;
    bool isExceptionPending() const;

    /// For tests that play Java and call native methods: local references that live as long as this object.
    JNIEnv* env();
    jobject reference(const JavaValue& value);
    jstring text(const std::string& utf8);
    jobjectArray texts(const std::vector<std::string>& utf8);

    struct State;

private:
    std::unique_ptr<State> m_state;
};
