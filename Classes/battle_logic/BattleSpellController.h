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

    /// Shows a spell, in place of one with the same id. Does nothing for a spell without pictures.
    void CreateSpellView(const SpellData& spell, const MapLayers& layers);
    /// Ends the view of a spell, if the spell's type wants that. Other views play to their own end.
    void SpellEnded(int id, int typeId);

private:
    /// Removes a view in the next frame, since the view itself asks for it.
    void RemoveSpellView(int id);

    std::unordered_map<int, std::unique_ptr<SpellAnimation>> m_spellViews; // by the id of the cast
};
} // namespace Battle
