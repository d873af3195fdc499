#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/menus/GuiMenuItems.h"
#include "dialogs/vorlaith/menus/IGuiMenu.h"
#include "utils/Rows.h"

#include <optional>

class CCBDialog;

/// Closes a question about a building's work when that ends, begins, or turns out to be refused. The question may be
/// null.
void CloseWithWork(CCBDialog* question, const GameBuilding& building);

/// What every building's menu offers: information, upgrade or finish, an item, a video, and the title. A kind of
/// building overrides the entries that it has otherwise.
class GuiMenuBasic : public IGuiMenu, protected ConnectionContainer
{
public:
    explicit GuiMenuBasic(const GameBuilding& building);

    void Refresh() override;
    const Items& GetMenuItems() const override { return m_items; }
    void SetMap(std::shared_ptr<GameCore::Map> map) override { m_map = std::move(map); }
    void Fill(const GameBuilding& building) override;
    bool IsFullScreenWidthTaken() const override;

    int GetServerId() const { return m_serverId; }

protected:
    using Action = std::function<void()>;

    struct Button
    {
        std::string caption; // a key of the locale
        std::string icon;
        Action press; // may outlive the menu, so it doesn't hold it
        bool hidable = false;

        std::string GetKey() const { return caption + " " + icon; }
    };

    // The entries, from left to right.
    virtual void AppendInfo(const GameBuilding& building);
    virtual void AppendUpgrade(const GameBuilding& building);
    virtual void AppendConsumable(const GameBuilding& building);
    virtual void AppendFunctional(const GameBuilding&) {}
    virtual void AppendAdvertise(const GameBuilding& building);
    virtual void AppendLabels(const GameBuilding& building);

    /// The bonuses are the player's own boosts on the building.
    void AddInfoButton(bool withBonuses, bool hidable);
    void AppendUpgradeButton(const GameBuilding& building);
    void AppendAccelerateButton(const GameBuilding& building);

    /// Adds a button. That of the last fill is used again, with its first action, while its caption and icon are the
    /// same. Null when none can be made.
    GuiMenuButton* AddButton(const Button& button);
    /// Adds a title. That of the last fill is used again while its name, level and expiry are the same.
    void AddTitle(const std::string& name, const std::string& level = {}, const std::string& timer = {},
                  int64_t expiry = 0);

    /// An action that finds the building on the map anew, and does nothing when it is gone.
    Action WithBuilding(std::function<void(GameBuilding&)> action) const;
    /// With a consumable above 0 the window offers to pay with it.
    static void ShowUpgrade(const GameBuilding& building, int consumableId = -1);

private:
    /// Finds an item of the last fill. Null when there is none.
    GuiMenuBaseItem* FindKept(const std::string& key) const;
    void ArrangeItems();

    int m_serverId;
    std::shared_ptr<GameCore::Map> m_map;
    Items m_items;
    Items m_lastItems; // during a refresh
    int m_buttonCounter = 0;
    std::optional<bool> m_advertisedCompleted; // what the building was at the last fill
};

/// A building gets the first menu that suits it, else the basic one.
enum class MenuKind
{
    Wall,
    ClanHall,
    Tavern,
    RubyChest,
    RewardCart,
    Research,
    Army,
    Collectable,
    Region,
    Trap,
    Arsenal,
    TopEvent,
    Warehouse,
    Townhall,
    Jeweler,
    Gift,
    Train
};

struct MenuRow
{
    bool (*suits)(const GameBuilding& building);
    std::unique_ptr<IGuiMenu> (*make)(const GameBuilding& building);

    static bool Set(MenuKind kind, const MenuRow& row);
};

/// Says which buildings have a menu, in the source of the menu's class. The last argument is a lambda:
///
///     BUILDING_MENU(Tavern, GuiMenuTavern, [](const GameBuilding& building) { return ...; });
#define BUILDING_MENU(kind, Menu, ...)                                                                                 \
    GAME_ROW(                                                                                                          \
        MenuRow::Set(MenuKind::kind, {__VA_ARGS__, [](const GameBuilding& building) -> std::unique_ptr<IGuiMenu> {     \
                                          return std::make_unique<Menu>(building);                                     \
                                      }}))
