/*
 * Connects the engine's ISimulation interface with the static methods of the Java class
 * HaxeJavaHelper. Calls go out on the engine thread through JavaSimulation, which holds the class,
 * the method ids and the two listeners. Answers come back from other threads as functions, are
 * posted to the engine thread and run there for the listener of that moment. StartHaxe has to come
 * first. The method ids are looked up by the first StartBattleWithConfig or GetResultFromString,
 * and until that succeeds the other calls don't reach Java.
 */
#include "android/battle/BattleHelperJni.h"

#include "android/JniUtils.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"

#include <array>

namespace hx::jni
{
namespace
{
namespace java = engine::jni;

// The values index c_methods and m_methods, so a new one needs its pair at the same position.
// Command, for example, is 8 and selects the ninth pair, n2jCommand.
enum class Method
{
    StartBattleWithConfig,
    FinishBattle,
    GetCommandLog,
    GetNextCommandLogPart,
    TickHaxe,
    StartBattle,
    GetResult,
    RemoveBattle,
    Command,
    AutoPlay,
    GetReplayResult
};

/// Name and signature, in the order of Method.
constexpr std::pair<const char*, const char*> c_methods[] = {
    {"n2jStartBattleWithConfig", "(ILjava/lang/String;)V"},
    {"n2jFinishBattle", "(I)V"},
    {"n2jGetCommandLog", "(I)V"},
    {"n2jGetNextCommandLogPart", "(I)V"},
    {"n2jTickHaxe", "(I)V"},
    {"n2jStartBattle", "(IZ)V"},
    {"n2jGetResult", "(I)V"},
    {"n2jRemoveBattle", "(I)V"},
    {"n2jCommand", "(IIIIII)V"},
    {"n2jAutoPlay", "(ILjava/lang/String;)V"},
    {"n2jGetReplayResult", "(ILjava/lang/String;)V"},
};

/// The simulation of the app's Java side. Engine thread only.
class JavaSimulation final : public ISimulation
{
public:
    bool StartHaxe(std::shared_ptr<IHaxeWrapperImpl> listener) override
    {
        // Releases the class reference of an earlier start, which would otherwise be overwritten
        // and leak.
        StopHaxe();
        m_haxeListener = std::move(listener);
        const java::Method start =
            java::findStaticMethod(JniUtils::GetJavaClass("HaxeJavaHelper").c_str(), "n2jStart", "()V");
        if (!start)
            return false;
        // A global reference outlives this call and keeps the class loaded, which the method ids
        // need to stay valid.
        m_class = static_cast<jclass>(start.env->NewGlobalRef(start.classId));
        start.env->CallStaticVoidMethod(m_class, start.id);
        return !java::clearException(start.env);
    }

    void StopHaxe() override
    {
        // Comes first, because telling Java needs the class and the method ids that are given up
        // below.
        if (m_listener)
            RemoveBattle(m_listener->GetBattleId());
        if (JNIEnv* env = m_class ? java::env() : nullptr)
            env->DeleteGlobalRef(m_class);
        m_class = nullptr;
        // The ids belong to the released class, so the next start has to look them up again.
        m_lookup = Lookup::NotTried;
        m_unanswered = 0;
        m_haxeListener.reset();
    }

    bool GetResultFromString(uint64_t request, const std::string& replay) override
    {
        // True means that the request reached Java without an exception; the result itself comes
        // later through GotBattleResult.
        return m_haxeListener && InitBattleCallbacks() && Call(Method::GetReplayResult, request, replay);
    }

    void AttachBattleListener(std::shared_ptr<IBattleWrapperImpl> listener) override
    {
        // Java isn't told. From here on, calls that carry the number of the previous battle are
        // ignored.
        m_listener = std::move(listener);
    }

    void StartBattleWithConfig(uint64_t battle, const std::string& config) override
    {
        if (!CheckBattle(battle))
            return;
        // Only a call that went through is counted, as a failed one is answered right here.
        // Counting after the call is early enough: a posted answer runs later on this same thread.
        if (InitBattleCallbacks() && Call(Method::StartBattleWithConfig, battle, config))
            ++m_unanswered;
        else
            Tell([](IBattleWrapperImpl& listener) { listener.GotBattleError(); });
    }

    void StartBattle(uint64_t battle, bool tutorial) override
    {
        CallFor(Method::StartBattle, battle, jboolean(tutorial));
    }
    void AutoPlay(uint64_t battle, const std::string& log) override { CallFor(Method::AutoPlay, battle, log); }
    void SendCommand(uint64_t battle, const Command& command) override
    {
        // With the battle number these are the six ints of "(IIIIII)V". JNI doesn't check variadic
        // arguments against the signature.
        CallFor(Method::Command, battle, int(command.type), command.typeId, command.x, command.y, command.army);
    }
    void TickHaxe(uint64_t battle) override { CallFor(Method::TickHaxe, battle); }
    void GetResult(uint64_t battle) override { CallFor(Method::GetResult, battle); }
    void GetCommandLog(uint64_t battle) override { CallFor(Method::GetCommandLog, battle); }
    void GetNextCommandLogPart(uint64_t battle) override { CallFor(Method::GetNextCommandLogPart, battle); }

