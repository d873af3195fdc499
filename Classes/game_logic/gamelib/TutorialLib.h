#pragma once

#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/Requirements.h"

#include <cstdint>
#include <map>
#include <rapidjson/document.h>
#include <string>

namespace Lib
{
struct TutorialStep
{
    int32_t id = 0;
    std::string key;
    std::string next;    // the key of the following step
    float progress = 0;  // what the player reaches with it
    JsonDocument params; // the scenario
    JsonRequirements conditions;
};

/// The steps of the tutorial. Each names the next.
class TutorialLib
{
public:
    void LoadFromJson(const JsonValue& root);

    /// The first step for an empty key, an empty step for an unknown one.
    const TutorialStep& GetStep(const std::string& key) const;
    /// The progress of a player who has done them all.
    int GetLastStep() const { return 999; }
    /// Lets go of the steps until the design data is loaded again.
    void SetTutorialIsFinished();

private:
    std::string m_firstKey;
    std::map<std::string, TutorialStep> m_steps;
};
} // namespace Lib

inline Lib::TutorialLib& TutorialTable()
{
    return *Lib::Loc::Get<Lib::TutorialLib>();
}
