/*
 * Turns the promo events of the design data into typed records. PromoEventBase reads the common
 * fields, then Create finds the promo type in c_kinds and makes the matching data object, which
 * reads the rest from "data" itself. A type without a row there, or an entry without "data",
 * leaves the event with no data. The citadel's chest gifts are kept as ids at first and looked up
 * each time GetGateGifts is called.
 */
#include "promo_actions/PromoEventData.h"

#include "ads/AdController.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/treasures/ArtefactsManager.h"

#include "schemas/rewards_generated.h"

#include <algorithm>

using namespace JsonHelper;
using Lib::RewardType;

namespace
{
struct Kind
{
    std::string_view promoType;
    const char* subject; // in reports
    PromoEventData::Type type;
    std::unique_ptr<PromoEventData> (*make)();
};

template <class Data>
constexpr Kind KindOf(const char* promoType, const char* subject)
{
    // The lambda captures nothing, so it converts to a plain function pointer and the table can be
    // constexpr.
    return {promoType, subject, Data::c_type, [] { return std::unique_ptr<PromoEventData>(std::make_unique<Data>()); }};
}

// A new promo type needs a row here: without one Create returns null, and PromoActionsManager
// drops the event.
constexpr Kind c_kinds[] = {
    KindOf<BuilderSalePromoEventData>(PromoTypes::BuilderDiscount, "builder"),
    KindOf<CitadelPromoEventData>(PromoTypes::Citadel, "citadel"),
    KindOf<ElixirSalePromoEventData>(PromoTypes::ElixirSale, "elixir sale"),
    KindOf<OfferPromoEventData>(PromoTypes::Offer, "offer"),
    KindOf<RoulettePromoEventData>(PromoTypes::Roulette, "roulette"),
    KindOf<TopEventPromoEventData>(PromoTypes::TopEvent, "top event"),
    KindOf<PatrickPromoEventData>(PromoTypes::PatrickGem, "gem"),
    KindOf<HeroShardPromoEventData>(PromoTypes::HeroShard, "hero shard"),
    KindOf<CrusadePromoEventData>(PromoTypes::Crusade, "crusade"),
    KindOf<BattlePassPromoEventData>(PromoTypes::BattlePass, "battle pass"),
    KindOf<FoolsPromoEventData>(PromoTypes::Fools, "fools"),
    KindOf<GiftBuildingPromoEventData>(PromoTypes::GiftBuilding, "gift buildings"),
};

/// What the citadel's gates give, chests aside.
constexpr std::pair<const char*, RewardType> c_gateRewards[] = {{"unit", RewardType::Unit},
                                                                {"artefact", RewardType::Artefact},
                                                                {"spell", RewardType::Spell},
                                                                {"resource", RewardType::Resource}};
} // namespace

std::unique_ptr<PromoEventData> PromoEventData::Create(std::string_view promoType)
{
    const Kind* kind = std::ranges::find(c_kinds, promoType, &Kind::promoType);
    return kind != std::end(c_kinds) ? kind->make() : nullptr;
}

void PromoEventBase::FromJson(const JsonValue& entry)
{
    ReadInt(entry, "id", m_id);
    ReadString(entry, "ident", m_ident);
    ReadString(entry, "promoType", m_promoType);
    // Create picks the class by promo type, so the type has to be read before this.
    const JsonValue* data = TryGetValue(entry, "data");
    m_data = data ? PromoEventData::Create(m_promoType) : nullptr;
    if (m_data)
        m_data->FromJson(*data);
}

void PromoEventBase::ReportWrongKind(PromoEventData::Type wanted)
{
    // Takes the first row of the wanted type, so each type asked for must have one.
    QX_ASSERT(false, "wrong %s promo data type", std::ranges::find(c_kinds, wanted, &Kind::type)->subject);
}

