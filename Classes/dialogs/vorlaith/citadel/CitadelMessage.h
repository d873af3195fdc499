#pragma once

#include "common/ccb/CCBElement.h"

#include <functional>

/// What the citadel has to say: one text, or a title and a text; one button, or two. A window of its own, or a part of
/// another one.
class CitadelMessage final : public CCBLayer
{
public:
    using Callback = std::function<void()>;

    /// Null when there is no layout for it.
    static CitadelMessage* Create();

    void SetText(const std::string& text);
    void SetText(const std::string& title, const std::string& text);
    // What a button is to do, closing the message included. Without a callback it closes it.
    void SetButton(const std::string& caption, Callback callback);
    void SetButtons(const std::string& leftCaption, Callback leftCallback, const std::string& rightCaption,
                    Callback rightCallback);
    /// Sets what is called before the message closes without a button's callback.
    void SetCloseCallback(Callback callback) { m_closeCallback = std::move(callback); }
    /// Makes the message a part of another window: silent, and without a close button.
    CitadelMessage* SetInternal();
    /// Lets the message come and go slowly.
    CitadelMessage* EnableAnimation();

    void onKeyBackPressed() override;

protected:
    void OnAdded() override;
    void OnCloseInternal() override;

private:
    void ShowTexts(bool hasTitle);
    void ShowButtons(bool isSingle);
    void AnimateIn();
    void AnimateOut();
    void Run(const Callback& callback);
    engine::Node* GetPanel() const;
    engine::Node* GetButtons() const;

    CCB_BUTTON(OnButton);
    CCB_BUTTON(OnButtonLeft);
    CCB_BUTTON(OnButtonRight);
    CCB_BUTTON(OnClose);
    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::Label, m_labelMessage1);
    CCB_MEMBER(engine::Label, m_labelMessage2);
    CCB_MEMBER(engine::Label, m_labelMessage3);
    CCB_MEMBER(engine::Node, m_nodeBgForSingleButton);
    CCB_MEMBER(engine::Node, m_nodeSingleButton);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::Node, m_nodeBgForTwoButtons);
    CCB_MEMBER(engine::Node, m_nodeTwoButtons);
    CCB_MEMBER(engine::Label, m_labelLeftButton);
    CCB_MEMBER(engine::Label, m_labelRightButton);
    CCB_MEMBER(engine::ControlButton, m_button);
    CCB_MEMBER(engine::ControlButton, m_buttonLeft);
    CCB_MEMBER(engine::ControlButton, m_buttonRight);

    Callback m_buttonCallback;
    Callback m_leftButtonCallback;
    Callback m_rightButtonCallback;
    Callback m_closeCallback;
    bool m_internal = false;
    bool m_animated = false;
    bool m_backPressed = false;
    bool m_singleButton = true;
};

/// A part of the citadel's window: the clan lacks stars for the tournament.
class CitadelMessageStars final : public CCBLayer
{
protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    CCB_BUTTON(OnBastion);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeClanTokens);
    CCB_MEMBER(engine::Sprite, m_spriteClanTokens);
    CCB_MEMBER(engine::Label, m_labelClanTokens);
    CCB_MEMBER(engine::Label, m_labelBastion);
    CCB_MEMBER(engine::ControlButton, m_buttonBastion);
};
