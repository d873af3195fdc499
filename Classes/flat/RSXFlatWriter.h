#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace RSX
{
/// Keeps the flat form of the ".rsaf" models in step with what the app package and the downloads hold. A model's key is
/// its path below the package or the downloads: "rsx/units/soldier.rsaf". On the engine thread.
///
/// One loading pass: InitFlatFilesMap, CheckIndexEntry for each downloadable file, CreateFlatFiles.
namespace FlatWriter
{
using CheckList = std::map<std::string, std::string>; // key to version

/// Begins a pass: recalls which downloaded models have been converted.
void InitFlatFilesMap();
/// True for a model whose flat files are current: its file is needed no more. Others are converted by
/// `CreateFlatFiles` from downloadFolder + path, so they must be there by then.
/// The path begins with the root's name; the MD5 is in lower case.
bool CheckIndexEntry(const std::string& downloadFolder, const std::string& path, const std::string& md5,
                     const std::string& root);
/// Converts what is new or changed, drops what is gone. False when a model can't be converted.
bool CreateFlatFiles();

/// Converts the model file at a path. Downloaded models are remembered with their MD5.
bool SaveFlatAnimRSA(const std::string& path, const std::string& key, uint8_t rate, bool remember);
void DeleteFlatRSAFiles(const std::string& key);
/// Reads a check list. Empty for a file that is missing or of another kind; a damaged end is left out.
void FillFlatRsxMapFromFile(const std::string& path, CheckList& list);

/// The file's name relative to the flat folder, which GetFlatAnimationFullPath puts before it.
std::string GetFlatAnimationFileName(const std::string& key, const std::string& clipName);
std::string GetFlatModelFileName(const std::string& key);
std::string GetFlatAnimationFullPath(const std::string& fileName);
std::string GetFlatModelFullPath(const std::string& fileName);

bool IsFlatFile(const std::string& name);
/// The name without its last "." and what follows.
std::string CutExtention(const std::string& name);
} // namespace FlatWriter
} // namespace RSX
