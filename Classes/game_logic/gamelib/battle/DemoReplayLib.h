#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>

namespace Lib
{
/// A prepared battle, in the form that replays have.
struct DemoReplayData
{
    int32_t id = 0;
    std::string config;
    std::string commands;
};

/// Battles that show what a building does.
class DemoReplayLib
{
public:
    void LoadFromJson(const JsonValue& root);

    /// Null when there is none, like the next.
    std::shared_ptr<DemoReplayData> GetDemo(int id) const;
    /// Demos are filed under the building's type.
    std::shared_ptr<DemoReplayData> GetDemoForBuilding(int typeId) const { return GetDemo(typeId); }

private:
    std::unordered_map<int32_t, std::shared_ptr<DemoReplayData>> m_demos;
};
} // namespace Lib
