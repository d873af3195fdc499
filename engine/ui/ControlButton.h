#pragma once

#include "engine/ui/Control.h"

namespace engine
{

class NineSlice;

/// A button with a background and a title for each state; missing ones fall back to the normal state's.
class ControlButton : public Control
{
public:
    static ControlButton* create();
    static ControlButton* create(NineSlice* background);
    static ControlButton* create(Node* title, NineSlice* background);
    ControlButton();
    bool init() override;

    virtual void setBackgroundSpriteForState(NineSlice* background, uint32_t state);
    NineSlice* backgroundForState(uint32_t state) const;
    NineSlice* currentBackground() const;
    virtual void setTitleForState(Node* title, uint32_t state);
    Node* titleForState(uint32_t state) const;
    Node* currentTitle() const;

    /// Grows while pressed. Code also uses the flag as an "available" mark: it reads back as set.
    void setZoomOnTouchDown(bool zoom) { m_zoomOnTouchDown = zoom; }
    bool zoomsOnTouchDown() const { return m_zoomOnTouchDown; }
    void setZoomScale(float scale) { m_zoomScale = scale; }

    /// Lays out at once.
    virtual void setPreferredSize(const Size& size);
    const Size& preferredSize() const { return m_preferredSize; }
    void needsLayout() override;

    void setEnabled(bool enabled) override;
    void setSelected(bool selected) override;
    void setHighlighted(bool highlighted) override;

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;
    void onExit() override;

protected:
    bool m_pushed = false;

private:
    std::map<uint32_t, RefPtr<NineSlice>> m_backgrounds;
    std::map<uint32_t, RefPtr<Node>> m_titles;
    Size m_preferredSize;
    float m_zoomScale = 1.1f;
    Vec2 m_restScale{1.0f, 1.0f};
    bool m_zoomOnTouchDown = true;
    bool m_zoomed = false;
};

} // namespace engine
