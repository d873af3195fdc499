/*
 * Adds three node classes to the default layout library while the program's static objects are
 * initialized, and loads frame lists as soon as the reader meets their property. The property
 * still goes on to the base class afterwards.
 */
#include "common/engine_extras/DialogAtlasLoader.h"

#include "common/engine_extras/LinearLayoutNode.h"
#include "common/engine_extras/ResizableButton.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"
#include "common/utils/StringUtils.h"

namespace
{
/// Stands here because every program with windows has this file.
[[maybe_unused]] const bool s_layoutClassesAdded = [] {
    engine::LoaderLibrary& library = *engine::LoaderLibrary::defaultLibrary();
    library.add("ResizableButton", engine::RefPtr<engine::NodeLoader>::adopt(new ResizableButtonLoader).get());
    library.add<LinearLayoutNode>("LinearLayoutNode");
    library.add<Scale9SpriteSmallSizeFix>("Scale9SpriteSmallSizeFix");
    return true;
}();
} // namespace

void DialogAtlasLoader::onText(engine::Node* node, engine::Node* parent, const std::string& name,
                               const std::string& value, engine::Reader& reader)
{
    if (name == "AtlasName")
        LoadLists(value);
    NodeLoader::onText(node, parent, name, value, reader);
}

void DialogAtlasLoader::LoadLists(const std::string& names)
{
    // Empty names are skipped, so a trailing comma does no harm. A dot anywhere counts as an
    // extension: "v1.2" is loaded under just that name, without "_pkm.sfli".
    for (const std::string& list : utils::string::split(names, ','))
        if (!list.empty())
            SFLI::FrameLoader::Instance().LoadFile(list.find('.') == std::string::npos ? list + "_pkm.sfli" : list);
}
