#pragma once

#include "common/RSX/RSXModel.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Lib
{
/// A piece of a wheel, and the rewards that it stands for.
struct WheelSector
{
    int32_t sector = 0;
    std::pair<int32_t, int32_t> angles; // degrees
    RewardType rewardType{};
    bool isStarmoney = false;
    std::vector<int32_t> ids;            // none: all
    std::pair<int32_t, int32_t> amounts; // the second below 1: all

    void FromJson(const JsonValue& value);
    bool IsFit(const Gift& gift) const;
};

/// One kind of roulette. Its second wheel serves players who have no runes.
struct WheelSettings
{
    RSX::AnimationLink rouletteLink;
    std::string wheelRingName;
    std::string wheelName;
    std::string wheelName2;
    std::vector<WheelSector> wheelSectors;
    std::string noRunesWheelName;
    std::string noRunesWheelName2;
    std::vector<WheelSector> noRunesWheelSectors;
    int32_t multiSpinCount = 10;

    void FromJson(const JsonValue& value);
    static void ReadWheelSectors(const JsonValue& value, const char* name, std::vector<WheelSector>& sectors);
};

/// How wheels turn. Angles are in degrees, lengths in seconds.
struct RouletteSpinSettings
{
    float spinSpeed = 1000;
    float launchAngle = 12;
    float sectorOverspin = 0.8f; // the share of a sector that the stop may miss its middle by
    float settleDownParameter = 0.3f;
    float launchLength = 0.6f;
    float slowdownLength = 2;
    float settleDownLength = 0.2f;
    float maxSpeedLength = 1;

    void FromJson(const JsonValue& value);
};

/// The roulettes by their types.
class RouletteLib
{
public:
    using Angles = std::pair<int32_t, int32_t>;

    void LoadFromJson(const JsonValue& root);

    // Empty after a report when the type has no settings.

    const RSX::AnimationLink& GetRouletteLink(const std::string& type) const;
    const std::string& GetWheelName(const std::string& type, bool runes, bool first) const;
    const std::string& GetWheelRingName(const std::string& type) const;
    /// Where the wheel must stop for what was won; (0, 0) after a report when no sector fits.
    Angles GetSector(const std::string& type, const std::vector<Gift>& gifts) const;
    Angles GetNoRunesSector(const std::string& type, const std::vector<Gift>& gifts) const;
    static Angles GetSector(const std::vector<Gift>& gifts, const std::vector<WheelSector>& sectors);
    int32_t GetMultiSpinCount(const std::string& type) const;

    std::shared_ptr<const RouletteSpinSettings> GetSpinSettings();
    /// The units that a castle of this level can win.
    std::vector<int32_t> GetUnitUdsForTHLevel(int level) const;
    int64_t GetStartRandomSpread() const { return m_startRandomSpread; } // seconds
    int32_t GetMinCastleLevel() const { return m_minCastleLevel; }
    /// The asset of the running event's roulette; empty when it isn't of this type or not open to the player.
    std::string GetActiveAsset(const std::string& type) const;

private:
    struct UnitsReward
    {
        int32_t level = 0;
        std::vector<int32_t> units;
    };

    const WheelSettings* Find(const std::string& type, const char* report) const;
    const WheelSettings& Get(const std::string& type, const char* report) const;

    std::shared_ptr<const RouletteSpinSettings> m_spinSettings;
    std::map<std::string, WheelSettings> m_wheelSettings;
    std::vector<UnitsReward> m_unitRewards; // the highest level first
    int32_t m_minCastleLevel = 0;
    int64_t m_startRandomSpread = 0;
};

bool IsNewYearRouletteType(const std::string& type);
bool IsRouletteFor10Type(const std::string& type);
} // namespace Lib

inline Lib::RouletteLib& RouletteTable()
{
    return *Lib::Loc::Get<Lib::RouletteLib>();
}
