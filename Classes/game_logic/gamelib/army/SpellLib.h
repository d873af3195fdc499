#pragma once

#include "common/utils/Json.h"
#include "engine/base/Geometry.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>

namespace Lib
{
namespace Spell
{
// schemas/spells_generated.h
struct Info;
struct Level;
struct Spells;
struct Type;
} // namespace Spell

/// The spells with their levels.
class SpellLib
{
public:
    using Infos = FlatList<Spell::Info>;

    /// How units look that a spell makes bigger.
    struct GrowEffect
    {
        float scale = 1;
        engine::Color3B tint{255, 255, 255};
    };

    SpellLib();
    void LoadFromJson(const JsonValue& root);

    // Null when there is no such thing. Ids and levels count from 1; lower ones are reported.

    const Infos* GetAllSpells() const;
    const Spell::Info* GetSpellInfo(int id) const;
    const Spell::Type* GetSpellType(int id) const;
    const Spell::Level* GetSpellLevel(int id, int level) const;

    const GrowEffect& GetGrowEffect() const { return m_growEffect; }
    /// From which castle on the player hears of new spells.
    int32_t GetSpellNewsMinCastleLevel() const { return m_spellNewsMinCastleLevel; }

private:
    FlatRoot<Spell::Spells> m_file;
    GrowEffect m_growEffect;
    int32_t m_spellNewsMinCastleLevel = -1;
};

/// What one cast does with all its hits; 0 without a level.
int32_t GetOverallSpellDamage(const Spell::Level* level);
/// Writes the names of the animations to the log.
void LogSpellAssetData(const Spell::Type* type);
} // namespace Lib

inline const Lib::SpellLib& SpellTable()
{
    return *Lib::Loc::Get<Lib::SpellLib>();
}
