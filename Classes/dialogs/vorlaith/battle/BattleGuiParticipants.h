#pragma once

#include "dialogs/vorlaith/battle/BattlePanes.h"
#include "haxe/BattleData.h"

#include <optional>

class BattleBoostProgress;

/// The top of a battle's screen: on the left the attacker with his loot, on the right the defender with what he has
/// left.
class BattleGuiParticipants final : public GuiParticipantsBase
{
public:
    /// Null when there is no layout for it.
    static BattleGuiParticipants* CreateFromCCB();

    void InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle) override;
    void PrepareOrientationAdapter(GuiOrientationAdapter* adapter) override;
    void SetReplayMode() override;
    void OnPvpScore(int attacker, int defender) override;
    void FlyLoot(int resourceId, const engine::Vec2& from) override;

private:
    /// One side's row for a resource. The prize has no bar.
    struct Counter
    {
        engine::Node* row;
        engine::Node* icon;
        engine::Label* label;
        engine::Node* filling = nullptr;
        engine::Node* bar = nullptr;
    };
    enum Side
    {
        Mine,
        His
    };

    /// None for a resource without a row on both sides.
    std::optional<Counter> GetCounter(int resourceId, Side side) const;
    void ShowTopEvent();
    void HideSand();
    void ShowPrize(int resourceId);
    void ShowNames();
    void UpdateLeagueIcons();
    void OnLoot(int resourceId, int64_t amount);
    void ShowPseudoStarmoneyDrop();

    // The defender's resources grow, or shrink, by the boosts of both sides.
    void ShowBoostCompareProgress();
    void FlyBoostIcon(BattleBoostProgress& comparison);
    void CorrectResourceLabels();
    void CreateBoostCompareActions(const Counter& counter, int resourceId, int base);

    CCB_MEMBER(engine::Node, m_nodeTopLeft);
    CCB_MEMBER(engine::Node, m_nodeMyNames);
    CCB_MEMBER(engine::Label, m_nameLabelMine);
    CCB_MEMBER(engine::Label, m_clanNameLabelMine);
    CCB_MEMBER(engine::Node, m_nodeForMineLeague);
    CCB_MEMBER(engine::Node, m_currentPvpMineNode);
    CCB_MEMBER(engine::Label, m_currentPvpMine);
    CCB_MEMBER(engine::Node, m_currentTopEventNode);
    CCB_MEMBER(engine::Node, m_nodeTopEventIcon);
    CCB_MEMBER(engine::Label, m_currentTopEvent);

    CCB_MEMBER(engine::Node, m_nodeTopRight);
    CCB_MEMBER(engine::Node, m_nodeHisNames);
    CCB_MEMBER(engine::Label, m_nameLabelHis);
    CCB_MEMBER(engine::Label, m_clanNameLabelHis);
    CCB_MEMBER(engine::Node, m_nodeForHisLeague);
    CCB_MEMBER(engine::Node, m_currentPvpHisNode);
    CCB_MEMBER(engine::Label, m_currentPvpHis);

    CCB_MEMBER(engine::Node, m_nodeForBoostVisual);

    std::shared_ptr<IBattleWrapper> m_battle;
    bool m_isReplay = false;
    Battle::Amounts m_battleResources; // at stake
    std::map<int, int64_t> m_looted;
    int m_eventResourceId = 0;    // of the top event, while its row is shown
    int m_pseudoStarmoneyId = -1; // until the first of it is looted
    ScopedConnection m_iconLandedConnection;
    ScopedConnection m_boostClosedConnection;
};
