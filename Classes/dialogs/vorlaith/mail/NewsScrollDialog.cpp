/*
 * Builds a scrollable news window from the design data found for an ident. Create fetches the
 * content, makes the window and reports it to the statistics; SetData then stores the content and
 * has an item made for each section whose requirements are met. An item fills and measures itself
 * first, since the window needs the heights to stack the items. The window keeps the content, so
 * that OnStarted can mark the news as read by its ident.
 */
#include "dialogs/vorlaith/mail/NewsScrollDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "dialogs/vorlaith/widgets/touch/ButtonNode.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/mail/UpdateNewsManager.h"
#include "game_logic/perks/GuiAction.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>
#include <limits>

using namespace engine;

CCB_CLASS(NewsScrollDialog);
CCB_CLASS(NewsScrollDialogItem);

namespace
{
// In layout units.
constexpr float c_picture = 110;
constexpr float c_gap = 14;
// Also kept free above the first section and below the last.
constexpr float c_sectionGap = 20;

float Scaled(float units)
{
    return units * Reader::resolutionScale;
}

/// Puts its rows below each other, and makes the area as high as they are.
void Stack(const CCBMember<Node>& area, float gap)
{
    // Goes from the last child to the first, because y grows upwards: the child added first ends
    // on top. Rows of 110 and 60 with a gap of 14 stand at 74 and 0, and the area becomes 184
    // high. An empty area gets height 0, which DoLayout takes as nothing to show.
    const auto& rows = area->children();
    float height = 0;
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
    {
        height += row == rows.rbegin() ? 0 : gap;
        (*row)->setAnchor({0, 0});
        (*row)->setPosition((area->contentSize().width - (*row)->contentSize().width) / 2, height);
        height += (*row)->contentSize().height;
    }
    area->setContentSize({area->contentSize().width, height});
}
} // namespace

// A section

void NewsScrollDialogItem::SetSection(const Section& section)
{
    UpdateLabel(m_labelCaptionSelectedProto, tr(section.headerCaption));
    if (!section.headerIcon.empty())
        utils::image::StretchImageIntoNode(m_nodeHeaderIconHolder.GetNode(), section.headerIcon);
    for (const Section::Line& line : section.lines)
    {
        for (const auto& icon : line.icons)
            if (icon.requirements.MeetsRequirements())
                AddIcon(icon);
        for (const auto& button : line.buttons)
            if (button.requirements.MeetsRequirements())
                AddButton(button);
    }
    // Has to come last, as it measures the rows that the loop has added.
    DoLayout();
}

/// The text stands beside the picture, or takes the whole width.
void NewsScrollDialogItem::AddIcon(const Section::Line::Icon& icon)
{
    auto* row = make<Node>();
    float x = 0;
    float height = 0;
    auto* picture = make<Node>();
    picture->setContentSize({Scaled(c_picture), Scaled(c_picture)});
    // Without a picture, or when it can't be loaded, x and height stay 0 and the text gets the
    // whole row.
    if (!icon.picName.empty() && utils::image::StretchImageIntoNode(picture, icon.picName))
    {
        row->addChild(picture);
        height = Scaled(c_picture);
        x = height + Scaled(c_gap);
    }

    const float width = m_nodeContentInfo->contentSize().width;
    auto* text = label::BLLabel::create(m_labelInfoProto->ttfConfig().file, float(m_labelInfoProto->ttfConfig().size),
                                        Color3B::White);
    text->SetTextColor(m_labelInfoProto->textColor());
    text->SetLabelConfig(plainLabelConfig);
    text->SetAlignment(HAlign::Left);
    // The width is fixed before the text is set, since the height read afterwards depends on where
    // the lines break.
    text->SetDimensions({width - x, 0}, label::ResizeMode::FixedWidth);
    text->SetText(tr(icon.text));
    height = std::max(height, text->contentSize().height);
    text->setAnchor({0, 0.5f});
    text->setPosition(x, height / 2);
    row->addChild(text);
    row->setContentSize({width, height});
    m_nodeContentInfo->addChild(row);
}

void NewsScrollDialogItem::AddButton(const Section::Line::Button& button)
{
    // The handler captures the action by value, not a reference to `button`, which needn't live as
    // long as the node.
    ButtonNode* node = ButtonNode::create(
        "iPad_button_ochre.png",
        [action = button.action] {
            if (action)
                action->DoAction();
        },
        m_spriteButtonProto->contentSize());
    if (!node)
        return;
    const TtfConfig& font = m_labelButtonProto->ttfConfig();
    Label* caption = Label::createWithTTF("", font.file, float(font.size));
    caption->setColor(m_labelButtonProto->color());
    UpdateLabel(caption, tr(button.text));
    node->SetLabel(caption);
    m_nodeContentControl->addChild(node);
}

