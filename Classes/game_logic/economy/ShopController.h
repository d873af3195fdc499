#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/economy/ShopWindows.h"
#include "network/Subscriptions.h"

#include <optional>

class BuildingInfo;
class GameBuilding;
class GameProtocol;
struct ResearchSubject;

/// The gate that every spending passes. A check that fails offers what is missing, or says why it can't be had, and
/// keeps a function that tries the action again once the purchase has gone through.
///
/// An "expected boost" is the percent of the full price that the player was shown, 0 or less for none. When that
/// discount has ended meanwhile, the player is told so and nothing is spent.
class ShopController
{
public:
    using Packer = WantedContentPacker::Ptr;
    using Resume = WantedContentConsumer::Callback;

    enum NextLevel : int32_t
    {
        UNAVAILABLE, // there is none
        LOCKED,      // another building comes first
        AVAILABLE
    };

    explicit ShopController(GameProtocol* protocol);
    ~ShopController();

    // Prices in premium currency

    /// 0 for a time that has run out.
    static int TimeToStarmoney(int64_t seconds);
    /// All resources cost the same.
    static int ResourcesToStarmoney(int resourceId, int64_t amount);
    /// Each resource is rounded up by itself.
    static int ResourcesToStarmoney(const ResourceMap& resources);

    // Checks. None of them takes anything from the player.

    /// The packer may be empty. The flag closes the window on top before the premium shop opens.
    bool CheckStarmoney(int64_t amount, const Packer& packer, bool closeCurrent = true);
    /// Checks the amount for an action that can go on without its window: the function runs once the player has bought
    /// enough in the premium shop. It is forgotten when he leaves the shop, or buys too little.
    bool CheckStarmoney(int64_t amount, std::function<void()> resume, const Packer& packer, bool closeCurrent = true);
    bool CheckBuilders(const std::function<void()>& resume, const Packer& packer);
    /// The flag says whether the expected boost is one of construction or of research.
    bool CheckResources(const ResourceMap& cost, const Resume& resume, const Packer& packer, bool construction = false,
                        int expectedBoost = -1);
    /// The function learns why a level is locked.
    NextLevel CheckNextLevelAvailable(int typeId, int level,
                                      const std::function<void(const std::string&)>& onLocked = {}) const;

    // Costs of buildings. A level may have several, of which the player chooses one by its index; a negative index
    // stands for the default. Costs include the running boosts, and are empty when there is no such level.

    ResourceMap GetBuyBuildingCost(int typeId) const;
    ResourceMap GetUpgradeBuildingCost(int typeId, int level, int costIndex) const;
    ResourceMap GetUpgradeBuildingCost(const GameBuilding* building, int costIndex) const;
    /// The price is that of clearing it at once. Cost and time are left alone while it is being cleared.
    void GetCleanRegionResources(const GameBuilding* region, ResourceMap& cost, int& price, int64_t& time) const;
    /// How many times the player could pay it.
    int GetBuildingsAmountForResource(const Lib::Resources* cost) const;
    /// The index of the cost that could be paid most often, and how often; (-1, 0) when none can.
    std::pair<int, int> GetMaxSelectableBuildings(int typeId, int level) const;
    /// The player's last choice, unless only another cost can be paid.
    int GetDefaultSelectableCost(int typeId, int level) const;
    void UpdateSelectableDefault(int costIndex);

    // Buildings

    /// The discount that the building shop shows.
    void ExpectNewBuildingBoost(int percent) { m_expectedBuildingBoost = percent; }
    bool CheckExpectedNewBuildingBoost();
    /// The price on the card of the building that the player places next.
    void ExpectNewBuildingCost(const ResourceMap& cost) { m_expectedBuildingCost = cost; }
    /// Builds the building of this type that the player has placed on the map.
    bool BuyItem(int typeId);
    /// Builds like BuyItem, unless it takes more premium currency by now than the building's card has said.
    bool BuyItemAsShown(int typeId);
    /// A consumable of 1 or more pays in place of the resources and ends the work at once.
    bool UpgradeItem(int serverId, bool selectAfter = false, int costIndex = -1, int consumableId = 0,
                     int expectedBoost = -1);
    /// Upgrades the building and the nearest of its type and level, so many in all. Offers no missing resources.
    bool MassUpgrade(int serverId, int amount, bool selectAfter = false, int costIndex = -1, int expectedBoost = -1);
    /// Ends the work at a building for a consumable of 1 or more, else for premium currency.
    void AccelerateItem(const GameBuilding* building, int consumableId = 0);
    bool CanUpgradeBuildersHouse() const { return false; }

