#pragma once

#include "game_logic/army/ResearchManager.h"
#include "game_logic/economy/Gift.h"

#include <string>

/// A unit type or a spell, as far as the player's research of it goes.
struct ResearchSubject
{
    ResearchType type = ResearchType::Unit;
    int id = 0;

    bool IsSpell() const { return type == ResearchType::Spell; }
    std::string GetName() const;
    int GetLevel() const;
    bool IsAtMaxLevel() const;
    /// Whether the player's buildings allow the next level.
    bool IsAvailable() const;
    // What the research of the next level takes, with the running boosts.
    ResourceMap GetCost() const;
    int64_t GetTime() const;

    /// The first level of a building type that allows the next level; 0 when none does.
    int GetRequiredLevelOf(int buildingType) const;

    bool operator==(const ResearchSubject&) const = default;
};

/// The research that a building is busy with; null when there is none, or its time is up.
const ResearchInfo* FindRunningResearch(int buildingId);
/// Seconds, without boosts; 0 for a level that doesn't exist. Level 0 stands for the player's.
int GetResearchTime(ResearchType type, int id, int level);
