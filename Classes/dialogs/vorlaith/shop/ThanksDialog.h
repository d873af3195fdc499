#pragma once

#include "common/ccb/CCBDialog.h"
#include "game_logic/economy/Gift.h"

/// Thanks the player for what he has paid for, and asks for a review until there is one. When he dismisses it, the
/// action goes on for which he came to the shop.
class ThanksDialog final : public CCBDialog
{
public:
    /// Reports a purchase, and thanks for it in place of the current window. Null when the window can't be shown; the
    /// report is sent even then.
    static ThanksDialog* ShowDialog(const std::string& storeLot, int64_t amount);
    /// Thanks for an event's goods, whose own window only takes them off the shelf. Does nothing for other purchases.
    static void ShowGoods(const std::string& storeLot, const GiftReward& reward);

    void SetLot(const std::string& storeLot, int64_t amount);
    /// Shows the button for a review. With `reviews` above 0 the player has written one, and only "OK" is left.
    void SetButtonsCount(int reviews);

protected:
    void OnLoaded() override;
    void onKeyBackPressed() override { GoOn(); }

private:
    void GoOn();
    void Report(const char* event) const;

    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnRate);
    CCB_MEMBER(engine::Node, m_nodeAll);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Sprite, m_spriteRubies);
    CCB_MEMBER(engine::Node, m_nodeGoods);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::NineSlice, m_spriteTwoHoles);
    CCB_MEMBER(engine::Node, m_nodeTwoButtons);
    CCB_MEMBER(engine::Label, m_labelOk);
    CCB_MEMBER(engine::Label, m_labelRate);
    CCB_MEMBER(engine::NineSlice, m_spriteOneHole);
    CCB_MEMBER(engine::Node, m_nodeOneButton);
    CCB_MEMBER(engine::Label, m_labelOkOnly);
    CCB_MEMBER(engine::ControlButton, m_buttonOk);
    CCB_MEMBER(engine::ControlButton, m_buttonOkOnly);
    CCB_MEMBER(engine::ControlButton, m_buttonRate);
    CCB_MEMBER(engine::Sprite, m_spriteRate);

    std::string m_lot;
    bool m_alreadyRated = false;
    std::function<void()> m_wantedAction;
};

/// Tells that premium currency earned with an offer is on its way.
class WaitRubiesDialog final : public CCBDialog
{
public:
    /// Opens the window. Null anywhere but at home, and when it is the current window already.
    static WaitRubiesDialog* ShowDialog();

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnSupport);
    CCB_MEMBER(engine::Label, m_labelMessage);
    CCB_MEMBER(engine::Label, m_labelOk);
    CCB_MEMBER(engine::Label, m_labelSupport);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
    CCB_MEMBER(engine::ControlButton, m_buttonOk);
    CCB_MEMBER(engine::ControlButton, m_buttonSupport);
};
