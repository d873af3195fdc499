#pragma once

#include "common/RSX/RSXLinkObject.h"
#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/rewards/JackpotSummItem.h"
#include "dialogs/vorlaith/treasures/RouletteFreeButton.h"
#include "dialogs/vorlaith/treasures/RouletteWheel.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/treasures/RouletteManager.h"

#include <optional>

struct RoulettePromoEventData;

/// The wheel of fortune of the running event. What a spin has won is the player's as soon as the server has answered;
/// the window only tells it in turn: the wheel stops, then come the jackpot, each artefact, and the rest.
class RouletteDialog final : public CCBDialog
{
public:
    /// Opens the window in place of all others. `source` is for the statistics.
    static void Show(const std::string& source);

    RouletteDialog();

    void onKeyBackPressed() override;
    void update(float elapsed) override;

private:
    using SpinType = rpc::RouletteManager::SpinType;
    using Winner = rpc::RouletteManager::JackpotWinnerInfo;

    enum class Step
    {
        Ready,
        AwaitingResult,
        ShowingResult
    };

    struct Roll
    {
        int64_t sum;
        float speed;
    };

    static RouletteDialog* Create();
    void InitPromoEvent(const EventScheduleInfo& run, const RoulettePromoEventData& event);
    void ConnectSignals();
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    CCB_BUTTON(OnInfo);

    /// Null once the design data has lost it.
    const RoulettePromoEventData* FindEvent() const;
    void UpdateWheelMode();
    void UpdateSpinPrice();
    void UpdateStarmoneyInfo();
    void UpdateConsumablesInfo();
    void UpdateButtonsState();
    void UpdateExpiry();

    // A spin, step by step
    bool IsSpinning() const { return m_step != Step::Ready; }
    void OnSpin();
    void RequestSpin(const char* action, int count, SpinType type);
    void OnSpinStarted(int count);
    void OnSpinResult(const rpc::RouletteManager::SpinResult& result);
    void OnWheelStopped();
    /// Begins what is to be shown next.
    void AnimateReward();
    void OnJackpotAnimEnded();
    void OnChestOpened();
    /// Goes on when the window has gone, or at once when there is none.
    void AnimateRewardAfter(CCBLayer* window);
    void OnRewardAnimationFinish();
    void LockButtons(bool locked);

    // The jackpot, in RouletteDialogJackpot.cpp
    void SetJackpotInfo(const Winner& winner, bool animate);
    void AnimateJackpotWinner(const Winner& winner);
    void ShowWinner(const Winner& winner);
    /// Shows the last winner and the sum, as the manager knows them.
    void CatchUpWithJackpot();
    void SetJackpotSumm(int64_t sum) { m_jackpotSumm->SetValue(sum, -1); }
    /// Rolls the counter to a sum, once it has ended the roll before. Of several sums that wait only the last is shown.
    void AnimateJackpotSumm(int64_t sum, float speed = 100);
    void JackpotLampsAnim();
    void JackpotLampsAnimWinner();
    void JackpotLampsAnimStop();
    void StartJackpotWin();
    void EndJackpotWin();
    void EmitRuby();

    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Label, m_chestLabelHeader);
    CCB_MEMBER(engine::ControlButton, m_closeButton_OnClose);
    CCB_MEMBER(engine::ControlButton, m_infoButton_OnInfo);
    CCB_MEMBER(engine::Node, m_wheelPlaceholder);
    CCB_MEMBER(RouletteWheelShine, m_ringAnimation);
    CCB_MEMBER(LinearLayoutNode, m_expiresContainer);
    CCB_MEMBER(engine::Label, m_expireTimer);

    CCB_MEMBER(RSX::StateNode, m_stateNodeMy);
    CCB_MEMBER(LinearLayoutNode, m_myRubiesContainer);
    CCB_MEMBER(engine::Label, m_mineRubiesAmount);
    CCB_MEMBER(LinearLayoutNode, m_myCunsumableContainer);
    CCB_MEMBER(engine::Label, m_mineConsumablesAmount);

    CCB_MEMBER(RSX::StateNode, m_buttonsContainer);
    CCB_MEMBER(RouletteFreeButton, m_freeSpinAnimated);
    CCB_MEMBER(LinearLayoutNode, m_speenTimerContainer);
    CCB_MEMBER(engine::Label, m_freeSpinTimerLabel);
    CCB_MEMBER(engine::Label, m_freeSpinTimerCounter);
    CCB_MEMBER(RouletteFreeButton, m_paidSpinAnimated);
    CCB_MEMBER(LinearLayoutNode, m_spinContainer);
    CCB_MEMBER(engine::Label, m_spinPrice);
    CCB_MEMBER(engine::Node, m_nodeForSpinResourceIcon);
    CCB_MEMBER(RouletteFreeButton, m_paidSpinX10Animated);
    CCB_MEMBER(LinearLayoutNode, m_spin10Container);
    CCB_MEMBER(engine::Label, m_spin10Label);
    CCB_MEMBER(engine::Label, m_spin10Price);

    CCB_MEMBER(RSX::StateNode, m_stateNodeArtefacts);
    CCB_MEMBER(RSX::LinkObject, m_rsxArtifactChest);

    CCB_MEMBER(JackpotSummItem, m_jackpotSumm);
    CCB_MEMBER(RSX::LinkObject, m_rsxJackPotLamps);
    CCB_MEMBER(engine::Node, m_jackpotWinContent);
    CCB_MEMBER(RSX::LinkObject, m_rsxJackpotRuby);
    CCB_MEMBER(engine::Label, m_labelNoWinner);
    CCB_MEMBER(RSX::StateNode, m_stateNodePreviousWinner);
    CCB_MEMBER(engine::Label, m_previousWinnerName);
    CCB_MEMBER(LinearLayoutNode, m_lastPotContainer);
    CCB_MEMBER(engine::Label, m_labelLastWinnerPot);
    CCB_MEMBER(engine::Label, m_labelOldWinner);
    CCB_MEMBER(LinearLayoutNode, m_oldPotContainer);
    CCB_MEMBER(engine::Label, m_labelOldWinnerPot);

    EventScheduleInfo m_run;
    int64_t m_spinCost = 0;
    int m_multiSpinCount = 0;
    RouletteWheel* m_wheel = nullptr;
    engine::Color4B m_priceColor;
    bool m_isConsumableShown = false; // in place of the price of one spin
    engine::RefPtr<CCBLayer> m_info;

    Step m_step = Step::Ready;
    int m_spinCount = 0;
    rpc::RouletteManager::SpinResult m_result;
    bool m_isJackpotToShow = false;
    std::vector<Gift> m_artefactsToShow; // the last one first
    engine::RefPtr<CCBLayer> m_awaitedWindow;

    Winner m_winner; // on the panel
    bool m_isCounterBusy = false;
    std::optional<Roll> m_pendingRoll;
    int m_rubySoundId = -1;

    ConnectionContainer m_connections;
    ScopedConnection m_infoConnection;
};