    // Everything else

    void StartResearch(const GameBuilding* building, const ResearchSubject& subject, int expectedBoost = -1);
    void StartUnitResearch(const GameBuilding* building, int unitId, int expectedBoost = -1);
    void StartSpellResearch(const GameBuilding* building, int spellId, int expectedBoost = -1);
    bool AccelerateResearch(const GameBuilding* building);
    bool BuyProtection(int protectionId);
    void BoostBuy(int boostId);
    bool BoostBuyForBuilding(int boostId, int buildingId);
    /// Raises a relic from the player's level of it, which is 0 while it is still in shards.
    void UpgradeRelic(int relicId, int level, int64_t goldCost);
    bool BuyRelicChest(int chestId);
    void CreateAlliance(const std::string& title, const std::string& description, const std::string& icon, bool isOpen,
                        int minPvpScore);

    /// Buys resources for premium currency, or offers that when it is short. The holder is called once they are there.
    void BuyResources(const ResourceMap& resources, const Packer& packer, bool construction, int expectedBoost,
                      const Resume& resume, bool closeCurrent);
    /// Buys resources for premium currency that the player is known to have. The holder is called once they are there.
    void BuyResources(const ResourceMap& resources, const Resume& resume, bool construction, int expectedBoost);
    /// Whether bought resources are on their way. Until they are there, nothing that is missing is offered again.
    bool IsBuyingResources() const { return m_buyingResources; }
    /// Whether no bought resources are on their way. Otherwise the player is told to wait.
    bool CheckNothingOnItsWay() const;

    /// Gold, food and sand can't be spent now: the village is under attack.
    Connectable<>& GetSignalResourcesSpendingLocked() { return m_resourcesSpendingLocked; }
    /// A discount has ended on which a price on show relied.
    Connectable<>& GetBpBoostMismatchConnection() { return m_bpBoostMismatch; }

    void SetWindows(std::unique_ptr<ShopWindows> windows) { m_windows = std::move(windows); }

private:
    static constexpr const char* c_category = "ShopController";

    static Resume Permanent(std::function<void()> action)
    {
        return WantedContentConsumer::CreatePermanentCallback(std::move(action));
    }
    /// Finds a building on the home map; null when it is gone.
    static GameBuilding* FindBuilding(int serverId);
    static int GetPriceToFinish(const BuildingInfo& building);
    static Packer WantUpgrade(const BuildingInfo& building);

    bool CheckBoost(bool construction, int expectedBoost);
    bool CheckSpendingAllowed();
    bool CheckCapacity(int resourceId, int64_t needed);
    void ExplainMissingSpecials(const ResourceMap& missing);
    void FreeBuilder(int serverId, const std::function<void()>& resume);
    /// The index itself or the default; nothing when the next level has no such cost.
    std::optional<int> ChooseUpgradeCost(int typeId, int level, int costIndex) const;
    void SelectNextFrame(int serverId);
    void OnBuyResources(const JsonValue& result);

    GameProtocol* m_protocol;
    std::unique_ptr<ShopWindows> m_windows = std::make_unique<ShopWindows>();
    std::map<int, Resume> m_buyResourcesCallbacks; // by request id, until the answer
    int m_lastRequestId = 0;
    bool m_buyingResources = false;
    int m_lastSelectableCost = 0;
    int m_expectedBuildingBoost = 100;
    ResourceMap m_expectedBuildingCost;

    Signal<> m_resourcesSpendingLocked;
    SafeSignal<> m_bpBoostMismatch;
    ConnectionContainer m_connections;
    Subscriptions m_subscriptions;
};

inline ShopController& Shop()
{
    return *Sl::Get<ShopController>();
}