void BuilderSalePromoEventData::FromJson(const JsonValue& data)
{
    requirements.FromJson(data, "requirements");
    upgradeCost.FromJson(data, "upgradeCost");
    QX_ASSERT(upgradeCost.resourceId == c_resourceStarMoney, "Builder sale should have starmoney cost");
    ReadInt(data, "duration", duration);
    EnumerateObj(data, "ui", [this](const char* name, const JsonValue& text) { texts[name] = ReadString(text); });
}

// Null when "ui" gave no text of that name.
const std::string* BuilderSalePromoEventData::GetString(const std::string& name) const
{
    return utils::Find(texts, name);
}

void CitadelPromoEventData::FromJson(const JsonValue& data)
{
    ReadInt(GetValue(GetValue(GetValue(data, "requirements"), "user"), "townHallLevel"), "value", castleLevel);
    ReadInt(data, "artefactRunesCount", artefactRunesCount);
    gateCost.FromJson(data, "gateOpenCost");
    QX_ASSERT(gateCost.resourceId == c_resourceRuneCitadel, "citadel promo event should have gateOpenCost with runes");
    EnumerateArr(data, "gateRewardChances", [this](uint64_t, const JsonValue& chance) { ReadGateGifts(chance); });

    EnumerateArr(data, "multiplierByTownHallLevel", [this](uint64_t, const JsonValue& step) {
        int level = 0;
        int multiplier = 0;
        // A step that lacks either number is skipped; a second step for one level replaces the
        // first.
        if (ReadInt(step, "townHallLevel", level) && ReadInt(step, "multiplier", multiplier))
            multipliers[level] = multiplier;
    });
    // Files the ids by reward type: "unit": [5] puts 5 under RewardType::Unit.
    for (const auto& kind : c_gateRewards)
    {
        EnumerateArr(GetValue(data, "multiplierIgnore"), kind.first,
                     [&](uint64_t, const JsonValue& id) { unmultiplied[kind.second].insert(ReadInt<int>(id)); });
    }
    DoForVal(data, "tourney", [this](const JsonValue& value) { ReadTourney(value); });
}

// Appends to m_gateGifts in two forms. Plain rewards become whole gifts with no chest id; a chest
// becomes an empty gift with an injection id and a chest id, for GetGateGifts to replace.
void CitadelPromoEventData::ReadGateGifts(const JsonValue& chance)
{
    const JsonValue& reward = GetValue(chance, "reward");
    for (const auto& kind : c_gateRewards)
    {
        EnumerateArr(reward, kind.first, [&](uint64_t, const JsonValue& gift) {
            // A gift without an id is left out, since both the gift and its subtype are made from
            // it.
            if (int id = 0; ReadInt(gift, "id", id))
            {
                m_gateGifts.push_back({Gift(kind.second, utils::gift::GetRewardSubtype(kind.second, id), id,
                                            ReadInt<int64_t>(GetValue(gift, "amount")))});
            }
        });
    }

    EnumerateArr(reward, "relicChest", [&](uint64_t, const JsonValue& chest) {
        // "requirements" is read here as the number that GetGateGifts passes on as injectionId.
        m_gateGifts.push_back({{}, ReadInt<int>(GetValue(chance, "requirements")), ReadInt<int>(chest)});
    });
}

// Replaces each chest by its random gift and keeps the order. Given unit 5, chest 7 and chest 8,
// where only chest 7 holds a gift of type Random, the result is unit 5 and the gift of chest 7
// with that entry's injection id. The stored list stays as it was, so each call looks into the
// chests afresh.
std::vector<CitadelPromoEventData::GiftChance> CitadelPromoEventData::GetGateGifts() const
{
    std::vector<GiftChance> chances;
    for (const GiftChance& chance : m_gateGifts)
    {
        if (chance.relicChestId == 0)
        {
            chances.push_back(chance);
            continue;
        }
        const std::vector<Gift> gifts =
            utils::gift::GiftsFromFlat(Artefacts().GetChestSingleAssortment(chance.relicChestId));
        if (const auto gift = std::ranges::find(gifts, RewardType::Random, &Gift::type); gift != gifts.end())
            chances.push_back({*gift, chance.injectionId});
    }
    return chances;
}

