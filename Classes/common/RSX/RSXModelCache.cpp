/*
 * Finds model files, loads them and shares the results by name under one lock. A name that is
 * already kept is answered from the map, whatever the other arguments say, and such a model may
 * still be loading. Otherwise the file is read either in place or on a thread of its own.
 */
#include "common/RSX/RSXModelCache.h"

#include "common/RSX/RSXAnimationCache.h"
#include "common/utils/Assert.h"
#include "common/utils/Singleton.h"
#include "engine/files/Files.h"

#include <thread>

namespace
{
std::string FindFile(const std::string& name)
{
    // The name as given wins, then ".rsa", then ".json".
    for (const char* ending : {"", ".rsa", ".json"})
    {
        std::string path = engine::files::fullPath(name + ending);
        if (!path.empty())
            return path;
    }
    return {};
}
} // namespace

namespace RSX
{
ModelCache& ModelCache::Instance()
{
    return *Singleton<ModelCache>::instance();
}

std::shared_ptr<AnimationCache> ModelCache::GetModel(const std::string& name, bool asynchronous, bool keep)
{
    if (name.empty())
        return nullptr;
    std::lock_guard lock(m_mutex);
    const auto it = m_models.find(name);
    if (it != m_models.end())
        return it->second;

    const std::string path = FindFile(name);
    if (!QX_ASSERT(!path.empty(), "View model file %s not found", name.c_str()))
        return nullptr;

    auto model = std::make_shared<AnimationCache>();
    // The thread holds its own reference, so the model outlives ClearCache and its callers until
    // reading ends. Its result is dropped.
    if (asynchronous)
        std::thread(InitModelAsync, path, model).detach();
    else if (!model->InitWithFile(path))
        return nullptr;

    if (keep)
        m_models.emplace(name, model);
    return model;
}

void ModelCache::ClearCache()
{
    std::lock_guard lock(m_mutex);
    m_models.clear();
}

bool ModelCache::InitModelAsync(const std::string& path, const std::shared_ptr<AnimationCache>& model)
{
    return model->InitWithFile(path);
}
} // namespace RSX
