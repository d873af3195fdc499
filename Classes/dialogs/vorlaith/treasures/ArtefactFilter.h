#pragma once

#include <string>

/// How artefacts are presented.
namespace utils::ArtefactFilter
{
/// Of a relic too. Loads the sheets that hold the picture.
std::string GetArtefactIconName(int id);
} // namespace utils::ArtefactFilter
