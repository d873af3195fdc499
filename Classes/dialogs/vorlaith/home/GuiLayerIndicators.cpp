// What the home screen shows of the player.

#include "dialogs/vorlaith/home/GuiLayer.h"

#include "battle_pass/windows/BattlePassGUI.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/daily_quest/DailyQuestGUI.h"
#include "dialogs/vorlaith/home/ProgressBarWithMax.h"
#include "dialogs/vorlaith/perks/PerksPopup.h"
#include "dialogs/vorlaith/upgrade/BuildingUpgradeSelector.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/daily_quest/DailyQuestManager.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/perks/PerksLib.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingManager.h"
#include "shop/LotsLib.h"
#include "shop/PurchaseManager.h"
#include "utils/NumberFormat.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using namespace engine;

namespace
{
/// The words by which the layout's nodes of a resource are named.
struct ResourceRow
{
    int id;
    const char* bar;
    const char* icon;
};

constexpr ResourceRow c_resourceRows[] = {
    {c_resourceStarMoney, "Starmoney", "m_spriteStarmoneyIcon"},
    {c_resourceGold, "Coins", "m_spriteCoinIcon"},
    {c_resourceFood, "Food", "m_spriteFoodIcon"},
    {c_resourceSand, "Sand", "m_spriteSandIcon"},
};

struct BarNodes
{
    BarNodes(const CCBElement& layout, const std::string& name)
        : filling(dynamic_cast<NineSlice*>(layout.GetElement("m_spriteProgress" + name))),
          label(dynamic_cast<Label*>(layout.GetElement("m_label" + name))),
          element(layout.GetElement("m_spriteProgress" + name + "Element"))
    {
        QX_ASSERT(filling && label, "The layout lacks the bar %s", name.c_str());
    }

    NineSlice* filling;
    Label* label;
    Node* element; // not every bar has one
};

/// What leads to the next level; at the top the bar is full.
int64_t FullExperience(const GameInfo& player)
{
    const GameLib& lib = *gc()->GetGameLib();
    const bool isTop = player.GetLevel() >= lib.GetLevelOfExperience(INT64_MAX);
    return isTop ? player.GetExperience() : lib.GetLevelExperience(player.GetLevel());
}

bool TutorialShows(const char* element)
{
    return SimpleGuiElement::IsVisible("GuiLayer", element);
}

Action* SpringTo(const Vec2& position)
{
    return easeElasticOut(MoveTo::create(0.5f, position), 1);
}
} // namespace

void GuiLayer::MakeBars()
{
    m_sandRowY = m_nodeSand->positionY();
    m_starmoneyRowY = m_nodeStarmoney->positionY();
    for (const ResourceRow& row : c_resourceRows)
    {
        const BarNodes bar(*this, row.bar);
        if (Node* icon = GetElement(row.icon); icon && bar.filling && bar.label)
            m_resourceBars.push_back(
                std::make_unique<ProgressBarWithMax>(row.id, *bar.filling, *bar.label, bar.element, *icon));
    }

    const BarNodes experience(*this, "Exp");
    if (!experience.filling)
        return;
    m_experienceBar = std::make_unique<ProgressBarScale9>(*experience.filling);
    m_experienceBar->SetLabel(experience.label);
    m_experienceBar->SetElement(experience.element);
    m_experienceBar->SkipNextAnimation();
}

void GuiLayer::UpdateResources()
{
    UpdateSandRow();
    for (const auto& bar : m_resourceBars)
        bar->Update();
}

/// Until there is sand, the premium currency stands in its row.
void GuiLayer::UpdateSandRow()
{
    const bool hasSand = Buildings().IsSandAvailable();
    if (hasSand == m_nodeSand->isVisible())
        return;
    m_nodeSand->setVisible(hasSand);
    m_nodeStarmoney->stopAllActions();

    if (hasSand && !m_orientationAdapter)
    {
        const Vec2 place(m_nodeStarmoney->positionX(), m_sandRowY);
        m_nodeSand->stopAllActions();
        m_nodeSand->setPositionX(-2 * m_nodeSand->contentSize().width);
        m_nodeSand->runAction(Sequence::create(Delay::create(0.3f), SpringTo(place)));
        m_nodeStarmoney->runAction(SpringTo({place.x, m_starmoneyRowY}));
        return;
    }
    if (m_orientationAdapter)
        m_orientationAdapter->Clear();
    m_nodeStarmoney->setPositionY(hasSand ? m_starmoneyRowY : m_sandRowY);
    PrepareOrientationAdapter();
}

