#include "engine/ui/EditBox.h"

#include "engine/base/Utf8.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/NineSlice.h"
#include "engine/text/Label.h"

#include <algorithm>
#include <climits>

namespace engine
{

namespace
{

constexpr float CaretWidth = 2.0f;
constexpr float BlinkSeconds = 0.5f;
const char* const BlinkTimer = "EditBox::blink";

void applyStyle(const EditBox::Style& style, Label& label)
{
    const std::string& font = style.font.empty() ? Label::defaultFont() : style.font;
    label.setTtfConfig({font, style.size});
    label.setTextColor(style.color);
    if (style.outline > 0)
        label.enableOutline(style.outlineColor, float(style.outline));
    label.setAdditionalKerning(-2.0f * float(style.outline));
}

/// Whether the character stands on the one before it, as an accent does.
bool isMark(char32_t c)
{
    return (c >= 0x300 && c < 0x370) || (c >= 0xFE00 && c < 0xFE10);
}

/// How much of a text's beginning gives way, so that the caret stands in the middle of the room. There is no gap at the
/// end.
float hiddenBefore(float caret, float length, float room)
{
    return std::clamp(caret - room * 0.5f, 0.0f, std::max(length - room, 0.0f));
}

} // namespace

EditBox* EditBox::create(const Size& size, NineSlice* background)
{
    auto* box = make<EditBox>();
    if (!box)
        return nullptr;
    box->setBackgroundSpriteForState(background, ControlState::Normal);
    box->setPreferredSize(size);
    return box;
}

EditBox::EditBox()
{
    setZoomOnTouchDown(false);
    m_placeholderStyle.color.a = 128;
    m_window = ClippingRectNode::create();
    m_label = Label::create();
    m_caret = ColorLayer::create(Color4B::White, {CaretWidth, 0});
    m_caret->setVisible(false);
    m_window->addChild(m_label);
    m_window->addChild(m_caret);
    addChild(m_window);
}

EditBox::~EditBox()
{
    textinput::stop(this);
}

void EditBox::setText(const std::string& text)
{
    std::u32string characters = utf8::toUtf32(text);
    if (m_maxLength > 0 && characters.size() > size_t(m_maxLength))
        characters.resize(size_t(m_maxLength));
    m_text = utf8::fromUtf32(characters);
    m_behindCaret = 0;
    showText();
}

void EditBox::setPlaceholder(const std::string& text)
{
    m_placeholder = text;
    showText();
}

void EditBox::setStyle(const Style& style)
{
    m_style = style;
    showText();
}

void EditBox::setPlaceholderStyle(const Style& style)
{
    m_placeholderStyle = style;
    showText();
}

void EditBox::setInputMode(InputMode mode)
{
    m_mode = mode;
    showText();
}

void EditBox::showText()
{
    const bool isEmpty = m_text.empty() && !m_editing;
    applyStyle(isEmpty ? m_placeholderStyle : m_style, *m_label);
    m_label->setString(isEmpty ? m_placeholder : m_text);
    placeText();
}

/// A long text shows what is around the caret while it is typed, its beginning afterwards.
void EditBox::placeText()
{
    const Size area = ownSize();
    m_window->setClippingRegion(Rect(Vec2::Zero, area));
    const bool isLine = m_mode != InputMode::Any;
    m_label->setDimensions({isLine ? 0.0f : area.width, 0});
    const Size text = m_label->contentSize();
    const Vec2 caret = m_label->caretPlace(utf8::length(m_text) - m_behindCaret);
    const float lineHeight = m_label->lineHeight();
    Vec2 hidden;
    if (m_editing && isLine)
        hidden.x = hiddenBefore(caret.x, text.width + CaretWidth, area.width);
    else if (m_editing)
        hidden.y = hiddenBefore(text.height - caret.y - lineHeight * 0.5f, text.height, area.height);
    const float y = isLine ? (area.height - text.height) * 0.5f : area.height - text.height + hidden.y;
    m_label->setAnchor({0, 0});
    m_label->setPosition(-hidden.x, y);

    m_caret->setColor(Color3B(m_style.color));
    m_caret->setContentSize({CaretWidth, lineHeight});
    const float caretX = std::min(caret.x - hidden.x - CaretWidth * 0.5f, area.width - CaretWidth);
    m_caret->setPosition(std::max(caretX, 0.0f), y + caret.y);
}

/// It blinks only while it rests.
void EditBox::showCaret()
{
    m_caret->setVisible(true);
    unschedule(BlinkTimer);
    schedule([this](float) { m_caret->setVisible(!m_caret->isVisible()); }, BlinkTimer, BlinkSeconds);
}

void EditBox::needsLayout()
{
    ControlButton::needsLayout();
    if (m_window)
        placeText();
}

void EditBox::openKeyboard()
{
    if (m_editing || !isRunning())
        return;
    const RefPtr<EditBox> keep(this);
    if (TextReceiver* other = textinput::receiver())
        other->finishText();
    m_editing = true;
    m_endedByReturnKey = false;
    textinput::start(this);
    watchTouches();
    m_behindCaret = 0;
    showCaret();
    showText();
    if (m_delegate)
        m_delegate->editBoxEditingDidBegin(this);
}

void EditBox::watchTouches()
{
    OneByOneListener* listener = OneByOneListener::create();
    listener->began = [this](Touch* touch, Event*) {
        if (!isTouchInside(touch))
            closeKeyboard();
        return false;
    };
    m_touchesElsewhere = listener;
    TouchDispatcher::instance().addWithPriority(listener, INT_MIN);
}

void EditBox::confirmText()
{
    m_endedByReturnKey = true;
    closeKeyboard();
}

void EditBox::closeKeyboard()
{
    if (!m_editing)
        return;
    const RefPtr<EditBox> keep(this);
    m_editing = false;
    textinput::stop(this);
    TouchDispatcher::instance().remove(m_touchesElsewhere.get());
    unschedule(BlinkTimer);
    m_caret->setVisible(false);
    showText();
    if (m_delegate)
        m_delegate->editBoxReturn(this);
    if (m_delegate)
        m_delegate->editBoxEditingDidEnd(this);
}

void EditBox::changeText(std::string text)
{
    if (text == m_text)
        return;
    const RefPtr<EditBox> keep(this);
    m_text = std::move(text);
    showCaret();
    showText();
    if (m_delegate)
        m_delegate->editBoxTextChanged(this, m_text);
}

void EditBox::insertText(const std::string& typed)
{
    std::u32string text = utf8::toUtf32(m_text);
    for (const char32_t c : utf8::toUtf32(typed))
    {
        const bool isFull = m_maxLength > 0 && text.size() >= size_t(m_maxLength);
        const bool fits = m_mode == InputMode::Numeric ? c >= '0' && c <= '9' : c >= ' ';
        if (fits && !isFull)
            text.insert(text.end() - ptrdiff_t(m_behindCaret), c);
    }
    changeText(utf8::fromUtf32(text));
}

void EditBox::deleteBackward()
{
    std::u32string text = utf8::toUtf32(m_text);
    const size_t end = text.size() - m_behindCaret;
    size_t begin = end;
    while (begin > 0 && isMark(text[--begin]))
        continue;
    text.erase(begin, end - begin);
    changeText(utf8::fromUtf32(text));
}

bool EditBox::moveCaret(int by)
{
    const std::u32string text = utf8::toUtf32(m_text);
    const size_t before = text.size() - m_behindCaret;
    auto caret = size_t(std::clamp(int64_t(before) + by, int64_t(0), int64_t(text.size())));
    while (caret > 0 && caret < text.size() && isMark(text[caret]))
        by < 0 ? --caret : ++caret;
    m_behindCaret = text.size() - caret;
    showCaret();
    placeText();
    return caret != before;
}

void EditBox::onTouchEnded(Touch* touch, Event* event)
{
    const RefPtr<EditBox> keep(this);
    const bool opens = isHighlighted() && isTouchInside(touch);
    ControlButton::onTouchEnded(touch, event);
    if (opens)
        openKeyboard();
}

void EditBox::onExit()
{
    closeKeyboard();
    ControlButton::onExit();
}

} // namespace engine
