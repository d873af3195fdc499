#pragma once

#include "engine/layout/Reader.h"

/// Loads the sprite-frame lists that a layout names in its property "AtlasName", before any of its pictures is needed.
class DialogAtlasLoader : public engine::NodeLoader
{
public:
    void onText(engine::Node* node, engine::Node* parent, const std::string& name, const std::string& value,
                engine::Reader& reader) override;

    /// "a,b.plist" stands for a_pkm.sfli and b.plist.
    static void LoadLists(const std::string& names);
};
