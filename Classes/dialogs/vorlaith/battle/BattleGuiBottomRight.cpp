#include "dialogs/vorlaith/battle/BattleGuiBottomRight.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/army/RevengeManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/GameObject.h"
#include "haxe/BattleData.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include "schemas/units_generated.h"

using namespace engine;
using Battle::BattleType;

CCB_CLASS(BattleGuiBottomRight);

namespace
{
bool CanPayBattle()
{
    return gc()->GetGameInfo().GetResource(c_resourceGold) >= ChangeSceneManager::GetBattlePrice();
}

bool IsFoolsMission(int missionId)
{
    const std::string id = std::to_string(missionId);
    const GameLib& lib = *gc()->GetGameLib();
    const auto* mission = lib.IsHiddenMission(id) ? lib.GetMission(id) : nullptr;
    return mission && mission->mapKey.starts_with("fools");
}

const char* GetStarPicture(BattleType type)
{
    return type == BattleType::Bastion   ? "star_red.png"
           : type == BattleType::Mission ? "star_green.png"
                                         : "star_blue.png";
}
} // namespace

BattleGuiBottomRight* BattleGuiBottomRight::CreateFromCCB()
{
    return Dialogs().Create<BattleGuiBottomRight>("battle_gui_bot.ccbi");
}

void BattleGuiBottomRight::OnLoaded()
{
    for (Node* star : GetStars())
        star->setVisible(false);
    ShowUnitCounts();
    OnProgress(0);
    m_nextCost->setString(FormatGrouped(ChangeSceneManager::GetBattlePrice()));
    m_nextEnabled = !Sl::Get<RevengeManager>()->IsRevengeToggled();
    m_nextNode->setVisible(false);
}

void BattleGuiBottomRight::OnStarted()
{
    m_nextTap.drop = TapArea::Drop::OnLeaving;
    m_nextTap.onPress = [this](bool pressed) { m_nextNode->setScale(pressed ? 1.1f : 1.0f); };
    m_nextTap.onTap = [this] { OnNextButton(); };
    m_nextTap.Listen(m_nextNode.GetNode(), true);
}

void BattleGuiBottomRight::InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle)
{
    if (!QX_ASSERT(battle && battle->IsReady(), "battle is not ready"))
        return;
    m_battle = battle;
    for (Node* star : GetStars())
    {
        star->removeAllChildren();
        utils::image::StretchImageIntoNode(star, GetStarPicture(battle->GetData().type));
    }

    Battle::IEvents& events = battle->GetEvents();
    AddConnection(gc()->GetCantStartBattle().Connect([this] { AllowNext(true); }));
    AddConnection(events.OnProgress().Connect([this](int percent) { OnProgress(percent); }));
    AddConnection(events.OnStar().Connect([this](int stars) { OnStar(stars); }));
    AddConnection(
        events.OnObjectAdded().Connect([this](const GameObject& object) { CountUnit(object, m_unitsAdded); }));
    AddConnection(events.OnObjectDied().Connect([this](const GameObject& object) { CountUnit(object, m_unitsDied); }));

    m_nextAllowedForMission = IsFoolsMission(battle->GetInfo().targetId) && CanPayBattle();
    Update(0);
}

void BattleGuiBottomRight::SetReplayMode()
{
    m_isReplay = true;
    m_nextNode->setVisible(false);
    m_battleModeLabel->setString(tr("T_BATTLE_MODE_REPLAY"));
    m_nodeStarsCounts->setPositionY(0); // there is no deploy pane below it
}

void BattleGuiBottomRight::Update(float)
{
    m_nextNode->setVisible(OffersNextTarget());
}

bool BattleGuiBottomRight::OffersNextTarget() const
{
    if (m_isReplay || !m_battle || m_battle->IsStarted() || m_battle->IsCompleted() ||
        Sl::Get<RevengeManager>()->IsRevengeToggled())
        return false;
    const BattleType type = m_battle->GetData().type;
    return type == BattleType::Mission ? m_nextAllowedForMission : type == BattleType::Pvp && CanPayBattle();
}

void BattleGuiBottomRight::OnNextButton()
{
    if (!m_nextEnabled || !OffersNextTarget())
        return;
    AllowNext(false);
    if (!Scenes().StartBattle(true))
        AllowNext(true);
    utils::sound::PlayClickSound();
}

void BattleGuiBottomRight::AllowNext(bool allow)
{
    m_nextEnabled = allow;
    (allow ? renderNormal : renderGrey)(m_spriteNext.GetNode(), true);
}

std::array<Node*, 3> BattleGuiBottomRight::GetStars() const
{
    return {m_nodeStar1.GetNode(), m_nodeStar2.GetNode(), m_nodeStar3.GetNode()};
}

void BattleGuiBottomRight::OnStar(int stars)
{
    if (stars > 3)
        return;
    for (int index = stars - 1; index >= 0; --index)
    {
        Node* star = GetStars()[size_t(index)];
        if (star->isVisible())
            continue;
        star->setVisible(true);
        RecursiveSetOpacity(star, 0);
        star->runAction(RecursiveFadeTo::create(1, 255));
        scheduleOnce([](float) { SoundHelper::GetDension()->PlaySoundForce("sound/BattleStarReached.mp3"); }, 0,
                     "star_sound"); // once, however many appear in a frame
    }
}

void BattleGuiBottomRight::OnProgress(int percent)
{
    m_damageLabel->setString(std::to_string(percent) + "%");
}

void BattleGuiBottomRight::CountUnit(const GameObject& object, int& counter)
{
    if (!IsCountedUnit(object))
        return;
    ++counter;
    ShowUnitCounts();
}

void BattleGuiBottomRight::ShowUnitCounts()
{
    m_labelInBattleAmount->setString(std::to_string(m_unitsAdded - m_unitsDied));
    m_labelDeadAmount->setString(std::to_string(m_unitsDied));
}

void BattleGuiBottomRight::PrepareOrientationAdapter(GuiOrientationAdapter* adapter)
{
    if (!adapter)
        return;
    const ScreenOffset& insets = utils::screen::GetOffset();
    if (m_isReplay)
        m_battleModeLabel->setPositionY(m_battleModeLabel->positionY() + insets.bottomInset);
    else
        m_panel->setPositionY(m_panel->positionY() + std::max(insets.bottomInset, insets.minSideInset / 2));

    const auto keepClear = [&](Node* node, float atLeast) {
        bool hitLeft = false, hitRight = false;
        GuiOrientationAdapter::GetShiftsBool(node, Orientation::Right, hitLeft, hitRight);
        adapter->AddElementShift(node, {-std::max(atLeast, hitLeft ? insets.zone1Depth : 0), 0},
                                 {-std::max(atLeast, hitRight ? insets.zone0Depth : 0), 0});
    };
    keepClear(m_nextNode.GetNode(), 0);
    keepClear(m_nodeStarsCounts.GetNode(), m_isReplay ? 2 * insets.minSideInset : 0);
}
