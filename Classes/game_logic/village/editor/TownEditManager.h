#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/village/BuildingInfo.h"
#include "network/Subscriptions.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

class GameBuilding;

namespace GameCore
{
class Map;
}

enum class TownEditStashState : int32_t
{
    CountChanged,
    EntryAdded,
    EntryRemoved
};

/// The saved layouts of the player's village, and the one in the editor: a map of its own, and a stash of the buildings
/// that have no place on it. The editor's GUI and its map layer hear of each other here.
class TownEditManager
{
public:
    using Positions = std::map<int, engine::Vec2>; // cells by server id

    /// A saved layout.
    struct VillageInfo
    {
        int id = 0;
        bool isActive = false; // the village stands in it; then it has neither positions nor a time
        bool isValid = false;  // it has a place for every building
        Positions positions;
        int64_t updateTimestamp = 0;
    };

    struct EditVillageInfo
    {
        int presetId = -1;
        bool isActive = false;
        std::map<int, BuildingInfo> buildings; // those that the player places, by server id
        std::shared_ptr<GameCore::Map> map;
    };

    /// The stashed buildings of one type and level.
    struct StashInfo
    {
        std::vector<int> ids; // never empty; the last is taken back first
        int typeId;
        int level;
    };

    explicit TownEditManager(GameProtocol* protocol);

    /// Forgets the stash and what was awaited, and asks for the layouts.
    void Reset();

    // The layouts

    /// Asks the server for the layouts. Does nothing while they, or an activation, are awaited.
    void RequestVillages();
    bool AreVillagesLoaded() const { return !m_villagesRequested && !m_villages.empty() && m_activatingPresetId < 0; }
    const std::vector<VillageInfo>& GetVillages() const { return m_villages; }
    /// Has the village rearranged, unless an activation is awaited.
    void ActivateVillage(int presetId);

    // Editing one

    /// An unknown id leaves the editor without a map.
    void StartEditVillage(int presetId);
    /// Lets go of its map.
    void EndEditVillage() { m_editVillageInfo = {}; }
    const EditVillageInfo& GetEditVillageInfo() const { return m_editVillageInfo; }
    /// Whether the player may move it, or put it into the stash.
    static bool IsEditable(const GameBuilding& building);
    /// Nothing is left on the edit map that could go into the stash.
    bool IsMapEmpty() const;
    /// Notes the cell that a building was given on the edit map.
    void InsertBuilding(int serverId, const engine::Vec2& cell);
    bool CanCommit() const { return m_stash.empty(); }
    /// Sends the edit map's places. Refused for the active layout while anything is stashed.
    bool SaveVillage();
    /// Another way to save: the moved buildings' cells go straight into the village, and the editing ends.
    void Commit(std::function<void()> onAnswer);

    // The stash. It leaves the map to its callers.

    const std::vector<StashInfo>& GetStash() const { return m_stash; }
    void StashObject(const BuildingInfo& record);
    /// Takes a building out of the stash. False, after a report, unless it is the next of its entry.
    bool PopObject(const BuildingInfo& record);
    void StashItemSelected(int64_t index);
    int64_t GetSelectedStashItem() const { return m_selectedStashItem; }
    /// Null without a selection.
    const StashInfo* GetSelectedStashInfo() const;
    /// Makes the next building of the selected entry, but leaves it off the edit map. Null after a report.
    std::shared_ptr<GameBuilding> GetSelectedStashBuilding() const;

    // From the GUI to the map layer, and back

    void StashAll() { m_stashAll.Call(); }
    void SelectGroup() { m_selectGroup.Call(); }
    void RotateGroup() { m_rotateGroup.Call(); }
    void ShowPopupMenu(const GameBuilding* building) { m_showPopup.Call(building); }
    void HidePopupMenu() { m_hidePopup.Call(); }

    Connectable<TownEditStashState>& GetStashedSignal() { return m_stashed; }
    Connectable<TownEditStashState>& GetPoppedSignal() { return m_popped; }
    Connectable<>& GetStashAllSignal() { return m_stashAll; }
    Connectable<>& GetSelectGroupSignal() { return m_selectGroup; }
    Connectable<>& GetRotateGroupSignal() { return m_rotateGroup; }
    Connectable<const GameBuilding*>& GetShowPopupSignal() { return m_showPopup; }
    Connectable<>& GetHidePopupSignal() { return m_hidePopup; }
    Connectable<>& GetMoveObjectSignal() { return m_moveObject; }
    Connectable<>& GotVillagesInfoSignal() { return m_gotVillages; }
    /// Fired before the places on the edit map are read: the map layer first lets go of what the player is moving.
    Connectable<>& SaveVillageSignal() { return m_saveVillage; }
    /// The server's answer to SaveVillage: whether it has taken the layout.
    Connectable<bool>& VillageSavedSignal() { return m_villageSaved; }

private:
    static Positions GetHomePositions();
    void OnGotVillages(const JsonValue& result);
    void OnActivateVillage(const JsonValue& result);
    void OnBuildingStarted(const GameBuilding* building);
    std::shared_ptr<GameBuilding> CreateBuilding(const BuildingInfo& record) const;
    std::vector<StashInfo>::iterator FindEntry(const BuildingInfo& record);

    GameProtocol* m_protocol;
    std::vector<VillageInfo> m_villages;
    bool m_villagesRequested = false;
    int m_activatingPresetId = -1;
    EditVillageInfo m_editVillageInfo;
    Positions m_movedPositions;
    std::vector<StashInfo> m_stash; // in the order in which the entries were made
    int64_t m_selectedStashItem = -1;
    std::function<void()> m_completedCallback;

    Signal<TownEditStashState> m_stashed;
    Signal<TownEditStashState> m_popped;
    Signal<> m_stashAll;
    Signal<> m_selectGroup;
    Signal<> m_rotateGroup;
    Signal<const GameBuilding*> m_showPopup;
    Signal<> m_hidePopup;
    Signal<> m_moveObject;
    SafeSignal<> m_gotVillages;
    Signal<> m_saveVillage;
    Signal<bool> m_villageSaved;
    ScopedConnection m_buildingStarted;
    Subscriptions m_subscriptions;
};

inline TownEditManager& Editor()
{
    return *Sl::Get<TownEditManager>();
}
