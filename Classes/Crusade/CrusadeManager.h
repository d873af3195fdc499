#pragma once

#include "Crusade/CrusadeLib.h"
#include "Crusade/CrusadeState.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "network/Subscriptions.h"

#include <optional>

class BattleMessage;

/// The player's crusade, a seasonal campaign over islands. The server owns its state; the manager keeps a copy, and
/// books what the player does before the server has answered. Moments are in server time.
class CrusadeManager
{
public:
    using SlotType = Lib::CrusadeLib::SlotType;
    using Slots = CrusadePack::Slots;
    using Message = std::shared_ptr<BattleMessage>;

    explicit CrusadeManager(GameProtocol* protocol);

    // The event

    bool IsActive() const { return GetCurrentEventId() > 0; }
    /// -1 while none runs.
    int GetCurrentEventId() const;
    /// Whether the castle is high enough for the running event.
    bool CheckTHLevel() const;
    void RequestCrusadeInfo();
    /// Asks for everything again, and forgets what was under way.
    void Reset();
    bool IsCrusadeInfoStarted() const { return m_state.started; }

    // Islands

    int GetAllStars() const { return m_state.stars; }
    int GetStars(int mapId) const { return GetStarsAndProgress(mapId).stars; }
    CrusadeState::Mission GetStarsAndProgress(int mapId) const;
    bool IsMissionMap(int mapId) const;
    int GetNextPortalMap() const { return m_state.portalMapId; }
    const CrusadeMapState& GetCrusadeMapState() const { return m_mapState; }
    /// Remembers the selected island until the game ends. StoreCrusadeMapState puts it into the player's settings.
    void SaveCrusadeMapState(Crusade::IslandType type, int islandId) { m_mapState = {islandId, type, m_state.stars}; }
    void StoreCrusadeMapState();

    // Reports of battles

    void RequestMessages();
    const std::vector<Message>& GetMessages() const { return m_messages; }
    Connectable<>& GetMessagesConnection() { return m_messagesSignal; }
    /// The player's best battle against an island, by stars, then destruction. Takes the id in decimal; may be null.
    Message GetBestBattle(const std::string& enemyId) const;

    // The army

    int GetUnlockedSlots(SlotType type) const;
    int GetUnlockedSpellSlots() const { return m_state.spellsUnlocked; }
    int GetUnlockedUnitSlots() const { return m_state.unitsUnlocked; }
    int GetUnlockedHeroSlots() const { return m_state.heroesUnlocked; }
    const std::vector<Lib::CrusadeLib::SlotUnlock>& GetSlotUnlocks(SlotType type) const;
    /// The price of the next slot; no cost when all are open.
    CostPair GetSlotUnlockCost(SlotType type) const;
    bool UnlockSlot(SlotType type);
    /// How often a pack may stand in the army.
    int GetPacksLimit(int mapId, int packId, SlotType type) const;
    int GetDefaultPacksLimit(SlotType type) const;
    /// Remembers the army for an island, and its packs as seen.
    void StoreCrusadePacks(int mapId, const Slots& slots);
    Slots GetCrusadePacks(int mapId) const;
    Slots GetLastBattlePacks() const { return GetCrusadePacks(m_lastBattleMapId); }
    bool IsNewPack(int mapId, SlotType type, int packId) const;

    // Battles. One counts, and costs, only when it is committed.

    /// Asks the server for a battle against an island. False, and the player is told, without an army or its price.
    bool StartBattle(int mapId, const Slots& slots);
    /// -1 before the first.
    int GetLastBattleMapId() const { return m_lastBattleMapId; }
    CostPair GetBaseBattleCost() const;
    /// The cost of a battle: that of its packs and the base cost.
    ResourceMap GetWholeCost(const ResourceMap& packs) const;
    bool ShouldCommit(int mapId, int stars, bool hasWon) const;
    /// Keeps a battle's result, if it would count, for BattleCommit, with what its packs have cost. Three stars at a
    /// battle's end are committed at once.
    void PrepareCommit(const std::string& battleId, int mapId, int stars, const ResourceMap& spent,
                       const ResourceMap& won, bool atBattleEnd);
    void BattleCommit(const std::string& battleId);
    /// Sends a commit again that the server may not have heard; each sync calls this. False when there is none.
    bool RepeatCommit();
    /// Whether a battle has won stars that don't count yet. The cave is won anew each time.
    bool HasOpenStars(const BattleMessage& report) const;
    void ClearCommit() { m_pendingCommit.reset(); }
    bool IsCommitting() const { return m_pendingCommit && m_pendingCommit->sent; }

    // The shop

    /// Buys a lot of the crusade's shop. A player who lacks premium currency is offered some.
    bool ShopBuy(int lotId, int sublotId);
    /// Today.
    int GetShopBoughtAmount(int lotId) const;
    bool HaveFreeLotInShop() const;
    int64_t GetShopRefreshTime() const { return m_state.nextDay; }
    bool IsShopLocked() const { return m_shopLocked; }
    void SetShopLocked(bool locked) { m_shopLocked = locked; }

    // Totems, chests and the daily quest

    /// -1 while no event runs.
    int GetEventEnergyResourceId() const { return Rules().energyResource; }
    int GetCurrentEnergyCap() const { return m_energyCap; }
    bool IsEnergyCollected(int pointId) const { return m_state.energy.contains(pointId); }
    void FarmEnergy(int pointId);
    bool IsRewardCollected(int chestId) const { return m_state.rewards.contains(chestId); }
    bool IsAnyRewardCollected() const { return !m_state.rewards.empty(); }
    void FarmReward(int chestId);
    /// Whether the server has yet to tell what is in a chest. Its answer doesn't name the chest.
    bool IsOpeningChest() const { return m_isOpeningChest; }
    /// -1 once it is collected.
    int GetQuestStars() const { return m_state.todayStars; }
    void FarmDailyQuest();

