#pragma once

#include <memory>
#include <unordered_map>

class MapLayers;

namespace Battle
{
class SpellAnimation;
struct SpellData;

/// Shows the spells that are cast in one battle.
class BattleSpellController
{
public:
    BattleSpellController();
    ~BattleSpellController();

    /// In place of a view with the same id. A spell without pictures gets none.
    void CreateSpellView(const SpellData& spell, const MapLayers& layers);
    /// Only some types end their view; the others play to their own end.
    void SpellEnded(int id, int typeId);

private:
    /// In the next frame: the view itself asks for it.
    void RemoveSpellView(int id);

    std::unordered_map<int, std::unique_ptr<SpellAnimation>> m_spellViews; // by the id of the cast
};
} // namespace Battle