void GuiLayer::UpdateInfo()
{
    const GameInfo& player = gc()->GetGameInfo();
    UpdateLabel(m_labelAttack, tr("T_HOME_MENU_ATTACK"));
    UpdateLabel(m_labelShop, tr("T_HOME_MENU_SHOP"));
    UpdateLabel(m_pvpLabel, FormatGrouped(player.GetPvpScore()));
    UpdateLabel(m_labelLevel, std::to_string(player.GetLevel()));
    if (m_experienceBar)
    {
        m_experienceBar->SetMaxVal(FullExperience(player));
        m_experienceBar->AnimateValue(player.GetExperience(), 1);
    }
    UpdateSandRow();
    for (const auto& bar : m_resourceBars)
    {
        bar->UpdateLimit();
        bar->RefreshLocale();
    }

    Sl::Get<ProtectionManager>()->SetTimeLeft(player.GetProtectionExpireTime());
    UpdateProtectionInfo();
    UpdateBuildersCount();
    UpdateMessageCount();
    UpdatePerks();
    m_chat->UpdateUnreadMessages();
    if (auto* list =
            dynamic_cast<BuildingUpgradeSelector*>(m_nodeBuildingSelector->childByName("BuildingUpgradeSelector")))
        list->UpdateUI();
}

void GuiLayer::UpdateBuildersCount()
{
    const BuildingManager& buildings = Buildings();
    const int free = std::max(buildings.GetBuilders() - buildings.GetBuildersInUse(), 0);
    UpdateLabel(m_buildersLabel, std::to_string(free) + "/" + std::to_string(buildings.GetBuilders()));
    m_addBuilderButton->setVisible(Shop().CanUpgradeBuildersHouse());
}

void GuiLayer::UpdateProtectionInfo()
{
    const int64_t left = Sl::Get<ProtectionManager>()->GetTimeLeft();
    m_buttonShieldFull->setVisible(left > 0);
    m_buttonShieldEmpty->setVisible(left <= 0);
    UpdateLabel(m_protectionExpireTimeLabel, left > 0 ? utils::timeFormat::formatTime(left) : tr("M_NO_PROTECTION"));
}

void GuiLayer::UpdateMessageCount()
{
    m_newMailCount->SetNumber(Mail().GetTotalUnreadCount() + Alliance().GetInvitesCount());
    UpdateBattlePass();
}

void GuiLayer::UpdatePerks()
{
    if (tutor::Enabled() && !TutorialShows("Perks"))
        return;
    const bool isOpen = Buildings().GetCastleLevel() >= PerksTable().GetMinCastle();
    m_nodePerks->setVisible(isOpen);
    if (!isOpen || !isRunning() || std::exchange(m_followsPerks, true))
        return;

    PerksManager& perks = Perks();
    const auto count = [this, &perks] { m_popupPerks->SetNumber(perks.GetDoneTaskCount()); };
    m_connections.AddConnection(perks.GetTaskDoneSignal().Connect(count));
    count();
    PerksPopup::PushAllPopups();
    m_perkPopups = perks.GetTaskPopupSignal().Connect(PerksPopup::PushPopup);
}

void GuiLayer::UpdateLeagueIcon()
{
    const LeaguesManager& leagues = Leagues();
    const int league = leagues.GetLeagueInfo().leagueTypeId;
    Sprite* icon = leagues.GetLeagueSmallIcon(league);
    m_nodeForLeague->removeAllChildren();
    m_labelLeague->setVisible(icon != nullptr);
    SetElementVisible("m_buttonLeague", icon != nullptr);
    if (!icon)
        return;
    utils::image::StretchIntoNode(m_nodeForLeague.GetNode(), icon);
    UpdateLabel(m_labelLeague, leagues.GetLeagueDivision(league));
}

void GuiLayer::UpdateRatingsMarker()
{
    const LeaguesManager& leagues = Leagues();
    m_nodeRatingsMarker->setVisible(leagues.GetSeasonResult().isSet || leagues.IsLeagueChanged());
}

void GuiLayer::UpdateShopMarker()
{
    m_newBuildingsCount->setVisible(tutor::Enabled()
                                        ? TutorialShows("m_newBuildingsCount")
                                        : HasUnseenPearlShop() || Sl::Get<BuildMarkersManager>()->ShopHasNew());
}

bool GuiLayer::HasUnseenPearlShop()
{
    return LotsTable().IsPearlShopUnlocked() && !Purchases().IsPearlShopVisited();
}

// These two widgets are made once, and then show and hide themselves.

void GuiLayer::UpdateBattlePass()
{
    if (m_battlePass || !BattlePassGUI::IsNeeded())
        return;
    m_battlePass = BattlePassGUI::Create();
    if (m_battlePass)
        m_nodeBattlePass->addChild(m_battlePass);
}

void GuiLayer::UpdateDailyQuest()
{
    const DailyQuestManager& quest = DailyQuest();
    if (m_nodeDailyQuest->childCount() > 0 || !quest.IsAvailable() || quest.IsFarmed())
        return;
    if (auto* button = DailyQuestGUI::Create())
        m_nodeDailyQuest->addChild(button);
}
