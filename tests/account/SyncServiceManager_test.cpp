/*
 * Plays whole starts of the game against a test server, to see which village a device ends up
 * with. The platform's Google sign-in and Facebook are replaced by doubles that answer with
 * accounts chosen by the test. A test usually binds an account to one player, moves to a new
 * device and enters again, while Pump drives clock, scheduler and protocol by hand. SetAnswer puts
 * a canned reply in place of the server's own for one call, and an empty string brings the true
 * one back.
 */
#include "account/SyncServiceManager.h"

#include "account/GdprManager.h"
#include "account/SignInService.h"
#include "account/SocialNetwork.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"
#include "engine/base/FunctionQueue.h"
#include "engine/base/Scheduler.h"
#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "game_logic/Tutor/TutorialManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/TutorialLib.h"
#include "platform/FBEvents.h"
#include "server/Secrets.h"
#include "support/Complaints.h"
#include "support/GameLine.h"
#include "utils/EventBus.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>

#include <filesystem>

namespace
{
// For "anna" this is "anna:" followed by the proof that the server's own function makes for that
// name, so tests can invent accounts freely.
std::string TokenOf(const std::string& account)
{
    return account + ":" + server::Proof("development", account);
}

/// The platform's sign-in with an account that the test chooses; answers in the next frame.
struct SignIn final : ISignInHelper
{
    // When slow, it claims that a sign-in has begun but reports nothing. The result comes only
    // when the test calls Answer itself.
    bool StartSignIn() override { return isSlow || Answer(account); }
    bool StartManualSignIn() override
    {
        ++manualSignIns;
        return Answer(account);
    }
    bool SignOut() override { return Answer(""); }

    // False means that no callback will follow. Otherwise the result is queued with its own copy
    // of the id, so a test may change the account meanwhile. An empty id is reported as a failed
    // sign-in.
    static bool Answer(const std::string& id)
    {
        if (!works)
            return false;
        engine::runOnEngineThread([id] {
            if (id.empty())
                SignInService::GetInstance()->OnSignInFailed();
            else
                SignInService::GetInstance()->OnSignInSucceed(id, TokenOf(id));
        });
        return true;
    }

    // These are static because the helper is handed over to SignInService and the tests keep no
    // pointer to it. They outlive a test, so the fixture sets each of them anew.
    static inline bool works = true;
    static inline bool isSlow = false; // answers when the test does
    static inline std::string account;
    static inline int manualSignIns = 0;
};

/// The platform's Facebook. Whoever logs in does it with the account that is stored on the device.
struct Facebook final : SocialNetwork
{
    void Login() override
    {
        ++logins;
        Report(stored);
    }
    // An empty report clears the stored account too, so RestoreSession finds nothing after a
    // logout.
    void Logout() override { Report(""); }
    void RestoreSession() override
    {
        if (!stored.empty())
            Report(stored);
    }
    bool IsLoggedIn() const override { return !account.empty(); }
    void RequestId() override
    {
        engine::runOnEngineThread([id = account] { Instance()->OnGotId(id); });
    }

    // The account changes at once, but the game hears of it only when the queued function runs.
    // Until then IsLoggedIn is ahead of the notification.
    void Report(const std::string& id)
    {
        account = stored = id;
        engine::runOnEngineThread([id] {
            Instance()->SetToken(id, id.empty() ? "" : TokenOf(id));
            Instance()->NotifySessionChangedState();
        });
    }

    std::string account;
    std::string stored;
    // Counts only calls of Login. Sessions that a test reports or the game restores leave it
    // alone.
    int logins = 0;
};

// Gives each test a fresh device with both doubles in place. The old controller goes before the
// networks are exchanged, and the new one is made after it, so it meets only the doubles.
class AccountSync : public testing::Test
{
protected:
    AccountSync()
    {
        SignInService::UseHelper(std::make_unique<SignIn>());
        SignIn::works = true;
        SignIn::isSlow = false;
        SignIn::account.clear();
        SignIn::manualSignIns = 0;
        GameController::destroy();
        auto network = std::make_unique<Facebook>();
        facebook = network.get();
        SocialNetwork::Install(std::move(network));
        NewDevice();
    }
    ~AccountSync() override { GameController::destroy(); }

    /// A device without credentials; the servers' players stay.
    void NewDevice()
    {
        GameController::destroy();
        // Emptied between the two controllers, so that the new one starts without a player.
        CredentialsManager::Instance()->SetCredentials("", "", "");
        GameController::init();
        Sl::Get<GdprManager>()->SetConsent(true);
    }

