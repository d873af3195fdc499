#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <map>
#include <string>

/// The decor around and on the village map that belongs to no player. So far only its kinds.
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
    };

    virtual ~MapEnviromentManager() = default;

    /// Reads the kinds, called by each load of the design data. Those it lacks stay.
    virtual void OnGotLibData(const JsonValue& root);
    /// An empty kind for unknown ids.
    const EnviromentInfo& GetEnviromentInfo(uint64_t id) const;

private:
    std::map<uint64_t, EnviromentInfo> m_kinds;
};
