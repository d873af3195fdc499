#pragma once

#include "common/ccb/CCBElement.h"

#include <functional>
#include <string>
#include <vector>

/// A speech bubble with a column of buttons, for what can be done with a list item. There is one at a time; a touch
/// beside its buttons takes it away, and so should the buttons.
class ButtonPopup final : public CCBLayer
{
public:
    enum Button : int
    {
        Brown,
        Green,
        Red,
        Blue,
        GlamGreen,
        GlamBrown,
        GlamRed
    };

    struct ButtonPopupParameter
    {
        Button button;
        std::string caption;
        std::function<void()> callback;
    };

    /// Makes the popup, with its buttons from the top. The caller adds it to a node, where its arrow shall point. The
    /// bubble stays between two heights on the screen, by default its edges. Null without its layout.
    static ButtonPopup* Create(const std::vector<ButtonPopupParameter>& buttons);
    static ButtonPopup* Create(const std::vector<ButtonPopupParameter>& buttons, float limit, float otherLimit);
    static void Remove();
    /// Removes the popup when it is over a list that shows other rows now: it would point at the wrong one.
    static void RemoveFrom(const engine::Node& list);

    ~ButtonPopup() override;
    /// Mirrors the bubble.
    void SetLeftSided();
    /// The size of the bubble in pixels, once the popup is on the stage.
    const engine::Size& GetSize() const { return m_size; }

    void onTouchMoved(engine::Touch*, engine::Event*) override { Remove(); }
    void onTouchEnded(engine::Touch*, engine::Event*) override { Remove(); }

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnRemoved() override;
    bool OnWheel() override;

private:
    void AddButtons(const std::vector<ButtonPopupParameter>& buttons);
    void Fit();
    void Forget();

    CCB_MEMBER(engine::NineSlice, m_spriteBg);
    CCB_MEMBER(engine::Sprite, m_spriteArrow);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::Node, m_nodeBubble);

    static ButtonPopup* m_instance;

    // In pixels.
    float m_arrowOffset = 38; // how much of the bubble the arrow needs
    engine::Size m_margins;   // of the bubble around its buttons, both sides together
    engine::Size m_size;
    float m_topY = 0; // in the world
    float m_bottomY = 0;
};

/// A button with a layout of its own.
class ButtonPopupGlam final : public CCBNode
{
public:
    void SetButtonSprite(const std::string& frameName);
    void SetLabel(const std::string& text) { m_label->setString(text); }
    void SetCallback(std::function<void()> callback) { m_callback = std::move(callback); }

protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::ControlButton, m_button);
    CCB_MEMBER(engine::Node, m_nodeLabel);

    std::function<void()> m_callback;
};
