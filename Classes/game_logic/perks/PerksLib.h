#pragma once

#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/Requirements.h"
#include "game_logic/perks/EventFilter.h"

#include <map>
#include <memory>
#include <unordered_map>

class GuiAction;

// Values of perks are tenths of a percent.
namespace Lib
{
/// A lasting bonus that grows with each of its tasks.
struct PerkDescription
{
    enum class PerkType : int32_t
    {
        None,
        Attacker,
        Citadel,
        Defender,
        Starmoney
    };

    int32_t tab = 1; // of the perk book
    int32_t order = 200;
    int32_t midPower = 0; // the values at which it reaches the second and third grade
    int32_t highPower = 0;
    PerkType perkType = PerkType::None;
};

/// What the tasks of one kind share.
struct PerkTaskTemplate
{
    bool special = false;
    bool clientFarm = false; // the client counts and tells the server
    int32_t asset = 0;
    EventFilter filter;
    std::shared_ptr<GuiAction> follow; // takes the player to where he can work on it; may be empty
};

struct PerkTask
{
    int64_t progress = 0; // to be reached
    JsonRequirements requirements;
    int32_t power = 1;
    int32_t perk = 0;      // 0: none
    int32_t value = 0;     // battle pass points; a task with some belongs to the battle pass
    int32_t perkValue = 0; // that it adds to the perk
    int32_t templateId = 0;
    std::vector<int32_t> boosts;
};

/// Where the popups about tasks slide in.
struct PerkPopupConfig
{
    enum class Direction : int32_t
    {
        NotConfigured = -1,
        None,
        X,
        Y
    };

    Direction direction = Direction::NotConfigured;
    int32_t posX = 0;
    int32_t posY = 0;
    bool percentX = false; // posX is a percentage of the width
};

/// How far a player is with a task.
struct PerkTaskState
{
    enum class Status : int32_t
    {
        Locked = 1,
        InProgress,
        InProgressSpecial,
        Done,
        Farmed,
        Unknown
    };

    int64_t clientData = 0; // the progress that he has been shown
    int64_t progress = 0;
    bool farmed = false;
    Status status = Status::Unknown;
    int64_t nextPopupProgress = -1; // -1: not worked out yet
    int32_t id = 0;

    bool IsFinished() const { return farmed || status == Status::Done || status == Status::Farmed; }
};

/// How strong a player's perk is.
struct PerkState
{
    int32_t power = -1; // its grade from 1 to 3; -1: he lacks it
    int32_t value = 0;
};

/// The perks, their tasks and the rules of the popups about them.
class PerksLib
{
public:
    void LoadFromJson(const JsonValue& root);

    // Null when there is none.

    const PerkTask* GetPerkTask(int id) const;
    const PerkTaskTemplate* GetPerkTaskTemplate(int id) const;
    const PerkDescription* GetPerkDescription(int id) const;
    const std::map<int32_t, PerkDescription>& GetPerkDescriptions() const { return m_perks; }
    /// How many tasks there are, in all tabs or in one.
    int GetPerkTaskCount() const;
    int GetPerkTaskCount(int tab) const;

    /// The next progress that is worth a popup; beyond the target when there is none.
    int64_t GetPopupNextProgress(int64_t progress, int64_t target) const;
    /// Seconds.
    float GetPopupTimeout() const { return m_popupTimeout; }
    /// 0 or less: any number.
    int GetPopupTogetherCap() const { return m_popupCap; }
    /// Players with an even id may have one of their own.
    const PerkPopupConfig& GetPopupConfig() const;
    int GetMinCastle() const { return m_minCastle; }
    int GetMinCastleWelcome() const { return m_minCastleWelcome; }

    /// Adds what a boost's multiplier is worth: 150 for 1.15.
    static void AddPerkValue(int32_t& value, float multiplier);
    /// "+15.5%" for 155.
    static std::string GetPerkPercent(int32_t value);

private:
    void ReadPerk(const JsonValue& value);
    void ReadTemplates(const JsonValue& root);
    void ReadTask(const JsonValue& value);
    void ReadRules(const JsonValue& rule);

    std::unordered_map<int32_t, PerkTask> m_tasks;
    std::unordered_map<int32_t, PerkTaskTemplate> m_templates;
    std::map<int32_t, PerkDescription> m_perks;
    std::map<int32_t, int> m_taskCounts; // by tab
    std::set<int> m_popupLevels;         // percent of a task's target
    float m_popupTimeout = 3.5f;
    int m_minCastle = 2;
    int m_minCastleWelcome = 4;
    int m_popupCap = -1;
    PerkPopupConfig m_popupConfig;
    PerkPopupConfig m_popupConfigEven;
};
} // namespace Lib

inline const Lib::PerksLib& PerksTable()
{
    return *Lib::Loc::Get<Lib::PerksLib>();
}
