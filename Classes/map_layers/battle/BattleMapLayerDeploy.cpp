// How fingers become units and spells.

#include "dialogs/vorlaith/battle/BattleGuiLayer.h"
#include "engine/input/Touch.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/village/GameObjectView.h"
#include "haxe/IBattleWrapper.h"
#include "map_layers/battle/BattleMapLayer.h"
#include "map_layers/battle/SpellAim.h"
#include "utils/Localization.h"

using namespace engine;
using GameCore::Map;

namespace
{
constexpr float c_holdDelay = 0.5f; // seconds
constexpr float c_tapSlack = 20;    // points that a tapping finger may move
constexpr int c_searchRadius = 4;   // cells

/// Seconds between two units, by the seconds that the finger has rested.
float RepeatInterval(float holdTime)
{
    return holdTime < 1.5f ? 0.2f : holdTime < 2.5f ? 0.1f : holdTime < 3.5f ? 0.05f : 0.01f;
}

bool TutorialAllows(const char* element)
{
    return SimpleGuiElement::IsEnabled("BattleMap", element);
}
} // namespace

// Commands

bool BattleMapLayer::IsOpenForUnits(const Vec2& cell) const
{
    const bool inArea = !m_deployArea || (m_deployArea->contains(cell) && m_deployArea->contains(cell + Vec2(1, 1)));
    return inArea && Isometry::inField(cell.x, cell.y) && !m_battleManager->IsAtBuilding(Map::Index(cell));
}

bool BattleMapLayer::DoDeployUnit(const Vec2& cell, int typeId, int army)
{
    if (!m_battle->IsReady() || m_battle->IsFinished())
        return false;
    const std::optional<Vec2> place = IsOpenForUnits(cell) ? FindFreeCellNear(cell) : std::nullopt;
    place ? SpawnUnit(*place, typeId, army) : RefuseDeploy();
    return place.has_value();
}

/// The cell itself, else the first on the squares around it, each walked from its top corner.
std::optional<Vec2> BattleMapLayer::FindFreeCellNear(const Vec2& cell) const
{
    const auto isFree = [this](const Vec2& place) {
        return Isometry::inField(place.x, place.y) && !GetOccupiedForUnitCells().contains(Map::Index(place));
    };
    if (isFree(cell))
        return cell;
    for (int radius = 1; radius <= c_searchRadius; ++radius)
    {
        Vec2 place = cell - Vec2(1, 1) * float(radius);
        for (const Vec2& direction : {Vec2(1, 0), Vec2(0, 1), Vec2(-1, 0), Vec2(0, -1)})
            for (int step = 0; step < 2 * radius; ++step, place += direction)
                if (isFree(place))
                    return place;
    }
    return std::nullopt;
}

void BattleMapLayer::SpawnUnit(const Vec2& cell, int typeId, int army)
{
    if (!m_gui)
        return;
    const int x = int(cell.x);
    const int y = int(cell.y);
    if (typeId > 0)
    {
        m_battle->Spawn(typeId, x, y, army);
        return m_gui->OnUnitDeployed(army, typeId);
    }
    if (m_deployMode == DeployMode::ClanUnits)
        m_battle->DeployClanHelp(x, y);
    else if (m_deployId != 0 && utils::GameObjectView::UnitViewCanBeCreated(m_deployId))
        m_battle->Spawn(m_deployId, x, y, m_deployArmy);
    m_gui->OnSelectedDeployed();
}

void BattleMapLayer::RefuseDeploy()
{
    if (m_gui)
        m_gui->AddNotification(tr("T_CANT_DEPLOY_THERE"));
    ShowBound();
}

void BattleMapLayer::DeployMagic(const Vec2& cell)
{
    if (!m_battle->IsReady() || m_battle->IsFinished() || !Isometry::inField(cell.x, cell.y))
        return;
    m_battle->DeployMagic(m_deployId, int(cell.x), int(cell.y), m_deployArmy);
    if (m_gui)
        m_gui->OnSelectedDeployed();
}

// The resting finger

BattleMapLayer::HoldAction BattleMapLayer::HoldActionOf(DeployMode mode)
{
    switch (mode)
    {
    case DeployMode::ArmyUnit:
    case DeployMode::ExtraUnit:
        return HoldAction::Repeat;
    case DeployMode::ArmySpell:
    case DeployMode::ExtraSpell:
        return HoldAction::Aim;
    default:
        return HoldAction::None;
    }
}