    /// What a start of the game does; false when it never gets in.
    bool Enter()
    {
        GameProtocol* protocol = gc()->GetProtocol();
        Sl::Get<SyncServiceManager>()->Reset();
        protocol->Register();
        // The status alone is not enough: a login must have reached the server as well.
        return Pump([&] { return protocol->GetStatus().code == GameProtocol::StatusCode::Ok && Count("login") > 0; }) &&
               Settle();
    }

    /// Until no call is on its way. A new player's account is still being checked after his login, and must not get an
    /// answer that the test plans for another.
    bool Settle()
    {
        // Counts idle frames in a row, and one busy frame sets it back to zero. A short gap
        // between an answer and the call that follows from it therefore doesn't pass for the end.
        int quiet = 0;
        return Pump([&] { return (quiet = Http::sharedInstance()->IsIdle() ? quiet + 1 : 0) > c_quietFrames; });
    }

    template <class Done>
    bool Pump(Done done)
    {
        return PumpUntil(
            [this] {
                // The server's answers come first, then clock and scheduler move by the same 0.1
                // seconds, and the protocol works last.
                AwaitAnswers(line.server);
                engine::clock::advance(0.1);
                engine::Scheduler::instance().tick(0.1f);
                gc()->GetProtocol()->Process();
            },
            done);
    }

    /// Binds the Google account to the player who is logged in.
    void Bind(const std::string& account)
    {
        SignInService* google = SignInService::GetInstance();
        google->OnSignInSucceed(account, TokenOf(account));
        google->SendAuthenticationInfo(*gc()->GetProtocol());
        // This waits for the first such call of a test. An earlier one would end the wait at once.
        ASSERT_TRUE(Pump([&] { return Count("setAsyncDeviceInfo") > 0; }));
    }

    /// Logs in to Facebook during the game, and waits for what the server knows of the account.
    void PlayAs(const std::string& account, int tutorProgress = 999, bool waits = true)
    {
        AllowComplaints("lib not found"); // nothing is loaded
        AllowComplaints(".png");
        AllowComplaints("can't ReadUserSettings");
        gc()->GetGameInfo().FromJson(
            JsonHelper::FromString(R"({"user":{"tutorProgress":)" + std::to_string(tutorProgress) + "}}"));
        // The only step of the tutorial has the id 9, so a progress of 999 is past it and 5 is
        // still before it.
        TutorialTable().LoadFromJson(
            JsonHelper::FromString(R"({"tutorial":[{"id":9,"key":"last","params":{"events":[{"type":"start"}]}}]})"));
        Tutorial().OnGotGameInfo(); // it alone: other managers would make calls meanwhile
        constexpr const char* Answered = "Facebook auth check response";
        // Taken before the report, because the log may hold answers from earlier logins. Without
        // waits the pump is satisfied at once, and the check may still be open when the caller
        // goes on.
        const int answers = line.log.Count(Answered);
        facebook->Report(account);
        ASSERT_TRUE(Pump([&] { return !waits || line.log.Count(Answered) > answers; }));
    }

    /// Until the player has been asked to sign in again.
    void EnterWithExpiredToken(const int& signIns)
    {
        // The counter comes by reference because it grows while the frames run. It must be 0 at
        // the call, or the wait ends before anyone has been asked.
        line.server.SetAnswer("externalAuth", R"({"errorCode":"TOKEN_EXPIRED"})");
        Sl::Get<SyncServiceManager>()->Reset();
        gc()->GetProtocol()->Register();
        ASSERT_TRUE(Pump([&] { return signIns > 0; }));
        // From here the server answers truthfully again, so the new sign-in can succeed.
        line.server.SetAnswer("externalAuth", "");
    }

    // Counts over all entries of a test, not just the latest one. A test that needs the difference
    // has to remember the number before.
    int Count(const std::string& call) const
    {
        const auto calls = line.server.Calls();
        return int(std::count_if(calls.begin(), calls.end(), [&](const auto& one) { return one.name == call; }));
    }

    static std::string UserId() { return CredentialsManager::Instance()->GetUserId(); }

    GameLine line;
    // Owned by SocialNetwork, to which the constructor hands it over. It is valid until another
    // network is installed.
    Facebook* facebook;
};
} // namespace

