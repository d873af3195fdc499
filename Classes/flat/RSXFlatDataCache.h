#pragma once

#include "common/utils/Singleton.h"
#include "engine/files/Data.h"

#include <map>
#include <string>

namespace RSX
{
/// Reads each flat file once and shares its bytes. A file that can't be used is reported once and stays empty until the
/// cache is cleared. On the engine thread.
class FlatDataCache
{
public:
    static FlatDataCache& Instance() { return *Singleton<FlatDataCache>::instance(); }

    /// The names of a model.
    engine::Data GetFlatModelData(const std::string& modelName);
    /// The frames of a clip.
    engine::Data GetFlatAnimationData(const std::string& modelName, const std::string& clipName);

    /// Forgets all files. Bytes that somebody still holds stay valid.
    void ClearCache();

private:
    std::map<std::string, engine::Data> m_models; // by file name
    std::map<std::string, engine::Data> m_animations;
};
} // namespace RSX
