#include "dialogs/vorlaith/treasures/ArtefactFilter.h"

#include "common/engine_extras/SFLILoader.h"

namespace utils::ArtefactFilter
{
std::string GetArtefactIconName(int id)
{
    for (const char* list : {"artefacts0_pkm.sfli", "artefacts1_pkm.sfli"})
        SFLI::FrameLoader::Instance().LoadFile(list);
    return "artefact_icon_" + std::to_string(id) + ".png";
}
} // namespace utils::ArtefactFilter