    // The tournament

    /// False when the top that is held is fresh enough.
    bool RequestTop(bool previous);
    /// By place.
    const std::vector<CrusadeTopData>& GetTop() const { return m_top; }
    /// Its place is 0 when the player's alliance has none.
    const CrusadeTopData& GetMyPlace() const { return m_myPlace; }
    /// When the server will have the ranking ready; -1 when it has.
    int64_t GetTopRefreshTime() const { return m_topRefreshTime; }
    static int GetTopLimit() { return 200; }
    /// Asks what each member has done for a clan. Only the answer to the last request is announced.
    void RequestAllianceTop(int allianceId, bool previous);
    /// The icon of the reward for the place of the player's clan.
    int GetCrusadeIcon() const;
    float GetMyTournamentMultiplier() const;
    /// -1 while no event runs.
    int GetTournamentResourceId() const { return Rules().tournamentResource; }

    // The tutorial; see Crusade::TutorStep

    uint32_t GetTutorState() const { return m_tutorState; }
    void SetTutorState(uint32_t steps);
    void CallCrusadeTutor(CrusadeTutorAction action) { m_tutorSignal.Call(action); }

    // Signals

    Connectable<>& GetStateConnection() { return m_stateSignal; }
    Connectable<>& GetQuestStarsConnection() { return m_questStarsSignal; }
    /// Fired with what a committed battle has cost, negated, and with 0 for a totem.
    Connectable<int>& GetEnergyFarmConnection() { return m_energyFarmSignal; }
    Connectable<>& GetShopSignal() { return m_shopSignal; }
    /// Fired with what a chest held. The list is empty when the server refused.
    Connectable<const std::vector<Gift>&>& GetRewardSignal() { return m_rewardSignal; }
    Connectable<>& GetTopReceivedConnection() { return m_topSignal; }
    Connectable<const CrusadeTopAllianceData&>& GetAllianceTopReceivedConnection() { return m_allianceTopSignal; }
    Connectable<CrusadeTutorAction>& GetCrusadeTutorConnection() { return m_tutorSignal; }

private:
    // Names of the server's answers that the class's other sources read.
    static constexpr const char* c_battle = "crusade_battle";
    static constexpr const char* c_commit = "crusade_battleCommit";
    static constexpr const char* c_shop = "crusade_shop";
    static constexpr const char* c_chest = "crusade_reward_farm";
    static constexpr const char* c_top = "crusade_getTop";
    static constexpr const char* c_allianceTop = "crusade_getAllianceTop";

    struct CrusadeCommit
    {
        std::string battleId;
        int mapId;
        int stars;
        ResourceMap won;
        ResourceMap spent;
        bool sent = false;
    };

    // CrusadeManager.cpp
    /// The rules of the running event; without one, a record of defaults.
    const Lib::CrusadeLib::Event& Rules() const;
    void OnPromoActionsNotify(const std::string& promoType);
    void ReadUserSettings();
    void ReadEventSettings();
    void OnGotState(const JsonValue& answer);
    void OnGotMessages(const JsonValue& answer);
    void UpdateEnergy();
    void ScheduleShopRefresh();
    void OnNewDay();
    void SendBooked(const JVal& args, const char* call);
    void CatchUp();

    // CrusadeManagerBattles.cpp
    const Lib::CrusadeLib::SlotUnlock* FindSlotUnlock(SlotType type, int slot) const;
    void ReadCrusadePacks();
    void ReadSeen();
    void OnGotBattle(const JsonValue& answer);
    void OnCommit();

    // CrusadeManagerRewards.cpp
    void OnPurchaseDone(const JsonValue& answer);
    void OnRewardFarmed(const JsonValue& answer);
    void OnGotTop(const JsonValue& answer);
    void OnGotAllianceTop(const JsonValue& answer);

    GameProtocol* m_protocol;
    CrusadeState m_state;
    int m_energyCap = 0;
    bool m_shopLocked = true;
    bool m_hasShopped = false; // since the last info: he needs no hint at free lots
    CrusadeMapState m_mapState;
    uint32_t m_tutorState = 0;
    std::vector<Message> m_messages;

    int m_lastBattleMapId = -1;
    std::map<int32_t, Slots> m_packs; // by island
    std::map<SlotType, std::set<int32_t>> m_seenPacks;
    std::optional<CrusadeCommit> m_pendingCommit;
    std::set<std::string> m_committed; // battles
    bool m_isOpeningChest = false;

    std::vector<CrusadeTopData> m_top;
    CrusadeTopData m_myPlace;
    int m_place = 0;               // in the running tournament, even while m_top holds the last one's
    bool m_topIsPrevious = false;  // whether the last request was for the previous tournament
    int64_t m_topRefreshTime = -1; // see GetTopRefreshTime
    int64_t m_nextTopRequestTime = 0;
    int m_openTopRequests = 0;
    int m_openAllianceTopRequests = 0;

    SafeSignal<> m_stateSignal;
    SafeSignal<> m_messagesSignal;
    SafeSignal<> m_questStarsSignal;
    SafeSignal<int> m_energyFarmSignal;
    SafeSignal<> m_shopSignal;
    SafeSignal<const std::vector<Gift>&> m_rewardSignal;
    SafeSignal<> m_topSignal;
    SafeSignal<const CrusadeTopAllianceData&> m_allianceTopSignal;
    SafeSignal<CrusadeTutorAction> m_tutorSignal;

    ScheduleContainer m_shopRefreshTimer;
    ConnectionContainer m_connections;
    Subscriptions m_subscriptions;
};

inline CrusadeManager& Voyage()
{
    return *Sl::Get<CrusadeManager>();
}
