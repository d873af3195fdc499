// What leads to the alliance: the menu of its hall, the home screen, news, perk tasks and the greetings after login.
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/alliance/AddDescriptionDialog.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/alliance/ClanSplash.h"
#include "dialogs/vorlaith/alliance/DailyMissionsRules.h"
#include "dialogs/vorlaith/army/ArmyAdditionalUnitsDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeButtons.h"
#include "dialogs/vorlaith/menus/GuiMenuBasic.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/ClanQuestLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "promo_actions/InfoWindowAction.h"
#include "utils/ResourceSprites.h"

using namespace engine;
using namespace gui_action;
using utils::image::CreateSpriteWithId;

namespace
{
// The one door to the clan window for both the home button and the hall's menu, so the two open it
// in the same way.
void ShowClanDialog()
{
    ClanDialog::ShowDialog(ClanDialog::Auto);
}

class GuiMenuClanHall final : public GuiMenuBasic
{
    using GuiMenuBasic::GuiMenuBasic;
    void AppendFunctional(const GameBuilding& building) override
    {
        // The army button goes by level and capacity alone and comes before the check for
        // completion. A hall that has a level but isn't completed still offers its army; just the
        // alliance button is held back.
        if (building.GetLevel() > 0 && ClanHelp().GetCapacityForLevel(building.GetLevel()) > 0)
            AddButton({"T_MY_CLAN_ARMY", "ipad_icon_clan_army.png", ArmyAdditionalUnitsDialog::Show, true});
        if (!building.GetBuildingInfo().IsCompleted())
            return;
        // The flag is built only once there is a button to carry it.
        if (GuiMenuButton* button = AddButton({"T_ALLIANCES", "", Open}))
            button->SetContent(CreateFlag());
    }
    static void Open() { ShowClanDialog(); }

    /// With the emblem of the player's alliance, if he has one.
    static Node* CreateFlag()
    {
        Sprite* flag = CreateSpriteWithId("ipad_icon_clan_flag.png");
        if (!flag)
            return nullptr;
        const GameInfo& player = gc()->GetGameInfo();
        // AddClanIcon is given the flag as parent, so only the stand-by emblem below is added by
        // hand. The stand-by serves a player without a clan, and one whose clan icon couldn't be
        // made.
        Sprite* emblem = player.IsInClan() ? AddClanIcon(flag, player.GetClanInfo()->icon, false) : nullptr;
        // The emblem takes 60% of the flag's width, whatever its own size: on a flag 100 wide, an
        // emblem of 150 is scaled by 0.4 and comes out 60 wide.
        if (emblem)
            emblem->setScale(0.6f * flag->contentSize().width / emblem->contentSize().width);
        else if ((emblem = CreateSpriteWithId("ipad_icon_clan_flag_element.png")))
            flag->addChild(emblem, 1);
        if (emblem)
            emblem->setPosition(flag->contentSize().width / 2, flag->contentSize().height * 0.56f);
        return flag;
    }
};

// The splash is made without being pushed, as the greeting hands it back for its caller to show.
// That leaves it to this function to tell the alliance manager.
CCBLayer* ShowAllianceSplash()
{
    CCBLayer* splash = ClanSplash::ShowDialog(false);
    Alliance().OnSplashShown();
    return splash;
}

bool WantsDailyMissionsPromo()
{
    // Meant for those who registered before the update and whose castle has reached the level in
    // the rules; whoever registered on the date itself or later doesn't get it.
    const auto& rules = Lib::Loc::Get<Lib::ClanQuestLib>()->GetPromoWindowRules();
    return gc()->GetGameInfo().GetRegistrationTime() < rules.updateDate &&
           Buildings().GetCastleLevel() >= rules.THlevel;
}

CCBLayer* ShowDailyMissionsPromo()
{
    return Dialogs().Create<DailyMissionsPromo>("DailyMissionsPromo.ccbi");
}
} // namespace

BUILDING_MENU(ClanHall, GuiMenuClanHall,
              [](const GameBuilding& building) { return building.GetTypeId() == BuildingTypes::c_clanHouse; });
HOME_BUTTON("OnMenuClan", ShowClanDialog);
GREETING("AllianceSplashWindow", {[] { return Alliance().CanShowSplash(); }, ShowAllianceSplash});
GREETING("DailyMissionsPromoWindow", {WantsDailyMissionsPromo, ShowDailyMissionsPromo});

void ClanAction::DoAction()
{
    if (!Require(*this, FindFirst(BuildingTypes::c_clanHouse), BuildingTypes::c_clanHouse))
        return;
    // Only for the report, where help goes before chat and chat before the tab, in the same order
    // as the choice below.
    const char* tabName = tab == c_searchTab ? "search" : tab == c_revengeTab ? "revenge" : "auto";
    Report("clanDialog", {{"tab", help ? "help" : chat ? "chat" : tabName}});
    // Help and chat need a clan. A player without one gets the clan window at the action's tab
    // instead, though the report still says "help" or "chat".
    if (!(help || chat) || !gc()->GetGameInfo().IsInClan())
        ClanDialog::ShowDialog(ClanDialog::Tabs(tab));
    else if (help)
        AddDescriptionDialog::ShowClanHelpRequest();
    else
        Sl::Get<ChatManager>()->ShowChat();
}
