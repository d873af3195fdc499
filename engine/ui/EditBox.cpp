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

/// The end of a long line shows while it is typed, its beginning afterwards.
void EditBox::placeText()
{
    const Size area = ownSize();
    m_window->setClippingRegion(Rect(Vec2::Zero, area));
    const bool isLine = m_mode != InputMode::Any;
    m_label->setDimensions({isLine ? 0.0f : area.width, 0});
    const Size text = m_label->contentSize();
    const float hidden = isLine && m_editing ? std::max(0.0f, text.width + CaretWidth - area.width) : 0.0f;
    const float y = isLine ? (area.height - text.height) * 0.5f : area.height - text.height;
    m_label->setAnchor({0, 0});
    m_label->setPosition(-hidden, y);

    const float lineWidth = isLine ? text.width : m_label->lastLineWidth();
    m_caret->setColor(Color3B(m_style.color));
    m_caret->setContentSize({CaretWidth, m_label->lineHeight()});
    m_caret->setPosition(std::min(lineWidth - hidden, area.width - CaretWidth), y);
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
    schedule([this](float) { m_caret->setVisible(!m_caret->isVisible()); }, BlinkTimer, BlinkSeconds);
    m_caret->setVisible(true);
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
            text.push_back(c);
    }
    changeText(utf8::fromUtf32(text));
}

void EditBox::deleteBackward()
{
    std::u32string text = utf8::toUtf32(m_text);
    if (!text.empty())
        text.pop_back();
    changeText(utf8::fromUtf32(text));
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
