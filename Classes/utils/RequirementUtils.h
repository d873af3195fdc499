#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace Lib::Requirements
{
struct Requirements;
}

namespace utils::requirements
{
/// What requirements ask about the player and the home map. Each answer given here is that for "nothing there"; the
/// game overrides them from its managers.
class PlayerState
{
public:
    struct Building
    {
        int typeId;
        int level;
        int volume;
    };

    /// An army's count of a unit.
    struct ArmyUnit
    {
        int unitId;
        int ready;
        int planned; // ready, queued and still to train
    };

    virtual ~PlayerState() = default;

    virtual int GetCastleLevel() const { return 0; }
    virtual int64_t GetAccountAge() const { return 0; } // seconds
    virtual int64_t GetResource(int) const { return 0; }
    virtual std::vector<Building> GetBuildingsOfType(int) const { return {}; }

    virtual bool HasHomeMap() const { return false; }
    virtual std::vector<Building> GetBuildingsOnMap() const { return {}; }
    virtual std::optional<Building> GetBuildingAtPos(int, int) const { return {}; }

    /// The units of army 1 or 2, in the army's order.
    virtual std::vector<ArmyUnit> GetArmy(int) const { return {}; }
    /// The units outside the armies, by id.
    virtual std::map<int, int> GetUnits() const { return {}; }
    virtual int GetUnitLevel(int) const { return 1; }

    /// The stars that the player has in a mission.
    virtual std::optional<int> GetMissionStars(int64_t) const { return {}; }
    virtual std::set<int> GetArtefacts() const { return {}; }
    /// Levels by relic id.
    virtual std::map<int, int> GetRelics() const { return {}; }

    /// Whether the requirements that the game data keeps under an id are met.
    virtual bool MeetsInjection(int id) const { return id == 0; }
};

/// Sets the player for whom requirements are checked. Null: one who has nothing.
void SetPlayerState(const PlayerState* state);

/// Whether the player meets a record of the game data. Without a record, or with an empty one, always. Damaged records
/// are reported; those that never end aren't met.
bool MeetsRequirements(const Lib::Requirements::Requirements* requirements);
} // namespace utils::requirements
