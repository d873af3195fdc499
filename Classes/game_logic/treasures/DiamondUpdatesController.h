#pragma once

#include <cstdint>
#include <map>

/// Where diamonds show a "new" marker: on each target that is open to the player and whose next step can be afforded.
/// Markers are worked out when asked for. Kept in the player's settings is a mark for each unlock resource: the amount
/// last shown, or c_unlocked.
class DiamondUpdatesController
{
public:
    static constexpr int32_t c_unlocked = -1;

    DiamondUpdatesController() { Init(); }
    /// Reads the marks again.
    void Init();

    bool HasNewMarker(bool isUnit, int targetId) const;
    /// Whether any unit type, or else any building type, has one.
    bool HasNewMarker(bool isUnit) const;
    /// Whether a target that uses this resource has one.
    bool HasNewMarkerForResource(int resourceId) const;

    /// The mark of an unlock resource: the amount last shown, or c_unlocked. 0 without one.
    int GetLockResource(int resourceId) const;
    /// Sets the resource's mark. Once unlocked it never changes.
    void SetAbilityResource(int resourceId, int amount);
    /// Marks the amount held as shown.
    void LockResourceShown(int resourceId);
    void UnlockAbility(int unitId);

private:
    bool CanAffordNextStep(int diamondId) const;
    void SaveLocks() const;

    std::map<int32_t, int32_t> m_locks; // by resource
};
