#include "game_logic/village/map/MapEnviromentManager.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "engine/files/Files.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/CitadelLib.h"

#include <rapidjson/document.h>

using JsonHelper::ReadInt;
using JsonHelper::ReadString;

namespace
{
constexpr const char* c_category = "MapEnviromentManager";
}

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

        const JsonValue& asset = JsonHelper::GetValue(value, "assetData");
        ReadString(asset, "name", info.assetName);
        if (const JsonValue* animation = JsonHelper::TryGetValue(asset, "animation"))
            info.animation.FromJson(*animation);
    });
}

const MapEnviromentManager::EnviromentInfo& MapEnviromentManager::GetEnviromentInfo(uint64_t id) const
{
    return utils::FindOrDefault(m_kinds, id);
}

std::string MapEnviromentManager::GetMapPresetFileName(ConfigSource source, const std::string& key)
{
    if (key.find_first_of(std::string_view("/\\\0", 3)) != std::string::npos || key.find("..") != std::string::npos)
        return {};
    const std::string folder =
        source == ConfigSource::Downloaded ? engine::files::writablePath() + "_dl/lib/" : "config/mapEnvironment/";
    return folder + "mapEnvironment." + key + ".json";
}

void MapEnviromentManager::TryReadConfig(const std::string& key, ConfigSource source)
{
    const std::string name = GetMapPresetFileName(source, key);
    if (name.empty() || m_readFiles.contains(name))
        return;
    const std::string path = engine::files::fullPath(name);
    if (!engine::files::exists(path))
        return LoggerDoLog(ILogger::Debug, c_category,
                           "Failed to get config for mapName=%s, fileNameMask=%s, fileName=%s, source = %s",
                           key.c_str(), name.c_str(), path.c_str(),
                           source == ConfigSource::Downloaded ? "ConfigSource::Downloaded" : "ConfigSource::Preloaded");

    const std::string text = engine::files::readText(path);
    if (text.empty())
        return;
    m_readFiles.insert(name);
    FromJson(JsonHelper::FromString(text));
}

void MapEnviromentManager::FromJson(const JsonValue& preset)
{
    std::string key;
    ReadString(preset, "key", key);
    std::vector<Enviroment>& pieces = m_presets[key];
    JsonHelper::EnumerateArr(preset, "decor", [&pieces](uint64_t, const JsonValue& value) {
        Enviroment& piece = pieces.emplace_back();
        ReadInt(value, "x", piece.x);
        ReadInt(value, "y", piece.y);
        ReadInt(value, "typeId", piece.typeId);
    });
}

const std::vector<MapEnviromentManager::Enviroment>& MapEnviromentManager::GetEnviromentData(const std::string& key)
{
    for (const ConfigSource source : {ConfigSource::Downloaded, ConfigSource::Preloaded})
        if (!m_presets.contains(key))
            TryReadConfig(key, source);
    if (!m_presets.contains(key))
        LoggerDoLog(ILogger::Debug, c_category, "Can't get enviroment data for map=%s", key.c_str());
    return utils::FindOrDefault(m_presets, key);
}

const std::vector<MapEnviromentManager::Enviroment>& MapEnviromentManager::GetEnviromentData(const std::string& mapType,
                                                                                             uint64_t mapId)
{
    const auto id = int32_t(mapId);
    if (mapType == GetMissionMapId())
    {
        if (const auto* mission = gc()->GetGameLib()->GetMission(std::to_string(id)))
            return GetEnviromentData(mission->mapKey);
    }
    else if (mapType == GetBastionMapId())
    {
        if (const auto* bastion = utils::Find(CitadelTable().GetCitadelMissions(), id))
            return GetEnviromentData(bastion->map);
    }
    return GetEnviromentData(mapType);
}

void MapEnviromentManager::EnumerateDecorsForMap(const std::string& mapType, uint64_t mapId, const PlaceDecor& func,
                                                 const CanPlace& canPlace)
{
    LoggerDoLog(ILogger::Debug, c_category,
                "EnumerateDecorsForMap(mapType=%s, mapId=%d, func %sdefined, canPlace %sdefined)", mapType.c_str(),
                int32_t(mapId), func ? "" : "not ", canPlace ? "" : "not ");
    if (!func)
        return;

    SFLI::FrameLoader::Instance().LoadFile("MapDecor_pkm.sfli");
    const std::vector<Enviroment>& pieces = GetEnviromentData(mapType, mapId);
    LoggerDoLog(ILogger::Debug, c_category, "EnumerateDecorsForMap decors.size() = %d", int(pieces.size()));
    for (const Enviroment& piece : pieces)
    {
        const EnviromentInfo& kind = GetEnviromentInfo(uint64_t(piece.typeId));
        if (!kind.animation.model.empty() && (!canPlace || canPlace(piece.x, piece.y, kind.width, kind.height)))
            func(piece.x, piece.y, kind);
    }
}

GAME_MANAGER(MapEnviromentManager);
