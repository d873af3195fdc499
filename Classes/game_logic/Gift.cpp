/*
 * Reads a reward's resources from JSON into amounts by id. Listed resources go in first, then the
 * premium currency under id 0; emplace keeps the first amount, so the order decides which one
 * counts.
 */
#include "game_logic/Gift.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"

#include <rapidjson/document.h>

namespace utils::gift
{
void ReadResourceMap(const JsonValue& reward, ResourceMap& resources)
{
    QX_ASSERT(resources.empty(), "Read ResourceMap from json twice");
    resources.clear();

    const auto readOne = [&](const JsonValue& resource) {
        resources.emplace(JsonHelper::ReadInt<int32_t>(JsonHelper::GetValue(resource, "id")),
                          JsonHelper::ReadInt<int64_t>(JsonHelper::GetValue(resource, "amount")));
    };
    // One resource may stand without its array.
    const JsonValue& resource = JsonHelper::GetValue(reward, "resource");
    if (resource.IsObject())
        readOne(resource);
    JsonHelper::EnumerateArr(resource, [&](uint64_t, const JsonValue& element) { readOne(element); });

    for (const char* premium : {"starmoney", "starmoneyPayed"})
    {
        int64_t amount = 0;
        // Both names share id 0: starmoney 10 and starmoneyPayed 5 leave 10, and a listed resource
        // with id 0 comes before either.
        if (JsonHelper::ReadInt(reward, premium, amount))
            resources.emplace(0, amount);
    }
}

void ReadResourceMap(const JsonValue& value, std::string_view name, ResourceMap& resources)
{
    ReadResourceMap(JsonHelper::GetObject(value, name), resources);
}
} // namespace utils::gift
