#include "top_event/UpgradeEventBuildingBlock.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"
#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "engine/action/Actions.h"
#include "engine/input/Listener.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/village/GameBuilding.h"
#include "schemas/topEvent_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

#include <cmath>
#include <utility>

using namespace engine;

CCB_CLASS(UpgradeEventBuildingBlock);

namespace
{
constexpr int c_last = RSX::StateNode::c_lastState;
constexpr const char* c_enableUpgrade = "enableUpgradeTag";
constexpr int c_waiting = 3; // the state of a button's effect until the server has answered

void Play(const CCBMember<RSX::StateNode>& effect, int from, int to)
{
    effect->Play(from, to, false, 30);
}

void ShowResourceIcon(Node* node, int resourceId)
{
    if (resourceId > 0)
        utils::image::StretchImageIntoNode(node, "icon_resource_" + std::to_string(resourceId) + "_medium");
}

/// "120/20": what the player holds, up to a number that fits, and the price.
std::string DescribeCost(const CostPair& cost, int64_t mostShown)
{
    const int64_t held = Resources().GetResource(cost.resourceId);
    return (held > mostShown ? ">" + FormatGrouped(mostShown) : FormatGrouped(held)) + "/" + FormatGrouped(cost.amount);
}
} // namespace

UpgradeEventBuildingBlock* UpgradeEventBuildingBlock::create()
{
    return CreateTopEventWindow<UpgradeEventBuildingBlock>("UpgradeEventBuildingBlock");
}

void UpgradeEventBuildingBlock::OnLoaded()
{
    m_infoPopup->setVisible(false);
    m_chanceScale = m_labelChanceValue->scaleX();
    ListenToTouches();

    TopEventManager& event = TopEvent();
    m_connections.AddConnection(gc()->GetGotGameInfoSignal().Connect([this] { UpdateResources(); }));
    m_connections.AddConnection(event.GetUpdateSignal().Connect([this] {
        if (m_dialog && (!TopEvent().IsEnabled() || !TopEvent().GetEventBuilding()))
            m_dialog->Close();
    }));
    m_connections.AddConnection(event.GetBuildingUpgradedConnection().Connect(
        [this](int oldLevel, int newLevel, bool) { OnEventBuildingUpgraded(oldLevel, newLevel); }));

    m_labelChanceTitle->setString(tr("T_EVENT_CHANCE"));
    m_labelChanceDes->setString(tr("T_CHANCE_BTN"));
    m_labelUpgrade->setString(tr("T_EVENT_UPGRADE"));
    m_labelMaxChance->setString(tr("T_EVENT_MAX_CHANCE"));
    m_labelLevel->setString(tr("T_LVL") + ":");
    ShowResourceIcon(m_nodeForUpgradeRes.GetNode(), event.GetEventResourceId());
    ShowResourceIcon(m_nodeForChanceRes.GetNode(), event.GetElixirResourceId());
}

void UpgradeEventBuildingBlock::ListenToTouches()
{
    m_heroTap.Listen(m_nodeForNextUnlockImage.GetNode(), true);
    m_heroTap.onTap = [this] {
        if (m_shownHeroLevel > 0)
            TavernHeroInfo::Show(TopEvent().GetTopEventInfo().heroId, false, nullptr);
    };

    // The explanation takes every touch, and goes with it; only the window's close button is still to be reached.
    Node* cover = Node::create();
    addChild(cover, 999);
    OneByOneListener& touches = m_touches.Add(*cover, true);
    touches.began = [this](Touch* touch, Event*) {
        return m_infoPopup->isVisible() && m_dialog && !m_dialog->IsTouchInCloseButtonRect(touch);
    };
    touches.ended = [this](Touch*, Event*) { m_infoPopup->setVisible(false); };
}

bool UpgradeEventBuildingBlock::InitWithBuilding(const GameBuilding& building)
{
    const bool hasPrice = UpdateResources();
    UpdateChance();
    m_labelCurLevel->setString(std::to_string(building.GetLevel()));

    m_shownHeroLevel = NameNextUnlock();
    if (m_shownHeroLevel > 0)
    {
        utils::image::ClipImageIntoNode(m_nodeForNextUnlockImage.GetNode(),
                                        ArmyTile::GetAsset(TopEvent().GetTopEventInfo().heroId, false) +
                                            "_128x128.png");
        m_stateNodeNextUnlockItem->SetState(m_shownHeroLevel == 1 ? 0 : m_stateNodeNextUnlockItem->GetStateCount() - 1);
    }
    else
    {
        m_stateNodeProenix->SetState(m_stateNodeProenix->GetStateCount() - 1);
        m_labelNextUnlock->setVisible(false);
        m_stateNodeNextUnlockItem->setVisible(false);
    }
    return hasPrice;
}

// What is shown

