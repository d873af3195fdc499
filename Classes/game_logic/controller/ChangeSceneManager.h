#pragma once

namespace engine
{
class Scene;
}

/// Moves the player from one scene to the next. Found with Sl::Get.
class ChangeSceneManager
{
public:
    /// Replaces the running scene, through a short fade unless it is to happen at once. False while another change is
    /// under way.
    bool TransitToScene(engine::Scene* scene, bool instant);
    /// Brings the player home, after a sync of the player's state when asked for.
    bool TransitToHome(bool instant, bool animateGui, bool syncFirst);

    /// False, after asking the player to wait, while the server's answer to an earlier start is still out.
    bool CheckNotWaitingForData() const;
    /// Asks the server for a battle of the citadel.
    bool StartBastion(int fairId, bool forPremium);

    /// Whatever the next scene waits for is out of date.
    void ResetWaitForNextScene() { m_waitingForData = false; }

    // For the transition: its life, and whether it may pass on to the next scene.
    void StartTransition() { m_isTransitionInProgress = true; }
    void EndTransition() { m_isTransitionInProgress = false; }
    // TODO(WaitingForBattleDialog): false while that window is still on show.
    bool IsWaitDialogDone() const { return true; }

private:
    bool m_waitingForData = false;
    bool m_isTransitionInProgress = false;
    bool m_isGoingHome = false; // by the transition in progress
};
