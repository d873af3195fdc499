#pragma once

#include "common/utils/MasterSLocator.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "game_logic/treasures/RelicsDataSource.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"

#include <set>

class GameProtocol;

namespace Lib::RelicChest
{
// schemas/relicChests_generated.h
struct RelicChest;
struct RelicChests;
} // namespace Lib::RelicChest

/// An artefact. Bought once for runes, it gives its boosts for good.
struct ArtefactInfo
{
    int32_t id = 0;
    std::vector<int32_t> boosts;
    CostPair cost;
};

/// A relic. It is put together from shards, then raised level by level.
struct RelicInfo
{
    struct Level
    {
        int32_t artefactId = 0;
        int32_t level = 0;     // 1: putting it together
        CostPair researchCost; // gold
        int32_t shardCost = 0;
        std::vector<int32_t> boosts;
    };

    int32_t id = 0;
    int32_t maxLevel = 0;
    int32_t shardResourceId = 0;
    std::string assetKey;
    int32_t relicType = 0; // a Lib::RelicChest::Rarity
    std::map<int32_t, Level> levels;

    /// Null when there is none.
    const Level* GetLevel(int level) const;
};

/// A relic of the player's.
struct RelicData
{
    int32_t id = 0;
    int32_t level = 0; // 0: not put together yet
};

/// A chest on sale.
struct ChestPlace
{
    int32_t position = 0;
    int32_t chestId = 0;
};

using ChestsLib = std::map<int32_t, ChestPlace>; // by position

/// The player's artefacts and relics, their rules, the chests that hold shards, and what of it is new to the player.
/// Look-ups give null, or 0, for what is unknown.
class ArtefactsManager final : public GameLibListener
{
public:
    using GiftsSignal = Connectable<const std::vector<Gift>&>;

    explicit ArtefactsManager(GameProtocol* protocol);
    ~ArtefactsManager() override;
    void OnGotLibData(const JsonValue& root) override;

    // Rules

    const std::map<int32_t, ArtefactInfo>& GetArtefactsLib() const { return m_artefactsLib; }
    const ArtefactInfo* GetArtefactById(int id) const;
    bool IsArtefact(int id) const { return m_artefactsLib.contains(id); }
    const std::map<int32_t, RelicInfo>& GetRelicsLib() const { return m_relicsLib; }
    const RelicInfo* GetRelicInfoById(int id) const;
    const RelicInfo* GetRelicInfoByShardId(int resourceId) const;
    bool IsRelic(int id) const { return m_relicsLib.contains(id); }
    static bool IsShard(int resourceId);
    int GetRelicRarity(int relicId) const;
    int GetShardRarity(int resourceId) const;
    /// The premium currency that so many runes sell for.
    int GetRunesSellCost(int64_t runes) const;

    // What the player has

    void RequestArtefacts();
    const std::set<int32_t>& GetArtefacts() const { return m_artefacts; }
    bool HasArtefact(int id) const { return m_artefacts.contains(id); }
    const std::map<int32_t, RelicData>& GetRelics() const { return m_relics; }
    const RelicData* GetRelicById(int id) const;
    /// All relics as the player sees them. Made anew before the signals that tell of a change.
    const RelicsDataSource& GetRelicsDataSource() const { return m_relicsDataSource; }
    /// Makes the list of relics anew. Call it before they are shown: shards may have come from anywhere.
    void UpdateRelicsList() { m_relicsDataSource.Update(*this); }

    /// Buys it. False when it is unknown, owned or too dear.
    bool CreateArtefact(int id);
    /// Gives the player an artefact that he has won. False when he has it already.
    bool AddArtefact(int id);
    /// Asks for the relic's next level. The shop checks the price; the server takes it.
    void UpgradeRelic(int id);
    bool IsUpgradeInProgress() const { return m_upgradeInProgress; }
    /// Only tells the server: the caller books the sale.
    void SellAllRunesRpc();

