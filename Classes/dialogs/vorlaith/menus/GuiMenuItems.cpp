/*
 * Builds the parts of a building's menu: buttons with an icon, a caption and room on top for
 * prices or a figure, and titles with an optional countdown. OnLoaded records the icon's resting
 * height and scale, and later layout starts from those two values, so repeated calls don't add up.
 * A press reaches m_clicked through OnButton, which checks m_enabled first. Showing or hiding a
 * button asks for a menu refresh, which is scheduled rather than run at once.
 */
#include "dialogs/vorlaith/menus/GuiMenuItems.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Schedule.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "engine/render/NineSlice.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"

using namespace engine;

CCB_CLASS(GuiMenuButton);
CCB_CLASS(GuiMenuTitle);

namespace
{
const CostGuiHelper c_topStyle{
    .m_spriteSize = ResourceSpriteSize::Tiny, .m_textColor = Color3B::White, .m_fontSize = 19};
}

void RequestMenuRefresh()
{
    // Deferred, so a button may ask for a refresh from inside its own handler while the menu's
    // items are still in use.
    ScheduleOnceUnlessWaiting([] { Sl::Get<GuiSignals>()->m_refreshPopupMenu.Call(); }, gc(), 0,
                              "GuiMenuButton::RefreshGuiMenu");
}

// The button

GuiMenuButton* GuiMenuButton::CreateButton()
{
    return Dialogs().Create<GuiMenuButton>("gui_menu_button.ccbi");
}

void GuiMenuButton::OnLoaded()
{
    Reparent(m_nodeForIcon, m_button);
    Reparent(m_label, m_button);
    Reparent(m_nodeForCost, m_button);
    LabelConfig tight;
    tight.lineHeightFactor = 0.8f;
    UpdateLabel(m_label, " ", tight);
    // Read after the reparenting, so the height is in the same coordinates in which SetTopContent
    // later sets it.
    m_iconY = m_nodeForIcon->positionY();
    m_iconScale = m_nodeForIcon->scale();
}

void GuiMenuButton::SetLabel(const std::string& text)
{
    m_label->setString(text);
}

void GuiMenuButton::SetSprite(const std::string& imageId)
{
    if (Sprite* sprite = utils::image::CreateSpriteWithId(imageId))
        SetContent(sprite);
}

void GuiMenuButton::SetContent(Node* icon)
{
    m_nodeForIcon->removeAllChildren();
    if (icon)
        m_nodeForIcon->addChild(icon);
}

void GuiMenuButton::SetCost(const std::map<int, int64_t>& cost)
{
    CostGuiHelper helper = c_topStyle;
    // The helper holds a mere pointer to the map, which may be the caller's temporary, so it must
    // stay local to this call.
    helper.m_cost = &cost;
    helper.m_available = PlayerResources();
    const CostGuiHelper::Pairs lines = helper.CreatePairs();

    const Size line = m_nodeForCost->contentSize();
    // Without prices the column stays null, and SetTopContent then clears the top and puts the
    // icon back.
    Node* column = lines.empty() ? nullptr : Node::create();
    if (NineSlice* plate = column ? NineSlice::createWithFrameName("plate.png") : nullptr)
    {
        plate->setPreferredSize({line.width, line.height * float(lines.size()) + 2});
        column->addChild(plate);
    }
    for (size_t i = 0; i < lines.size(); ++i)
    {
        lines[i]->setAnchor({0.5f, 0.5f});
        // Centres the lines around 0, the first on top. Two lines of height 20 land at 10 and -10,
        // three at 20, 0 and -20.
        lines[i]->setPosition(0, (float(lines.size() - 1) / 2 - float(i)) * line.height);
        column->addChild(lines[i]);
    }
    SetTopContent(column);
    if (lines.size() <= 1)
        return;
    // Must follow SetTopContent, which resets both scale and height of the icon.
    m_nodeForIcon->setScale(m_iconScale * 0.75f); // there is less room below two prices
    m_nodeForIcon->setPositionY(m_iconY - m_nodeForCost->boundingBox().height / 2);
}

