#pragma once

#include "common/utils/Json.h"

#include <string>
#include <vector>

namespace Lib
{
/// A function of the script layer, as text.
struct Script
{
    std::string name;
    std::string params;
    std::string code;
};

/// The script functions that come with the design data.
class ScriptLib
{
public:
    /// Leaves out, with a report, what isn't named like a function.
    void LoadFromJson(const JsonValue& root);

    /// Of two with the same name the later one counts.
    const std::vector<Script>& GetScripts() const { return m_scripts; }

private:
    std::vector<Script> m_scripts;
};
} // namespace Lib
