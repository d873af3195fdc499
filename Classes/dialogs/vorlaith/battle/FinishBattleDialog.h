#pragma once

#include "dialogs/vorlaith/battle/LeagueLootBonus.h"
#include "haxe/BattleResult.h"

#include <memory>

class BattleManager;
class BattleMessage;
class GuiAction;
class GuiOrientationAdapter;
class IBattleWrapper;
struct BattleInfo;

/// The result of a battle: stars, loot and what was spent appear one after another. Leaving it leaves the battle. It
/// also shows the reports of a crusade, and then only closes.
class FinishBattleDialog final : public CCBLayer
{
public:
    /// Makes the window for the end of a battle without showing it. Null when there is no layout for it.
    static FinishBattleDialog* Create();
    /// Opens the window for a report, which SetMessage fills. Null when it is the current window already.
    static FinishBattleDialog* Show();

    FinishBattleDialog();
    ~FinishBattleDialog() override;

    // Let the window wait before it appears: as long as the design data says, or for some seconds.
    void SetDelay();
    void SetCustomDelay(float seconds) { m_delay = seconds; }

    // One of these fills it, once, before it is on stage.
    void SetBattle(BattleManager& manager, IBattleWrapper& battle);
    void SetMessage(const BattleMessage& report);

    void onKeyBackPressed() override;

protected:
    void OnStarted() override;
    void OnCloseInternal() override;

private:
    struct AwardData
    {
        engine::Node* icon;
        engine::Label* label;
        float width; // of the wider one
    };

    bool IsCrusade() const { return m_type == Battle::BattleType::Crusade; }
    bool IsBastion() const { return m_type == Battle::BattleType::Bastion; }
    bool IsMission() const { return m_type == Battle::BattleType::Mission; }
    bool IsPvp() const { return !IsCrusade() && !IsBastion() && !IsMission(); }
    bool IsWon() const { return m_result.stars > 0; }
    bool WillShowLootBonus() const;

    // FinishBattleDialog.cpp: the screen, the server, the buttons
    void FitWideScreen();
    void PrepareOrientationAdapter();
    void OnGameFinished();
    void CheckGameFinished();
    void GoHome();
    bool Leave();
    void SetReplayShared(bool shared);

    // FinishBattleDialogResult.cpp: what it says
    void SetResult(const BattleInfo& info, const BattleAttackResult& result, const Battle::BattleData& data);
    void SetOutcome();
    void SetStars();
    void SetEnemy(const BattleInfo& info);
    void SetSpentInfo();
    Battle::Amounts GetListedLoot() const;
    void SetAwards();
    void AddAward(engine::Node* icon, int64_t amount);
    void SortAwards();
    void SetCost();
    void SetButtons();
    void PrepareCommit() const;

    // FinishBattleDialogMotion.cpp: each step calls the next
    void StartAnimation();
    void ShowBg();
    void ShowResult();
    void ShowBonus();
    void ShowBonusFull();
    void ShowReward();
    void ApplyBonus();
    void ShowUnits();
    void ShowLeagueLootBonus();
    void ShowButtons();

    // FinishBattleDialogCrusade.cpp
    void CommitBattle();
    void ScheduleEndCommit();
    void CheckEndCommit();
    void ShowCrusadeAdviser();
    void CountLosingStreak() const;
    void ShowReplayHint();

