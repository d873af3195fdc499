/*
 * Reads the visual effects of battle from the design data and hands them out by id. ReadEffect
 * spreads one entry over several tables: general changes to a unit's look, two kinds of animation
 * sequences, groups of actions and an emitter. An effect appears in the optional tables only if
 * its entry has that part. The getters return references and give a default for an id that a table
 * lacks, so callers have no null to check.
 */
#include "game_logic/gamelib/battle/BattleEffectLib.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/scene/TextStyle.h"

#include "schemas/buildings_generated.h"

#include <algorithm>
#include <iterator>

using JsonHelper::EnumerateObj;
using JsonHelper::ReadInt;
using JsonHelper::ReadString;

namespace
{
using Lib::Buildings::Class;

// An empty name or "unit" sets the class to Other. Any other name is compared with the names of
// the building classes, and one that matches none leaves targetClass as it was.
void ReadTarget(const std::string& name, ViewEffects& effects)
{
    effects.targetsUnits = name == "unit";
    if (name.empty() || effects.targetsUnits)
        effects.targetClass = Class::Other;
    const auto found =
        std::find_if(std::begin(Lib::Buildings::EnumValuesClass()), std::end(Lib::Buildings::EnumValuesClass()),
                     [&](Class one) { return name == Lib::Buildings::EnumNameClass(one); });
    if (found != std::end(Lib::Buildings::EnumValuesClass()))
        effects.targetClass = *found;
}

// The text "attack" stands for Fire. Unknown or empty text gives Zero.
MarkerPosition MarkerFromString(const std::string& name)
{
    return name == "target"     ? MarkerPosition::Target
           : name == "position" ? MarkerPosition::Position
           : name == "attack"   ? MarkerPosition::Fire
                                : MarkerPosition::Zero;
}
} // namespace

void ViewEffects::FromJson(const JsonValue& value)
{
    constexpr float c_leastScale = 1.0f / (1 << 23);
    std::string text;
    ReadString(value, "color", text);
    color = GetColorValue(text);

    // Emptied so that the colour's text can't be taken for a target when the entry has no
    // targetType.
    text.clear();
    ReadString(value, "targetType", text);
    ReadTarget(text, *this);

    ReadInt(value, "scale", scale);
    // Zero, negative and vanishingly small scales, below about 0.00000012, count as not set and
    // become 1, so the effect doesn't shrink to nothing.
    if (scale < c_leastScale)
        scale = 1;
    ReadInt(value, "bullet", bulletEffectId);
    ReadInt(value, "changeAttack", attackEffectId);
    ReadInt(value, "changeMovement", movementEffectId);
    ReadInt(value, "changeIdle", idleEffectId);
    ReadInt(value, "changeDeath", deathEffectId);
    ReadInt(value, "skin", skin);
    ReadInt(value, "movementAnimationSpeed", movementAnimationSpeed);
    ReadInt(value, "changeDeathDelay", deathDelay);
}

void EmitterViewEffect::FromJson(const JsonValue& value)
{
    // Starts at 1, so an emitter loops unless its data gives 0 or less.
    int loop = 1;
    ReadInt(value, "loop", loop);
    looped = loop > 0;
    isParticle = ReadString(value, "particle", source);
    // A particle takes precedence: its name is already in source, and an rsx link in the same
    // entry is ignored. Otherwise source holds the model of the link, and clip its clip.
    if (isParticle)
        return;
    RSX::AnimationLink link;
    JsonHelper::DoForVal(value, "rsx", [&](const JsonValue& name) { link.FromJson(name); });
    source = link.model;
    clip = link.clip;
}

namespace Lib
{
// Starts from an empty library, because ReadEffect adds to what is there: try_emplace would keep
// the old sequences and emitters, and the actions would pile up with each load. Entries without an
// id are skipped.
void BattleEffectLib::LoadFromJson(const JsonValue& root)
{
    *this = {};
    JsonHelper::EnumerateArr(root, "effectView", [this](uint64_t, const JsonValue& value) {
        if (int id = 0; ReadInt(value, "id", id))
            ReadEffect(id, value);
    });
}

// If an id comes twice in one load, the general values are read over the earlier ones, the
// sequences and the emitter stay those of the first entry, and the action groups are appended.
void BattleEffectLib::ReadEffect(int id, const JsonValue& value)
{
    m_effects[id].FromJson(value);

    std::string position;
    ReadString(value, "position", position);
    // Worked out once, since the sequences from "animation" and "link" share the marker of their
    // entry.
    const MarkerPosition marker = MarkerFromString(position);
    JsonHelper::DoForObj(value, "animation",
                         [&](const JsonValue& steps) { m_rsxEffects.try_emplace(id, marker, steps); });
    JsonHelper::DoForObj(value, "link", [&](const JsonValue& steps) { m_linkEffects.try_emplace(id, marker, steps); });

    JsonHelper::DoForObj(value, "rsxAction", [&](const JsonValue& groups) {
        RsxActions& actions = m_rsxActions[id];
        EnumerateObj(groups, [&](const char*, const JsonValue& group) {
            // Checked before a group is added, so a value that isn't an object leaves no empty
            // group behind.
            if (!JsonHelper::IsObject(group))
                return;
            // The reference holds while the group is filled, as nothing is added to actions until
            // the inner loop is done.
            auto& animations = actions.emplace_back();
            EnumerateObj(group, [&](const char*, const JsonValue& one) {
                RSX::Animation& animation = animations.emplace_back();
                animation.loop = ReadInt<int>(JsonHelper::GetValue(one, "loop")) > 0;
                JsonHelper::DoForVal(one, "link", [&](const JsonValue& link) { animation.link.FromJson(link); });
            });
        });
    });
    JsonHelper::DoForVal(value, "emitter", [&](const JsonValue& emitter) { m_emitters.try_emplace(id, emitter); });
}

const ViewEffects& BattleEffectLib::GetEffect(int id) const
{
    return utils::FindOrDefault(m_effects, id);
}

const ViewAnimationSequenceData& BattleEffectLib::GetRsxEffect(int id) const
{
    return utils::FindOrDefault(m_rsxEffects, id);
}

const ViewAnimationSequenceData& BattleEffectLib::GetLinkEffect(int id) const
{
    return utils::FindOrDefault(m_linkEffects, id);
}

const BattleEffectLib::RsxActions& BattleEffectLib::GetRsxActons(int id) const
{
    return utils::FindOrDefault(m_rsxActions, id);
}

const EmitterViewEffect& BattleEffectLib::GetEmitterEffect(int id) const
{
    return utils::FindOrDefault(m_emitters, id);
}

bool BattleEffectLib::NeedPositionMarkerForEffect(int id) const
{
    // Both tables are asked because an effect may have only a link or only an animation; one with
    // this marker is enough.
    return GetLinkEffect(id).markerPosition == MarkerPosition::Position ||
           GetRsxEffect(id).markerPosition == MarkerPosition::Position;
}
} // namespace Lib
