#include "map_layers/battle/SpellAim.h"

#include "dialogs/vorlaith/battle/BattleGuiLayer.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "haxe/IBattleWrapper.h"
#include "map_layers/battle/BattleMapLayerBase.h"
#include "schemas/buildings_generated.h"
#include "schemas/spells_generated.h"

using namespace engine;

SpellAim* SpellAim::Create(BattleMapLayerBase& map)
{
    return MakeView<SpellAim>(map);
}

SpellAim::SpellAim(BattleMapLayerBase& map) : m_map(map), m_range(AddClip("AnimRange"))
{
    AddClip("AimBeam");
    setVisible(false);
}

Node* SpellAim::AddClip(const char* clip)
{
    auto* player = RSX::FlatPlayer::Create("rsx/spells/SpellAim", clip);
    if (!player)
        return nullptr;
    addChild(player);
    player->PlayCurrentAnimation(RSX::Player::Looped, 0);
    return player;
}

void SpellAim::Reset(const Vec2& point, int spellId)
{
    constexpr float c_drawnRadius = 3;
    const Lib::Spell::Type* type = SpellTable().GetSpellType(spellId);
    const Lib::Spell::Level* level = Spells().GetSpellLevelInfo(spellId);
    m_targetMask = type ? uint32_t(type->boostId()) : 0;
    m_radius = level ? level->radius() : 0;
    if (m_range)
    {
        m_range->setVisible(m_radius > 0);
        m_range->setScale(float(m_radius) / c_drawnRadius);
    }
    if (BattleGuiLayer* gui = m_map.GetGui())
        gui->ShowSpellDropZone();
    CanCast(point) ? SetAimPos(m_map.CellAt(point)) : HideAim();
}

void SpellAim::OnTouchMoved(const Vec2& point)
{
    if (!CanCast(point))
        HideAim();
    else if (const Vec2 cell = m_map.CellAt(point); cell != m_cell || !isVisible())
        SetAimPos(cell);
}

bool SpellAim::OnTouchEndedCanCast(const Vec2& point)
{
    const bool canCast = CanCast(point);
    ClearAim();
    return canCast;
}

void SpellAim::ClearAim()
{
    HideAim();
    if (BattleGuiLayer* gui = m_map.GetGui())
        gui->HideSpellDropZone();
}

bool SpellAim::CanCast(const Vec2& point) const
{
    return m_map.GetGui() && m_map.GetGui()->CanCast(point, m_map.CellAt(point));
}

void SpellAim::SetAimPos(const Vec2& cell)
{
    m_cell = cell;
    setVisible(true);
    setPosition(Isometry::PositionForIsoAt(cell) - Vec2(0, Isometry::c_tileHeight / 2));
    UpdateHighlights();
}

void SpellAim::HideAim()
{
    if (!isVisible())
        return;
    setVisible(false);
    UpdateHighlights();
}

bool SpellAim::WouldHit(const GameBuilding& building) const
{
    const Rect cells = building.GetFootprint();
    const Vec2 nearest(std::max(cells.x, std::min(m_cell.x, cells.maxX() - 1)),
                       std::max(cells.y, std::min(m_cell.y, cells.maxY() - 1)));
    if (m_targetMask == 0 || building.GetHealth() <= 0 || !building.CanBeHurt() ||
        (m_cell - nearest).lengthSquared() > float(m_radius * m_radius))
        return false;
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(building);
    return type && BoostManager::CheckBoostBuilding(m_targetMask, type->buildingClass());
}

void SpellAim::UpdateHighlights() const
{
    ForEachBuilding(m_map.GetBattle()->GetObjectIterator(), [this](const GameBuilding& building) {
        GameObjectView* view = m_map.GetObjectView(&building);
        if (view && isVisible() && WouldHit(building))
            view->SetHighlightColors(255, {128, 128, 128}, {200, 0, 0, 0});
        else if (view)
            view->SetHighlightColors(255, Color3B::White, {0, 0, 0, 0});
    });
}
