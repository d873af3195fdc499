/*
 * Builds the table of bullets from the "bullet" array and finds them by id or by key. Each entry
 * is parsed into a local bullet, which enters the table only if it has both a key and an id. Its
 * looks are split into three phases, each a map by effect id, and one shared routine fills all
 * three.
 */
#include "game_logic/gamelib/battle/BulletLib.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"

#include <algorithm>
#include <iterator>

using JsonHelper::ReadInt;

namespace Lib
{
namespace
{
// The position in the list plus 1 is the enum value, so the names must keep the order of the enum:
// "gravity" is found at 1 and becomes 2, Gravity. An unknown or empty name gives None.
Bullet::Trajectory TrajectoryFromString(const std::string& name)
{
    static constexpr const char* c_names[] = {"vector", "gravity", "jet", "rise", "zigzag"};
    const auto found = std::find(std::begin(c_names), std::end(c_names), name);
    return found != std::end(c_names) ? Bullet::Trajectory(found - std::begin(c_names) + 1) : Bullet::Trajectory::None;
}
} // namespace

void BulletAssetData::FromJson(const JsonValue& value)
{
    JsonHelper::DoForVal(value, "Launch", [this](const JsonValue& phase) { AddState(phase, launch); });
    JsonHelper::DoForVal(value, "Bullet", [this](const JsonValue& phase) { AddState(phase, flight); });
    JsonHelper::DoForVal(value, "Bang", [this](const JsonValue& phase) { AddState(phase, hit); });
}

void BulletAssetData::AddState(const JsonValue& value, States& states)
{
    if (JsonHelper::IsArray(value))
    {
        // An array is handled by calling this method again for each element, so nested arrays work
        // too.
        JsonHelper::EnumerateArr(value, [&](uint64_t, const JsonValue& entry) { AddState(entry, states); });
        return;
    }
    int32_t id = 0;
    if (!ReadInt(value, "id", id))
        return;
    // The lookup creates the state on first use. For a repeated id the steps are appended, while a
    // later curve replaces the earlier one.
    BulletTrajectoryParam& state = states[id];
    ReadLayeredRSXAnimationFromJson(JsonHelper::GetObject(value, "anim"), state.anim);
    ReadInt(value, "curve", state.curve);
}

bool Bullet::FromJson(const JsonValue& value)
{
    if (!JsonHelper::ReadString(value, "key", key) || !ReadInt(value, "id", id))
        return false;
    ReadInt(value, "defaultHeight", defaultHeight);
    std::string path;
    JsonHelper::ReadString(value, "trajectory", path);
    trajectory = TrajectoryFromString(path);
    assetData.FromJson(JsonHelper::GetValue(value, "assetData"));
    return true;
}

void BulletLib::FromJson(const JsonValue& root)
{
    JsonHelper::EnumerateArr(root, "bullet", [this](uint64_t, const JsonValue& value) {
        Bullet bullet;
        // The first bullet with an id wins, since try_emplace leaves an existing entry alone. Ids
        // are cut to 16 bits, so 65537 lands on 1.
        if (bullet.FromJson(value))
            m_bullets.try_emplace(uint16_t(bullet.id), std::move(bullet));
    });
}

const Bullet* BulletLib::GetBullet(unsigned id) const
{
    return utils::Find(m_bullets, uint16_t(id));
}

// Walks the table in ascending id order, so of several bullets with the same key the lowest id is
// returned.
const Bullet* BulletLib::GetBulletByAsset(const std::string& key) const
{
    const auto found =
        std::find_if(m_bullets.begin(), m_bullets.end(), [&](const auto& entry) { return entry.second.key == key; });
    return found != m_bullets.end() ? &found->second : nullptr;
}
} // namespace Lib
