#pragma once

#include "engine/ui/Control.h"

#include <map>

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
    Node* currentTitle() const;

    /// Grows while pressed. Code also uses the flag as an "available" mark: it reads back as set.
    void setZoomOnTouchDown(bool zoom) { m_zoomOnTouchDown = zoom; }
    bool zoomsOnTouchDown() const { return m_zoomOnTouchDown; }

    /// Lays out at once.
    virtual void setPreferredSize(const Size& size);
    const Size& preferredSize() const { return m_preferredSize; }
    void needsLayout() override;

    void setHighlighted(bool highlighted) override;

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;
    void setTouchEnabled(bool enabled) override;
    void onExit() override;

protected:
    std::map<uint32_t, RefPtr<NineSlice>> m_backgrounds; // by state
    std::map<uint32_t, RefPtr<Node>> m_titles;
    Size m_preferredSize;

private:
    template <class T>
    void replaceForState(std::map<uint32_t, RefPtr<T>>& entries, T* node, uint32_t state, int z);
    void letGo(uint32_t event);
    void zoomTo(float zoom);
    void showZoom(float zoom);

    const Touch* m_touch = nullptr; // the finger that holds the button; others are taken and ignored
    float m_zoom = 1.0f;            // on top of the node's own scale, which stays the code's
    bool m_zoomOnTouchDown = true;
};

} // namespace engine
