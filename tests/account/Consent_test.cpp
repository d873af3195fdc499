/*
 * Checks when the player is asked for his consent and what his answer leads to. The fixture starts
 * the loading state that puts the question, and Wait drives it together with the stage until the
 * window is there. The tests then accept, close or refuse, and look at both the manager and the
 * loading state.
 */
#include "account/GdprDialog.h"
#include "account/GdprLoadingState.h"
#include "account/GdprManager.h"
#include "account/SyncServiceManager.h"
#include "common/utils/JsonHelper.h"
#include "engine/files/Store.h"
#include "network/GameProtocol.h"
#include "support/Service.h"
#include "support/WindowStage.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>

namespace
{
class Consent : public testing::Test
{
protected:
    Consent()
    {
        // Cleared before the manager is made, so that an answer stored by an earlier test doesn't
        // count here.
        engine::store::set("gdpr_consent_tag", 0);
        manager = std::make_unique<Service<GdprManager>>(&protocol);
        question.Start();
        Wait();
    }

    void Wait()
    {
        for (int i = 0; i < 4; ++i)
        {
            question.Update(0.3f);
            stage.step();
        }
    }

    GdprDialog* Window() const { return dynamic_cast<GdprDialog*>(stage.dialogs.GetCurrentDialog()); }

    // The time goes into the JSON without quotes, so "null" arrives as a JSON null and not as a
    // string.
    void PolicyChanges(const char* time)
    {
        const std::string lib = std::string(R"({"rule":{"gdpr":{"lastPolicyChangeTime":)") + time + "}}}";
        (*manager)->OnGotLibData(JsonHelper::FromString(lib));
    }

    WindowStage stage;
    // Declared before the services that are given its address, so it outlives them.
    GameProtocol protocol;
    std::unique_ptr<Service<GdprManager>> manager;
    Service<SyncServiceManager> accounts{&protocol};
    Loading::GdprLoadingState question;
};
} // namespace

TEST_F(Consent, HoldsUntilThePolicyChanges)
{
    PolicyChanges("100");
    ASSERT_TRUE(Window());
    EXPECT_FALSE(question.IsFinished());
    stage.run(0.4);
    stage.shot("question");
    stage.tap(*Window()->GetElement("m_buttonAccept"));
    EXPECT_TRUE(question.IsFinished());
    EXPECT_TRUE((*manager)->GetConsent());

    // Consent was given under policy 100. No time or the same time keeps it, while 101 is a later
    // change and voids it.
    for (const auto& [time, holds] : {std::pair("null", true), {"100", true}, {"101", false}})
    {
        manager.reset();
        manager = std::make_unique<Service<GdprManager>>(&protocol); // the next start
        PolicyChanges(time);
        EXPECT_EQ((*manager)->GetConsent(), holds) << time;
    }
}

TEST_F(Consent, IsAskedForAgainWhenTheWindowGoesWithoutAnAnswer)
{
    ASSERT_TRUE(Window());
    stage.dialogs.CloseAllDialogs();
    Wait();
    EXPECT_TRUE(Window());
    EXPECT_FALSE(engine::Director::instance().isEnding());
}

TEST_F(Consent, RefusedEndsTheGameAndIsAskedForAtTheNextStart)
{
    ASSERT_TRUE(Window());
    // The back button counts as a refusal: the value stays 0, as if nobody had answered.
    stage.pressBack();
    EXPECT_TRUE(engine::Director::instance().isEnding());
    EXPECT_FALSE((*manager)->GetConsent());
    EXPECT_EQ((*manager)->GetConsentValue(), 0);
    EXPECT_FALSE(question.IsFinished());
}
