#pragma once

#include "engine/base/Geometry.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/LayeredRSXAnimation.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Lib
{
namespace Buildings
{
enum class Class : uint8_t; // schemas/buildings_generated.h
}
} // namespace Lib

/// How an effect changes the look of the object that it lies on. The ids are those of other animations; 0: no change.
struct ViewEffects
{
    float scale = 1;
    engine::Color3B color{255, 255, 255};
    // These two come from the running battle.
    float attackSpeedFactor = 1;
    float movementSpeedFactor = 1;
    Lib::Buildings::Class targetClass{28}; // Other
    bool targetsUnits = false;
    int32_t bulletEffectId = 0;
    int32_t attackEffectId = 0;
    int32_t movementEffectId = 0;
    int32_t idleEffectId = 0;
    int32_t deathEffectId = 0;
    float deathDelay = 0; // seconds; negative: up to so many
    float movementAnimationSpeed = 1;
    int32_t skin = 0;

    void FromJson(const JsonValue& value);
};

/// Particles or a clip that an effect lets out of an object.
struct EmitterViewEffect
{
    std::string source; // the particle file or the model; empty: nothing
    std::string clip;
    bool isParticle = false;
    bool looped = true;

    EmitterViewEffect() = default;
    explicit EmitterViewEffect(const JsonValue& value) { FromJson(value); }
    void FromJson(const JsonValue& value);
};

namespace Lib
{
/// What battles show of effects, by the effect's id. For ids without an entry there are shared defaults.
class BattleEffectLib
{
public:
    using RsxActions = std::vector<std::vector<RSX::Animation>>; // groups, one after the other

    void LoadFromJson(const JsonValue& root);

    const ViewEffects& GetEffect(int id) const;
    bool HasEffect(int id) const { return m_effects.contains(id); }
    const ViewAnimationSequenceData& GetRsxEffect(int id) const;
    bool HasRsxEffect(int id) const { return !GetRsxEffect(id).steps.empty(); }
    /// The beam that an effect draws between two objects.
    const ViewAnimationSequenceData& GetLinkEffect(int id) const;
    bool HasLinkEffect(int id) const { return !GetLinkEffect(id).steps.empty(); }
    const RsxActions& GetRsxActons(int id) const;
    bool HasRsxActons(int id) const { return m_rsxActions.contains(id); }
    const EmitterViewEffect& GetEmitterEffect(int id) const;
    bool HasEmitterEffect(int id) const { return m_emitters.contains(id); }

    /// Whether the effect stands at the point that the object's animation marks.
    bool NeedPositionMarkerForEffect(int id) const;

private:
    void ReadEffect(int id, const JsonValue& value);

    std::map<int32_t, ViewEffects> m_effects;
    std::map<int32_t, ViewAnimationSequenceData> m_rsxEffects;
    std::map<int32_t, ViewAnimationSequenceData> m_linkEffects;
    std::map<int32_t, RsxActions> m_rsxActions;
    std::map<int32_t, EmitterViewEffect> m_emitters;
};
} // namespace Lib

inline const Lib::BattleEffectLib& BattleEffectTable()
{
    return *Lib::Loc::Get<Lib::BattleEffectLib>();
}
