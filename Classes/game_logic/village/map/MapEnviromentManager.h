#pragma once

#include "common/RSX/RSXModel.h"
#include "common/utils/Json.h"

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

/// The decor around and on the maps that belongs to no player. Its kinds come from the design data, its places from one
/// preset file for each map, read when first asked for.
class MapEnviromentManager
{
public:
    /// A kind of decor.
    struct EnviromentInfo
    {
        uint64_t id = 0;
        std::string type;  // "nature", "background" or "foundation"
        int32_t width = 0; // cells
        int32_t height = 0;
        std::string assetKey;
        std::string assetName;
        RSX::AnimationLink animation;
    };

    /// One piece, at a cell.
    struct Enviroment
    {
        float x = 0;
        float y = 0;
        int32_t typeId = 0;
    };

    enum class ConfigSource
    {
        Downloaded,
        Preloaded
    };

    /// Makes a view of that kind at a cell.
    using PlaceDecor = std::function<void(float x, float y, const EnviromentInfo& kind)>;
    using CanPlace = std::function<bool(float x, float y, int width, int height)>;

    // The kinds of maps.
    static std::string GetBastionMapId() { return "fair"; }
    static std::string GetStartMapId() { return "startMap"; } // villages at peace
    static std::string GetMissionMapId() { return "npc"; }
    static std::string GetPvpMapId() { return "user"; }
    static std::string GetCrusadeMapId() { return "crusade"; }

    virtual ~MapEnviromentManager() = default;

    /// Reads the kinds of decor from the design data. Kinds that a later load lacks stay.
    virtual void OnGotLibData(const JsonValue& root);
    /// An empty kind for unknown ids.
    const EnviromentInfo& GetEnviromentInfo(uint64_t id) const;

    /// The downloaded preset, else the packaged one, else none.
    const std::vector<Enviroment>& GetEnviromentData(const std::string& key);
    /// Missions and bastions may name a preset of their own; the id is theirs.
    const std::vector<Enviroment>& GetEnviromentData(const std::string& mapType, uint64_t mapId);
    /// Loads the decor's pictures, and has each piece placed that has a model and, if asked, room.
    void EnumerateDecorsForMap(const std::string& mapType, uint64_t mapId, const PlaceDecor& func,
                               const CanPlace& canPlace = {});

    /// Empty for a key that would lead to another folder.
    static std::string GetMapPresetFileName(ConfigSource source, const std::string& key);

private:
    void TryReadConfig(const std::string& key, ConfigSource source);
    void FromJson(const JsonValue& preset);

    std::map<uint64_t, EnviromentInfo> m_kinds;
    std::map<std::string, std::vector<Enviroment>> m_presets;
    std::set<std::string> m_readFiles;
};
