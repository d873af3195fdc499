#pragma once

#include "common/utils/FunctionRef.h"
#include "engine/platform/Jni.h"
#include "haxe/BattleResult.h"

/// Reads a data object of the simulation through its getters, on the battle thread.
///
/// When a getter is missing or throws, that is reported, the read returns false and the value stays as it was. A null
/// text or array changes nothing, and null elements are skipped.
class JavaRecord
{
public:
    /// A method, and the name under which its id is kept and its absence reported. No two Java classes may share that
    /// name.
    struct Getter
    {
        Getter(const char* name) : method(name), slot(name) {}
        Getter(const char* name, const char* slotName) : method(name), slot(slotName) {}

        const char* method;
        const char* slot;
    };

    JavaRecord(JNIEnv* env, jobject object) : m_env(env), m_object(object) {}

    bool Read(Getter getter, int32_t& value) const;
    bool Read(Getter getter, bool& value) const;
    /// Reads a getter that returns a double.
    bool Read(Getter getter, float& value) const;
    /// A null text changes nothing.
    bool Read(Getter getter, std::string& value) const;
    bool Read(Getter getter, std::set<int32_t>& values) const;

    /// Visits an array of a class nested in HaxeJavaHelper, until a visit answers false.
    bool ForEach(Getter getter, const char* nestedClass, FunctionRef<bool(const JavaRecord&)> visit) const;

    // Amounts of the same id are added up.
    Battle::Amounts ReadIntPairs(Getter getter) const;
    BattleDefenseResult::Units ReadIntTrios(Getter getter) const;

private:
    /// The getter's id. Null when there is no such getter, which is reported.
    jmethodID Find(Getter getter, const char* signature) const;
    bool Succeeded(Getter getter) const;
    template <class Value, class Answer>
    bool ReadNumber(Getter getter, const char* signature, Answer (JNIEnv::*call)(jobject, jmethodID, ...),
                    Value& value) const;
    bool ReadObject(Getter getter, const char* signature, engine::jni::Local<jobject>& object) const;

    JNIEnv* m_env;
    jobject m_object;
};
