#pragma once

#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/rewards/RewardLine.h"

#include <list>

/// A window that tells what a spin has won. It comes in with an animation, during which the back key does nothing.
class RouletteResultDialog : public CCBLayer
{
public:
    void onKeyBackPressed() override;

protected:
    /// The sound is one of the roulette's, or null.
    void ComeIn(engine::Node* background, const char* sound);

    /// Declares the members "NAME1" to "NAMEcount".
    template <class T>
    std::list<CCBMember<T>> Numbered(const std::string& name, size_t count)
    {
        std::list<CCBMember<T>> members;
        for (size_t number = 1; number <= count; ++number)
            members.emplace_back(GetMemberHolder(), (name + std::to_string(number)).c_str());
        return members;
    }

    CCB_MEMBER(RSX::StateNode, m_dialogAnimation);

private:
    CCB_BUTTON(OnOk);
};

/// The tile of a resource, a unit or a spell.
class RewardItem final : public CCBNode
{
public:
    static bool CanShow(const Gift& gift);
    void SetReward(const Gift& gift);

private:
    CCB_MEMBER(RSX::StateNode, m_stateNodeReward);
    CCB_MEMBER(RewardResourceItem, m_resourceItem);
    CCB_MEMBER(RewardUnitItem, m_unitItem);
};

/// The window with the prize of a single spin. It closes by itself.
class RouletteRewardDialog final : public RouletteResultDialog
{
public:
    static constexpr size_t c_mostTiles = 6;

    /// Opens the window. Does nothing when no gift has a tile.
    static void Show(const std::vector<Gift>& gifts);

    explicit RouletteRewardDialog(size_t tiles) : m_rewardItems(Numbered<RewardItem>("m_rewardItem", tiles)) {}
    void onKeyBackPressed() override {}

private:
    void OnAdded() override;

    CCB_MEMBER(engine::Sprite, m_background);
    std::list<CCBMember<RewardItem>> m_rewardItems;
    ScopedConnection m_animationEnded;
};

/// All that several spins have won, a line for each kind.
class RouletteRewardX10Dialog final : public RouletteResultDialog
{
public:
    static constexpr size_t c_mostLines = 4;

    /// Opens the window. Does nothing without gifts. Leaves out the line of the jackpot when there are all others.
    static void Show(const std::vector<Gift>& rewards, const std::vector<Gift>& jackpot, int spinCount);

    explicit RouletteRewardX10Dialog(size_t lines) : m_rewardLines(Numbered<RewardLine>("m_reward", lines)) {}

private:
    void OnAdded() override;
    void OnCloseInternal() override;

    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Label, m_labelHeader2);
    CCB_MEMBER(engine::ControlButton, m_okButton_OnOk);
    std::list<CCBMember<RewardLine>> m_rewardLines;
};

/// One artefact, and the boost that it gives.
class RouletteRewardArtefactDialog final : public RouletteResultDialog
{
public:
    /// Null when nothing is shown, as for a gift of another kind.
    static RouletteRewardArtefactDialog* Show(const Gift& gift);

private:
    void OnAdded() override { ComeIn(m_background.GetNode(), nullptr); }

    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Node, m_artefactPlaceholder);
    CCB_MEMBER(engine::Label, m_artefactName);
    CCB_MEMBER(label::BLLabel, m_artefactDesc);
    CCB_MEMBER(engine::ControlButton, m_buttonOk_OnOk);
};

/// The rubies of the jackpot.
class RouletteRewardJackpotDialog final : public RouletteResultDialog
{
public:
    /// The first gift of rubies, or null.
    static const Gift* FindPot(const std::vector<Gift>& jackpot);
    /// Null when nothing is shown.
    static RouletteRewardJackpotDialog* Show(const std::vector<Gift>& jackpot);

    RouletteRewardJackpotDialog();

private:
    void OnAdded() override { ComeIn(m_spriteBackground.GetNode(), "big_win_v3.mp3"); }

    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(LinearLayoutNode, m_rewardContainer);
    CCB_MEMBER(engine::Label, m_labelRewardAmount);
    CCB_MEMBER(engine::ControlButton, m_buttonOk_OnOk);
};