void CitadelPromoEventData::ReadTourney(const JsonValue& value)
{
    // A new entry each time, so whoever still holds an earlier one keeps it unchanged.
    tourney = std::make_shared<TourneyScheduleEntry>();
    ReadInt(value, "userMinStars", tourney->userMinStars);
    ReadInt(value, "allianceMinMembers", tourney->allianceMinMembers);
    ReadInt(value, "allianceMinStars", tourney->allianceMinStars);
    EnumerateArr(value, "tournamentRewards", [this](uint64_t, const JsonValue& prize) {
        // The reference holds while this prize is read, because nothing else is added to the
        // prizes until then.
        TourneyScheduleEntry::TournamentPrizeInfo& prizeInfo = tourney->prizes.emplace_back();
        ReadInt(prize, "fromPlace", prizeInfo.fromPlace);
        ReadInt(prize, "toPlace", prizeInfo.toPlace);
        prizeInfo.reward.FromJson(prize, "rewards");
        ReadString(prize, "asset", prizeInfo.asset);
        QX_ASSERT(prizeInfo.reward.HasCost(), "single reward required");
    });
}

void ElixirSalePromoEventData::FromJson(const JsonValue& data)
{
    ReadInt(data, "billingId", billingId);
    ReadInt(data, "period", period);
    requirements.FromJson(data, "requirements");
}

bool OfferPromoEventData::MeetsRequirements() const
{
    // The offerwall is asked first; when it is off, the requirements aren't looked at.
    return Ad::Controller()->IsOfferwallEnabled() && requirements.MeetsRequirements();
}

void RoulettePromoEventData::FromJson(const JsonValue& data)
{
    DoForObj(data, "roulette", [this](const JsonValue& roulette) {
        ReadInt(roulette, "freeSpinCooldown", freeSpinCooldown);
        ReadInt(roulette, "freeSpinCount", freeSpinCount);
        ReadString(roulette, "eventType", rouletteType);
        ReadString(roulette, "asset", asset);

        // Only the amount is kept, as the resource is expected to be star money: a cost of 25
        // gives a spinCost of 25.
        CostPair cost;
        cost.FromJson(roulette, "paidSpinCost");
        QX_ASSERT(cost.resourceId == c_resourceStarMoney, "Lib::RoulettePromoEvent: Incorrect paid spin cost resource");
        QX_ASSERT(cost.amount > 0, "Lib::RoulettePromoEvent: Incorrect paid spin cost value");
        spinCost = cost.amount;

        ReadInt(roulette, "extraPrizeId", extraPrizeId);
        ReadInt(roulette, "prizeChestId", prizeChestId);
        chestRequirements.FromJson(roulette, "chestRequirement");
        extraRequirements.FromJson(roulette, "extraRequirement");
    });
}

void PatrickPromoEventData::FromJson(const JsonValue& data)
{
    requirements.FromJson(data, "requirements");
    ReadInt(GetValue(data, "patrick"), "pseudoStarmoneyId", pseudoStarmoneyId);
}

void FoolsPromoEventData::FromJson(const JsonValue& data)
{
    EnumerateArr(data, "PvpTryCountToMissionId", [this](uint64_t, const JsonValue& entry) {
        // Keyed by the number of tries: count 3 with mission 40 sets missionByPvpTry[3] to 40. A
        // second entry for one count writes to the same place.
        ReadInt(entry, "missionpId", missionByPvpTry[ReadInt<int>(GetValue(entry, "count"))]);
    });
}

void GiftBuildingPromoEventData::FromJson(const JsonValue& data)
{
    // Kept as they are read; nothing is translated here.
    ReadString(data, "asset", asset);
    ReadString(data, "title", title);
    ReadString(data, "message", message);
}
