#pragma once

#include "engine/scene/Node.h"

#include <cstdint>

class BattleMapLayerBase;
class GameBuilding;

/// Shows where a spell that the player holds over the map would fall: a beam, its range, and a tint on the buildings
/// that it would hit. It is hidden where the HUD allows no cast. Points are the screen's.
class SpellAim final : public engine::Node
{
public:
    /// Makes an aim, which the caller adds to one of the map's layers.
    static SpellAim* Create(BattleMapLayerBase& map);
    explicit SpellAim(BattleMapLayerBase& map);

    /// Begins to aim, or goes on with another spell.
    void Reset(const engine::Vec2& point, int spellId);
    void OnTouchMoved(const engine::Vec2& point);
    /// Ends the aim. Returns whether the spell may be cast at this point.
    bool OnTouchEndedCanCast(const engine::Vec2& point);
    void ClearAim();

private:
    engine::Node* AddClip(const char* clip);
    bool CanCast(const engine::Vec2& point) const;
    void SetAimPos(const engine::Vec2& cell);
    void HideAim();
    bool WouldHit(const GameBuilding& building) const;
    void UpdateHighlights() const;

    BattleMapLayerBase& m_map;
    engine::Node* m_range; // null without its clip
    int m_radius = 0;      // cells
    uint32_t m_targetMask = 0;
    engine::Vec2 m_cell;
};