TEST_F(AccountSync, RegistersOnceAndLogsInAgain)
{
    ASSERT_TRUE(Enter());
    const std::string player = UserId();
    EXPECT_FALSE(player.empty());
    ASSERT_TRUE(Enter());
    EXPECT_EQ(UserId(), player);
    // The second entry must use the credentials from the first. The log is then searched for both
    // secrets, which must not appear in it.
    EXPECT_EQ(Count("registration"), 1);
    EXPECT_EQ(line.log.Count(CredentialsManager::Instance()->GetToken()), 0);
    EXPECT_EQ(line.log.Count(CredentialsManager::Instance()->GetPassword()), 0);
}

TEST_F(AccountSync, AnAccountWhoseSecretsTheDeviceHasLostMakesRoomForANewOne)
{
    ASSERT_TRUE(Enter());
    const std::string player = UserId();
    // Without this file the saved secrets can't be read any more, and no account is bound that
    // could bring the player back. The next entry has to register a second player.
    engine::files::removeFile(engine::files::writablePath() + "device.key");
    CredentialsManager::Instance()->LoadCredentials(); // as at the next start
    ASSERT_TRUE(Enter());
    EXPECT_NE(UserId(), player);
    EXPECT_EQ(Count("registration"), 2);
}

// The counterpart of the lost key: here the file is there but can't be read. The start must fail
// rather than register somebody new, since the village can still be reached once reading works
// again.
TEST_F(AccountSync, AGuestKeepsHisVillageWhenTheDeviceCannotReadItForAMoment)
{
    AllowComplaints("can't be"); // read, opened or protected now
    AllowComplaints("Can't read file");
    ASSERT_TRUE(Enter());
    const std::string player = UserId();
    for (const char* name : {"device.key", "settings"})
    {
        SCOPED_TRACE(name);
        const std::string file = engine::files::writablePath() + name;
        std::filesystem::rename(file, file + ".away");
        // Opening it works, but a read at offset 0 fails because nothing is mapped at that
        // address. So the file looks present and unreadable, which is not the same as missing.
        std::filesystem::create_symlink("/proc/self/mem", file); // whose first bytes nobody can read
        // The next start
        const TemporaryFolder elsewhere;
        const std::string device = engine::files::writablePath();
        // One read from an empty folder makes the store let go of the settings that it holds in
        // memory. Back on the device it must read the file anew, as a new process would.
        engine::files::setWritablePath(elsewhere.path());
        engine::store::get("", 0);
        engine::files::setWritablePath(device);
        CredentialsManager::Instance()->LoadCredentials();
        Sl::Get<SyncServiceManager>()->Reset();
        gc()->GetProtocol()->Register();
        ASSERT_TRUE(Pump([] { return gc()->GetProtocol()->GetStatus().code == GameProtocol::StatusCode::Failed; }));

        std::filesystem::rename(file + ".away", file); // unnoticed until the player tries again
        ASSERT_TRUE(Enter());
        EXPECT_EQ(UserId(), player);
    }
    EXPECT_EQ(Count("registration"), 1);
}

TEST_F(AccountSync, AnswersWithZeroCodesKeepTheAccount)
{
    ASSERT_TRUE(Enter());
    const std::string player = UserId();
    // The numbers 0 must be read as "no error" and "found". Taking the mere presence of these
    // fields for a failure would cost the player his account.
    line.server.SetAnswer("checkExternalAccount", R"({"errorCode":0,"notFound":0,"id":")" + player + "\"}");
    ASSERT_TRUE(Enter());
    EXPECT_EQ(UserId(), player);
}

TEST_F(AccountSync, ASignInThatCannotStartHoldsNobodyUp)
{
    // StartSignIn now returns false and no callback ever comes, so the entry must go on without
    // one.
    SignIn::works = false;
    EXPECT_TRUE(Enter());
}

