/*
 * Sizes hint bubbles from the text put into them. Tooltip keeps its layout's width and grows in
 * height, while the LabelTooltip kinds load a clip from a model and fit both sides, down to a
 * smallest size. LabelTooltip fits itself in SetString; LabelTooltipWithTitle just takes its texts
 * there and in SetTitle, and fits both in UpdateLayout.
 */
#include "dialogs/vorlaith/framework/Tooltip.h"

#include "common/RSX/RSXDialogLoader.h"
#include "common/utils/Logger.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

#include <algorithm>

CCB_CLASS(Tooltip);
CCB_CLASS(LabelTooltip);

using engine::Size;

namespace
{
constexpr const char* c_model = "Dialogs/BoostDescription.rsa";
constexpr float c_roomBeside = 60; // both sides of a text together
constexpr float c_roomBelow = 30;
constexpr float c_smallest = 80;

/// As shown in the parent.
Size ShownSize(const engine::Node& node, const Size& size)
{
    return {size.width * node.scaleX(), size.height * node.scaleY()};
}
} // namespace

Tooltip* Tooltip::Create()
{
    return Dialogs().Create<Tooltip>("tooltip.ccbi");
}

void Tooltip::OnLoaded()
{
    m_richLabel = label::BLLabel::createWithReplace(m_label.GetNode());
    m_richLabel->SetDimensions(m_label->dimensions(), label::ResizeMode::FixedWidth);
}

void Tooltip::SetText(const std::string& text)
{
    m_richLabel->SetText(text);
    // The label's distance below the origin serves as the margin above and below the text. With y
    // at -12 and a text 40 high, the bubble is 64 high; a parent scaled to 0.5 makes that 128 in
    // the background's own units.
    const float margin = -m_label->positionY();
    const float height = m_richLabel->contentSize().height + 2 * margin;
    m_background->setContentSize({m_background->contentSize().width, height / m_background->parent()->scaleY()});
}

LabelTooltip* LabelTooltip::create()
{
    auto* tooltip = engine::make<LabelTooltip>();
    tooltip->LoadClip("common_BoostDescription");
    return tooltip;
}

void LabelTooltip::LoadClip(const std::string& clip)
{
    if (!RSX::DialogLoader::Instance().Load(this, c_model, clip))
        LoggerDoLog(ILogger::Error, "Dialogs", "No tooltip %s in %s", clip.c_str(), c_model);
}

void LabelTooltip::SetBubbleSize(const Size& size)
{
    setContentSize(size);
    m_spriteHintBg->setPreferredSize(size);
    m_spriteHintBg->setPositionX(size.width / 2);
}

void LabelTooltip::SetString(const std::string& text)
{
    if (!IsLoaded())
        return;
    m_labelTooltip->SetText(text);
    const Size needed = ShownSize(*m_labelTooltip, m_labelTooltip->contentSize());
    // A text 100 wide gives a bubble 160 wide; one 10 wide would give 70 and gets 80.
    const Size size(std::max(needed.width + c_roomBeside, c_smallest),
                    std::max(needed.height + c_roomBeside, c_smallest));
    SetBubbleSize(size);
    m_labelTooltip->setPosition(size.width / 2, size.height / 2);
}

LabelTooltipWithTitle* LabelTooltipWithTitle::create()
{
    auto* tooltip = engine::make<LabelTooltipWithTitle>();
    tooltip->LoadClip("common_TooltipWithTitle");
    return tooltip;
}

void LabelTooltipWithTitle::OnLoaded()
{
    m_labelTitle->setDimensions({m_labelTitle->dimensions().width, 0});
}

void LabelTooltipWithTitle::SetTitle(const std::string& text)
{
    m_labelTitle->setString(text);
}

void LabelTooltipWithTitle::SetString(const std::string& text)
{
    m_labelTooltip->SetText(text);
}

void LabelTooltipWithTitle::UpdateLayout()
{
    if (!IsLoaded())
        return;
    const Size title = ShownSize(*m_labelTitle, m_labelTitle->textSize());
    const Size body = ShownSize(*m_labelTooltip, m_labelTooltip->contentSize());
    // The title keeps this distance across calls, since the size and position set below yield the
    // same value next time. With 20 here, a title 30 high and a text 50 high, the text starts at
    // 50 and the bubble is 130 high; an empty title lets the text move up to 20.
    const float titleTop = contentSize().height - m_labelTitle->positionY(); // from the bubble's upper edge
    const float bodyTop = titleTop + (m_labelTitle->string().empty() ? 0 : title.height);
    const float bottom = bodyTop + (m_labelTooltip->IsEmpty() ? 0 : body.height);

    const Size size(std::max(std::max(title.width, body.width) + c_roomBeside, c_smallest),
                    std::max(bottom + c_roomBelow, c_smallest));
    SetBubbleSize(size);
    m_labelTitle->setPosition(size.width / 2, size.height - titleTop);
    m_labelTooltip->setPosition(size.width / 2, size.height - bodyTop);
}