    void RemoveBattle(uint64_t battle) override
    {
        if (!CheckBattle(battle))
            return;
        // Dropped before Java is called, so answers still on their way find no listener.
        // m_unanswered stays, because a late answer to this battle must still be counted off and
        // not reach the next one.
        m_listener.reset();
        Call(Method::RemoveBattle, battle);
    }

    // A listener may be taken out while it is being told: each is called through a reference of the caller's own.

    void Tell(const std::function<void(IBattleWrapperImpl&)>& tell) const
    {
        if (const auto listener = m_listener)
            tell(*listener);
    }

    void Tell(const std::function<void(IHaxeWrapperImpl&)>& tell) const
    {
        if (const auto listener = m_haxeListener)
            tell(*listener);
    }

    void Answer(const std::function<void(IBattleWrapperImpl&)>& tell)
    {
        // With two configurations open, the first answer lowers the count to 1 and is dropped, and
        // the second lowers it to 0 and is delivered. At 0 the answer passes without counting, so
        // the count can't become negative.
        if (m_unanswered == 0 || --m_unanswered == 0)
            Tell(tell);
    }

private:
    enum class Lookup
    {
        NotTried,
        // Kept until StopHaxe, so a failed lookup isn't repeated with each call.
        Failed,
        Done
    };

    bool CheckBattle(uint64_t battle) const { return m_listener && m_listener->GetBattleId() == battle; }

    /// Whether all methods are known. They are looked up once.
    bool InitBattleCallbacks()
    {
        JNIEnv* env = java::env();
        // Without an environment or a class the state stays NotTried, and a later call tries
        // again.
        if (env && m_lookup == Lookup::NotTried &&
            QX_ASSERT(m_class, "InitBattleCallbacks called too early, battleClassId not ready"))
            m_lookup = LookUpMethods(env) ? Lookup::Done : Lookup::Failed;
        if (m_lookup != Lookup::Done)
            LoggerDoLog(ILogger::Error, "HaxeJni", "Could not init battle methods");
        return m_lookup == Lookup::Done;
    }

    bool LookUpMethods(JNIEnv* env)
    {
        for (size_t i = 0; i < m_methods.size(); ++i)
        {
            const auto [name, signature] = c_methods[i];
            m_methods[i] = env->GetStaticMethodID(m_class, name, signature);
            // An unknown method raises a Java exception, which must be cleared before the next JNI
            // call. One missing method makes the whole lookup fail, and Call then refuses every
            // method.
            if (java::clearException(env) || !m_methods[i])
                return QX_ASSERT(false, "bad method ::glthread::m_methods.%s", name);
        }
        return true;
    }

    /// False when the call wasn't made or ended in an exception.
    template <class... Args>
    bool Call(Method method, uint64_t number, const Args&... args)
    {
        JNIEnv* env = m_lookup == Lookup::Done ? java::env() : nullptr;
        if (!env)
            return false;
        // Temporaries made by the conversions live until the end of this statement, and so through
        // the call. The number is narrowed to 32 bits; up to 2147483647 it comes back from Java
        // unchanged.
        env->CallStaticVoidMethod(m_class, m_methods[size_t(method)], jint(number),
                                  JniUtils::Pass(JniUtils::ToJava(env, args))...);
        return !java::clearException(env);
    }

    template <class... Args>
    void CallFor(Method method, uint64_t battle, const Args&... args)
    {
        // A call for a battle that is no longer attached is dropped silently.
        if (CheckBattle(battle))
            Call(method, battle, args...);
    }

    std::shared_ptr<IHaxeWrapperImpl> m_haxeListener;
    std::shared_ptr<IBattleWrapperImpl> m_listener;
    jclass m_class = nullptr; // a global reference
    // Indexed by Method. Valid only while m_lookup is Done, since a failed lookup can leave it
    // partly filled.
    std::array<jmethodID, std::size(c_methods)> m_methods{};
    Lookup m_lookup = Lookup::NotTried;
    int m_unanswered = 0; // configurations: answers carry no battle number, but come in order
};

JavaSimulation& s_simulation = *new JavaSimulation; // outlives the services, which stop it when they go
[[maybe_unused]] const bool s_installed = (ISimulation::s_installed = &s_simulation);
} // namespace

void TellSimulationListener(std::function<void(IHaxeWrapperImpl&)> tell)
{
    // s_simulation is touched only inside the posted function, because it has no lock and belongs
    // to the engine thread.
    JniUtils::Post([tell = std::move(tell)] { s_simulation.Tell(tell); });
}

void TellBattle(std::function<void(IBattleWrapperImpl&)> tell)
{
    JniUtils::Post([tell = std::move(tell)] { s_simulation.Tell(tell); });
}

void AnswerConfiguration(std::function<void(IBattleWrapperImpl&)> tell)
{
    JniUtils::Post([tell = std::move(tell)] { s_simulation.Answer(tell); });
}
} // namespace hx::jni
