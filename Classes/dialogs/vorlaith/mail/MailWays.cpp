// What leads to the mail and the news: the home screen, gift buildings, news, perk tasks and the greetings after login.
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/home/HomeButtons.h"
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
    static void Open(GameBuilding&)
    {
        // TODO(PromoRewardDialog): ShowGiftBuildingGift with the building's server id.
    }
};

void OnMenuMessage()
{
    // TODO(MessageDialog): unless it is the current dialog, create "message_dialog.ccbi", SetEnabledTab(0), and push it
    // with CloseCurrent.
}

/// The ident of the news to tell now, or an empty text.
std::string FindNews()
{
    const int64_t now = gc()->GetTime(0);
    for (const auto& news : Sl::Get<MessageManager>()->GetNewsMessages())
    {
        if (news->start < now && now < news->end && Sl::Get<UpdateNewsManager>()->GetNewsInfoByIdent(news->ident))
            return news->ident;
    }
    return {};
}

CCBLayer* ShowNews()
{
    // TODO(NewsScrollDialog): create "news_scroll_dialog.ccbi", send the event "NewsScrollDialog" with news_id (the
    // content's ident) and news_window_shown "auto", SetData(GetNewsInfoByIdent(FindNews())), and return it.
    return nullptr;
}

CCBLayer* ShowGifts()
{
    // TODO(MessageDialog): return "message_dialog.ccbi" on its gifts tab (3).
    return nullptr;
}
} // namespace

BUILDING_MENU(Gift, GiftBuildingGuiMenu, [](const GameBuilding& building) {
    return BuildingHasClass(building, Class::Gift) && building.GetBuildingInfo().IsCompleted() &&
           !GiftBuildingsManager::IsBuildingFarmed(&building);
});
HOME_BUTTON("OnMenuMessage", OnMenuMessage);
GREETING("UpdateWindow", {[] { return !FindNews().empty(); }, ShowNews, FindNews});
GREETING("GetGiftWindow",
         {[] { return !tutor::Enabled() && Sl::Get<MessageManager>()->GetGiftMessagesCount() != 0; }, ShowGifts});

void MailAction::DoAction()
{
    Report("mail", {{"mode", mode == c_presents ? "presents" : "mail"}});
    // TODO(MessageDialog): unless one is the current dialog, create "message_dialog.ccbi", SetEnabledTab(mode) and push
    // it with DialogAction::CloseCurrent.
}
