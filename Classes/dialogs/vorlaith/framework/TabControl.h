#pragma once

#include "common/ccb/CCBElement.h"

#include <functional>
#include <string>
#include <vector>

/// What a tab is to show and do.
struct TabItemInfo
{
    std::string caption;
    int tag = -1; // the tab's number
    std::function<void()> onEnabled;
    std::function<void()> onDisabled;
};

/// One tab. Its layout draws both looks.
class TabItem final : public CCBNode
{
public:
    void SetInfo(const TabItemInfo& info, bool brownOutline);
    // Both change the look and, on demand, call back.
    void SetEnabled(bool callBack);
    void SetDisabled(bool callBack);

private:
    void ShowLook(bool enabled);

    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::Node, m_nodeDisabled);
    CCB_MEMBER(engine::Node, m_nodeEnabled);

    std::function<void()> m_onEnabled;
    std::function<void()> m_onDisabled;
};

/// A row of tabs, one of which is active.
class TabControl : public engine::Layer
{
public:
    static TabControl* create() { return engine::make<TabControl>(); }
    bool init() override;

    /// The layout of the tabs, and whether their captions have a brown outline. To be called before `SetItems`.
    void SetTabFileName(const std::string& layout, bool brownOutline);
    /// Adds tabs and takes the size of the row. The first one becomes active, without calling back.
    void SetItems(const std::vector<TabItemInfo>& tabs);
    /// Makes a tab the active one. All others call back that they aren't, then it calls back, too.
    void EnableItem(int tag);
    TabItem* GetTabItemByTag(int tag) const;

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    /// A tap on another tab makes it the active one.
    void onTouchEnded(engine::Touch* touch, engine::Event*) override;

private:
    TabItem* FindTouched(const engine::Touch* touch) const;

    std::vector<TabItem*> m_items; // children, from left to right
    TabItem* m_touchedItem = nullptr;
    TabItem* m_enabledItem = nullptr;
    std::string m_tabFileName = "tab_item.ccbi";
    bool m_brownLabelOutline = false;
};
