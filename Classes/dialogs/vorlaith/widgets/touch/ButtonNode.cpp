#include "dialogs/vorlaith/widgets/touch/ButtonNode.h"

#include "common/ccb/Layout.h"
#include "common/utils/Time.h"
#include "engine/layout/Reader.h"
#include "engine/render/NineSlice.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"

using engine::ControlButton;
using engine::Size;

namespace
{
constexpr float c_contentPart = 0.8f; // of the button
constexpr uint64_t c_deafTime = 500;  // ms
} // namespace

ButtonNode* ButtonNode::create(const std::string& picture, std::function<void()> callback, const Size& size)
{
    auto* button = engine::make<ButtonNode>();
    button->SetPressCallback(std::move(callback));
    return button->Init(picture, size) ? button : nullptr;
}

bool ButtonNode::Init(const std::string& picture, const Size& size)
{
    engine::SpriteFrame* frame = engine::SpriteFrameCache::instance().require(picture);
    if (!frame)
        return false;
    const engine::Vec2 middle = engine::Vec2(frame->originalSize()) * 0.5f;
    ControlButton* control =
        ControlButton::create(engine::NineSlice::createWithFrame(frame, {middle.x, middle.y, 1, 1}));
    control->setPreferredSize(size != Size() ? size : frame->originalSize());
    control->setScale(engine::Reader::resolutionScale);
    control->addTarget(
        this, "press", [this](auto*, auto) { OnButtonPressed(); }, engine::ControlEvent::TouchUpInside);
    setAnchor({0.5f, 0.5f});
    setContentSize(control->boundingBox().size());
    Layout::AddAndCenterInParent(this, control);

    m_contentHolder = engine::Node::create();
    m_contentHolder->setContentSize(contentSize() * c_contentPart);
    Layout::AddAndCenterInParent(this, m_contentHolder);
    return true;
}

void ButtonNode::SetLabel(engine::Label* label)
{
    if (label)
    {
        label->setDimensions({contentSize().width * c_contentPart, contentSize().height});
        label->setAlignment(engine::HAlign::Center, engine::VAlign::Center);
    }
    SetContent(label);
}

void ButtonNode::SetContent(engine::Node* content)
{
    m_contentHolder->removeAllChildren();
    Layout::AddAndCenterInParent(m_contentHolder, content);
}

void ButtonNode::OnButtonPressed()
{
    const int64_t now = TimeMilliseconds();
    // A clock that was set back gives a huge difference, and lets the press through.
    if (!m_callback || (!m_repeatable && uint64_t(now - m_lastPress) < c_deafTime))
        return;
    m_lastPress = now;
    const engine::RefPtr<ButtonNode> kept(this); // the callback may take the button away
    const std::function<void()> callback = m_callback;
    callback();
}
