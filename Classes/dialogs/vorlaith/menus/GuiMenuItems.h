#pragma once

#include "common/ccb/CCBElement.h"
#include "common/engine_extras/TouchableSprite/TouchHandler.h"

#include <map>

class GuiCustomElementAnchor;

/// A button or the title of a building's menu.
class GuiMenuBaseItem : public CCBNode
{
public:
    /// Whether the item stands in the row of buttons.
    virtual bool NeedLayout() const { return false; }
    /// Whether the tutorial keeps the item from the player.
    virtual bool IsHiddenByEvent() const { return false; }

    /// Whether the item gives way when the row is too long.
    bool CanHide() const { return m_canHide; }
    void SetHidable(bool hidable = true) { m_canHide = hidable; }

private:
    bool m_canHide = false;
};

/// An icon with a caption below it, and room above it for a price or a figure.
class GuiMenuButton final : public GuiMenuBaseItem, public ITouchHandler
{
public:
    /// Null without its layout.
    static GuiMenuButton* CreateButton();

    void SetLabel(const std::string& text);
    /// A missing picture leaves the icon as it was.
    void SetSprite(const std::string& imageId);
    /// Any node as the icon; null for none.
    void SetContent(engine::Node* icon);

    // What stands above the icon; each replaces the others.
    /// Shows a line for each resource, red where the player has too little. Below several the icon is smaller.
    void SetCost(const std::map<int, int64_t>& cost);
    engine::Label* SetTopLabel(const std::string& text);
    void SetTopContent(engine::Node* content);

    /// A disabled button is grey and can't be pressed.
    void SetEnabled(bool enabled);
    /// Changes only the look: a grey button can still be pressed.
    void SetGrey(bool grey);
    /// The tutorial knows it as "MenuButton" with this number.
    void SetButtonId(int id);

    Connectable<>& GetSignal() { return m_clicked; }
    Connectable<>& GetClickedSignal() override { return m_clicked; }
    void Click() override { m_clicked.Call(); }
    void ClearClickHandlers() override { m_clicked.DisconnectAll(); }

    bool NeedLayout() const override { return true; }
    bool IsHiddenByEvent() const override;
    /// Shows or hides the button. After a change the open menu is refreshed in the next frame.
    void setVisible(bool visible) override;

private:
    void OnLoaded() override;

    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::Node, m_nodeForCost);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::ControlButton, m_button);

    GuiCustomElementAnchor* m_tutorAnchor = nullptr;
    float m_iconY = 0; // with nothing above it
    float m_iconScale = 1;
    int m_buttonId = -1;
    bool m_enabled = true;
    Signal<> m_clicked;
};

/// A building's name and level, and how long it will stay.
class GuiMenuTitle final : public GuiMenuBaseItem
{
public:
    /// Null without its layout.
    static GuiMenuTitle* CreateTitle();

    /// With an expiry time above 0 the timer's text is shown, the time left in place of its "%param%".
    void SetLabels(const std::string& name, const std::string& level = {}, const std::string& timer = {},
                   int64_t expiry = 0);

private:
    CCB_MEMBER(engine::Label, m_label1);
    CCB_MEMBER(engine::Label, m_label2);
    CCB_MEMBER(engine::Label, m_labelTime);
    CCB_MEMBER(engine::Node, m_nodeLabels);
    CCB_MEMBER(engine::Node, m_nodeForReposition);
};

/// Has the open menu refreshed and shown again in the next frame.
void RequestMenuRefresh();
