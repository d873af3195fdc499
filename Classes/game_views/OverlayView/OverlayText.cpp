/*
 * Shows a caption or a countdown over a building, with an optional background that widens in
 * steps. CreateOverlay picks the layout and keeps the locale key; the label is filled when the
 * node is added. After that the scheduled update drives a countdown, while a plain caption is
 * refreshed by the GUI update signal. A changed string leads to OnTextChanged, which fits the
 * background to the label.
 */
#include "game_views/OverlayView/OverlayText.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/TimeFormat.h"

using namespace engine;

CCB_CLASS(OverlayText);
CCB_CLASS(OverlayTextAction);

void DottedOverlaySprite::SetParts(float cap, float repeated)
{
    m_cap = cap;
    m_repeated = repeated;
    SetMinWidth(0);
}

float DottedOverlaySprite::GetWidth(int repeats) const
{
    // The picture already holds one repeated part on each side, so just the extra ones add width:
    // 100 wide with parts of 10 and 3 repeats gives 100 + 2 * 10 * 2 = 140.
    return textureRect().width + 2 * m_repeated * float(repeats - 1);
}

void DottedOverlaySprite::SetMinWidth(float width)
{
    // Going from 1 in steps of 2 keeps the count odd, and the limit ends the loop for huge widths.
    // With the same picture, a wish for 130 ends at 3 repeats and 140.
    constexpr int c_mostRepeats = 1001;
    m_repeats = 1;
    while (m_repeated > 0 && m_repeats < c_mostRepeats && GetWidth(m_repeats) < width)
        m_repeats += 2;
    setContentSize({GetWidth(m_repeats), textureRect().height});
}

void DottedOverlaySprite::AddPieces()
{
    const Size picture = textureRect().size();
    float x = 0;
    float source = 0;
    // A negative step walks back through the picture, and so mirrors it.
    const auto add = [&](float step) {
        AddPiece({source / picture.width, 0}, {(source + step) / picture.width, 1},
                 {x, 0, std::abs(step), picture.height});
        source += step;
        x += std::abs(step);
    };
    const auto addRepeats = [&] {
        // An odd count of alternating steps adds up to one part forward, for example +10, -10,
        // +10. So source stands at the middle part afterwards, however often the part was drawn.
        for (int i = 0; i < m_repeats; ++i)
            add(i % 2 ? -m_repeated : m_repeated);
    };
    add(m_cap);
    addRepeats();
    // What the caps and one repeated part per side leave: 100 - 2 * (8 + 10) = 64.
    add(picture.width - 2 * (m_cap + m_repeated));
    addRepeats();
    add(m_cap);
}

OverlayTextBase* OverlayTextBase::CreateOverlay(bool action, const std::string& text, const Vec2& position)
{
    OverlayTextBase* overlay = nullptr;
    if (action)
        overlay = Dialogs().Create<OverlayTextAction>("overlay_text_action.ccbi");
    else
        overlay = Dialogs().Create<OverlayText>("overlay_text.ccbi");
    if (overlay)
    {
        overlay->m_text = text;
        overlay->setPosition(position);
    }
    return overlay;
}

void OverlayTextBase::SetTimer(int64_t timestamp)
{
    m_timer = timestamp;
    if (m_timer > 0)
        scheduleUpdate();
}

void OverlayTextBase::OnAdded()
{
    update(0);
    // A countdown reads its text anew on each update and needs no signal; the connection is scoped
    // and ends with this object.
    if (m_timer < 1) // the language may change
        m_guiConnection = gc()->GetGuiUpdateSignal().Connect([this] { update(0); });
}

std::string OverlayTextBase::GetText()
{
    if (m_timer < 1)
        return m_text.empty() ? m_text : tr(m_text);
    const int64_t left = gc()->GetTimeLeft(m_timer);
    // At the end the updates stop, but this last pass still returns a text, clamped to zero.
    if (left < 1)
        unscheduleUpdate();
    return utils::timeFormat::formatTimeBasic(std::max<int64_t>(left, 0));
}

void OverlayTextBase::update(float)
{
    const std::string text = GetText();
    // A countdown asks far more often than its text changes, so an equal string skips the label
    // and the background.
    if (text == m_label->string())
        return;
    UpdateLabel(m_label, text);
    OnTextChanged();
}

bool OverlayTextBase::IsAt(const Vec2& point) const
{
    return isVisibleOnStage() && IsPointInBB(point, GetArea());
}

const Node* OverlayText::GetArea() const
{
    return m_background ? m_background : OverlayTextBase::GetArea();
}

void OverlayText::Set5PartImage(const std::string& image, int part, int border)
{
    // A picture that cannot be made leaves m_background null, so a later call may try again; once
    // there is one, further calls change nothing.
    if (m_background || !(m_background = make<DottedOverlaySprite>(image)))
        return;
    m_border = border;
    m_background->SetParts(float(border), float(part));
    m_background->setAnchor({0.5f, 0});
    m_background->setScale(utils::GetResolutionScale()); // as the layout's label is
    m_background->setPosition(contentSize().width / 2, 0);
    addChild(m_background, -1);
    // The label may have its text already, and update reports changes alone, so the first fit is
    // made here.
    OnTextChanged();
}

void OverlayText::OnTextChanged()
{
    // The label is measured in this node's units, the background in its own before scaling. A
    // label 120 wide at scale 2 with a border of 8 asks for 120 / 2 + 16 = 76.
    if (m_background)
        m_background->SetMinWidth(m_label->boundingBox().width / m_background->scale() + float(2 * m_border));
}