/// From the bottom: buttons, pictures, head.
void NewsScrollDialogItem::DoLayout()
{
    const float gap = Scaled(c_gap);
    Stack(m_nodeContentInfo, gap);
    Stack(m_nodeContentControl, gap);
    // With buttons 50 high, info 110 and a gap of 14, bottom is 64 and the border 152, so it
    // reaches from 64 to 216. The info takes 78 to 188. A head of 40 gets its top at 64 + 138 + 40
    // = 242.
    const float buttons = m_nodeContentControl->contentSize().height;
    const float bottom = buttons > 0 ? buttons + gap : 0;
    const float info = m_nodeContentInfo->contentSize().height;
    const float border = info > 0 ? info + 3 * gap : 0; // the head covers its upper edge
    m_nodeContentControl->setPositionY(0);
    m_nodeContentInfo->setPositionY(bottom + gap);
    m_spriteBorder->setPositionY(bottom);
    m_spriteBorder->setVisible(info > 0);
    // The border is summed up in scaled units, but the preferred size is in layout units: at a
    // scale of 2, 304 becomes 152.
    m_spriteBorder->setPreferredSize({m_spriteBorder->preferredSize().width, border / Reader::resolutionScale});
    // Without info the border is 0; the max then keeps the gap from pulling the head down towards
    // the buttons.
    const float top = bottom + std::max(border - gap, 0.0f) + m_mainNode->contentSize().height;
    m_mainNode->setPositionY(top);
    setContentSize({contentSize().width, top});
}

// The window

void NewsScrollDialog::Show(const std::string& ident)
{
    Dialogs().PushDialog(Create(ident, "manual"));
}

NewsScrollDialog* NewsScrollDialog::CreateForGreeting(const std::string& ident)
{
    return Create(ident, "auto");
}

NewsScrollDialog* NewsScrollDialog::Create(const std::string& ident, const char* source)
{
    auto content = Sl::Get<UpdateNewsManager>()->GetNewsInfoByIdent(ident);
    auto* dialog = content ? Dialogs().CreateUnlessCurrent<NewsScrollDialog>("news_scroll_dialog.ccbi") : nullptr;
    if (!dialog)
        return nullptr;
    // Must precede SetData, which takes the content over and leaves this pointer empty. A greeting
    // is reported when it is made, before its caller shows it.
    gc()->GetStatManager()->Event("NewsScrollDialog", {{"news_id", content->ident}, {"news_window_shown", source}});
    dialog->SetData(std::move(content));
    return dialog;
}

void NewsScrollDialog::SetData(std::shared_ptr<NewsScrollDialogContent> content)
{
    m_content = std::move(content);
    m_labelDate->setString(tr(m_content->date));
    AddSections();
}

void NewsScrollDialog::OnLoaded()
{
    UpdateLabel(m_labelWindowTitle, tr("T_NEWS_WINDOW"));
    UpdateLabel(m_labelProto, tr("T_CONTINUE"));
    m_scroll->setDirection(ScrollView::Direction::Vertical);
    m_scroll->setDelegate(this);
}

void NewsScrollDialog::OnStarted()
{
    motion::Spin(m_spriteBackSun, 36);
    if (QX_ASSERT(m_content, "NewsScrollDialog::OnStarted: no content"))
        Mail().SetReadNews(m_content->ident);
}

void NewsScrollDialog::AddSections()
{
    // Two passes: the first item's position depends on the height of them all.
    std::vector<NewsScrollDialogItem*> items;
    float height = Scaled(c_sectionGap);
    for (const auto& section : m_content->sections)
    {
        auto* item = section.requirements.MeetsRequirements()
                         ? Dialogs().Create<NewsScrollDialogItem>("news_scroll_dialog_item.ccbi")
                         : nullptr;
        if (!item)
            continue;
        item->SetSection(section);
        items.push_back(item);
        height += item->contentSize().height + Scaled(c_sectionGap);
    }

    const Size view = m_scroll->viewSize();
    m_scroll->setContentSize({view.width, height});
    // Each y is an item's upper edge. Items of 200 and 100 with a gap of 20 need 360; they are put
    // at 340 and 120, and 20 stay free below.
    float y = height - Scaled(c_sectionGap);
    for (NewsScrollDialogItem* item : items)
    {
        item->setPosition(view.width / 2, y);
        m_scroll->addChild(item);
        y -= item->contentSize().height + Scaled(c_sectionGap);
    }
    // Starts at the top of the news: content of 360 in a view of 300 gets the offset -60.
    m_scroll->setContentOffset({0, view.height - height});
}

/// The arrows tell that there is more.
void NewsScrollDialog::scrollViewDidScroll(ScrollView*)
{
    constexpr float c_none = std::numeric_limits<float>::epsilon();
    const float y = m_scroll->contentOffset().y;
    // A negative offset means that content is left below the view; at 0 its lower edge is reached
    // and the arrow goes.
    m_spriteArrowDown->setVisible(y <= -c_none);
    m_spriteArrowUp->setVisible(y > m_scroll->minOffset().y - c_none);
}