    // Chests. What is returned is valid until the design data is loaded again; an unknown chest is reported.

    const ChestsLib& GetChestsLib() const { return m_chestsLib; }
    const Lib::RelicChest::RelicChest* GetChestInfo(int chestId) const;
    /// What it holds for the player's castle.
    const Lib::Rewards* GetChestAssortment(int chestId) const;
    /// What a chest holds that is the same for everyone.
    const Lib::Rewards* GetChestSingleAssortment(int chestId) const;
    /// The shop checks the price; the server takes it.
    void BuyChest(int chestId);
    void FarmClanQuestReward(const std::string& awardedChestId);

    // Markers: what the player can afford and hasn't been shown yet

    /// How many artefacts the runes held would pay for, each by itself.
    int GetArtefactMarkerAmount() const;
    bool IsArtefactMarker() const { return GetArtefactMarkerAmount() > m_lastSeenArtefactAmount; }
    bool IsRelicMarker() const { return !GetNewRelics().empty(); }
    /// Whether the player has new relics to put together, or else to raise.
    bool IsRelicOverlay(bool toCreate) const;
    void SetArtefactPageShown();
    void SetRelicPageShown();

    // Signals

    Connectable<>& GetGotlibSignal() { return m_gotLibSignal; }
    /// Artefacts, relics or shards have changed.
    Connectable<>& GetUpdateSignal() { return m_updateSignal; }
    /// The id of a relic whose new level has arrived.
    Connectable<int>& GetUpgradeSignal() { return m_upgradeSignal; }
    Connectable<int>& GetArtefactCreatedSignal() { return m_artefactCreatedSignal; }
    /// What a bought chest held.
    GiftsSignal& GetChestSignal() { return m_chestSignal; }
    /// What a chest of the alliance's quest held.
    GiftsSignal& GetDailyFarmConnection() { return m_dailyFarmSignal; }
    Connectable<>& GetMarkersUpdateConnection() { return m_markersUpdateSignal; }

private:
    void ReadLib(const JsonValue& root);
    void ReadKind(const JsonValue& value);
    void ReadLevel(const JsonValue& value);
    void ReadSales(const JsonValue& rule);

    void GotArtefacts(const JsonValue& answer);
    void GotUpgradedRelic(const JsonValue& answer);
    void OnArtefactCreated(const JsonValue& answer);
    void OnChestOpened(const JsonValue& answer, const char* member, Signal<const std::vector<Gift>&>& signal);

    int GetRelicLevel(int id) const;
    std::vector<int32_t> GetNewRelics() const;
    void LoadMarkers();
    void OnMarkersChanged();

    GameProtocol* m_protocol;
    Orders m_orders{m_protocol};

    std::map<int32_t, ArtefactInfo> m_artefactsLib;
    std::map<int32_t, RelicInfo> m_relicsLib;
    ChestsLib m_chestsLib;
    Lib::FlatRoot<Lib::RelicChest::RelicChests> m_chests;
    float m_runesPerStarmoney = 10;

    std::set<int32_t> m_artefacts;
    std::map<int32_t, RelicData> m_relics;
    RelicsDataSource m_relicsDataSource;
    bool m_upgradeInProgress = false;
    ScopedConnection m_answersLost;

    std::string m_markersPath;
    int32_t m_lastSeenArtefactAmount = 0;
    std::set<int32_t> m_seenRelics; // never marked again

    Signal<> m_gotLibSignal;
    Signal<> m_updateSignal;
    Signal<int> m_upgradeSignal;
    Signal<int> m_artefactCreatedSignal;
    Signal<const std::vector<Gift>&> m_chestSignal;
    Signal<const std::vector<Gift>&> m_dailyFarmSignal;
    Signal<> m_markersUpdateSignal;
    Subscriptions m_subscriptions;
};

inline ArtefactsManager& Artefacts()
{
    return *Sl::Get<ArtefactsManager>();
}
