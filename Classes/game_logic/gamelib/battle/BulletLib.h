#pragma once

#include "game_logic/gamelib/battle/LayeredRSXAnimation.h"

#include <cstdint>
#include <map>
#include <string>

namespace Lib
{
struct BulletTrajectoryParam
{
    float curve = 0;
    LayeredRSXAnimationSteps anim;
};

/// The looks of a bullet, by the effect on the attacker that changes them; 0 stands for all other cases.
struct BulletAssetData
{
    using States = std::map<int32_t, BulletTrajectoryParam>;

    States launch;
    States flight;
    States hit;

    void FromJson(const JsonValue& value);
    /// Adds one entry or an array of them. A repeated id adds its steps to what is there.
    static void AddState(const JsonValue& value, States& states);
};

struct Bullet
{
    enum class Trajectory
    {
        None,
        Vector,
        Gravity,
        Jet,
        Rise,
        Zigzag
    };

    int32_t id = 0;
    std::string key; // of its sounds
    int32_t defaultHeight = 0;
    BulletAssetData assetData;
    Trajectory trajectory = Trajectory::None;

    /// False without a key or an id.
    bool FromJson(const JsonValue& value);
};

/// What flies from an attacker to its target.
class BulletLib
{
public:
    void FromJson(const JsonValue& root);

    /// Null when there is none. Only the low 16 bits of an id count.
    const Bullet* GetBullet(unsigned id) const;
    const Bullet* GetBulletByAsset(const std::string& key) const;
    const std::map<uint16_t, Bullet>& GetBullets() const { return m_bullets; }

private:
    std::map<uint16_t, Bullet> m_bullets;
};
} // namespace Lib