/// False when an attempt has no price.
bool UpgradeEventBuildingBlock::UpdateResources()
{
    const TopEventInfo& info = TopEvent().GetTopEventInfo();
    const bool sellsChance = info.chanceCost.HasCost() && info.chanceCost.amount > 0;
    m_stateNodeChance->SetState(sellsChance ? 0 : 1);
    if (sellsChance)
    {
        m_labelChanceCost->setString(DescribeCost(info.chanceCost, 999));
        m_layoutChanceCost->UpdateLayout();
    }

    const bool hasPrice = QX_ASSERT(info.upgradeCost.HasCost(), "Top event building has no upgradeCost");
    m_labelUpgrade->setVisible(hasPrice);
    m_button_OnUpgrade->setVisible(hasPrice);
    if (hasPrice)
    {
        m_labelUpgradeCost->setString(DescribeCost(info.upgradeCost, 99'999));
        m_layoutUpgradeCost->UpdateLayout();
    }
    return hasPrice;
}

/// One that has risen is counted up.
void UpgradeEventBuildingBlock::UpdateChance()
{
    const float to = TopEvent().GetTopEventInfo().chance;
    const float from = std::exchange(m_shownChance, to);
    m_labelChanceValue->stopAllActions();
    m_labelChanceValue->setScale(m_chanceScale);
    if (from < 0 || from >= to)
    {
        ShowChance(to);
        return ReleaseChanceButton();
    }
    const auto count = [=, this](float progress) { ShowChance(std::lerp(from, to, progress)); };
    m_labelChanceValue->runAction(
        Sequence::create({FuncAnimation::create(count, (to - from) * 3), ScaleBy::create(0.1f, 1.2f),
                          ScaleBy::create(0.1f, 1 / 1.2f), Call::create([this] { ReleaseChanceButton(); })}));
}

void UpgradeEventBuildingBlock::ShowChance(float chance)
{
    m_labelChanceValue->setString(std::to_string(std::lround(chance * 100)) + "%");
    m_labelChanceValue->setTextColor(GetChanceColor(chance));
}

/// Returns the hero's level that is unlocked next, or 0.
int UpgradeEventBuildingBlock::NameNextUnlock()
{
    const Lib::TopEvent::LevelData* next = TopEvent().GetNextHeroUnlockLevel();
    if (!next)
        return 0;
    m_labelNextUnlock->setString(tr("T_EVENT_UPGRADE_UNLOCKS", next->level()));
    m_labelNextUnlockLevel->setString(tr("T_LVL") + " " + std::to_string(next->heroLevel()));
    return next->heroLevel();
}

void UpgradeEventBuildingBlock::UpdateBuilding(int level)
{
    UpdateResources();
    UpdateChance();
    m_labelCurLevel->setString(std::to_string(level));

    const int before = std::exchange(m_shownHeroLevel, NameNextUnlock());
    if (m_shownHeroLevel == before)
        return;
    if (m_shownHeroLevel < 1)
        Play(m_stateNodeProenix, 0, c_last);
    else if (before == 1)
        Play(m_stateNodeNextUnlockItem, 0, c_last);
}

void UpgradeEventBuildingBlock::ShowGain(int levels)
{
    m_stateNodeAddLvl->SetState(std::clamp(levels / 5, 0, 2));
    m_labelAddLevel->setString(levels > 0 ? "+" + std::to_string(levels) : tr("T_EVENT_UPGRADE_FAILED"));
    Play(m_stateNodeLvlUp, 0, c_last);
}

// An attempt

void UpgradeEventBuildingBlock::EnableUpgradeAfter(float seconds)
{
    scheduleOnce([this](float) { m_button_OnUpgrade->setEnabled(true); }, seconds, c_enableUpgrade);
}

void UpgradeEventBuildingBlock::OnUpgrade()
{
    unschedule(c_enableUpgrade);
    m_button_OnUpgrade->setEnabled(false);
    if (!TopEvent().CheckAndUpgradeTopEventBuilding())
        return EnableUpgradeAfter(1.5f);
    SoundHelper::GetDension()->PlaySound("sound/statue_upgrade01.mp3");
    Play(m_stateNodeUpgrade, 0, c_waiting);
}

/// Also for an attempt that has failed, and for levels from the store.
void UpgradeEventBuildingBlock::OnEventBuildingUpgraded(int oldLevel, int newLevel)
{
    if (m_dialog)
    {
        // The offer follows a gain in a moment; an attempt before that would lose it.
        if (newLevel > oldLevel && TopEvent().GetTopEventInfo().upSaleBillingId != 0)
        {
            m_dialogPushedConnection = Dialogs().GetDialogPushedSignal().Connect([this](CCBLayer*) {
                m_button_OnUpgrade->setEnabled(true);
                m_dialogPushedConnection.Disconnect();
            });
        }
        else
        {
            EnableUpgradeAfter(0.7f); // whoever taps twice means one attempt
        }
        m_dialog->UpdateEventBuilding(newLevel);
        Play(m_stateNodeUpgrade, c_waiting, c_last);
    }
    UpdateBuilding(newLevel);
    ShowGain(newLevel - oldLevel);
}

// A better chance

void UpgradeEventBuildingBlock::OnUpgradeChance()
{
    TopEventManager& event = TopEvent();
    m_button_OnUpgradeChance->setEnabled(false);
    Play(m_stateNodeChanceBtn, 0, c_waiting);
    if (!event.CheckAndEnlargeChance())
        return scheduleOnce([this](float) { ReleaseChanceButton(); }, 0.1f, "enableEnlargeTag");

    const int64_t elixir = Resources().GetResource(event.GetElixirResourceId());
    gc()->GetStatManager()->Event("eventChanceWindow", {{"action", "enlarge"}, {"resource", std::to_string(elixir)}});
    m_enlargeConnection = event.GetEnlargeSignal().Connect([this] { OnEnlarged(); });
}

void UpgradeEventBuildingBlock::OnEnlarged()
{
    SoundHelper::GetDension()->PlaySound("sound/dialogs/top_event/chance_enlarge.mp3");
    UpdateChance();
    m_enlargeConnection.Disconnect();
}

void UpgradeEventBuildingBlock::ReleaseChanceButton()
{
    if (m_button_OnUpgradeChance->isEnabled())
        return;
    m_button_OnUpgradeChance->setEnabled(true);
    Play(m_stateNodeChanceBtn, c_waiting, c_last);
}

void UpgradeEventBuildingBlock::OnInfo()
{
    m_infoPopup->setVisible(true);
}
