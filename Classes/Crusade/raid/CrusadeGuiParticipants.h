#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/battle/BattlePanes.h"
#include "game_logic/economy/Gift.h"

class CrusadeGuiProgressBase;

/// Who attacks which island of the crusade, what he has won, what is left there, and his stars. A star flies to its
/// place, and brings its loot along.
class CrusadeGuiParticipants : public GuiParticipantsBase
{
public:
    /// Null when there is no model for it.
    static CrusadeGuiParticipants* CreateFromRSA();

    void InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle) override;
    void PrepareOrientationAdapter(GuiOrientationAdapter* adapter) override;
    void SetReplayMode() override {}
    bool NeedDelayResultDialog() const override { return m_starInFlight; }
    float GetResultDialogDelay() const override { return 4; }

protected:
    void OnStarted() override;

    void ShowNames(const std::string& left, int islandId);
    /// Adds a bar below the last one of its side, and gives it back. Null when `bar` is null.
    CrusadeGuiProgressBase* AddBar(CrusadeGuiProgressBase* bar, int resourceId, int64_t amount);
    /// Puts the stars below the island's bars.
    void ShowStars(int stars, int progress);

    CCB_MEMBER(engine::Label, m_labelNameLeft);
    CCB_MEMBER(engine::Label, m_labelNameRight);
    CCB_MEMBER(engine::Node, m_nodeForProgressLeft);
    CCB_MEMBER(engine::Node, m_nodeForProgressRight);
    CCB_MEMBER(engine::Node, m_nodeNameLeft);
    CCB_MEMBER(engine::Node, m_nodeNameRight);
    CCB_MEMBER(engine::Node, m_nodeRight);
    CCB_MEMBER(engine::Node, m_nodeStars);
    CCB_MEMBER(label::BLLabel, m_labelWinPercent);
    CCB_MEMBER(RSX::StateNode, m_stateNodeStars);
    CCB_MEMBER(engine::Sprite, m_starPos1);
    CCB_MEMBER(engine::Sprite, m_starPos2);
    CCB_MEMBER(engine::Sprite, m_starPos3);

private:
    struct Bars
    {
        CrusadeGuiProgressBase* won;  // the player's
        CrusadeGuiProgressBase* left; // the island's
    };

    void OnLoot(int resourceId, int64_t amount);
    void OnStar(int stars);
    float PlayStar(int star, bool hasLoot);
    void AwardLoot(int star);
    void SendLoot(const Bars& bars, int64_t amount);
    void AddParticles(const Bars& bars, const engine::Vec2& start, int64_t amount);

    std::map<int, Bars> m_bars; // by resource; none is null
    std::map<int, ResourceMap> m_starLoot;
    int m_stars = 0; // reported; its picture may still be on the way
    bool m_starInFlight = false;
};
