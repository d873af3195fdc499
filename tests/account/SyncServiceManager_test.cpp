#include "account/SyncServiceManager.h"

#include "account/GdprManager.h"
#include "account/SignInService.h"
#include "engine/base/FunctionQueue.h"
#include "engine/base/Scheduler.h"
#include "game_logic/GameController.h"
#include "server/Secrets.h"
#include "support/GameLine.h"

#include <gtest/gtest.h>

namespace
{
std::string TokenOf(const std::string& account)
{
    return account + ":" + server::Proof("development", account);
}

/// The platform's sign-in with an account that the test chooses; answers in the next frame.
struct SignIn final : ISignInHelper
{
    bool StartSignIn() override { return Answer(account); }
    bool StartManualSignIn() override
    {
        ++manualSignIns;
        return Answer(account);
    }
    bool SignOut() override { return Answer(""); }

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

    static inline bool works = true;
    static inline std::string account;
    static inline int manualSignIns = 0;
};

class AccountSync : public testing::Test
{
protected:
    AccountSync()
    {
        SignInService::UseHelper(std::make_unique<SignIn>());
        SignIn::works = true;
        SignIn::account.clear();
        SignIn::manualSignIns = 0;
        NewDevice();
    }
    ~AccountSync() override { GameController::destroy(); }

    /// A device without credentials; the servers' players stay.
    void NewDevice()
    {
        GameController::destroy();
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
        return Pump([&] { return protocol->GetStatus().code == GameProtocol::StatusCode::Ok && IsIdle(); });
    }

    template <class Done>
    bool Pump(Done done)
    {
        return PumpUntil(
            [] {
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
        google->SendAuthenticationInfo();
        ASSERT_TRUE(Pump([&] { return Count("setAsyncDeviceInfo") > 0; }));
    }

    int Count(const std::string& call) const
    {
        const auto calls = line.server.Calls();
        return int(std::count_if(calls.begin(), calls.end(), [&](const auto& one) { return one.name == call; }));
    }

    static std::string UserId() { return CredentialsManager::Instance()->GetUserId(); }

    GameLine line;

private:
    /// All logins that were queued have been answered.
    bool IsIdle() const { return Count("login") >= 1; }
};
} // namespace

TEST_F(AccountSync, RegistersOnceAndLogsInAgain)
{
    ASSERT_TRUE(Enter());
    const std::string player = UserId();
    EXPECT_FALSE(player.empty());
    ASSERT_TRUE(Enter());
    EXPECT_EQ(UserId(), player);
    EXPECT_EQ(Count("registration"), 1);
    EXPECT_EQ(line.log.Count(CredentialsManager::Instance()->GetToken()), 0);
    EXPECT_EQ(line.log.Count(CredentialsManager::Instance()->GetPassword()), 0);
}

TEST_F(AccountSync, AnswersWithZeroCodesKeepTheAccount)
{
    ASSERT_TRUE(Enter());
    const std::string player = UserId();
    line.server.SetAnswer("checkExternalAccount", R"({"errorCode":0,"notFound":0,"id":")" + player + "\"}");
    ASSERT_TRUE(Enter());
    EXPECT_EQ(UserId(), player);
}

TEST_F(AccountSync, ASignInThatCannotStartHoldsNobodyUp)
{
    SignIn::works = false;
    EXPECT_TRUE(Enter());
}

TEST_F(AccountSync, ThePlayerChoosesBetweenTwoVillages)
{
    ASSERT_TRUE(Enter());
    Bind("anna");
    const std::string annas = UserId();

    const struct
    {
        const char* description;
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
        SignIn::account.clear();
        NewDevice();
        ASSERT_TRUE(Enter());
        const std::string guests = UserId();
        ASSERT_NE(guests, annas);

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
        EXPECT_EQ(UserId(), choice.isAnnas ? annas : guests);
    }
}

TEST_F(AccountSync, AnExpiredTokenAsksForAnotherSignIn)
{
    ASSERT_TRUE(Enter());
    Bind("anna");
    const std::string annas = UserId();

    NewDevice();
    SignIn::account = "anna";
    line.server.SetAnswer("externalAuth", R"({"errorCode":"TOKEN_EXPIRED"})");
    Sl::Get<SyncServiceManager>()->Reset();
    gc()->GetProtocol()->Register();
    ASSERT_TRUE(Pump([&] { return SignIn::manualSignIns > 0; }));
    line.server.SetAnswer("externalAuth", "");
    ASSERT_TRUE(Pump([&] { return UserId() == annas; }));
}
