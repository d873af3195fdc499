#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/perks/PerkWidgets.h"
#include "engine/ui/TableView.h"

#include <memory>
#include <vector>

class ItemTable;
class PerksDialogPage;

namespace Lib
{
struct PerkTaskState;
} // namespace Lib

/// What stands on one page of the perk book.
class PerksPage : public CCBNode
{
public:
    /// Brings the page up to date before it is seen; `taskId` comes into view. 0: none.
    virtual void Start(int taskId) = 0;
    /// Whether it lies open and at rest. Only then its buttons work.
    void SetActive(bool active) { m_isActive = active; }
    bool IsActive() const { return m_isActive; }

private:
    bool m_isActive = false;
};

/// The first page, on the cover: what the player has.
class PerksDialogCover final : public PerksPage
{
public:
    void Start(int taskId) override;

private:
    void OnLoaded() override;
    void OnAdded() override { m_tooltip->SetTouchBoundaries(m_scrollViewPerks.GetNode()); }

    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::ScrollView, m_scrollViewPerks);
    CCB_MEMBER(PerksTooltip, m_tooltip);

    PerksProgress m_progress;
};

/// One task: locked, under way or done. A tap on its seal turns the card.
class PerksTaskItem final : public CCBNode
{
public:
    void SetTask(PerksDialogPage& page, const Lib::PerkTaskState& state);

private:
    void OnLoaded() override;
    void ShowLocked();
    void ShowSide(bool front);
    void Turn();
    void CloseBook(const char* reason);

    CCB_BUTTON(OnCollect);
    CCB_BUTTON(OnFollow);
    CCB_BUTTON(ToCastle);

    CCB_MEMBER(engine::Node, m_nodeDone);
    CCB_MEMBER(engine::Node, m_nodeSpecial);
    CCB_MEMBER(engine::Node, m_nodeCard);
    CCB_MEMBER(engine::Node, m_nodeIcon);
    CCB_MEMBER(engine::Sprite, m_spriteInfo);
    CCB_MEMBER(engine::Sprite, m_spriteBackSide);
    CCB_MEMBER(engine::Node, m_nodeFace);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelBonus);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::ControlButton, m_buttonCollect);
    CCB_MEMBER(engine::ControlButton, m_buttonFollow);
    CCB_MEMBER(engine::Node, m_nodeLocked);
    CCB_MEMBER(engine::Label, m_labelLock);
    CCB_MEMBER(engine::Label, m_labelBack);

    PerksDialogPage* m_page = nullptr; // that this stands on
    int m_taskId = 0;
    bool m_isCollected = false;
    PerksProgress m_progress;
    TapArea m_seal;
};

/// The tasks of one bookmark.
class PerksDialogPage final : public PerksPage, private engine::TableSource
{
public:
    ~PerksDialogPage() override;

    void SetTab(int tab, PerksTab& bookmark);
    void Start(int taskId) override;
    /// Collects a task. Its picture, which may be missing, flies from that place of the world to the bookmark.
    void Collect(int taskId, engine::Sprite* picture, const engine::Vec2& from);

private:
    using Tasks = std::vector<std::shared_ptr<Lib::PerkTaskState>>;

    void OnLoaded() override;
    void Update();
    void OnArrived();

    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_tasks.size()); }

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::Node, m_nodeForTable);
    CCB_MEMBER(engine::Node, m_nodeClear);

    int m_tab = 0;
    PerksTab* m_bookmark = nullptr; // of the same window
    Tasks m_tasks;
    int m_flights = 0; // of collected pictures; the list waits for them
    PerksProgress m_progress;
    engine::RefPtr<ItemTable> m_table;
    ScopedConnection m_changeConnection;
};
