/*
 * Reads the wheels of each roulette type from the rules and finds the angles at which a wheel
 * stops for given gifts. Loading fills a map of settings by type, one shared set of spin
 * parameters and a list of unit rewards by castle level. The getters by type go through Find,
 * which reports an unknown type; Get then puts default settings in its place, so that callers
 * receive a valid reference. GetSector matches the gifts against the sectors with
 * WheelSector::IsFit, and GetActiveAsset relies on the current player view instead of the wheel
 * settings.
 */
#include "game_logic/gamelib/treasures/RouletteLib.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Random.h"
#include "game_logic/gamelib/PlayerView.h"

#include "schemas/rewards_generated.h"

#include <algorithm>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;
using JsonHelper::ReadString;

namespace Lib
{
namespace
{
/// Two numbers, the smaller one first. False when there are more.
bool ReadRange(const JsonValue& value, const char* name, std::pair<int32_t, int32_t>& range)
{
    // [90, 45] gives (45, 90). A single number sets just the first half and leaves the second as
    // it was. With three or more, the range already holds the first two when false is returned, so
    // the caller decides whether to keep it.
    std::vector<int32_t> numbers;
    JsonHelper::ReadNumbers(value, name, numbers);
    if (!numbers.empty())
        range.first = numbers[0];
    // std::minmax returns references to its arguments; the assignment copies the numbers while the
    // vector still lives.
    if (numbers.size() > 1)
        range = std::minmax(numbers[0], numbers[1]);
    return numbers.size() <= 2;
}
} // namespace

void WheelSector::FromJson(const JsonValue& value)
{
    ReadInt(value, "sector", sector);
    const bool isRange = ReadRange(value, "angles", angles);
    QX_ASSERT(isRange, "Lib::RouletteLib::LoadFromJson: Incorrect wheel angles");

    const JsonValue& rewards = GetValue(value, "rewards");
    if (std::string name; ReadString(rewards, "type", name))
    {
        const RewardType type = Gift::GetTypeFromString(name);
        // Star money is a resource too, so the type alone can't tell such a sector from one for
        // other resources.
        isStarmoney = type == RewardType::Resource && Gift::IsStarmoney(name);
        // An unknown type name leaves the default reward type in place.
        if (type != RewardType::Wrong)
            rewardType = type;
    }
    JsonHelper::ReadNumbers(rewards, "ids", ids);
    if (!ReadRange(rewards, "amount", amounts))
    {
        // Cleared, because ReadRange has already stored the first two numbers. With (0, 0) the
        // sector then takes every amount.
        amounts = {};
        QX_ASSERT(false, "Lib::RouletteLib::LoadFromJson: Incorrect reward min max amount");
    }
}

bool WheelSector::IsFit(const Gift& gift) const
{
    if (gift.type != rewardType)
        return false;
    // The flag works both ways: a star money sector refuses other resources, and a sector for
    // other resources refuses star money, even when its list of ids is empty.
    if (gift.type == RewardType::Resource && isStarmoney != (gift.id == c_resourceStarMoney))
        return false;
    if (!ids.empty() && std::find(ids.begin(), ids.end(), gift.id) == ids.end())
        return false;
    // Both ends belong to the range: (100, 500) takes 100 and 500, but not 501. An upper end below
    // 1 lifts the lower limit as well.
    return amounts.second < 1 || (gift.amount >= amounts.first && gift.amount <= amounts.second);
}

void WheelSettings::FromJson(const JsonValue& value)
{
    JsonHelper::DoForVal(value, "RouletteLink", [this](const JsonValue& link) { rouletteLink.FromJson(link); });
    ReadString(value, "WheelRingName", wheelRingName);
    ReadString(value, "WheelName", wheelName);
    // The second name starts as a copy of the first, so a wheel that gives only one name uses it
    // for both. The order matters: copying after the read would overwrite the second name. The
    // names without runes work the same way.
    wheelName2 = wheelName;
    ReadString(value, "WheelName2", wheelName2);
    ReadWheelSectors(value, "WheelSectors", wheelSectors);
    ReadString(value, "NoRunesWheelName", noRunesWheelName);
    noRunesWheelName2 = noRunesWheelName;
    ReadString(value, "NoRunesWheelName2", noRunesWheelName2);
    ReadWheelSectors(value, "NoRunesWheelSectors", noRunesWheelSectors);
    ReadInt(value, "MultiSpinCount", multiSpinCount);
}

void WheelSettings::ReadWheelSectors(const JsonValue& value, const char* name, std::vector<WheelSector>& sectors)
{
    JsonHelper::EnumerateArr(value, name, [&](uint64_t, const JsonValue& sector) {
        // An entry without a sector number is skipped before anything is added, so it leaves no
        // default sector in the list.
        if (!JsonHelper::IsNull(GetValue(sector, "sector")))
            sectors.emplace_back().FromJson(sector);
    });
}

void RouletteSpinSettings::FromJson(const JsonValue& value)
{
    ReadInt(value, "SpinSpeed", spinSpeed);
    ReadInt(value, "LaunchAngle", launchAngle);
    ReadInt(value, "SectorOverspin", sectorOverspin);
    ReadInt(value, "SettleDownParameter", settleDownParameter);
    ReadInt(value, "LaunchLength", launchLength);
    ReadInt(value, "SlowdownLength", slowdownLength);
    ReadInt(value, "SettleDownLength", settleDownLength);
    ReadInt(value, "MaxSpeedLength", maxSpeedLength);
}

void RouletteLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& rule = GetValue(root, "rule");
    JsonHelper::DoForVal(rule, "RouletteSpinSettings", [this](const JsonValue& value) {
        RouletteSpinSettings settings;
        settings.FromJson(value);
        // Each load makes a new constant object, so whoever still holds the former one sees no
        // change in the middle of a spin.
        m_spinSettings = std::make_shared<const RouletteSpinSettings>(settings);
        // The wheels are nested in the spin settings, so rules that lack those bring no wheels
        // either.
        JsonHelper::EnumerateObj(value, "WheelSettings", [this](const char* type, const JsonValue& wheel) {
            m_wheelSettings[type].FromJson(wheel);
        });
    });
    JsonHelper::EnumerateArr(rule, "RouletteUnitRewardSettings", [this](uint64_t, const JsonValue& value) {
        UnitsReward reward;
        if (!ReadInt(value, "level", reward.level))
            return;
        JsonHelper::ReadNumbers(value, "units", reward.units);
        m_unitRewards.push_back(std::move(reward));
    });
    // GetUnitUdsForTHLevel takes the first entry that fits and so needs the highest level in
    // front. The stable sort keeps entries of equal level in the order of the rules, and the first
    // of them wins.
    std::stable_sort(m_unitRewards.begin(), m_unitRewards.end(),
                     [](const UnitsReward& left, const UnitsReward& right) { return left.level > right.level; });
    ReadInt(rule, "RouletteMinTHLevel", m_minCastleLevel);
    ReadInt(rule, "rouletteStartRandomSpread", m_startRandomSpread);
}