Label* GuiMenuButton::SetTopLabel(const std::string& text)
{
    // The label becomes a child of the button, and the next top content removes it.
    Label* label = c_topStyle.CreateCostLabel(text, false);
    label->setAnchor({0.5f, 0.5f});
    SetTopContent(label);
    return label;
}

void GuiMenuButton::SetTopContent(Node* content)
{
    // With m_iconY at 50 and a cost area 30 high, the icon goes to 40; two prices then put it at
    // 35, and null brings it back to 50.
    m_nodeForCost->removeAllChildren();
    // The icon moves down into the middle of what is left.
    m_nodeForIcon->setPositionY(m_iconY - (content ? m_nodeForCost->boundingBox().height / 3 : 0));
    m_nodeForIcon->setScale(m_iconScale);
    if (!content)
        return;
    content->setPosition(m_nodeForCost->contentSize().width / 2, m_nodeForCost->contentSize().height / 2);
    m_nodeForCost->addChild(content);
}

void GuiMenuButton::SetEnabled(bool enabled)
{
    // The look changes only when the state does, so a button greyed with SetGrey stays grey when
    // it is enabled again without having been disabled.
    if (std::exchange(m_enabled, enabled) != enabled)
        SetGrey(!enabled);
}

void GuiMenuButton::SetGrey(bool grey)
{
    (grey ? renderGrey : renderNormal)(this, true);
}

void GuiMenuButton::SetButtonId(int id)
{
    // The anchor's name is fixed when it is created, so a new number needs a new anchor. The
    // second check lets even the initial -1 create one.
    if (std::exchange(m_buttonId, id) == id && m_tutorAnchor)
        return;
    if (m_tutorAnchor)
        m_tutorAnchor->removeFromParent();
    m_tutorAnchor = GuiCustomElementAnchor::create("GuiLayer", "MenuButton" + std::to_string(id));
    m_tutorAnchor->SetRef(this);
    addChild(m_tutorAnchor);
}

bool GuiMenuButton::IsHiddenByEvent() const
{
    return m_tutorAnchor && !m_tutorAnchor->IsVisible();
}

void GuiMenuButton::setVisible(bool visible)
{
    // Without this stop, a refresh that sets the same visibility again would request another
    // refresh, without end.
    if (visible == isVisible())
        return;
    GuiMenuBaseItem::setVisible(visible);
    RequestMenuRefresh();
}

void GuiMenuButton::OnButton()
{
    const RefPtr<GuiMenuButton> keep(this); // a press often takes the menu away
    if (m_enabled)
        m_clicked.Call();
}

// The title

GuiMenuTitle* GuiMenuTitle::CreateTitle()
{
    return Dialogs().Create<GuiMenuTitle>("gui_menu_title.ccbi");
}

void GuiMenuTitle::SetLabels(const std::string& name, const std::string& level, const std::string& timer,
                             int64_t expiry)
{
    UpdateLabel(m_label1, name);
    UpdateLabel(m_label2, level);
    const float nameWidth = m_label1->boundingBox().width;
    // The level starts where the name ends: with widths of 80 and 30, it stands at 80 and the
    // container becomes 110 wide.
    m_label1->setPositionX(0);
    m_label2->setPositionX(nameWidth);
    m_nodeLabels->setContentSize({nameWidth + m_label2->boundingBox().width, m_nodeLabels->contentSize().height});

    m_labelTime->setVisible(expiry > 0);
    if (expiry <= 0)
        return;
    m_nodeLabels->setPositionY(m_nodeForReposition->positionY());
    UpdateLabel(m_labelTime, timer);
    Countdown{.end = expiry, .text = timer, .format = Countdown::ClockUpToADay}.Run(m_labelTime);
}
