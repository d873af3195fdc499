#pragma once

#include <string>

/// Keeps the resource packs unpacked: zip archives of the index, each with a folder of its own name, which comes to lie
/// below "unpack/" in the writable folder. On the engine thread.
///
/// One loading pass: InitPackMap, CheckIndexEntry for each file of the index, UnpackChangedFiles, AddSearchPaths.
namespace UnpackZip
{
/// Begins a pass: recalls which packs are unpacked, and in which version.
void InitPackMap();
/// True for a pack that is unpacked in this version: its archive is needed no more. Others are unpacked from the
/// download folder by `UnpackChangedFiles`, so they must be there by then. The MD5 is in lower case.
bool CheckIndexEntry(const std::string& key, const std::string& md5);
/// Unpacks what is new or changed, drops what is gone. False when a pack of the index isn't unpacked after that.
bool UnpackChangedFiles();
/// Has files looked up in the packs, after all other places.
void AddSearchPaths();
} // namespace UnpackZip
