#pragma once

#include "engine/input/Touch.h"
#include "engine/ui/TableView.h"

/// Scrolls only for touches that begin in a rectangle of the view's own space. A rectangle without area means the whole
/// view.
template <class View>
class WithTouchRect : public View
{
public:
    void SetTouchRect(const engine::Rect& rect) { m_touchRect = rect; }

    /// Whether a touch lies where it could scroll.
    bool CheckTouch(const engine::Touch* touch) const
    {
        const bool hasRect = m_touchRect.width > 0 && m_touchRect.height > 0;
        return (hasRect ? m_touchRect : engine::Rect({}, this->viewSize())).contains(this->toNode(touch->location()));
    }

    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override
    {
        return CheckTouch(touch) && View::onTouchBegan(touch, event);
    }

private:
    engine::Rect m_touchRect;
};

class ScrollViewWithTouchRect : public WithTouchRect<engine::ScrollView>
{
public:
    static ScrollViewWithTouchRect* create() { return engine::make<ScrollViewWithTouchRect>(); }
};

/// Vertical, without source and size until they are set.
class TableViewWithTouchRect : public WithTouchRect<engine::TableView>
{
public:
    static TableViewWithTouchRect* create() { return engine::make<TableViewWithTouchRect>(); }
};
