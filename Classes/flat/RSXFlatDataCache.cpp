#include "flat/RSXFlatDataCache.h"

#include "common/utils/Assert.h"
#include "engine/files/Files.h"
#include "flat/RSXFlatWriter.h"

#include <schemas/rsx_flat_generated.h>

namespace
{
template <class Root>
engine::Data Read(const std::string& name, const std::string& writtenPath, const char* kind)
{
    const std::string path = engine::files::exists(writtenPath) ? writtenPath : engine::files::fullPath(name);
    if (!QX_ASSERT(!path.empty(), "Flat %s file %s not found", kind, name.c_str()))
        return {};
    const engine::Data data = engine::files::readData(path);
    if (!QX_ASSERT(!data.empty(), "Failed to read Flat %s %s", kind, path.c_str()))
        return {};

    constexpr int c_maxDepth = 64;
    constexpr int c_maxTables = 1'000'000;
    flatbuffers::Verifier verifier(data.bytes(), data.size(), c_maxDepth, c_maxTables);
    if (QX_ASSERT(verifier.VerifyBuffer<Root>(nullptr), "Failed to verify %s %s", kind, path.c_str()))
        return data;
    if (path == writtenPath)
        engine::files::write(path, ""); // cut by a power failure: the next loading makes it anew
    return {};
}
} // namespace

namespace RSX
{
engine::Data FlatDataCache::GetFlatModelData(const std::string& modelName)
{
    if (!QX_ASSERT(!modelName.empty(), "Flat AnimationSquash empty file name"))
        return {};
    const std::string file = FlatWriter::GetFlatModelFileName(modelName);
    const auto [entry, isNew] = m_models.try_emplace(file);
    if (isNew)
        entry->second = Read<Flat::Names>(file, FlatWriter::GetFlatModelFullPath(file), "names list");
    return entry->second;
}

engine::Data FlatDataCache::GetFlatAnimationData(const std::string& modelName, const std::string& clipName)
{
    if (!QX_ASSERT(!modelName.empty(), "Flat AnimationSquash empty file name"))
        return {};
    const std::string file = FlatWriter::GetFlatAnimationFileName(modelName, clipName);
    const auto [entry, isNew] = m_animations.try_emplace(file);
    if (isNew)
        entry->second = Read<Flat::Animation>(file, FlatWriter::GetFlatAnimationFullPath(file), "AnimationSquash");
    return entry->second;
}

void FlatDataCache::ClearCache()
{
    m_models.clear();
    m_animations.clear();
}
} // namespace RSX
