// What leads to the mail and the news: the home screen, gift buildings, news, perk tasks and the greetings after login.
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/home/HomeButtons.h"
#include "dialogs/vorlaith/mail/MessageDialog.h"
#include "dialogs/vorlaith/mail/NewsScrollDialog.h"
#include "dialogs/vorlaith/mail/PromoRewardDialog.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/mail/UpdateNewsManager.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "promo_actions/InfoWindowAction.h"
#include "schemas/buildings_generated.h"

using GameBuildingHelpers::BuildingHasClass;
using Lib::Buildings::Class;
using namespace gui_action;

namespace
{
class GiftBuildingGuiMenu final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding& building) override
    {
        const bool closed = Sl::Get<GiftBuildingsManager>()->IsPromoEventActive();
        if (!closed && GiftBuildingsManager::IsBuildingFarmed(&building))
            return;
        if (GuiMenuButton* button = AddButton({"T_COLLECT", "gift_icon.png", WithBuilding(Open)}))
            button->SetEnabled(!closed);
    }
    static void Open(GameBuilding& building) { PromoRewardDialog::ShowGiftBuildingGift(building.GetServerId()); }
};

/// The ident of unread news to tell now, or an empty text.
std::string FindNews()
{
    const int64_t now = gc()->GetTime(0);
    for (const auto& news : Mail().GetNewsMessages())
    {
        if (news->start < now && now < news->end && !Mail().IsReadNews(news->ident) &&
            Sl::Get<UpdateNewsManager>()->GetNewsInfoByIdent(news->ident))
            return news->ident;
    }
    return {};
}

CCBLayer* ShowNews()
{
    return NewsScrollDialog::CreateForGreeting(FindNews());
}

CCBLayer* ShowGifts()
{
    return MessageDialog::Create(MessageDialog::Mode::Post);
}
} // namespace

BUILDING_MENU(Gift, GiftBuildingGuiMenu, [](const GameBuilding& building) {
    return BuildingHasClass(building, Class::Gift) && building.GetBuildingInfo().IsCompleted() &&
           !GiftBuildingsManager::IsBuildingFarmed(&building);
});
HOME_BUTTON("OnMenuMessage", [] { MessageDialog::ShowDialog(MessageDialog::Mode::Auto); });
GREETING("UpdateWindow", {[] { return !FindNews().empty(); }, ShowNews, FindNews});
GREETING("GetGiftWindow", {[] { return !tutor::Enabled() && Mail().GetGiftMessagesCount() != 0; }, ShowGifts});

void MailAction::DoAction()
{
    Report("mail", {{"mode", mode == c_presents ? "presents" : "mail"}});
    MessageDialog::ShowDialog(MessageDialog::Mode(mode));
}
