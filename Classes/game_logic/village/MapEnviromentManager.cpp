#include "game_logic/village/MapEnviromentManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/controller/Wiring.h"

using JsonHelper::ReadInt;
using JsonHelper::ReadString;

void MapEnviromentManager::OnGotLibData(const JsonValue& root)
{
    JsonHelper::EnumerateArr(root, "decor", [this](uint64_t, const JsonValue& value) {
        const auto id = uint64_t(ReadInt<int32_t>(JsonHelper::GetValue(value, "id")));
        EnviromentInfo& info = m_kinds[id];
        info.id = id;
        ReadString(value, "type", info.type);
        ReadInt(value, "width", info.width);
        ReadInt(value, "height", info.height);
        ReadString(value, "assetKey", info.assetKey);
        ReadString(JsonHelper::GetValue(value, "assetData"), "name", info.assetName);
    });
}

const MapEnviromentManager::EnviromentInfo& MapEnviromentManager::GetEnviromentInfo(uint64_t id) const
{
    return utils::FindOrDefault(m_kinds, id);
}

GAME_MANAGER(MapEnviromentManager);
