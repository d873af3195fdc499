#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"

namespace server
{

namespace
{

Json GetSettings(Turn& turn)
{
    return Object({{"settings", turn.player.settings}});
}

/// Every login asks for all settings: a game's have 2 KB.
Json Keep(Turn& turn, Json settings)
{
    constexpr size_t c_longest = 64 * 1024;
    if (ToText(settings).size() > c_longest)
        return Refused(turn);
    turn.player.settings = std::move(settings);
    return Json(true);
}

Json SetSettings(Turn& turn)
{
    const Json& settings = Get(turn.args, "settings");
    return Keep(turn, settings.IsObject() ? Copy(settings) : Object());
}

/// Sets one value by its path "a.b"; objects on the way are made, null deletes.
Json EditSettings(Turn& turn)
{
    constexpr int c_deepest = 20;
    const std::string path = Text(turn.args, "path");
    if (std::count(path.begin(), path.end(), '.') > c_deepest || path.find('\0') != std::string::npos)
        return Refused(turn);
    const Json& value = Get(turn.args, "value");
    Json settings = Copy(turn.player.settings);
    Json* at = &settings;
    size_t begin = 0;
    for (size_t dot; (dot = path.find('.', begin)) != std::string::npos; begin = dot + 1)
    {
        const std::string name = path.substr(begin, dot - begin);
        if (!Get(*at, name).IsObject())
            Set(*at, name, Object());
        at = &(*at)[name.c_str()];
    }

    const std::string name = path.substr(begin);
    if (value.IsNull())
        at->RemoveMember(name.c_str());
    else
        Set(*at, name, Copy(value));
    return Keep(turn, std::move(settings));
}

} // namespace

void AddSettingsCalls(CallTable& table)
{
    table.calls.insert({{"getSettings", GetSettings}, {"setSettings", SetSettings}, {"editSettings", EditSettings}});
}

} // namespace server
