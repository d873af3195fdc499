#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/economy/Gift.h"

/// A promotion's letter with the gifts that it brings. They are collected when it opens, whatever the player does then;
/// what they are, the server tells.
class PromoRewardDialog final : public CCBDialog
{
public:
    // Both open the window and collect the gifts. Away from home, or when it is open already, they do nothing.

    /// Shows the gifts of a letter, which is gone once they are collected: hence the arguments are copies. `asset`
    /// names the promotion's texts and pictures.
    static void ShowMessageGift(std::string messageId, std::string asset);
    /// Shows the gifts of a building that has been waiting for its event's end.
    static void ShowGiftBuildingGift(int buildingId);

private:
    static bool MayOpen();
    /// Makes the window of a promotion. Null when it has none of its own; TopEventEndDialog shows its gifts then.
    static PromoRewardDialog* Create(const std::string& asset);
    void SetTexts(const std::string& title, const std::string& text);
    /// Shows the gifts that the server gave. Without any the window closes.
    void OnGifts(const std::vector<Gift>& gifts);
    /// Shows the picture for the letter's year, and gives the key of that year's text. Empty when there is none.
    std::string ChooseVariant(const std::string& messageId);

    CCB_BUTTON(OnCollect);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelText);
    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Node, m_nodeReward);
    CCB_MEMBER(RSX::StateNode, m_stateNodeArt);

    ScopedConnection m_giftConnection;
};
