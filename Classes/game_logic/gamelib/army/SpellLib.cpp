/*
 * Gives access to the spells of a flat data file by id and level, and to a few spell rules from
 * the design data. Lookups run from the whole list to one spell and from there to its type or
 * level, and null is passed along when a step finds nothing. Two free functions work on the
 * records found: one adds up the damage of a cast, the other logs the animations.
 */
#include "game_logic/gamelib/army/SpellLib.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/gamelib/FlatRecords.h"

#include "schemas/spells_generated.h"

namespace Lib
{
namespace
{
// Adding 0.5 before the cut rounds to the nearest millisecond, for times from 0 up: 0.0204 s gives
// 20 and 0.0206 s gives 21.
int Milliseconds(float seconds)
{
    return int(seconds * 1000 + 0.5f);
}

int CountHits(const Spell::Level& level)
{
    constexpr int c_leastInterval = 20;
    const int duration = Milliseconds(level.duration());
    // Without a duration the spell hits once. This comes before the check of the interval, so such
    // a spell needs none and isn't reported.
    if (duration < 1)
        return 1;
    const int interval = Milliseconds(level.repeatInterval());
    QX_ASSERT(interval >= c_leastInterval, "Some spell level(%d) repeatInterval < 0.02. Just dont.", level.level());
    // Intervals from 1 to 19 ms are reported but still used. Only below 1 ms, where the division
    // would fail, does a step of 50 ms take over: 120 ms gives 119 / 50 + 1 = 3 hits, 100 ms gives
    // 2.
    return interval >= 1 ? duration / interval : (duration - 1) / 50 + 1; // one for each begun 50 ms
}

void LogLayer(const RSX::LayeredAnimation& layer)
{
    constexpr const char* c_category = "LogSpellAssetData >>";
    const RSX::AnimationLink* link = layer.animation() ? layer.animation()->link() : nullptr;
    if (!link || !link->model() || !link->clip())
        return;
    LoggerDoLog(ILogger::Debug, c_category, "    \"rsx\": \"%s@%s\"", link->model()->c_str(), link->clip()->c_str());
    LoggerDoLog(ILogger::Debug, c_category, "  }");
}
} // namespace

SpellLib::SpellLib() : m_file("flat/spells.fl", "spell") {}

void SpellLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& rule = JsonHelper::GetValue(root, "rule");
    JsonHelper::DoForVal(rule, "growEffect", [this](const JsonValue& effect) {
        JsonHelper::ReadInt(effect, "scale", m_growEffect.scale);
        const int reddish = JsonHelper::ReadInt<int>(JsonHelper::GetValue(effect, "reddish"));
        // Red stays at 255 and the other two channels sink: 55 gives the tint 255, 200, 200. A
        // value out of range leaves the tint alone, as it wouldn't fit a byte.
        if (reddish >= 0 && reddish <= 255)
            m_growEffect.tint.g = m_growEffect.tint.b = uint8_t(255 - reddish);
    });
    JsonHelper::ReadInt(rule, "SpellNewsMinCastleLevel", m_spellNewsMinCastleLevel);
}

const SpellLib::Infos* SpellLib::GetAllSpells() const
{
    const Spell::Spells* file = m_file.Get();
    return file ? file->infos() : nullptr;
}

const Spell::Info* SpellLib::GetSpellInfo(int id) const
{
    // The id is handed to AtLevel just like a level number; spells aren't searched by an id field
    // as units are.
    return QX_ASSERT(id > 0, "SpellId(%i) should be > 0", id) ? AtLevel(GetAllSpells(), id) : nullptr;
}

const Spell::Type* SpellLib::GetSpellType(int id) const
{
    const Spell::Info* info = GetSpellInfo(id);
    return info ? info->type() : nullptr;
}

const Spell::Level* SpellLib::GetSpellLevel(int id, int level) const
{
    if (!QX_ASSERT(level > 0, "Level(%i) should be > 0", level))
        return nullptr;
    const Spell::Info* info = GetSpellInfo(id);
    return info ? AtLevel(info->levels(), level) : nullptr;
}

int32_t GetOverallSpellDamage(const Spell::Level* level)
{
    // With 40 damage, a duration of 2 s and an interval of 0.5 s, it's 2000 / 500 = 4 hits and 160
    // damage.
    return level ? CountHits(*level) * level->damage() : 0;
}

void LogSpellAssetData(const Spell::Type* type)
{
    constexpr const char* c_category = "LogSpellAssetData >>";
    LoggerDoLog(ILogger::Debug, c_category, "Start");
    if (!type || !type->animation() || !type->animation()->spawns())
        return;
    for (const RSX::LayeredAnimationSpawn* spawn : *type->animation()->spawns())
    {
        LoggerDoLog(ILogger::Debug, c_category, "Sequence : {");
        if (spawn->layers())
        {
            for (const RSX::LayeredAnimation* layer : *spawn->layers())
            {
                LoggerDoLog(ILogger::Debug, c_category, "  Spawn : {");
                LogLayer(*layer);
            }
        }
        LoggerDoLog(ILogger::Debug, c_category, "}");
    }
}
} // namespace Lib
