#pragma once

#include "battle_pass/windows/BattlePassParts.h"
#include "common/RSX/RSXStateNode.h"
#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"

/// A task of the battle pass, or the place of one that a later week brings.
class BattlePassTaskItem final : public IBPPopupHighlight
{
public:
    /// How it looks. Between UnseenCompleted and Completed it turns over.
    enum class State : int
    {
        Active,
        UnseenCompleted, // the player doesn't know yet
        Completed = 16,
        Locked
    };

    /// The value is the task's id; for a locked place, its points. A task that was done unseen says so whatever the
    /// state. Null without its model.
    static BattlePassTaskItem* CreateItem(int value, State state);

    engine::Size GetSize() const { return m_nodeSize->boundingBox().size(); }
    int GetScore() const { return m_score; }
    bool IsUnseenCompleted() const { return m_stateNode->GetState() == int(State::UnseenCompleted); }
    /// Shows the task as it looks after `PlayCompleteAnim`.
    void SetCompleted();
    void PlayCompleteAnim(float delay);
    void FarmResourcesAnim(float delay);

    void FillPopup(BattlePassPopup& popup) override;
    bool IsTouchInside(const engine::Touch* touch) const override;

private:
    void SetData(int value, State state);
    /// False for a task that isn't there.
    bool SetTask(int taskId, State& state);
    void ShowProgress();

    CCB_MEMBER(RSX::StateNode, m_stateNode);
    CCB_MEMBER(engine::Node, m_nodeForAnim);
    CCB_MEMBER(engine::Node, m_nodeSize);
    CCB_MEMBER(engine::Label, m_labelTaskScore);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelTaskProgress);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_spriteTaskProgress);
    CCB_MEMBER(engine::NineSlice, m_spriteTaskBG);

    int m_score = 0;
    int m_templateId = 0;
    int64_t m_current = 0;
    int64_t m_max = 0;
};