    CCB_BUTTON(OnButton);
    CCB_BUTTON(OnButtonCitadel);
    CCB_BUTTON(OnShareReplay);

    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::Sprite, m_winBg);
    CCB_MEMBER(engine::Sprite, m_loseBg);
    CCB_MEMBER(engine::NineSlice, m_spriteFrame); // on very wide screens, like the two layers beside it
    CCB_MEMBER(engine::ColorLayer, m_layerLeft);
    CCB_MEMBER(engine::ColorLayer, m_layerRight);
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::Node, m_nodeTopLimit);
    CCB_MEMBER(engine::Node, m_nodeClose);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);

    CCB_MEMBER(engine::Node, m_nodeResult);
    CCB_MEMBER(engine::NineSlice, m_star0); // the banner of a defeat
    CCB_MEMBER(engine::Node, m_nodeStar1);
    CCB_MEMBER(engine::Node, m_nodeStar2);
    CCB_MEMBER(engine::Node, m_nodeStar3);
    CCB_MEMBER(engine::Label, m_winLabel);
    CCB_MEMBER(engine::Label, m_loseLabel);
    CCB_MEMBER(engine::Label, m_percent);

    CCB_MEMBER(engine::Node, m_enemyNode);
    CCB_MEMBER(engine::Label, m_enemyLabel);
    CCB_MEMBER(engine::Label, m_enemyClanLabel);
    CCB_MEMBER(engine::Sprite, m_enemyClanIconSprite);
    CCB_MEMBER(engine::Node, m_pvpNode);
    CCB_MEMBER(engine::Label, m_enemyPvpLabel);

    CCB_MEMBER(engine::Node, m_nodeBonus); // the top event's reward
    CCB_MEMBER(engine::Node, m_nodeBonusImage);
    CCB_MEMBER(engine::Node, m_nodeShine);
    CCB_MEMBER(engine::Sprite, m_spriteShine);
    CCB_MEMBER(engine::Sprite, m_spriteShineBack);
    CCB_MEMBER(engine::Label, m_labelResource);
    CCB_MEMBER(engine::Label, m_labelBonus);

    CCB_MEMBER(engine::Node, m_rewardParent);
    CCB_MEMBER(engine::Node, m_reward);
    CCB_MEMBER(engine::Sprite, m_winReward);
    CCB_MEMBER(engine::NineSlice, m_loseReward);
    CCB_MEMBER(engine::Label, m_stolenWinLabel);
    CCB_MEMBER(engine::Label, m_stolenLabel);
    CCB_MEMBER(engine::Label, m_emptyLabel);
    CCB_MEMBER(engine::Node, m_awardSprites);
    CCB_MEMBER(engine::Node, m_nodeForGettingWidth); // what the league's badge leaves for the awards
    CCB_MEMBER(LeagueLootBonus, m_leagueLootBonus);

    CCB_MEMBER(engine::Node, m_unitsParent);
    CCB_MEMBER(engine::Sprite, m_spriteUnits);
    CCB_MEMBER(engine::Label, m_armyLabel);
    CCB_MEMBER(engine::Node, m_nodeCost);
    CCB_MEMBER(engine::Label, m_labelCost);

    CCB_MEMBER(engine::Node, m_nodeButtonsWrapper);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::Node, m_nodeOk);
    CCB_MEMBER(engine::ControlButton, m_button);
    CCB_MEMBER(engine::Label, m_buttonLabel);
    CCB_MEMBER(engine::Node, m_nodeCitadel);
    CCB_MEMBER(engine::ControlButton, m_buttonCitadel);
    CCB_MEMBER(engine::Label, m_buttonCitadelLabel);
    CCB_MEMBER(engine::Node, m_nodeShareWrapper);
    CCB_MEMBER(engine::Node, m_nodeShareReplay);
    CCB_MEMBER(engine::Node, m_nodeSharedAnim);
    CCB_MEMBER(engine::ControlButton, m_buttonShareReplay);
    CCB_MEMBER(engine::Label, m_labelShareReplay);
    CCB_MEMBER(engine::Node, m_nodeNetworkWrapper);
    CCB_MEMBER(engine::Node, m_nodeNetwork);
    CCB_MEMBER(engine::Label, m_labelTimeOver);

    Battle::BattleType m_type = Battle::BattleType::Unknown;
    BattleAttackResult m_result;
    std::string m_battleId;
    std::string m_enemyClanIcon;
    int m_mapId = -1;                 // the mission, bastion or island
    bool m_hasAnyLoot = true;         // a mission that was won before has none
    bool m_leaveBattleOnClose = true; // false for a report
    bool m_gameFinished = false;      // the server has booked the battle, or isn't asked to
    bool m_closing = false;
    float m_delay = 0;

    // A crusade's battle counts, and costs, only when the player accepts it.
    bool m_commitPending = false;
    bool m_canAcceptResources = true;
    int m_returnMapId = 0;         // the island to go back to; 0: the map
    int64_t m_crusadeEventEnd = 0; // server time

    std::vector<AwardData> m_awards;
    std::vector<engine::Node*> m_unitItems;
    std::shared_ptr<GuiAction> m_homeAction;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;
    ScopedConnection m_handledConnection;
    ScopedConnection m_shareConnection;
    ScopedConnection m_adviserConnection;
};
