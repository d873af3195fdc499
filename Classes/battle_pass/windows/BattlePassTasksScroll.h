#pragma once

#include "battle_pass/windows/BattlePassTaskItem.h"
#include "common/engine_extras/TileSprite.h"

/// The tasks, side by side: those of the day, those under way, what the coming weeks bring, and what is done.
class BattlePassTasksScroll final : public CCBNode
{
public:
    using Items = std::vector<BattlePassTaskItem*>; // somewhere below

    /// What a coming week brings, and when.
    class NextBlock final : public CCBNode
    {
    public:
        /// Gives its width. The places are added to the list.
        float Fill(int week, Items& items);
        void UpdateTimer();

    private:
        CCB_MEMBER(engine::Node, m_nodeForNextTasks);
        CCB_MEMBER(engine::Label, m_labelNextTasksTime);
        CCB_MEMBER(engine::Sprite, m_spriteNextTasksClock);
        CCB_MEMBER(engine::Label, m_labelNextTasksTitle);

        int64_t m_weekTs = 0;
    };

    /// Null without its model. The width is that of the view.
    static BattlePassTasksScroll* Create(float width);

    void UpdateTimers();
    /// Null beside the cards.
    BattlePassTaskItem* GetItemFromTouch(const engine::Touch* touch) const;

    void SetParalaxOffset(float offset);
    /// The first task that was done unseen, or the beginning.
    float GetCurrentOffset() const;

    // Tasks that were done unseen. They turn over once they are in view, and fly their points.

    void SetAnimationEnabled(bool enabled) { m_animationEnabled = enabled; }
    void OnScrollDidScroll();
    void ResetAllUnseenTasks();
    std::vector<int> GetUnfarmedAmount() const;
    void FarmTaskResources();

private:
    void OnLoaded() override;
    void OnDateUpdate();
    void UpdateDailyTasks();
    void UpdateWeeklyTasks();
    /// Gives the right edge of the cards, or of the title when that is wider.
    float AddTaskItems(engine::Node& holder, const engine::Label& title, std::vector<int> ids, Items& items);
    float CentreOf(const BattlePassTaskItem& item) const;

    CCB_MEMBER(engine::Node, m_nodeCompletedBlock);
    CCB_MEMBER(engine::Node, m_nodeForCompletedTasks);
    CCB_MEMBER(engine::Label, m_labelCompletedTasksTitle);
    CCB_MEMBER(engine::Sprite, m_nodeCompletedSeparator);
    CCB_MEMBER(engine::Sprite, m_nodeNextSeparator);
    CCB_MEMBER(NextBlock, m_nextBlock1);
    CCB_MEMBER(NextBlock, m_nextBlock2);
    CCB_MEMBER(NextBlock, m_nextBlock3);
    CCB_MEMBER(engine::Node, m_activeTasksBlock);
    CCB_MEMBER(engine::Node, m_nodeForActiveTasks);
    CCB_MEMBER(engine::Label, m_labelActiveTasksTitle);
    CCB_MEMBER(engine::Node, m_nodeForDailyTasks);
    CCB_MEMBER(engine::Label, m_labelDailyTasksTime);
    CCB_MEMBER(engine::Sprite, m_spriteDailyTasksClock);
    CCB_MEMBER(engine::Label, m_labelDailyTasksTitle);
    CCB_MEMBER(engine::NineSlice, m_spriteBoard);
    CCB_MEMBER(engine::Node, m_nodeForBg);

    float m_width = 0;
    Items m_dailyItems;
    Items m_weeklyItems;
    Items m_unseenItems; // not turned over yet, of the day first
    int64_t m_dayEnd = -1;
    int64_t m_nextWeekTs = -1;
    TileSprite* m_stoneWall = nullptr; // a child
    bool m_animationEnabled = true;
    ScopedConnection m_dateConnection;
};
