/*
 * Turns a list of tab descriptions into a row of tabs and switches between them, by code or by
 * tap. SetItems builds the row and marks the first tab without calling back; from then on
 * EnableItem and onTouchEnded move the mark. On a switch the tabs that go off call back first,
 * then the new one. The layout's name has to be set before SetItems, which makes each tab from it.
 */
#include "dialogs/vorlaith/framework/TabControl.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

CCB_CLASS(TabItem);

namespace
{
constexpr engine::Color4B c_enabledColor{255, 255, 255, 255};
constexpr engine::Color4B c_disabledColor{255, 238, 186, 255};
} // namespace

void TabItem::SetInfo(const TabItemInfo& info, bool brownOutline)
{
    setTag(info.tag);
    m_onEnabled = info.onEnabled;
    m_onDisabled = info.onDisabled;
    UpdateLabel(m_label, info.caption, brownOutline ? LabelConfig(c_labelOutlineColorBrown) : defaultLabelConfig);
}

void TabItem::ShowLook(bool enabled)
{
    m_nodeEnabled->setVisible(enabled);
    m_nodeDisabled->setVisible(!enabled);
    QX_ASSERT(m_label->color() == engine::Color3B::White, "Non white color"); // it would tint the text colour
    m_label->setTextColor(enabled ? c_enabledColor : c_disabledColor);
}

void TabItem::SetEnabled(bool callBack)
{
    ShowLook(true);
    if (callBack && m_onEnabled)
        m_onEnabled();
}

void TabItem::SetDisabled(bool callBack)
{
    ShowLook(false);
    if (callBack && m_onDisabled)
        m_onDisabled();
}

bool TabControl::init()
{
    if (!Layer::init())
        return false;
    setTouchMode(TouchMode::OneByOne);
    setTouchEnabled(true);
    return true;
}

void TabControl::SetTabFileName(const std::string& layout, bool brownOutline)
{
    m_tabFileName = layout;
    m_brownLabelOutline = brownOutline;
}

void TabControl::SetItems(const std::vector<TabItemInfo>& tabs)
{
    Layout::StackLayoutFree row;
    for (const TabItemInfo& info : tabs)
    {
        auto* item = Dialogs().Create<TabItem>(m_tabFileName);
        if (!item)
        {
            LoggerComplain("Dialogs", "No tab item in " + m_tabFileName);
            return;
        }
        item->SetInfo(info, m_brownLabelOutline);
        item->SetDisabled(false);
        m_items.push_back(item);
        addChild(item);
        row.AddItem(item);
    }
    row.DoLayout();
    setContentSize(row.GetSize());

    // A further call leaves the tab that is already active alone.
    if (m_enabledItem || m_items.empty())
        return;
    m_enabledItem = m_items.front();
    m_enabledItem->SetEnabled(false);
}

TabItem* TabControl::GetTabItemByTag(int tag) const
{
    return dynamic_cast<TabItem*>(childByTag(tag));
}

void TabControl::EnableItem(int tag)
{
    TabItem* chosen = GetTabItemByTag(tag);
    if (!chosen)
        return;
    const engine::RefPtr<TabControl> kept(this); // callbacks may close the window
    m_enabledItem = chosen;
    for (TabItem* item : m_items)
        if (item != chosen)
            item->SetDisabled(true);
    // A tab that is active already calls back again. TabsDialog relies on this to get its first
    // page, as SetItems marks the first tab silently.
    chosen->SetEnabled(true);
}

TabItem* TabControl::FindTouched(const engine::Touch* touch) const
{
    if (!IsTouchInBB(touch, this))
        return nullptr;
    for (TabItem* item : m_items)
        if (IsTouchInBB(touch, item))
            return item;
    return nullptr;
}

bool TabControl::onTouchBegan(engine::Touch* touch, engine::Event*)
{
    m_touchedItem = FindTouched(touch);
    // The touch is taken anywhere in the row, gaps included. m_touchedItem is null in a gap, and
    // the release then does nothing.
    return isVisibleOnStage() && IsTouchInBB(touch, this);
}

void TabControl::onTouchEnded(engine::Touch* touch, engine::Event*)
{
    TabItem* item = FindTouched(touch);
    // A tap counts when it starts and ends on the same tab. Sliding from one to another changes
    // nothing, nor does a tap on the active one.
    if (!item || item != m_touchedItem || item == m_enabledItem)
        return;
    const engine::RefPtr<TabControl> kept(this);
    // Unlike EnableItem, this calls back just the tab that was active, not each of the others.
    TabItem* old = std::exchange(m_enabledItem, item);
    if (old)
        old->SetDisabled(true);
    item->SetEnabled(true);
}
