#pragma once

#include "common/ccb/CCBDialog.h"
#include "game_logic/economy/Gift.h"

namespace Lib::RelicChest
{
struct RelicChest;
} // namespace Lib::RelicChest

namespace RSX
{
class FlatPlayer;
}

/// How many shards of one rarity a chest holds.
class RelicsInfoPuzzle final : public CCBLayer
{
public:
    /// Sets what the pictures' names begin with.
    void SetImagePrefix(const std::string& prefix) { m_imagePrefix = prefix; }
    void SetSlot(int64_t count, int rarity);

private:
    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::Node, m_puzzleImagePlaceholder);

    std::string m_imagePrefix = "relics";
};

/// What a chest can still give the player. A bought one flies to the middle and opens; the window can't be closed
/// before its reward shows or the purchase has failed.
class RelicsInfoChest final : public CCBDialog
{
public:
    /// Null when one is open, or there is no such chest.
    static RelicsInfoChest* ShowDialog(int chestId);
    /// Makes the animation of a closed chest. Null without its model.
    static RSX::FlatPlayer* CreateChest(const Lib::RelicChest::RelicChest& chest);

    void onKeyBackPressed() override;

private:
    void SetChest(const Lib::RelicChest::RelicChest& chest);
    void ShowSlots();
    void AddSlot(int64_t count, int rarity);
    bool HasSlots() const;

    void OnLoaded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_nodeDialog.GetNode()); }
    void OnBought(const std::vector<Gift>& gifts);
    void ShowReward(const std::vector<Gift>& gifts);
    void SetOpening(bool isOpening);
    void GiveUp();

    CCB_BUTTON(OnBuy);

    CCB_MEMBER(engine::Node, m_nodeDialog);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelBuy);
    CCB_MEMBER(engine::Sprite, m_spriteRuby);
    CCB_MEMBER(engine::Label, m_labelWhatsInside);
    CCB_MEMBER(engine::Label, m_labelNothingInside);
    CCB_MEMBER(engine::Node, m_nodeForPuzles);
    CCB_MEMBER(engine::Node, m_nodeLootbox);
    CCB_MEMBER(engine::Node, m_nodeForChest);

    RSX::FlatPlayer* m_chest = nullptr; // a child
    int m_chestId = 0;
    int m_price = 0;
    engine::Vec2 m_chestPlace;
    bool m_isOpening = false;
    ConnectionContainer m_connections;
    ScopedConnection m_openedConnection;
};
