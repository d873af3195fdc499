#pragma once

#include "game_logic/gamelib/FlatFile.h"

#include <cstdint>
#include <vector>

namespace Lib
{
namespace Requirements
{
struct Injections;
}

/// Conditions on the player's state that everything else names by id.
class RequirementsInjectionLib
{
public:
    RequirementsInjectionLib();

    /// Forgets the file: the next question reads it anew.
    void Load();
    /// Whether the player meets the conditions with this id. Always for id 0; never for an unknown one, or for
    /// conditions that ask for themselves.
    bool MeetsRequirements(int32_t injectionId) const;

private:
    FlatRoot<Requirements::Injections> m_file;
    mutable std::vector<int32_t> m_open; // the question being answered, and those inside it
};
} // namespace Lib
