#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"
#include "common/utils/label/BLLabel.h"

enum class ButtonColor : int32_t;

/// The old sailor who advises the player in the crusade. With a button he waits for it on a darkened screen; without
/// one any touch answers him, and still does what it was meant for.
class CrusadeAdviserDialog final : public CCBLayer
{
public:
    using Callback = std::function<void()>;

    /// Shows the adviser as a window; null when that can't be. Flipped, he stands at the right.
    static CrusadeAdviserDialog* Show(const std::string& text, const std::string& buttonText, Callback callback,
                                      bool flipped);
    /// Makes the adviser for a layer to add or, with `isDialog`, for the dialog manager.
    static CrusadeAdviserDialog* Create(const std::string& text, const std::string& buttonText, Callback callback,
                                        bool flipped, bool isDialog);

    CrusadeAdviserDialog();
    void SetData(const std::string& text, const std::string& buttonText, Callback callback, bool isDialog);
    void SetFlipped(bool flipped);
    /// He leans into the screen, and out of it once he is answered.
    void Animate();

    void ShowBackground(bool show) { m_spriteBackground->setVisible(show); }
    void SetButtonColor(ButtonColor colour);
    void SetCloseOnTouch(bool close) { m_closeOnTouch = close; }
    void SetSwallowTouches(bool swallow) { m_swallowTouches = swallow; }
    void SetOffset(const engine::Vec2& offset) { m_nodeAdviser->setPosition(m_nodeAdviser->position() + offset); }
    void HideAdviserNode(bool hide) { m_spriteAdviser->setVisible(!hide); }
    /// Keeps a connection that closes the adviser, as long as he lives.
    void SetCloseConnection(ScopedConnection connection) { m_closeConnection = std::move(connection); }

    /// Answers the adviser, and closes him. The callback runs once.
    void OnButton();
    void onKeyBackPressed() override;
    void onEnterTransitionDidFinish() override;

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override { Answer(); }
    std::function<void()> FindHandler(const std::string& selector) override;

private:
    void ArrangeText(const std::string& text);
    int SetTextWidth(float width, const std::string& text);
    void Answer();
    void Leave();

    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(RSX::StateNode, m_nodeAdviser);
    CCB_MEMBER(engine::Sprite, m_spriteAdviser);
    CCB_MEMBER(label::BLLabel, m_labelAdvice);
    CCB_MEMBER(engine::NineSlice, m_spriteTextBubble);
    CCB_MEMBER(engine::ControlButton, m_button_Close);
    CCB_MEMBER(engine::Label, m_labelButton);

    // As designed.
    engine::Size m_labelSize;
    engine::Size m_bubbleSize;
    engine::Vec2 m_labelPosition;

    Callback m_callback;
    ScopedConnection m_closeConnection;
    engine::RefPtr<engine::OneByOneListener> m_touchListener;
    bool m_isDialog = false;
    bool m_isFlipped = false;
    bool m_isAnimated = false;
    bool m_closeOnTouch = false;
    bool m_swallowTouches = true;
    bool m_isClosing = false;
};