void BattleMapLayer::OnDeployModeChanged(DeployMode mode, int typeId, int army)
{
    m_deployMode = mode;
    m_deployId = typeId;
    m_deployArmy = army;
    if (m_holdAction != HoldAction::None && m_holdAction != HoldActionOf(mode))
        ForgetTouch();
    else if (m_holdAction == HoldAction::Aim)
        m_spellAim->Reset(m_savedTouch->location(), typeId);
}

void BattleMapLayer::UpdateHold(float elapsed)
{
    if (!m_savedTouch || (m_holdTime += elapsed) <= c_holdDelay)
        return;
    const HoldAction wanted = TutorialAllows("Deploy") ? HoldActionOf(m_deployMode) : HoldAction::None;
    if (wanted != m_holdAction)
    {
        if (m_holdAction != HoldAction::None)
            return ForgetTouch();
        m_holdAction = wanted;
        m_mayShowError = true;
        if (wanted == HoldAction::Aim)
        {
            if (!m_spellAim)
                GetLayer(MapZOrder::Overlays)->addChild(m_spellAim = SpellAim::Create(*this));
            m_spellAim->Reset(m_savedTouch->location(), m_deployId);
        }
    }
    if (m_holdAction == HoldAction::Repeat)
        DeployRepeatedly(elapsed);
}

void BattleMapLayer::DeployRepeatedly(float elapsed)
{
    const float interval = RepeatInterval(m_holdTime);
    if (int(m_holdTime / interval) <= int((m_holdTime - elapsed) / interval))
        return;
    const Vec2 cell = CellAt(m_savedTouch->location());
    if (m_mayShowError || (IsOpenForUnits(cell) && FindFreeCellNear(cell)))
        m_mayShowError = DoDeployUnit(cell, m_deployId, m_deployArmy);
}

void BattleMapLayer::CancelSpellAim()
{
    if (m_holdAction == HoldAction::Aim)
        ForgetTouch();
}

void BattleMapLayer::ForgetTouch()
{
    if (std::exchange(m_holdAction, HoldAction::None) == HoldAction::Aim)
        m_spellAim->ClearAim();
    m_savedTouch = nullptr;
}

// Touches

bool BattleMapLayer::HasSavedTouch(const std::vector<Touch*>& touches) const
{
    return m_savedTouch && std::ranges::find(touches, m_savedTouch.get()) != touches.end();
}

void BattleMapLayer::onTouchesBegan(const std::vector<Touch*>& touches, Event* event)
{
    if (gettouches().empty() && touches.size() == 1)
    {
        QX_ASSERT(!m_savedTouch, "Allready have saved touch");
        ForgetTouch();
        m_savedTouch = touches.front();
        m_holdTime = 0;
    }
    else if (m_holdAction == HoldAction::None)
        ForgetTouch(); // two fingers zoom
    BattleMapLayerBase::onTouchesBegan(touches, event);
}

void BattleMapLayer::onTouchesMoved(const std::vector<Touch*>& touches, Event* event)
{
    if (m_holdAction == HoldAction::Aim)
        m_spellAim->OnTouchMoved(m_savedTouch->location());
    else if (m_holdAction == HoldAction::None && m_savedTouch &&
             m_savedTouch->location().distance(m_savedTouch->startLocation()) > c_tapSlack)
        ForgetTouch();

    const bool isBusy = m_holdAction != HoldAction::None && gettouches().size() < 2;
    if (!isBusy && TutorialAllows("MapScroll"))
        BattleMapLayerBase::onTouchesMoved(touches, event);
}

void BattleMapLayer::onTouchesEnded(const std::vector<Touch*>& touches, Event* event)
{
    if (HasSavedTouch(touches))
        OnReleased(m_savedTouch->location());
    BattleMapLayerBase::onTouchesEnded(touches, event);
}

void BattleMapLayer::onTouchesCancelled(const std::vector<Touch*>& touches, Event* event)
{
    if (HasSavedTouch(touches))
        ForgetTouch();
    BattleMapLayerBase::onTouchesCancelled(touches, event);
}

void BattleMapLayer::OnReleased(const Vec2& point)
{
    const Vec2 cell = CellAt(point);
    const HoldAction action = std::exchange(m_holdAction, HoldAction::None);
    const bool drops = action == HoldAction::Aim ? m_spellAim->OnTouchEndedCanCast(point) : action == HoldAction::None;
    ForgetTouch();
    if (!drops || m_deployMode == DeployMode::None || !TutorialAllows("Deploy"))
        return;
    if (HoldActionOf(m_deployMode) == HoldAction::Aim)
        DeployMagic(cell);
    else
        DeployUnit(cell);
}