TEST_F(AccountSync, ThePlayerChoosesBetweenTwoVillages)
{
    AllowComplaints("Server time diff not inited");
    ASSERT_TRUE(Enter());
    Bind("anna");
    const std::string annas = UserId();

    const struct
    {
        const char* description;
        // True picks Anna's village and false the guest's, on whichever side of the question they
        // stand.
        bool keepsFirst;
        const char* externalAuth; // the server's answer; empty: the true one
        bool isAnnas;
    } cases[] = {
        {"the bound one", true, "", true},
        {"the guest's", false, "", false},
        {"the bound one, but the server can't tell its credentials", true, R"({"errorCode":"DOWN"})", false},
    };
    for (const auto& choice : cases)
    {
        SCOPED_TRACE(choice.description);
        line.server.SetAnswer("externalAuth", choice.externalAuth);
        // Without an account the sign-in fails, so the new device gets a guest of its own.
        SignIn::account.clear();
        NewDevice();
        ASSERT_TRUE(Enter());
        const std::string guests = UserId();
        ASSERT_NE(guests, annas);

        // Set only once the guest exists. The next entry then finds an account bound to a village
        // other than the device's, and that raises the question.
        SignIn::account = "anna";
        int questions = 0;
        const ScopedConnection question = Sl::Get<SyncServiceManager>()->GetExtAuthMismatchSignal().Connect(
            [&](const VillageSyncData& first, const VillageSyncData&, const auto& keepFirst, const auto& keepSecond) {
                ++questions;
                const bool annasIsFirst = first.villageId == annas;
                (annasIsFirst == choice.keepsFirst ? keepFirst : keepSecond)();
            });
        ASSERT_TRUE(Enter());
        EXPECT_EQ(questions, 1);
        // In the last case Anna's village was chosen, but its credentials can't be had, so the
        // guest's must stay usable.
        EXPECT_EQ(UserId(), choice.isAnnas ? annas : guests);

        // An hour later the accounts are looked at again. The choice must hold without a second
        // question, also where the guest's village was kept.
        engine::clock::advance(3600);
        Sl::Get<SyncServiceManager>()->InitUser(); // back after a pause
        ASSERT_TRUE(Settle());
        EXPECT_EQ(questions, 1);
        EXPECT_EQ(UserId(), choice.isAnnas ? annas : guests);
    }
}

TEST_F(AccountSync, AChoiceOutlastsTheReloadThatItBrings)
{
    AllowComplaints("Server time diff not inited");
    AllowComplaints("User settings not ready");
    ASSERT_TRUE(Enter());
    Bind("anna");
    const std::string annas = UserId();

    NewDevice();
    ASSERT_TRUE(Enter());
    // Ties Facebook to the guest's village while Google belongs to Anna's. After the switch the
    // device still has an account that points elsewhere, which could bring the question back.
    PlayAs("fred");
    EventBus::Instance()->m_gameReady.Call(); // binds Facebook to the guest's village
    ASSERT_TRUE(Settle());

    SignIn::account = "anna";
    int questions = 0;
    const ScopedConnection question = Sl::Get<SyncServiceManager>()->GetExtAuthMismatchSignal().Connect(
        [&](const VillageSyncData& first, const VillageSyncData&, const auto& keepFirst, const auto& keepSecond) {
            ++questions;
            (first.villageId == annas ? keepFirst : keepSecond)();
        });
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Enter()); // as it is another player's village
    EXPECT_EQ(questions, 1);
    EXPECT_EQ(UserId(), annas);
}

TEST_F(AccountSync, NobodyIsRegisteredInPlaceOfAVillageThatIsThere)
{
    ASSERT_TRUE(Enter());
    Bind("anna");
    const std::string annas = UserId();
    const int registrations = Count("registration");

    NewDevice();
    SignIn::account = "anna";
    // The account is known but its village can't be fetched. The start has to fail here, because
    // registering would put an empty village in place of Anna's.
    line.server.SetAnswer("externalAuth", R"({"errorCode":"DOWN"})");
    Sl::Get<SyncServiceManager>()->Reset();
    gc()->GetProtocol()->Register();
    ASSERT_TRUE(Pump([] { return gc()->GetProtocol()->GetStatus().code == GameProtocol::StatusCode::Failed; }));
    line.server.SetAnswer("externalAuth", "");

    // The next try, with a sign-in that takes its time while the game asks for the accounts once more.
    SignIn::isSlow = true;
    NewDevice();
    SyncServiceManager& accounts = *Sl::Get<SyncServiceManager>();
    accounts.Reset();
    accounts.FetchAccounts();
    gc()->GetProtocol()->Register();
    // The sign-in is still open when all calls have come to rest. The registrations counted at the
    // end show that the game didn't take this silence for "no account".
    ASSERT_TRUE(Settle());
    SignIn::isSlow = false;
    SignIn::Answer("anna");
    ASSERT_TRUE(Pump([&] { return UserId() == annas; }));
    EXPECT_EQ(Count("registration"), registrations);
}

TEST_F(AccountSync, AnAnswerWithoutAVillageIsNone)
{
    VillageSyncData village;
    // An empty object must leave the state at Unknown, so that it isn't mistaken for a village
    // that was found.
    village.Read(JsonHelper::FromString("{}"));
    EXPECT_EQ(village.state, VillageSyncData::Unknown);
}

