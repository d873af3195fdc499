#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/rewards/PearlShopRewardItem.h"

#include <optional>

/// The chest that rewards come out of.
class PearlShopRewardChest final : public CCBNode
{
public:
    /// Null when there is no model for it. Types beyond the known ones look like the last, that of the crusade.
    static PearlShopRewardChest* Create(int chestType);
    static PearlShopRewardChest* CreateForCrusade() { return Create(std::numeric_limits<int>::max()); }
    PearlShopRewardChest();

    void SetChestType(int chestType);
    /// Rattles, opens and shuts again.
    void Play() { m_rsxChestOpen->Play(0, RSX::StateNode::c_lastState, false, 30); }
    void Reset() { m_rsxChestOpen->SetState(0); }
    void StayOpen() { m_rsxChestOpen->SetState(50); } // of the sixty states of the animation

private:
    CCB_MEMBER(RSX::StateNode, m_rsxChestOpen);
    CCB_MEMBER(RSX::StateNode, m_rsxChestBox);
    CCB_MEMBER(RSX::StateNode, m_rsxChestLid);
    CCB_MEMBER(RSX::StateNode, m_rsxChestLidOpen);
};

/// Reveals what a chest has brought: one reward after another flies into the light, waits for a tap, and drops into a
/// row. A tap hurries a step, the back key all of them. The rewards are the player's already.
class PearlShopRewardDialog final : public CCBDialog
{
public:
    /// Opens the window. Null, and nothing shown, without gifts. `showCart` marks that the rewards wait at home.
    static PearlShopRewardDialog* Show(const GiftReward& reward, int chestType, bool showCart);

    /// Makes the window. SetReward fills it, and Show(priority) opens it. Null when there is no model for it.
    static PearlShopRewardDialog* Create(int chestType, bool showCart);
    void SetReward(const GiftReward& reward);
    PearlShopRewardDialog* Show(DialogManager::DialogPriority priority);

    PearlShopRewardDialog();

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    void onTouchEnded(engine::Touch*, engine::Event*) override { m_labelTooltip->setVisible(false); }
    void onTouchCancelled(engine::Touch*, engine::Event*) override { m_labelTooltip->setVisible(false); }
    void onKeyBackPressed() override;

private:
    enum class Step
    {
        Moving, // nothing that a tap could hurry
        Opening,
        Flying,
        AwaitingConversion,
        Converting,
        Presenting,
        Skipped, // by the back key; the close button is on its way
        Finished
    };

    /// A gift, or the part of one that a conversion has brought.
    struct Prize
    {
        Gift gift;
        std::optional<Converted> conversion;
    };

    void OnLoaded() override;
    void OnStarted() override;
    void OnClose();

    void PlayChestJumpRight();
    void PlayChestOpen();
    void StartShowItemAnim();
    void PlayFast();
    void PlayRewardMoveBottom(float duration);
    void PlayFinal(float pace);
    void MegaFinish();

    /// Null when it can't be shown.
    PearlShopRewardItem* TakeNextItem();
    void PutIntoRow(PearlShopRewardItem& item);
    /// Where the rewards of the row belong, in the space of the row's node.
    std::vector<engine::Vec2> GetPlacesInRow() const;
    void HideLight();

    const CCBButtonHandler m_closeHandler{this, "Close", [this] { OnClose(); }};
    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::ControlButton, m_button_Close);
    CCB_MEMBER(engine::Node, m_nodeForRewards);
    CCB_MEMBER(engine::Node, m_nodeLight);
    CCB_MEMBER(RSX::StateNode, m_rsxSparks);
    CCB_MEMBER(LabelTooltipWithTitle, m_labelTooltip);

    PearlShopRewardChest* m_chest = nullptr;
    std::vector<Prize> m_prizes;             // still in the chest; the last comes first
    PearlShopRewardItem* m_item = nullptr;   // from the chest's opening until it lies in the row
    std::vector<PearlShopRewardItem*> m_row; // with one that is dropping into it
    Step m_step = Step::Moving;
    bool m_showCart = true;
    engine::Vec2 m_closeButtonPosition; // as laid out
};
