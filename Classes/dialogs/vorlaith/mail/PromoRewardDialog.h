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
    // Only at home, and not on top of another one; else nothing is collected.

    /// The gifts of a letter in the mail, which is gone once they are collected: hence no references to its texts. The
    /// asset names the promotion's texts and pictures.
    static void ShowMessageGift(std::string messageId, std::string asset);
    /// Those of a building that has been waiting for its event's end.
    static void ShowGiftBuildingGift(int buildingId);

private:
    static bool MayOpen();
    /// Null for a promotion without a letter of its own: its gifts come in one that all share.
    static PromoRewardDialog* Create(const std::string& asset);
    void SetTexts(const std::string& title, const std::string& text);
    /// In place of those shown before.
    void OnGifts(const std::vector<Gift>& gifts);
    /// Each year has its own text and picture.
    std::string ChooseVariant(const std::string& messageId);

    CCB_BUTTON(OnCollect);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelText);
    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Node, m_nodeReward);
    CCB_MEMBER(RSX::StateNode, m_stateNodeArt);

    ScopedConnection m_giftConnection;
};
