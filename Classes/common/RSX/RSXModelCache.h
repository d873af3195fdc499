#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace RSX
{
class AnimationCache;

/// Loads models and shares them by name. From any thread.
class ModelCache
{
public:
    static ModelCache& Instance();

    /// The model of a file, ".rsa" or not. Empty when it can't be read. Asynchronous: comes at once and becomes ready
    /// later, or never when the file is bad. What is kept is shared with later callers, until the cache is cleared.
    std::shared_ptr<AnimationCache> GetModel(const std::string& name, bool asynchronous, bool keep);
    /// Models in use live on with their users.
    void ClearCache();

private:
    static bool InitModelAsync(const std::string& path, const std::shared_ptr<AnimationCache>& model);

    std::map<std::string, std::shared_ptr<AnimationCache>> m_models;
    std::recursive_mutex m_mutex;
};
} // namespace RSX
