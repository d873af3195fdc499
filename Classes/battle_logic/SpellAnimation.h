#pragma once

#include "game_views/ViewNode.h"

#include <map>
#include <memory>

class MapLayers;

namespace Lib
{
namespace RSX
{
enum class Position : uint8_t; // schemas/spells_generated.h
}
namespace Spell
{
struct Type;
}
} // namespace Lib

namespace Battle
{
/// What shows of one cast of a spell. Its nodes leave the map with it.
class SpellAnimation
{
public:
    /// Makes the view that the type's name asks for, else one from the type's clips. Null when there is nothing to
    /// show. The view calls back when it is over, and must outlive that call.
    static std::unique_ptr<SpellAnimation> Create(const Lib::Spell::Type& type, std::function<void()> onOver);
    virtual ~SpellAnimation();

    void PlaceOnMap(const engine::Vec2& cell, const MapLayers& layers);
    virtual void OnSpellEnded() { End(); }

protected:
    /// Builds the pictures and starts them. False when it can't.
    virtual bool PlayAnimations(const Lib::Spell::Type& type) = 0;
    /// The node for a position, made when first asked for. Ask for it before the view is placed on the map.
    ViewNode* GetNode(Lib::RSX::Position position);
    void End();

    bool m_ended = false;

private:
    std::function<void()> m_onOver;
    std::map<Lib::RSX::Position, engine::RefPtr<ViewNode>> m_nodes;
};
} // namespace Battle
