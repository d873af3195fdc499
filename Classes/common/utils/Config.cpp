/*
 * Serves settings as texts from a map that is filled from the JSON file at the first access. Every
 * read and write of the map holds one mutex, and readers get copies, so a later Set can't change
 * what they hold.
 */
#include "common/utils/Config.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "engine/files/Files.h"

#include <cstdio>
#include <cstdlib>
#include <map>
#include <mutex>
#include <rapidjson/document.h>

namespace config
{
namespace
{
using Values = std::map<std::string, std::string, std::less<>>;

std::mutex s_mutex;

std::string FilePath()
{
    if (const char* path = std::getenv("QZK_CONFIG"))
        return path;
    return engine::files::packagePath() + "config/settings.json";
}

Values Load()
{
    Values values;
    const std::string path = FilePath();
    // Without a file the map starts empty and each caller's fallback applies.
    if (!engine::files::exists(path))
        return values;

    const JsonDocument document = JsonHelper::FromString(engine::files::readText(path));
    // The walk below finds nothing to visit in such a document, so the map stays empty here too.
    if (!document.IsObject())
        LoggerDoLog(ILogger::Error, "Config", "%s is no JSON object; the built-in defaults serve", path.c_str());
    JsonHelper::EnumerateObj(document, [&](const char* key, const JsonValue& value) {
        // Strings are stored without quotes, other kinds as their JSON text: both "5" and 5 become
        // the text 5, which Number can read.
        values[key] = value.IsString() ? value.GetString() : JsonHelper::AsString(value);
    });
    return values;
}

Values& GetValues()
{
    static auto* values = new Values(Load()); // read at process exit too
    return *values;
}
} // namespace

std::string Text(std::string_view key, std::string_view fallback)
{
    std::lock_guard lock(s_mutex);
    const auto found = GetValues().find(key);
    return found != GetValues().end() ? found->second : std::string(fallback);
}

double Number(std::string_view key, double fallback)
{
    std::lock_guard lock(s_mutex);
    const auto found = GetValues().find(key);
    return found != GetValues().end() ? utils::string::toNumber<double>(found->second) : fallback;
}

void Set(std::string_view key, std::string_view value)
{
    std::lock_guard lock(s_mutex);
    GetValues().insert_or_assign(std::string(key), std::string(value));
}

void Set(std::string_view key, double value)
{
    char text[40];
    // 17 significant digits bring back the same double when parsed: 0.1 is stored as
    // 0.10000000000000001.
    std::snprintf(text, sizeof(text), "%.17g", value);
    // The other overload takes the lock. Locking here as well would deadlock, as the mutex isn't
    // recursive.
    Set(key, std::string_view(text));
}
} // namespace config