const WheelSettings* RouletteLib::Find(const std::string& type, const char* report) const
{
    const WheelSettings* settings = utils::Find(m_wheelSettings, type);
    QX_ASSERT(settings, "Lib::RouletteLib::%s", report);
    return settings;
}

const WheelSettings& RouletteLib::Get(const std::string& type, const char* report) const
{
    // Static, because the callers return references into it. Its fields have their defaults, so
    // the spin count of an unknown type is 10.
    static const WheelSettings c_none;
    const WheelSettings* settings = Find(type, report);
    return settings ? *settings : c_none;
}

const RSX::AnimationLink& RouletteLib::GetRouletteLink(const std::string& type) const
{
    return Get(type, "GetRouletteLink: Cant find event settings.").rouletteLink;
}

const std::string& RouletteLib::GetWheelName(const std::string& type, bool runes, bool first) const
{
    const WheelSettings& settings = Get(type, "GetWheelName: Cant find event settings.");
    if (runes)
        return first ? settings.wheelName : settings.wheelName2;
    return first ? settings.noRunesWheelName : settings.noRunesWheelName2;
}

const std::string& RouletteLib::GetWheelRingName(const std::string& type) const
{
    return Get(type, "GetWheelRingName: Cant find event settings.").wheelRingName;
}

RouletteLib::Angles RouletteLib::GetSector(const std::string& type, const std::vector<Gift>& gifts) const
{
    const WheelSettings* settings = Find(type, "GetSector: Cant find sector event settings.");
    return settings ? GetSector(gifts, settings->wheelSectors) : Angles();
}

