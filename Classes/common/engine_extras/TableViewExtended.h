#pragma once

#include "engine/ui/TableView.h"

struct TableViewExtendedDelegate
{
    virtual ~TableViewExtendedDelegate() = default;
    /// Whether this cell may be swiped away.
    virtual bool OnBeforeCellSwipe(engine::TableCell* cell) = 0;
    /// It has left the view.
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
    /// Tells of all that is still on its way out. Whoever exchanges what the cells show does it before.
    void LandAll();
    /// What is on its way out has left the view by then.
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
    std::vector<engine::RefPtr<engine::TableCell>> m_flying; // out of the view; not yet told
    bool m_landed = false;                                   // one of them, while another was pulled
    Gesture m_gesture = Gesture::Undecided;                  // of the finger that the view follows
};
