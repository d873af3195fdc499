/*
 * Calls getters on a Java object and converts their answers to C++ values. Find gets the method id
 * from the battle thread's cache or looks it up, the call follows, and Succeeded clears and
 * reports an exception before the value is used. Arrays of objects go through ForEach, which wraps
 * an element in a JavaRecord of its own.
 */
#include "android/battle/JavaRecord.h"

#include "android/JniUtils.h"
#include "android/battle/BattleThread.h"
#include "common/utils/Assert.h"

namespace jni = engine::jni;

namespace
{
bool Report(JavaRecord::Getter getter)
{
    return QX_ASSERT(false, "bad method ::battleThread::m_methods.%s", getter.slot);
}
} // namespace

jmethodID JavaRecord::Find(Getter getter, const char* signature) const
{
    jmethodID& id = battleThread::MethodSlot(getter.slot);
    // A kept id is used without comparing class or signature, which is why a slot must stand for a
    // single getter of a single class.
    if (id)
        return id;
    const jni::Local<jclass> type(m_env, m_env->GetObjectClass(m_object));
    const jmethodID found = m_env->GetMethodID(type, getter.method, signature);
    // A failed lookup leaves the slot null, so the next read tries and reports again.
    if (jni::clearException(m_env) || !found)
        Report(getter);
    else
        id = found;
    return id;
}

bool JavaRecord::Succeeded(Getter getter) const
{
    // Report returns false, so an exception makes the whole expression false.
    return !jni::clearException(m_env) || Report(getter);
}

template <class Value, class Answer>
bool JavaRecord::ReadNumber(Getter getter, const char* signature, Answer (JNIEnv::*call)(jobject, jmethodID, ...),
                            Value& value) const
{
    const jmethodID id = Find(getter, signature);
    if (!id)
        return false;
    // Held apart until the exception check, since the answer of a call that threw means nothing.
    const Answer answer = (m_env->*call)(m_object, id);
    if (!Succeeded(getter))
        return false;
    value = static_cast<Value>(answer);
    return true;
}

bool JavaRecord::ReadObject(Getter getter, const char* signature, jni::Local<jobject>& object) const
{
    const jmethodID id = Find(getter, signature);
    if (!id)
        return false;
    object = {m_env, m_env->CallObjectMethod(m_object, id)};
    return Succeeded(getter);
}

bool JavaRecord::Read(Getter getter, int32_t& value) const
{
    return ReadNumber(getter, "()I", &JNIEnv::CallIntMethod, value);
}

bool JavaRecord::Read(Getter getter, bool& value) const
{
    return ReadNumber(getter, "()Z", &JNIEnv::CallBooleanMethod, value);
}

bool JavaRecord::Read(Getter getter, float& value) const
{
    // Java returns a double, which ReadNumber narrows to float.
    return ReadNumber(getter, "()D", &JNIEnv::CallDoubleMethod, value);
}

bool JavaRecord::Read(Getter getter, std::string& value) const
{
    jni::Local<jobject> text;
    if (!ReadObject(getter, "()Ljava/lang/String;", text))
        return false;
    if (text)
        value = jni::toText(m_env, static_cast<jstring>(text.get()));
    return true;
}

bool JavaRecord::Read(Getter getter, std::set<int32_t>& values) const
{
    jni::Local<jobject> object;
    if (!ReadObject(getter, "()[I", object))
        return false;
    if (const auto array = static_cast<jintArray>(object.get()))
    {
        std::vector<jint> numbers(size_t(m_env->GetArrayLength(array)));
        m_env->GetIntArrayRegion(array, 0, jsize(numbers.size()), numbers.data());
        // Adds to what the set already holds; duplicates collapse.
        values.insert(numbers.begin(), numbers.end());
    }
    return true;
}

bool JavaRecord::ForEach(Getter getter, const char* nestedClass, FunctionRef<bool(const JavaRecord&)> visit) const
{
    // For "IntPair" this describes a getter without parameters that returns an array of
    // HaxeJavaHelper$IntPair.
    const std::string signature = "()[L" + JniUtils::GetJavaClass("HaxeJavaHelper$") + nestedClass + ";";
    jni::Local<jobject> object;
    if (!ReadObject(getter, signature.c_str(), object))
        return false;
    const auto array = static_cast<jobjectArray>(object.get());
    for (jsize i = 0, count = array ? m_env->GetArrayLength(array) : 0; i < count; ++i)
    {
        // Released after each round, so a long array doesn't pile up local references.
        const jni::Local<jobject> element(m_env, m_env->GetObjectArrayElement(array, i));
        if (element && !visit(JavaRecord(m_env, element)))
            return false;
    }
    return true;
}

Battle::Amounts JavaRecord::ReadIntPairs(Getter getter) const
{
    Battle::Amounts sums;
    // The result of ForEach is ignored: after a failure the sums hold the pairs read before it.
    ForEach(getter, "IntPair", [&](const JavaRecord& pair) {
        int32_t id = 0, amount = 0;
        if (!pair.Read({"getId", "getPairId"}, id) || !pair.Read({"getAmount", "getPairAmount"}, amount))
            return false;
        // The pairs (5, 100) and (5, 20) give 120 for id 5.
        Battle::AddAmount(sums[id], amount);
        return true;
    });
    return sums;
}

BattleDefenseResult::Units JavaRecord::ReadIntTrios(Getter getter) const
{
    BattleDefenseResult::Units units;
    ForEach(getter, "IntTrio", [&](const JavaRecord& trio) {
        int32_t id = 0, level = 0, amount = 0;
        if (!trio.Read({"getId", "getTrioId"}, id) || !trio.Read({"getLevel", "getTrioLevel"}, level) ||
            !trio.Read({"getAmount", "getTrioAmount"}, amount))
            return false;
        // Creates the unit at its first appearance and finds it again later. The trios (7, 2, 3)
        // and (7, 2, 4) give id 7 level 2 and amount 7. If the levels differ, that is reported and
        // the later one stays.
        ResultUnitInfo& unit = units.try_emplace(id, ResultUnitInfo{level, 0}).first->second;
        QX_ASSERT(unit.level == level, "Result unit level mismatch. %i != %i", unit.level, level);
        unit.level = level;
        Battle::AddAmount(unit.amountSpawned, amount);
        return true;
    });
    return units;
}
