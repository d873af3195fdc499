/*
 * Shows a figure with a speech bubble that fits its text, and passes the player's answer to a
 * callback. Create makes the object from its layout, then sets the side he stands on and the text;
 * OnLoaded must have noted the designed sizes by then, because the bubble is computed from them.
 * Button, touch, back key and an outside close all end in Answer, which empties the callback
 * before running it. As a dialog he is closed, as a layer's child he removes himself.
 */
#include "Crusade/widgets/CrusadeAdviserDialog.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "utils/EventBus.h"
#include "utils/ResourceSprites.h"

using utils::GetResolutionScale;

CCB_CLASS(CrusadeAdviserDialog);

namespace
{
/// The states of his figure.
struct Pose
{
    int hidden;
    int resting;
    int gone;
};
// Both sides have the same steps, 15 states in and 6 out; the flipped ones lie 22 further on.
constexpr Pose c_upright{0, 15, 21};
constexpr Pose c_flipped{22, 37, 43};
constexpr float c_poseSpeed = 30;
constexpr float c_leaveTime = 0.2f;
constexpr uint8_t c_shade = 192;

// Widths of the text, in layout units: it gets the middle one unless it takes few or many lines there.
constexpr float c_narrow = 300;
constexpr float c_medium = 400;
constexpr float c_wide = 500;
constexpr int c_fewLines = 2;
constexpr int c_mostLines = 3;
} // namespace

CrusadeAdviserDialog::CrusadeAdviserDialog()
{
    SFLI::FrameLoader::Instance().LoadFile("Tutorial_pkm.sfli");
}

CrusadeAdviserDialog* CrusadeAdviserDialog::Show(const std::string& text, const std::string& buttonText,
                                                 Callback callback, bool flipped)
{
    CrusadeAdviserDialog* adviser = Create(text, buttonText, std::move(callback), flipped, true);
    if (adviser)
        adviser->setScale(GetResolutionScale());
    return Dialogs().PushDialog(adviser);
}

CrusadeAdviserDialog* CrusadeAdviserDialog::Create(const std::string& text, const std::string& buttonText,
                                                   Callback callback, bool flipped, bool isDialog)
{
    auto* adviser = Dialogs().CreateFromModel<CrusadeAdviserDialog>("Dialogs/Crusade/CrusadeAdviserDialog.rsa",
                                                                    "CrusadeAdviserDialog");
    if (!adviser)
        return nullptr;
    // A layer that adds him gets him at scale 1. Show sets the resolution scale only after this.
    adviser->setScale(1);
    adviser->SetFlipped(flipped);
    adviser->SetData(text, buttonText, std::move(callback), isDialog);
    return adviser;
}

void CrusadeAdviserDialog::SetData(const std::string& text, const std::string& buttonText, Callback callback,
                                   bool isDialog)
{
    m_isDialog = isDialog;
    m_callback = std::move(callback);
    // Having no button text decides three things at once: any touch closes, the button is hidden
    // and the screen isn't darkened. SetCloseOnTouch and ShowBackground can change that only when
    // called afterwards.
    m_closeOnTouch = buttonText.empty();
    ShowButton(m_button_Close, !m_closeOnTouch);
    ShowBackground(!m_closeOnTouch);
    UpdateLabel(m_labelButton, buttonText);
    ArrangeText(text);
}

void CrusadeAdviserDialog::OnLoaded()
{
    m_spriteBackground->setOpacity(c_shade);
    m_labelAdvice->SetVerticalAlignment(engine::VAlign::Center);
    // Kept in layout units, as ArrangeText computes in them. Measuring here, before any text is
    // set, lets SetData be called again without the bubble growing from its last size.
    m_labelSize = m_labelAdvice->contentSize() / GetResolutionScale();
    m_labelPosition = m_labelAdvice->position();
    m_bubbleSize = m_spriteTextBubble->contentSize();
}

void CrusadeAdviserDialog::OnAdded()
{
    if (m_isDialog)
        SetIsDialog();
    FillBackgound(m_spriteBackground.GetNode());
    // He may be added more than once, but gets one listener.
    if (m_touchListener)
        return;
    m_touchListener = engine::OneByOneListener::create();
    m_touchListener->swallow = true;
    m_touchListener->began = [this](engine::Touch*, engine::Event*) {
        // The callback run by OnButton may drop the last other reference, and m_isClosing is still
        // read after it. OnButton sets that flag, so the touch that closes him isn't claimed and
        // goes on to what lies below.
        const engine::RefPtr<CrusadeAdviserDialog> kept(this);
        if (m_closeOnTouch)
            OnButton();
        return m_swallowTouches && !m_isClosing;
    };
    engine::TouchDispatcher::instance().addWithNode(m_touchListener.get(), this);
}

