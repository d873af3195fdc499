#pragma once

#include "common/utils/Signals.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/Requirements.h"

#include <set>

/// The kinds of promo events, as the design data names them.
namespace PromoTypes
{
inline constexpr const char* BuilderDiscount = "builderDiscount";
inline constexpr const char* Citadel = "bastion";
inline constexpr const char* ElixirSale = "elixirSale";
inline constexpr const char* Offer = "offer";
inline constexpr const char* Roulette = "roulette";
inline constexpr const char* TopEvent = "topEvent";
inline constexpr const char* PatrickGem = "patrickGem";
inline constexpr const char* HeroShard = "heroShard";
inline constexpr const char* Crusade = "crusade";
inline constexpr const char* BattlePass = "battlePass";
inline constexpr const char* Fools = "fools";
inline constexpr const char* GiftBuilding = "giftBuilding";
} // namespace PromoTypes

/// One run of a promo event, in server time.
struct EventScheduleInfo
{
    int32_t eventId = 0;
    int64_t start = 0;
    int64_t end = 0; // the first second after it

    // At this instant.
    bool IsUpcoming() const;
    bool IsActive() const;
    bool IsEnded() const;
};

/// What the rules of the citadel need of a "bastion" event's data.
struct CitadelEventTerms
{
    int32_t castleLevel = 0; // from which the player takes part
    CostPair gateCost;
    std::map<int32_t, int32_t> multipliers;                    // of gifts, by the castle level from which they count
    std::map<Lib::RewardType, std::set<int32_t>> unmultiplied; // ids
};

/// What the rules of the roulette need of a "roulette" event's data.
struct RouletteEventTerms
{
    int64_t spinCost = 0; // premium currency
    int32_t freeSpinCount = 1;
    std::string rouletteType;
    std::string asset;
    JsonRequirements chestRequirements;
};

/// What the heroes need of a "patrickGem" event's data.
struct GemEventTerms
{
    JsonRequirements requirements;
    int32_t pseudoStarmoneyId = -1; // the resource that stands for premium currency in loot
};

/// What managers ask about the promo events. Each answer given here is that for "no event"; the promo actions, which
/// stand above the managers, override them and lend themselves to the registry.
class IPromoEvents
{
public:
    /// The one in the registry, else one without events.
    static IPromoEvents& Get();
    virtual ~IPromoEvents() = default;

    // By promo type. Null when there is none; what is returned has an event id above 0.

    virtual const EventScheduleInfo* GetCurrentEvent(const std::string&) { return nullptr; }
    virtual const std::vector<EventScheduleInfo>* GetCurrentEvents(const std::string&) { return nullptr; }
    /// The running one, if asked for; else the next one, or the one that ended last.
    virtual const EventScheduleInfo* GetNearestEvent(const std::string&, bool /*next*/, bool /*current*/)
    {
        return nullptr;
    }

    // By event id. Null for unknown events and those of another type.

    virtual const CitadelEventTerms* GetCitadelTerms(int) const { return nullptr; }
    virtual const GemEventTerms* GetGemTerms(int) const { return nullptr; }
    virtual const RouletteEventTerms* GetRouletteTerms(int) const { return nullptr; }

    /// The id and promo type of an event that starts or ends.
    Connectable<int, const std::string&>& GetNotifySignal() { return m_notifySignal; }

protected:
    SafeSignal<int, const std::string&> m_notifySignal;
};
