#include "common/engine_extras/DialogAtlasLoader.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/StringUtils.h"

void DialogAtlasLoader::onText(engine::Node* node, engine::Node* parent, const std::string& name,
                               const std::string& value, engine::Reader& reader)
{
    if (name == "AtlasName")
        LoadLists(value);
    NodeLoader::onText(node, parent, name, value, reader);
}

void DialogAtlasLoader::LoadLists(const std::string& names)
{
    for (const std::string& list : utils::string::split(names, ','))
        if (!list.empty())
            SFLI::FrameLoader::Instance().LoadFile(list.find('.') == std::string::npos ? list + "_pkm.sfli" : list);
}
