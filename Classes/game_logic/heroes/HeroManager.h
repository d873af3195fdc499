#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/heroes/HeroInfo.h"
#include "game_logic/heroes/HeroInfoHelper.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"

#include <set>
#include <string>
#include <unordered_map>
#include <vector>

class GameBuilding;
class GameProtocol;
struct EventScheduleInfo;
struct GiftReward;

/// The player's heroes, their injuries, and the tavern's shop and portals. What the player does shows at once; the
/// server's answer confirms it or takes it back. Event heroes live in the top event's building, not in the tavern.
class HeroManager
{
public:
    using Heroes = std::map<int, HeroInfo>;

    explicit HeroManager(GameProtocol* protocol);
    ~HeroManager();

    // The list

    void GetHeroesList();
    /// Takes the heroes of any answer that holds some.
    void OnHeroesList(const JsonValue& answer);
    /// Gives the player a hero of level 1, unless he has him.
    void AddHero(int heroId);

    const Heroes& GetHeroes() const { return m_heroes; }
    int GetBoughtHeroCount() const { return int(m_heroes.size()); }
    bool IsUnlocked(int heroId) const;
    /// A record of level 0, after a report, for a hero that the player lacks.
    const HeroInfo& GetHeroInfo(int heroId) const;
    /// 0 when the player lacks the hero or the skill.
    int GetLevel(int heroId) const;
    int GetHeroSkillLevel(int heroId, int skillId) const;
    int GetTotalSlots() const;

    // Hiring and raising. False when it can't be done or paid; nothing is sent then. The server takes the price.

    bool CheckAndBuyHero(int heroId);
    bool CheckAndLevelUpHero(int heroId);
    bool CheckAndUpgradeSkill(int heroId, int skillId);

    // Injuries

    bool IsReady(int heroId) const;
    bool IsAnyReady() const;
    bool IsAnyHurt() const;
    /// The injured hero who recovers first, of one kind or of all; 0 when nobody is injured.
    int GetInjuredHeroId(bool eventHeroes) const;
    int GetConvalescent() const;
    /// The seconds until the first injured hero has recovered, of one kind; 0 when nobody is injured.
    int64_t GetMinRecoverTime(bool eventHeroes) const;
    /// Heals for premium currency, or offers to buy some.
    bool CheckAndAccelerateHero(int heroId);

    // The tavern's shop

    void GetHeroesShop(bool onlyDuringShardEvent);
    /// Ordered by id.
    const std::vector<HeroShopSlot>& GetShopSlots() const { return m_shopSlots; }
    /// When the offers change, in server time.
    int64_t GetShopEndTime() const { return m_shopEndTime; }
    /// The lib id is the offer that the player saw: false when the slot has another by now.
    bool CheckAndBuyHeroSlot(size_t index, int libId);

    // Portals

    /// Opens a portal with scrolls, or in the store when a lot sells it.
    bool CheckAndOpenHeroPortal(int portalId);
    bool BuyHeroPortalBilling(int lotId);
    bool IsTransactionInProgress() const { return !m_pendingStoreLot.empty(); }
    void RecivePortalReward(int portalId, const GiftReward& reward);

    // Hints: what the player could afford now

    /// A hero of the tavern or the event's building; -1 when there is none.
    int GetUpgradableHeroIdForBuilding(const GameBuilding& building) const;
    int GetHireableHeroIdForBuilding(const GameBuilding& building) const;
    /// How many hires, levels and skills the player could afford now, in the tavern or the event's building.
    int GetUpgradableItemsCount(bool eventBuilding) const;
    /// What the player had of a resource at the last call, also in an earlier session.
    int GetResourcePreviousAmount(int resourceId);

    // Promo events; null or -1 while none runs for this player

    const EventScheduleInfo* GetHeroShardPromoInfo() const;
    /// The event that decorates battles against players.
    const EventScheduleInfo* GetPvpEventInfo() const;
    /// The resource that stands for premium currency in the loot of battles against players.
    int GetPseudoStarmoneyId() const;

    // Display records, kept while a HeroInfoHelper lives

    void IncHeroInfoHelperRef() { ++m_heroHelperRefCounter; }
    void DecHeroInfoHelperRef();
    /// Valid until the hero's change is signalled.
    const HeroInfoHelper::HeroInfo& GetCachedHeroInfo(int heroId);
    void SignalHeroInfoChanged(int heroId);

    // Signals

    /// A list has come from the server.
    Connectable<>& GetUpdateSignal() { return m_updated; }
    /// Anything about any hero has changed.
    Connectable<>& GetNotifySignal() { return m_notify; }
    /// This hero's display record is out of date.
    Connectable<int>& GetHeroInfoChangedConnection() { return m_heroInfoChanged; }
    Connectable<>& GetHeroShopChangedConnection() { return m_shopChanged; }
    /// A portal's purchase in the store has ended; true when it was paid. Also when the server won't open a portal.
    Connectable<bool>& GetTransactionCompleteConnection() { return m_transactionComplete; }

private:
    // HeroManager.cpp
    void OnDataArrived(Heroes heroes);
    void UpdateCachedHeroInfo(int heroId);
    void Send(const char* call, const JVal& args);
    void OnHeroBought(const JsonValue& answer);
    void OnHeroRaised(const JsonValue& answer);
    void OnRefused();
    void CheckInjured();
    void OnHeroAccelerated(const JsonValue& answer);

    // HeroManagerTavern.cpp
    void OnTavernSlots(const JsonValue& answer);
    void OnHeroPortalOpened(const JsonValue& answer);
    void OnLotBought(const std::string& productId, bool success, const GiftReward& reward);
    std::set<int> GetHeroIds(bool eventBuilding) const;
    bool CanReachNextLevel(int heroId) const;
    int CountUpgrades(int heroId) const;

    GameProtocol* m_protocol;
    Orders m_orders{m_protocol};
    Heroes m_heroes;
    int64_t m_healEndTime = 0; // of the hero who recovers first
    std::vector<HeroShopSlot> m_shopSlots;
    int64_t m_shopEndTime = 0;
    std::string m_pendingStoreLot;   // the product being bought
    mutable std::set<int> m_heroIds; // of the tavern, found on first use
    size_t m_heroHelperRefCounter = 0;
    std::unordered_map<int, HeroInfoHelper::HeroInfo> m_cachedHeroInfo;

    SafeSignal<> m_updated;
    SafeSignal<> m_notify;
    SafeSignal<int> m_heroInfoChanged;
    SafeSignal<> m_shopChanged;
    SafeSignal<bool> m_transactionComplete;
    ScopedConnection m_lotBoughtConnection;
    Subscriptions m_subscriptions;
};

inline HeroManager& Heroes()
{
    return *Sl::Get<HeroManager>();
}
