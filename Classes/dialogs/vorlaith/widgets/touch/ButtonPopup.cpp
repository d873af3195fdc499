#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/touch/ButtonNode.h"
#include "engine/base/Log.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"
#include "utils/ResourceSprites.h"

#include <algorithm>
#include <tuple>

CCB_CLASS(ButtonPopup);
CCB_CLASS(ButtonPopupGlam);

using engine::Node;
using engine::Size;

ButtonPopup* ButtonPopup::m_instance = nullptr;

namespace
{
constexpr float c_gap = 3; // layout units, between buttons
constexpr Size c_plainSize(200, 60);
constexpr float c_plainFont = 22;
constexpr engine::Color3B c_plainColor(254, 237, 189);

struct Look
{
    const char* frame;
    bool isGlam;
};
constexpr Look c_looks[] = {{"brown_button_standart.png", false}, {"green_button_standart.png", false},
                            {"red_button_standart.png", false},   {"blue_button_standart.png", false},
                            {"iPad_button_green.png", true},      {"iPad_button_brown.png", true},
                            {"iPad_button_red.png", true}};

float Scale()
{
    return engine::Reader::resolutionScale;
}

Node* MakePlain(const char* frame, const ButtonPopup::ButtonPopupParameter& parameter)
{
    ButtonNode* button = ButtonNode::create(frame, parameter.callback, c_plainSize);
    engine::Label* label = engine::Label::createWithTTF("", c_labelFont, c_plainFont * Scale());
    if (!button || !label)
        return button;
    label->setColor(c_plainColor);
    UpdateLabel(label, parameter.caption);
    button->SetLabel(label);
    return button;
}

Node* MakeGlam(const char* frame, const ButtonPopup::ButtonPopupParameter& parameter)
{
    auto* button = Dialogs().Create<ButtonPopupGlam>("button_popup_glam.ccbi");
    if (!button)
        return nullptr;
    button->SetButtonSprite(frame);
    button->SetLabel(parameter.caption);
    button->SetCallback(parameter.callback);
    return button;
}

Node* MakeButton(const ButtonPopup::ButtonPopupParameter& parameter)
{
    if (!ENGINE_ASSERT(size_t(parameter.button) < std::size(c_looks), "can't be!"))
        return nullptr;
    const Look& look = c_looks[parameter.button];
    return look.isGlam ? MakeGlam(look.frame, parameter) : MakePlain(look.frame, parameter);
}
} // namespace

ButtonPopup* ButtonPopup::Create(const std::vector<ButtonPopupParameter>& buttons)
{
    return Create(buttons, engine::Director::instance().visibleSize().height, 0);
}

ButtonPopup* ButtonPopup::Create(const std::vector<ButtonPopupParameter>& buttons, float limit, float otherLimit)
{
    Remove();
    m_instance = Dialogs().Create<ButtonPopup>("button_popup.ccbi");
    if (!m_instance)
        return nullptr;
    std::tie(m_instance->m_bottomY, m_instance->m_topY) = std::minmax(limit, otherLimit);
    m_instance->AddButtons(buttons);
    return m_instance;
}

void ButtonPopup::Remove()
{
    if (m_instance)
        m_instance->removeFromParent();
}

void ButtonPopup::RemoveFrom(const engine::Node& list)
{
    const engine::Node* window = m_instance ? m_instance->parent() : nullptr;
    for (const engine::Node* node = list.parent(); node && window; node = node->parent())
        if (node == window)
            return Remove();
}

/// Removes the popup: the wheel moves the list below.
bool ButtonPopup::OnWheel()
{
    Remove();
    return false;
}

ButtonPopup::~ButtonPopup()
{
    Forget();
}

void ButtonPopup::Forget()
{
    if (m_instance == this)
        m_instance = nullptr;
}

void ButtonPopup::OnLoaded()
{
    m_margins = m_spriteBg->contentSize() * Scale() - m_nodeButtons->contentSize();
    m_arrowOffset = m_spriteArrow->positionY() * Scale();
}

void ButtonPopup::AddButtons(const std::vector<ButtonPopupParameter>& buttons)
{
    const float gap = c_gap * Scale();
    Size size;
    for (const ButtonPopupParameter& parameter : buttons)
    {
        Node* button = MakeButton(parameter);
        if (!button)
            continue;
        const Size own = button->contentSize();
        button->setAnchor({0.5f, 0.5f});
        button->setPosition((gap + own.width) / 2, -size.height - (gap + own.height) / 2);
        m_nodeButtons->addChild(button);
        size = Size(gap + own.width, size.height + gap + own.height);
    }
    m_nodeButtons->setContentSize(size);
    setVisible(size.height > 0);
}

void ButtonPopup::SetLeftSided()
{
    m_nodeBubble->setScaleX(-m_nodeBubble->scaleX());
    m_nodeButtons->setPositionX(-m_nodeButtons->positionX());
    m_nodeButtons->setAnchor({1, 0});
}

void ButtonPopup::OnAdded()
{
    utils::sound::PlayOpenSound();
    engine::TouchDispatcher::instance().breakDoubleTap();
    AddTargetedDelegate(this);
    Fit();
}

/// Takes the popup off its window for good. The window may come back, and the buttons' functions may keep it alive.
void ButtonPopup::OnRemoved()
{
    Forget();
    removeFromParent();
}

/// The bubble stands in the middle beside the arrow, or at a limit. Where the arrow itself reaches past the limit, the
/// buttons stay within and the bubble grows until it joins the arrow.
void ButtonPopup::Fit()
{
    const float arrowHeight = m_spriteArrow->contentSize().height;
    m_spriteArrow->setPositionY(-arrowHeight / 2);
    const float arrowReach = m_arrowOffset + arrowHeight * Scale() / 2;

    const Size buttons = m_nodeButtons->contentSize();
    m_size = buttons + m_margins;
    const float margin = m_margins.height / 2;
    const float y = parent()->toWorld(position()).y;
    float buttonsTop = buttons.height / 2; // from the arrow
    float growUp = 0;
    float growDown = 0;
    if (y + m_size.height / 2 > m_topY)
    {
        const float limit = toNode({0, m_topY}).y;
        const float excess = y + arrowReach - m_topY;
        buttonsTop = excess > 0 ? limit : limit - margin;
        growUp = excess > 0 ? std::max(excess, m_arrowOffset) : 0;
    }
    else if (y - m_size.height / 2 < m_bottomY)
    {
        const float limit = toNode({0, m_bottomY}).y;
        const float excess = m_bottomY - (y - arrowReach);
        buttonsTop = buttons.height + (excess > 0 ? limit : limit + margin);
        growDown = excess > 0 ? std::max(excess, m_arrowOffset) : 0;
    }

    m_size.height += growUp + growDown;
    m_nodeButtons->setPositionY(buttonsTop);
    m_spriteBg->setPreferredSize(m_size / Scale());
    m_spriteBg->setPositionY((buttonsTop - buttons.height - margin - growDown) / Scale());
}

void ButtonPopupGlam::OnLoaded()
{
    LabelConfig config;
    config.lineHeightFactor = 0.7f;
    UpdateLabel(m_label, " ", config);
}

void ButtonPopupGlam::OnAdded()
{
    Reparent(m_nodeLabel, m_button);
}

void ButtonPopupGlam::SetButtonSprite(const std::string& frameName)
{
    ::SetButtonSprite(m_button.GetNode(), frameName);
}

void ButtonPopupGlam::OnButton()
{
    const engine::RefPtr<ButtonPopupGlam> kept(this); // the callback may take the popup away
    const std::function<void()> callback = m_callback;
    if (callback)
        callback();
}
