#include "account/SocialNetwork.h"
#include "dialogs/vorlaith/system/InviteMoreDialog.h"
#include "platform/Sharing.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/JavaSide.h"

namespace
{
struct Facebook final : SocialNetwork
{
    bool IsFacebook() const override { return true; }
};

struct Apps final : Sharing
{
    explicit Apps(std::vector<std::string>& sent) : texts(sent) {}
    bool CanOpenWhatsappWithText(const std::string&) override { return hasWhatsapp; }
    void OpenWhatsappWithText(const std::string& text) override { texts.push_back("WhatsApp: " + text); }
    void Share(const std::string& title, const std::string& subject, const std::string& message) override
    {
        texts.push_back(title + ", " + subject + ", " + message);
    }

    // Static, because the object itself is handed over to Sharing and the test keeps no pointer to
    // it. The texts go to a vector of the test for the same reason.
    static inline bool hasWhatsapp = true;
    std::vector<std::string>& texts;
};

void ShowInvitation(Driver& game)
{
    auto* panel = InviteMoreDialog::create("Invite your friends");
    ASSERT_TRUE(panel);
    panel->setPosition(200, 200);
    game.TopWindow().addChild(panel, 10);
}
} // namespace

TEST(Friends, AreInvitedByATextInOtherApps)
{
    Driver game("grown");
    if (!JavaSide::IsAlwaysThere())
        EXPECT_FALSE(InviteMoreDialog::create("Invite")) << "nobody to invite without Facebook";

    SocialNetwork::Install(std::make_unique<Facebook>());
    std::vector<std::string> sent;
    Sharing::Install(std::make_unique<Apps>(sent));
    ShowInvitation(game);
    game.Picture("both");
    game.SeeNo("m_nodeCopyUrl");
    game.Tap("m_nodeWhatsapp");
    game.Tap("m_nodeShare");
    const std::string message = tr("T_INVITATION_MESSAGE");
    EXPECT_EQ(sent, (std::vector{"WhatsApp: " + message,
                                 tr("T_INVITATION_TITLE") + ", " + tr("T_INVITATION_SUBJECT") + ", " + message}));

    // The panel is made anew after the change, so that it chooses its buttons again.
    game.See("InviteMoreDialog").removeFromParent();
    Apps::hasWhatsapp = false;
    ShowInvitation(game);
    game.Picture("share_only");
    game.SeeNo("m_nodeWhatsapp");
    game.Tap("m_nodeShare");
    EXPECT_EQ(sent.size(), 3u);
    // The plain objects return before the test ends, because Apps refers to the local vector and
    // would outlive it.
    SocialNetwork::Install(std::make_unique<SocialNetwork>());
    Sharing::Install(std::make_unique<Sharing>());
}
