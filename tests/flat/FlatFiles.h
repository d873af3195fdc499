/*
 * Gives a test its own writable folder and an empty cache of flat files, and puts the previous
 * path back at the end.
 */
#pragma once

#include "common/RSX/ModelBytes.h"
#include "engine/files/Files.h"
#include "flat/RSXFlatDataCache.h"
#include "flat/RSXFlatWriter.h"
#include "support/TemporaryFolder.h"

/// A writable folder of a test's own, for the models that it converts.
struct FlatFiles
{
    FlatFiles()
    {
        engine::files::setWritablePath(folder.path());
        RSX::FlatDataCache::Instance().ClearCache();
    }
    ~FlatFiles()
    {
        RSX::FlatDataCache::Instance().ClearCache();
        engine::files::setWritablePath(oldPath);
    }

    bool Convert(const std::string& key, const ModelBytes& model, uint8_t rate = 1) const
    {
        const std::string path = folder.write("source.rsaf", model.File().text());
        return RSX::FlatWriter::SaveFlatAnimRSA(path, key, rate, false);
    }

    // Member initialisers run before the constructor's body, so this reads the path from before
    // setWritablePath.
    std::string oldPath = engine::files::writablePath();
    TemporaryFolder folder;
};
