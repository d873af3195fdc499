#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/mail/BattleMessage.h"

struct BattleDefenseResult;

/// One kind of soldier or spell that went into a battle.
class BattleMailSpentItem final : public CCBNode
{
public:
    /// An empty place when the count is 0.
    void SetIcon(const std::string& picture, int count);
    /// Shows the flag that stands for the alliance's help.
    void SetFlag();

private:
    void Show(const std::string& picture, const std::string& count);

    CCB_MEMBER(engine::NineSlice, m_spriteBg);
    CCB_MEMBER(engine::Sprite, m_spriteEmptyFrame);
    CCB_MEMBER(engine::Label, m_labelSpent);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
};

/// The report of a battle, with what the player can do about it: take revenge, watch it, show it to his alliance.
class MessageItem final : public CCBNode
{
public:
    void SetRecord(const std::shared_ptr<BattleMessage>& report, int);
    void Release();
    static const std::string& KeyOf(const std::shared_ptr<BattleMessage>& report) { return report->GetId(); }
    /// Offers to visit the enemy when the touch is on his side of the row.
    void OnTap(const engine::Touch* touch);

    /// Null while the row waits for another one.
    const BattleMessage* GetMessage() const { return m_data.get(); }

protected:
    void OnLoaded() override;

private:
    void ShowEnemy();
    void ShowRevenge();
    void UpdateResult(const BattleDefenseResult& result);
    void ShowRobbed(const BattleDefenseResult& result);
    void CreateSpentItems(const BattleDefenseResult& result);
    void SetIsWinner(bool won);

    CCB_BUTTON(OnWatch);
    CCB_BUTTON(OnPunch);
    CCB_BUTTON(OnShare);
    CCB_MEMBER(engine::Label, m_labelClanName);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelPerc);
    CCB_MEMBER(engine::Label, m_labelPunch);
    CCB_MEMBER(engine::Label, m_labelPvp);
    CCB_MEMBER(engine::Label, m_labelPvp2); // what the battle has changed
    CCB_MEMBER(engine::Label, m_labelStat);
    CCB_MEMBER(engine::Label, m_labelWatch);
    CCB_MEMBER(engine::Label, m_labelWhen);
    CCB_MEMBER(engine::Label, m_labelRevangeNotAvailable);
    CCB_MEMBER(engine::Label, m_labelReplayNotAvailable);
    CCB_MEMBER(engine::Label, m_labelNotRobbed);
    CCB_MEMBER(engine::Node, m_nodeCostHolder);
    CCB_MEMBER(engine::Node, m_nodeStar1);
    CCB_MEMBER(engine::Node, m_nodeStar2);
    CCB_MEMBER(engine::Node, m_nodeStar3);
    CCB_MEMBER(engine::Node, m_nodeUnits);
    CCB_MEMBER(engine::Node, m_nodeScaledForClanIcon);
    CCB_MEMBER(engine::Node, m_nodeEnemyName);
    CCB_MEMBER(engine::Sprite, m_spriteGreen);
    CCB_MEMBER(engine::Sprite, m_spriteRed);
    CCB_MEMBER(engine::Sprite, m_spriteGlass);
    CCB_MEMBER(engine::Node, m_nodeStat);
    CCB_MEMBER(engine::Node, m_nodeRobbed);
    CCB_MEMBER(engine::ControlButton, m_buttonPunch);
    CCB_MEMBER(engine::ControlButton, m_buttonWatch);
    CCB_MEMBER(engine::Node, m_nodeShare);
    CCB_MEMBER(engine::Label, m_labelShare);
    CCB_MEMBER(engine::Label, m_labelReplayShared);

    std::shared_ptr<BattleMessage> m_data;
    std::vector<BattleMailSpentItem*> m_spentItems; // children
    ScopedConnection m_resultConnection;            // while the simulation works it out
};
