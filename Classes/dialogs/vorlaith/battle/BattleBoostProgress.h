#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"

namespace Battle
{
struct VisualBoost;
}

/// A bar that leans to the side with the larger boost. The left side wins a draw.
class BoostProgressBar final : public CCBNode
{
public:
    enum Type : int32_t
    {
        Power,
        Resource
    };

    /// Sets the boosts of both sides. Not animated, the bar shows the outcome at once.
    void SetData(Type type, float left, float right, bool animated);
    void Start(bool animated);

    float GetProgressAnimTime() const { return m_introTime * 2; }
    // The winner's icon: where it stands, and its look.
    engine::Vec2 GetIconWorldPos() const { return WinnerIcon().toWorldFromAnchor({}); }
    int GetWinnerState() const { return WinnerIcon().GetState(); }

private:
    void PlaySet(int set, void (BoostProgressBar::*next)());
    void BalanceAnim();
    void ProgressAnim();
    /// Selects the winner's set, and tells the state at which it ends.
    int SelectOutcome();
    const RSX::StateNode& WinnerIcon() const;

    CCB_MEMBER(RSX::MultiStateNode, m_stateParent);
    CCB_MEMBER(RSX::StateNode, m_stateIconRight);
    CCB_MEMBER(RSX::StateNode, m_stateIconLeft);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_spriteProgressRight);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_spriteProgressLeft);

    float m_leftShare = 0.5f;
    float m_introTime = 0.5f; // seconds
    ScopedConnection m_setEnded;
};

/// Compares the boosts of attacker and defender as a battle begins. It goes by itself, or at a touch.
class BattleBoostProgress final : public CCBLayer
{
public:
    /// Its origin is its middle.
    static BattleBoostProgress* create();

    void SetData(const Battle::VisualBoost& attacker, const Battle::VisualBoost& defender, bool animated);
    /// Seconds until the bars stand still.
    float GetProgressAnimTime() const;
    // The icon of the side that wins the resources: where it stands, and its look.
    engine::Vec2 GetIconWorldPos() const { return m_multiProgress1->GetIconWorldPos(); }
    int GetWinnerState() const { return m_multiProgress1->GetWinnerState(); }

    void onTouchEnded(engine::Touch*, engine::Event*) override { Close(); }

protected:
    void OnLoaded() override;
    void OnAdded() override { AddTargetedDelegate(this); }

private:
    void OnBgShowed();
    void CloseAfter(float seconds);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(RSX::StateNode, m_stateBg);
    CCB_MEMBER(BoostProgressBar, m_multiProgress1); // resources
    CCB_MEMBER(BoostProgressBar, m_multiProgress2); // power

    bool m_animated = true;
    ScopedConnection m_bgShown;
};

/// The winner's icon on its way from the comparison to the loot that it changes.
class ResourceIconAnim final : public CCBNode
{
public:
    static ResourceIconAnim* create();

    /// The target is in the parent's space.
    void PlayThenRemove(int iconState, const engine::Vec2& target);
    Connectable<>& GetResourceIconLandedConnection() { return m_landed; }

private:
    enum Phase
    {
        Rise,
        Fly,
        Land
    };

    void PlayPhase(int phase);

    CCB_MEMBER(RSX::MultiStateNode, m_multiParent);
    CCB_MEMBER(RSX::StateNode, m_stateIcon);

    engine::Vec2 m_target;
    ScopedConnection m_phaseEnded;
    SafeSignal<> m_landed;
};
