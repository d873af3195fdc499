/*
 * Hands a menu's items to a scene node, skipping those that already have a parent.
 */
#include "dialogs/vorlaith/menus/IGuiMenu.h"

#include "dialogs/vorlaith/menus/GuiMenuItems.h"

void IGuiMenu::AttachTo(engine::Node& container) const
{
    for (const auto& item : GetMenuItems())
    {
        if (!item->parent())
            container.addChild(item.get());
    }
}