TEST_F(AccountSync, AnExpiredTokenAsksForAnotherSignIn)
{
    ASSERT_TRUE(Enter());
    Bind("anna");
    const std::string annas = UserId();

    NewDevice();
    SignIn::account = "anna";
    // The manual sign-in answers with the same account, so the device reaches Anna's village with
    // a new token.
    EnterWithExpiredToken(SignIn::manualSignIns);
    ASSERT_TRUE(Pump([&] { return UserId() == annas; }));
}

TEST_F(AccountSync, AnExpiredFacebookTokenAsksForAnotherLoginThere)
{
    AllowComplaints("Server time diff not inited");
    AllowComplaints("User settings not ready");
    ASSERT_TRUE(Enter());
    const std::string freds = UserId();
    PlayAs("fred");
    EventBus::Instance()->m_gameReady.Call();
    ASSERT_TRUE(Pump([&] { return Count("setAsyncDeviceInfo") > 0; }));

    NewDevice();
    // The double still stores "fred" from before, so the new device has a Facebook session whose
    // token can be refused. PlayAs reports without calling Login, so the counter is still 0 here.
    EnterWithExpiredToken(facebook->logins);
    ASSERT_TRUE(Pump([&] { return UserId() == freds; }));
    // Only the network whose token has expired may ask, and Google stays quiet.
    EXPECT_EQ(SignIn::manualSignIns, 0);
}

TEST_F(AccountSync, FacebookKeepsToTheVillageBeingPlayed)
{
    AllowComplaints("Server time diff not inited");
    AllowComplaints("User settings not ready");
    const struct
    {
        const char* description;
        const char* check; // the server's answer about the account; "%" is the player
        const char* binding;
        int tutorProgress;
        // How often the game sends a binding, whether or not it is accepted: the refused one
        // counts as 1 and still ends in a logout.
        int bindings;
        bool staysLoggedIn;
    } cases[] = {
        {"unbound", R"({"notFound":1})", "{}", 999, 1, true},
        {"unbound, but the server refuses it", R"({"notFound":1})", R"({"errorCode":12})", 999, 1, false},
        {"unbound in the tutorial", R"({"notFound":1})", "{}", 5, 0, false},
        {"of this village", R"({"id":"%"})", "{}", 999, 0, true},
        {"of another village", R"({"id":"other"})", "{}", 999, 0, false},
        {"restored a moment ago", "", "{}", 999, 0, true},
    };
    for (const auto& one : cases)
    {
        SCOPED_TRACE(one.description);
        line.server.SetAnswer("checkExternalAccount", ""); // the new player's own account is checked by it too
        // Clears what the case before left stored, or the new device would start with fred's
        // session.
        facebook->Report("");
        NewDevice();
        ASSERT_TRUE(Enter());
        const std::string player = UserId();
        // Set only after the entry, since the player's id is known only then and his own check
        // needs the true answer. For "%" the reply names this very player, while "other" names a
        // village that isn't his.
        line.server.SetAnswer("checkExternalAccount", utils::string::replace(one.check, "%", player));
        line.server.SetAnswer("setAsyncDeviceInfo", one.binding);
        // The last case has no canned check, so it doesn't wait for an answer and the game becomes
        // ready right after the login.
        PlayAs("fred", one.tutorProgress, *one.check != 0);
        constexpr const char* Binding = "send Facebook auth info";
        const int bindings = line.log.Count(Binding);
        EventBus::Instance()->m_gameReady.Call();
        // Compared without a frame in between, so the binding must be sent within the signal's
        // call itself.
        EXPECT_EQ(line.log.Count(Binding) - bindings, one.bindings);
        ASSERT_TRUE(Settle());
        EXPECT_EQ(facebook->IsLoggedIn(), one.staysLoggedIn);
        EXPECT_EQ(UserId(), player);
    }
}

TEST_F(AccountSync, AppEventsWaitForConsent)
{
    struct Events final : IFBEvents
    {
        // Counts into a variable of the test, because the object itself is given away to
        // IFBEvents.
        explicit Events(int& count) : starts(count) {}
        void StartApp() override { ++starts; }
        int& starts;
    };
    int starts = 0;
    Sl::Get<GdprManager>()->SetConsent(false);
    IFBEvents::Install(std::make_unique<Events>(starts));
    // Neither this check nor a repeated refusal may start the events. Only the consent given
    // afterwards does, and just once.
    facebook->CheckConsent();
    Sl::Get<GdprManager>()->SetConsent(false);
    EXPECT_EQ(starts, 0);
    Sl::Get<GdprManager>()->SetConsent(true);
    EXPECT_EQ(starts, 1);
    // The installed object refers to the local counter, so it has to be replaced before the test
    // returns.
    IFBEvents::Install(std::make_unique<IFBEvents>());
}