void CrusadeAdviserDialog::onEnterTransitionDidFinish()
{
    CCBLayer::onEnterTransitionDidFinish();
    EventBus::Instance()->m_selectBuilding.Call(nullptr);
}

std::function<void()> CrusadeAdviserDialog::FindHandler(const std::string& selector)
{
    return selector == "Close" ? [this] { OnButton(); } : CCBLayer::FindHandler(selector);
}

// The figure

void CrusadeAdviserDialog::SetFlipped(bool flipped)
{
    m_isFlipped = flipped;
    m_nodeAdviser->SetState((flipped ? c_flipped : c_upright).resting);
}

void CrusadeAdviserDialog::Animate()
{
    m_isAnimated = true;
    const Pose& pose = m_isFlipped ? c_flipped : c_upright;
    m_nodeAdviser->Play(pose.hidden, pose.resting, false, c_poseSpeed);
}

void CrusadeAdviserDialog::SetButtonColor(ButtonColor colour)
{
    SetButtonSprite(m_button_Close.GetNode(), colour);
}

// The text

void CrusadeAdviserDialog::ArrangeText(const std::string& text)
{
    // Two lines or fewer at 400 are set again at 300, three stay, and four or more are set again
    // at 500.
    const int lines = SetTextWidth(c_medium, text);
    if (lines <= c_fewLines)
        SetTextWidth(c_narrow, text);
    else if (lines > c_mostLines)
        SetTextWidth(c_wide, text);

    const float width = m_labelAdvice->GetDimensions().width / GetResolutionScale();
    const float height = std::round(m_labelAdvice->contentSize().height / GetResolutionScale());
    // Negative when the text needs less room than designed: from 400 x 100 to 300 x 60 it is -100
    // x -40, and the unflipped label moves by -50 and -20.
    const engine::Size growth = engine::Size(width, height) - m_labelSize;
    m_spriteTextBubble->setContentSize(m_bubbleSize + growth);
    // The bubble grows upwards and away from him.
    m_labelAdvice->setPosition(m_labelPosition +
                               engine::Vec2(m_isFlipped ? -growth.width / 2 : growth.width / 2, growth.height / 2));
}

/// Gives the number of lines.
int CrusadeAdviserDialog::SetTextWidth(float width, const std::string& text)
{
    // The width has to be set before the text, so that the lines counted below are those of this
    // width. A height of 0 leaves the height to the text.
    m_labelAdvice->SetDimensions({width * GetResolutionScale(), 0}, label::ResizeMode::FixedWidth);
    m_labelAdvice->SetText(text);
    return int(m_labelAdvice->GetLines().size());
}

// The answer

void CrusadeAdviserDialog::OnButton()
{
    const engine::RefPtr<CrusadeAdviserDialog> kept(this);
    // The callback may call OnButton again. The inner call finds no callback left and starts the
    // closing; the outer one then stops at m_isClosing.
    Answer();
    if (std::exchange(m_isClosing, true))
        return;
    if (m_isAnimated)
    {
        const Pose& pose = m_isFlipped ? c_flipped : c_upright;
        m_nodeAdviser->Play(pose.resting, pose.gone, false, c_poseSpeed);
    }
    // Otherwise the scheduler removes him, after the leaving movement if he was animated, and not
    // within this call.
    if (m_isDialog && !m_isAnimated)
        Close();
    else
        scheduleOnce([this](float) { Leave(); }, m_isAnimated ? c_leaveTime : 0, "adviser_self_remove");
}

void CrusadeAdviserDialog::Answer()
{
    // The local copy keeps the function alive while it runs, even if it leads to his removal.
    if (const Callback callback = std::exchange(m_callback, nullptr))
        callback();
}

void CrusadeAdviserDialog::Leave()
{
    if (m_isDialog)
        Close();
    else
        removeFromParent();
}

void CrusadeAdviserDialog::onKeyBackPressed()
{
    // Set before the answer, so that a callback that calls OnButton doesn't start a second
    // closing. No leaving movement is played here.
    m_isClosing = true;
    Answer();
    CCBLayer::onKeyBackPressed();
}
