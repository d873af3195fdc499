#pragma once

#include "game_logic/player/PromoEvents.h"

#include <memory>

/// What the design data says about a promo event beyond its name. Each promo type has its own kind.
class PromoEventData
{
public:
    enum class Type : int32_t
    {
        Builder = 1,
        Citadel,
        Elixir,
        Offer = 5,
        Roulette,
        TopEvent,
        PatrickGem,
        HeroShard,
        Crusade,
        BattlePass,
        Fools,
        GiftBuildings
    };

    /// Makes the data of a promo type, with their defaults. Null for a type without data.
    static std::unique_ptr<PromoEventData> Create(std::string_view promoType);
    virtual ~PromoEventData() = default;

    virtual Type GetType() const = 0;
    virtual void FromJson(const JsonValue&) {}
    /// Whether the event is for this player.
    virtual bool MeetsRequirements() const { return true; }
};

template <PromoEventData::Type Kind>
struct PromoEventDataOf : PromoEventData
{
    static constexpr Type c_type = Kind;
    Type GetType() const final { return Kind; }
};

struct BuilderSalePromoEventData final : PromoEventDataOf<PromoEventData::Type::Builder>
{
    JsonRequirements requirements;
    CostPair upgradeCost;     // of the next builder's house
    int64_t duration = 86400; // seconds from when the player first sees it
    std::map<std::string, std::string> texts;

    void FromJson(const JsonValue& data) override;
    bool MeetsRequirements() const override { return requirements.MeetsRequirements(); }
    /// Null when there is none of that name.
    const std::string* GetString(const std::string& name) const;
};

struct CitadelPromoEventData final : PromoEventDataOf<PromoEventData::Type::Citadel>, CitadelEventTerms
{
    struct GiftChance
    {
        Gift gift;
        int32_t injectionId = 0; // its requirement; 0: none
        int32_t relicChestId = 0;
    };

    struct TourneyScheduleEntry
    {
        struct TournamentPrizeInfo
        {
            int16_t fromPlace = 0;
            int16_t toPlace = 0;
            CostPair reward;
            std::string asset;
        };

        uint16_t userMinStars = 0;
        uint16_t allianceMinMembers = 0;
        uint16_t allianceMinStars = 0;
        std::vector<TournamentPrizeInfo> prizes;
    };

    /// What the citadel's gates may give. Chests among it are looked into only now: they are read later than this data.
    std::vector<GiftChance> GetGateGifts() const;

    int32_t artefactRunesCount = 1400;
    std::shared_ptr<TourneyScheduleEntry> tourney; // may be missing

    void FromJson(const JsonValue& data) override;

private:
    void ReadGateGifts(const JsonValue& chance);
    void ReadTourney(const JsonValue& value);

    std::vector<GiftChance> m_gateGifts; // a chest's gift is missing: only the chest's id is there
};

struct ElixirSalePromoEventData final : PromoEventDataOf<PromoEventData::Type::Elixir>
{
    int32_t billingId = 0;
    int64_t period = 0;            // seconds for which a purchase hides the offer
    JsonRequirements requirements; // its users check them

    void FromJson(const JsonValue& data) override;
};

struct OfferPromoEventData final : PromoEventDataOf<PromoEventData::Type::Offer>
{
    JsonRequirements requirements;

    void FromJson(const JsonValue& data) override { requirements.FromJson(data, "requirements"); }
    /// The device must allow the offerwall, too.
    bool MeetsRequirements() const override;
};

struct RoulettePromoEventData final : PromoEventDataOf<PromoEventData::Type::Roulette>, RouletteEventTerms
{
    int64_t freeSpinCooldown = -1;
    int32_t prizeChestId = 0;
    int32_t extraPrizeId = 0;
    JsonRequirements extraRequirements;

    void FromJson(const JsonValue& data) override;

    int64_t GetFreeSpinCooldown() const { return freeSpinCooldown; }
    int64_t GetSpinCost() const { return spinCost; }
    int GetFreeSpinCount() const { return freeSpinCount; }
    int GetPrizeChestId() const { return prizeChestId; }
    int GetExtraPrizeId() const { return extraPrizeId; }
    const std::string& GetRouletteType() const { return rouletteType; }
    const std::string& GetAsset() const { return asset; }
    const JsonRequirements& GetChestRequirements() const { return chestRequirements; }
    const JsonRequirements& GetExtraRequirements() const { return extraRequirements; }
};

struct PatrickPromoEventData final : PromoEventDataOf<PromoEventData::Type::PatrickGem>, GemEventTerms
{
    void FromJson(const JsonValue& data) override;
    bool MeetsRequirements() const override { return requirements.MeetsRequirements(); }
    int GetPseudoSrarmoneyId() const { return pseudoStarmoneyId; }
};

struct BattlePassPromoEventData final : PromoEventDataOf<PromoEventData::Type::BattlePass>
{
    JsonRequirements requirements;

    void FromJson(const JsonValue& data) override { requirements.FromJson(data, "requirements"); }
    bool MeetsRequirements() const override { return requirements.MeetsRequirements(); }
};

struct FoolsPromoEventData final : PromoEventDataOf<PromoEventData::Type::Fools>
{
    std::map<int32_t, int32_t> missionByPvpTry; // what is met in place of a player, by the count of searches

    void FromJson(const JsonValue& data) override;
};

struct GiftBuildingPromoEventData final : PromoEventDataOf<PromoEventData::Type::GiftBuildings>
{
    std::string asset;
    std::string title;
    std::string message;

    void FromJson(const JsonValue& data) override;

    const std::string& GetAsset() const { return asset; }
    const std::string& GetRewardDialogTitle() const { return title; }
    const std::string& GetRewardDialogMessage() const { return message; }
};

using TopEventPromoEventData = PromoEventDataOf<PromoEventData::Type::TopEvent>;
using HeroShardPromoEventData = PromoEventDataOf<PromoEventData::Type::HeroShard>;
using CrusadePromoEventData = PromoEventDataOf<PromoEventData::Type::Crusade>;

/// One promo event of the design data. When it runs is the calendar's matter: see PromoActionsManager.
class PromoEventBase
{
public:
    void FromJson(const JsonValue& entry);

    int GetId() const { return m_id; }
    const std::string& GetIdent() const { return m_ident; }
    /// One of PromoTypes.
    const std::string& GetType() const { return m_promoType; }
    const PromoEventData* GetData() const { return m_data.get(); }

    /// Null when its data is of another kind.
    template <class Data>
    const Data* Find() const
    {
        return m_data && m_data->GetType() == Data::c_type ? static_cast<const Data*>(m_data.get()) : nullptr;
    }

    /// Data of another kind is reported, and the defaults stand in.
    template <class Data>
    const Data& Get() const
    {
        static const Data c_defaults{};
        if (const Data* data = Find<Data>())
            return *data;
        ReportWrongKind(Data::c_type);
        return c_defaults;
    }

private:
    static void ReportWrongKind(PromoEventData::Type wanted);

    int32_t m_id = 0;
    std::string m_ident;
    std::string m_promoType;
    std::unique_ptr<PromoEventData> m_data;
};
