#pragma once

#include "engine/ui/TableView.h"

struct TableViewExtendedDelegate
{
    virtual ~TableViewExtendedDelegate() = default;
    /// Whether this cell may be swiped away.
    virtual bool OnBeforeCellSwipe(engine::TableCell* cell) = 0;
    /// Called when the cell has been swiped away.
    virtual void OnCellSwipe(engine::TableCell* cell) = 0;
};

/// A vertical list whose cells can be swiped out sideways.
class TableViewExtended : public engine::TableView
{
public:
    static TableViewExtended* create(engine::TableSource* source, const engine::Size& viewSize,
                                     engine::Node* container = nullptr);

    void SetExtendedDelegate(TableViewExtendedDelegate* delegate) { m_extendedDelegate = delegate; }
    virtual void OnCellSwipe(engine::TableCell* cell);
    /// Reports all cells that still fly out as swiped away. Call it before you exchange what the cells show.
    void LandAll();
    /// Reports the cells that still fly out as swiped away, then reloads.
    void reload() override;

    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void onTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void onTouchCancelled(engine::Touch* touch, engine::Event* event) override;

protected:
    void dropTouch() override;
    void onScrollBegan() override;

private:
    enum class Gesture
    {
        Undecided,
        Swipe,
        RefusedSwipe, // the cell only gives way a little
        Scroll,
    };

    Gesture Decide(const engine::Vec2& way);
    void Pull(float delta);
    void LetCellGo();
    void FlyOut(engine::TableCell& cell);
    void Land(engine::TableCell& cell);
    void PutCellBack();

    TableViewExtendedDelegate* m_extendedDelegate = nullptr;
    std::vector<engine::RefPtr<engine::TableCell>> m_flying; // on their way out; not yet reported
    bool m_landed = false;                                   // a cell has left the view while another was pulled
    Gesture m_gesture = Gesture::Undecided;                  // of the finger that the view follows
};
