#pragma once

#include "common/ccb/CCBElement.h"

namespace engine
{
class ColorLayer;
class Label;
class NineSlice;
} // namespace engine

namespace label
{
class BLLabel;
}

namespace tutor
{
/// A figure beside a speech bubble, with a button if asked for. Its position is its upper left corner.
class AdviserDialog final : public CCBLayer
{
public:
    enum class Image
    {
        Orc,
        WizardSmile,
        WizardAngry,
        WizardScared
    };

    /// Null when its layout can't be read.
    static AdviserDialog* Create(const std::string& name);
    AdviserDialog();

    /// Shows a text with markup. Place the adviser first: the lines end before the screen does.
    void SetText(const std::string& text);
    /// Shows a button with a caption, and dims the screen. Empty: takes both away.
    void SetButtonLabel(const std::string& caption);
    void SetAdviser(Image image);
    /// Lets the adviser hear every touch from now on. Without a button each one counts as pressing it.
    void SetLockScreen(bool swallow);
    /// Fits the dimming to the screen. To be called after the adviser has moved.
    void RefreshBackground();

    Connectable<>& GetAdviserButtonClickedSignal() { return m_buttonClicked; }

private:
    void OnLoaded() override;
    bool IgnoreTouchPriority() const override { return true; }
    void UpdateLayout();

    CCB_BUTTON(OnButtonOk);
    CCB_MEMBER(engine::NineSlice, m_bubbleFull);
    CCB_MEMBER(engine::NineSlice, m_bubbleShort);
    CCB_MEMBER(engine::Label, m_text); // shows where the rich text goes
    CCB_MEMBER(engine::Label, m_buttonLabel);
    CCB_MEMBER(engine::Node, m_buttonNode);
    CCB_MEMBER(engine::Node, m_picParent);
    CCB_MEMBER(engine::ColorLayer, m_grayout);
    CCB_MEMBER(engine::ControlButton, m_button);

    label::BLLabel* m_richText = nullptr;
    bool m_isLocked = false;
    SafeSignal<> m_buttonClicked;

    // As the layout has them.
    engine::Size m_textSize;
    engine::Size m_fullSize;
    engine::Size m_shortSize;
    engine::Vec2 m_textPosition;
    engine::Vec2 m_buttonPosition;
};
} // namespace tutor

/// A hint: the adviser as a window of his own, which his button closes.
class AdviserDialogContainer final : public CCBLayer
{
public:
    /// Makes the window without showing it.
    static AdviserDialogContainer* Create();
    /// Null while another one is on top.
    static AdviserDialogContainer* Show();

    /// Null when his layout can't be read.
    tutor::AdviserDialog* GetAdviser() const { return m_adviser; }
    /// Sets what the adviser's button calls before it closes the window.
    void SetCallback(std::function<void()> callback) { m_callback = std::move(callback); }

private:
    void OnLoaded() override;
    void OnAdded() override;
    void OnButton();

    tutor::AdviserDialog* m_adviser = nullptr;
    std::function<void()> m_callback;
};
