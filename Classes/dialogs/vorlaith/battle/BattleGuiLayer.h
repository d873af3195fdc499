#pragma once

#include "dialogs/vorlaith/battle/DeployItemInfo.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/system/GuiConnectionDialog.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

class BattleManager;
class DeployItemsPaneBase;
class FinishBattleDialog;
class GameProtocol;
class GuiBottomRightBase;
class GuiOrientationAdapter;
class GuiParticipantsBase;
class IBattleWrapper;
class SpellAimGui;

/// The HUD of a battle or a replay: the clock, the button that ends it, and the panes, which are built when the battle
/// is ready. It opens the window with the result.
///
/// A battle calls SetBattleManager, SetBattle and SetGameProtocol; a replay SetReplayMode, SetBattle and
/// SetStopNotConfirmed. Both call Update in every frame.
class BattleGuiLayer final : public GuiLayerBase
{
public:
    /// Null when there is no layout for it.
    static BattleGuiLayer* Create();

    BattleGuiLayer();
    ~BattleGuiLayer() override;

    void SetBattleManager(const std::shared_ptr<BattleManager>& manager);
    /// Listens to the battle, and attaches it: whoever else wants its first events has connected before.
    void SetBattle(const std::shared_ptr<IBattleWrapper>& battle);
    /// Sets the protocol, so that the player can be told of a slow line.
    void SetGameProtocol(GameProtocol* protocol) { m_gameProtocol = protocol; }
    void SetReplayMode();
    /// The stop button then acts without asking.
    void SetStopNotConfirmed() { m_stopNeedsConfirm = false; }
    void Update(float dt);

    // What the player has chosen to deploy; None and 0 for nothing.

    /// Fired when the choice changes, with its mode, type and army. Null when there is no pane to choose from.
    Connectable<DeployMode, int, int>* GetItemsSelectedSignal();
    DeployMode GetDeployMode() const;
    int GetDeployId() const;
    int GetDeployArmy() const;
    void OnUnitDeployed(int army, int typeId);
    void OnSelectedDeployed();

    // Aiming a spell.

    void ShowSpellDropZone();
    void HideSpellDropZone();
    /// Whether letting go at this point of the screen, above this cell, casts the spell. If not, the zone that cancels
    /// lights up.
    bool CanCast(const engine::Vec2& point, const engine::Vec2& cell);
    /// Fired when the player gives up aiming a spell with the back key.
    Connectable<>& GetAimCancelledSignal() { return m_aimCancelled; }

    /// Lets loot fly to its counter from a point of the screen.
    void FlyLoot(int resourceId, const engine::Vec2& from);

    /// Whether the battle's end is to open nothing, because the player is on his way to another scene already.
    bool IgnoreFinish() const { return m_ignoreFinish; }

protected:
    void OnLoaded() override;
    /// Ends an aim, else does what the stop button does.
    bool GoBack() override;

private:
    void OnStar(int stars);
    void OnUnitTypeAdded(int typeId, int level, int amount, int army);
    void OnSpellTypeAdded(int typeId, int count, int bought, int army);
    void OnSpellPrice(int typeId, int price);
    void OnBattleInfoReady();
    void OnBattleCompleted();

    bool IsCrusade() const;
    void AddPane();
    void AddTopLeft();
    void AddBotRight();
    void AddSpellAimGui();
    void AddAnchored(engine::Node* pane, const char* name);
    void PrepareOrientationAdapter();
    void CreateIcons();

    void UpdateTime();
    void UpdateNetworkState(float dt);

    void Stop(bool byKey);
    void AskToStop();
    void ConfirmedFinish();
    void ShowEndBattleDialog();
    void PushEndBattleDialog();

    // A crusade's stop button gives way to two others: end the battle, and try again.
    void OfferExtraButtons();
    bool AreExtraButtonsOut() const;
    void EnableExtraButtons(bool enable);
    void AnimateShowExtra();
    void AnimateHideExtra();
    void CheckTimeout();
    void OnNextBattleRefused();
    engine::Vec2 StopPlace(bool raised) const;

    CCB_BUTTON(OnStopButton);
    CCB_BUTTON(OnExtra1);
    CCB_BUTTON(OnExtra2);
    CCB_MEMBER(engine::Node, m_nodeStop);
    CCB_MEMBER(engine::ControlButton, m_stopControl);
    CCB_MEMBER(engine::Label, m_stopLabel);
    CCB_MEMBER(engine::Node, m_nodeExtraButtons);
    CCB_MEMBER(engine::ControlButton, m_buttonExtra1);
    CCB_MEMBER(engine::ControlButton, m_buttonExtra2);
    CCB_MEMBER(engine::Node, m_nodeRetryPrice);
    CCB_MEMBER(engine::Label, m_timeLabel);
    CCB_MEMBER(GuiConnectionDialog, m_connectionMessage);

    // Children, or null.
    DeployItemsPaneBase* m_deployPane = nullptr;
    GuiParticipantsBase* m_participants = nullptr;
    GuiBottomRightBase* m_botRight = nullptr;
    SpellAimGui* m_spellAimGui = nullptr;

    std::shared_ptr<IBattleWrapper> m_battle;
    std::shared_ptr<BattleManager> m_battleManager; // none in a replay
    GameProtocol* m_gameProtocol = nullptr;
    engine::RefPtr<FinishBattleDialog> m_finishDialog;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;

    DeployItems m_deployItems;
    std::map<int, int> m_spellPrices; // by type
    std::pair<int, int> m_pvpScore;   // the attacker's, the defender's
    int m_currentStarsCount = 0;
    bool m_looted = false;

    bool m_replayMode = false;
    bool m_stopNeedsConfirm = true;
    bool m_finishConfirmed = false;
    bool m_ignoreFinish = false;
    bool m_extraOffered = false;
    int64_t m_extraDeadline = 0; // server time
    float m_stopBaseY = 0;
    int m_shownTime = -1; // seconds
    float m_networkCheckTimer = 0;

    Signal<> m_aimCancelled;
    NodeTouches m_touches;
    ScopedConnection m_refusalConnection;
    ConnectionContainer m_battleConnections;
};
