#pragma once

#include "common/ccb/CCBDialog.h"

#include <array>

namespace RSX
{
class FlatPlayer;
}

/// A chest that drops in, and hops now and then until it is opened.
class ThreeChestItem final : public CCBNode
{
public:
    enum class State
    {
        Closed,
        Coin,
        Bonus,
        MainPrize
    };

    /// Opens the chest after `delay` seconds, with the prize that `state` names. To be called once.
    void SetState(State state, float delay);
    State GetState() const { return m_state; }

private:
    void OnLoaded() override;
    void OnStarted() override;
    void Play(const char* clip);
    void ScheduleHop();

    CCB_MEMBER(engine::Node, m_nodeForRsx);
    CCB_MEMBER(engine::Node, m_nodeCoin);
    CCB_MEMBER(engine::Node, m_nodeBonus);
    CCB_MEMBER(engine::Node, m_nodeMegaBonus);
    CCB_MEMBER(engine::Label, m_labelBonus);
    CCB_MEMBER(engine::Label, m_labelMegaBonus);

    RSX::FlatPlayer* m_player = nullptr; // null without its model
    ScopedConnection m_clipEnded;
    State m_state = State::Closed;
};

/// What the golden key opens: whichever chest the player takes holds the bonus of his clover. It gives nothing itself,
/// and leads to where the clover is used.
class ThreeChestsDialog final : public CCBDialog
{
public:
    /// Opens the window. Null anywhere but at home, and when it is the current window already.
    static ThreeChestsDialog* ShowDialog();

    ThreeChestsDialog();

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    void onTouchEnded(engine::Touch* touch, engine::Event*) override;
    /// Closes the window. Does nothing until a chest is chosen.
    void onKeyBackPressed() override;

private:
    std::array<ThreeChestItem*, 3> GetChests() const;
    bool IsOpened() const { return m_chest1->GetState() != ThreeChestItem::State::Closed; }
    void OpenChests(ThreeChestItem& chosen);
    void Congratulate();

    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Node, m_nodeClose);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Node, m_nodeButton);
    CCB_MEMBER(ThreeChestItem, m_chest1);
    CCB_MEMBER(ThreeChestItem, m_chest2);
    CCB_MEMBER(ThreeChestItem, m_chest3);

    ThreeChestItem* m_touchedChest = nullptr; // where the last finger came down
};
