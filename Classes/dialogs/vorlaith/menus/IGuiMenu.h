#pragma once

#include "engine/base/Ref.h"

#include <memory>
#include <vector>

class GameBuilding;
class GuiMenuBaseItem;
class IGuiMenu;

namespace engine
{
class Node;
}

namespace GameCore
{
class Map;
}

/// A GUI layer that shows the menu of the selected building. It owns the menu until the selection ends.
class IMenuPresenter
{
public:
    virtual ~IMenuPresenter() = default;
    /// Adds the menu's items to the GUI, with IGuiMenu::AttachTo.
    virtual void ShowMenu(IGuiMenu& menu) = 0;
};

/// The buttons and the title of a selected building.
class IGuiMenu
{
public:
    using Items = std::vector<engine::RefPtr<GuiMenuBaseItem>>;

    virtual ~IGuiMenu() = default;

    virtual void Show(IMenuPresenter& presenter) { presenter.ShowMenu(*this); }
    /// Fills it anew for the building's present state. New items appear with the next Show.
    virtual void Refresh() {}
    /// In the order of display.
    virtual const Items& GetMenuItems() const = 0;
    /// Sets where the building is looked up from now on.
    virtual void SetMap(std::shared_ptr<GameCore::Map>) {}
    virtual void Fill(const GameBuilding& building) = 0;
    /// Whether the row of buttons leaves no room beside it.
    virtual bool IsFullScreenWidthTaken() const = 0;

    /// Adds the items that have no parent yet. The row is centred on the container's origin and stands on it.
    void AttachTo(engine::Node& container) const;
};

/// The menus of the player's own buildings.
namespace GuiLayerMenus
{
/// Makes the kind of menu that suits the building, still empty.
std::unique_ptr<IGuiMenu> Create(const GameBuilding& building);
/// Makes the kind of menu that suits the building, and fills it.
std::unique_ptr<IGuiMenu> CreatePtr(const GameBuilding& building, std::shared_ptr<GameCore::Map> map);
} // namespace GuiLayerMenus