RouletteLib::Angles RouletteLib::GetNoRunesSector(const std::string& type, const std::vector<Gift>& gifts) const
{
    const WheelSettings* settings = Find(type, "GetNoRunesSector: Cant find sector event settings.");
    return settings ? GetSector(gifts, settings->noRunesWheelSectors) : Angles();
}

// Gathers the angles of the sectors that fit at least one gift and picks one of them at random. An
// artefact sector ends the search at once, even when others were gathered before it. For example,
// with two fitting resource sectors and then an artefact sector, the result is the artefact's
// angles; without it, one of the two. An empty list of gifts ends in the report and (0, 0).
RouletteLib::Angles RouletteLib::GetSector(const std::vector<Gift>& gifts, const std::vector<WheelSector>& sectors)
{
    std::vector<Angles> candidates;
    for (const WheelSector& sector : sectors)
    {
        const auto won = std::find_if(gifts.begin(), gifts.end(), [&](const Gift& gift) { return sector.IsFit(gift); });
        if (won == gifts.end())
            continue;
        // IsFit demands equal types, so the type of the gift found is also that of the sector.
        if (won->type == RewardType::Artefact)
            return sector.angles;
        candidates.push_back(sector.angles);
    }
    if (!QX_ASSERT(!candidates.empty(), "Lib::RouletteLib::GetSector: Cant find reward sector."))
        return {};
    return candidates[size_t(RandRange(0, int(candidates.size())))];
}

int32_t RouletteLib::GetMultiSpinCount(const std::string& type) const
{
    return Get(type, "GetMultiSpinCount: Cant find event settings.").multiSpinCount;
}

std::shared_ptr<const RouletteSpinSettings> RouletteLib::GetSpinSettings()
{
    // Not const, because the first call without loaded settings reports and stores the defaults;
    // later calls return that same object without another report.
    if (!QX_ASSERT(m_spinSettings, "Lib::RouletteLib::GetSpinSettings: m_spinSettings not init."))
        m_spinSettings = std::make_shared<const RouletteSpinSettings>();
    return m_spinSettings;
}

std::vector<int32_t> RouletteLib::GetUnitUdsForTHLevel(int level) const
{
    // With entries for levels 8, 5 and 3, a castle of level 6 gets the units of 5. Below level 3
    // nothing fits and the list is empty.
    const auto found = std::find_if(m_unitRewards.begin(), m_unitRewards.end(),
                                    [level](const UnitsReward& reward) { return reward.level <= level; });
    return found != m_unitRewards.end() ? found->units : std::vector<int32_t>();
}

std::string RouletteLib::GetActiveAsset(const std::string& type) const
{
    // A castle exactly at the minimum level is let in.
    if (GetPlayerView().GetCastleLevel() < m_minCastleLevel)
        return {};
    const PlayerView::Roulette roulette = GetPlayerView().GetRoulette();
    return roulette.type == type ? roulette.asset : std::string();
}

bool IsNewYearRouletteType(const std::string& type)
{
    // Only the beginning is compared, and case matters, so any suffix may follow.
    return type.starts_with("NY_roulette");
}

bool IsRouletteFor10Type(const std::string& type)
{
    return type.starts_with("LE_ROULETTE_10");
}
} // namespace Lib
