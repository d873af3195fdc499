#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"
#include "engine/input/Touch.h"
#include "game_logic/economy/Gift.h"

#include <vector>

class TopEventDialogItemBase;
class UpgradeUnlockTooltip;

/// Opens the top event's chest: the gifts fly out of it into two rows, shards of relics and all else, and the same
/// things heap up. Then it can be opened again. It can't be left while gifts are on their way.
class TopEventChestDialog final : public CCBLayer
{
public:
    /// Opens the chest for so many gifts at this price each, or with a count of 0 for the free one. Null away from
    /// home, without an event, and when the player can't pay.
    static TopEventChestDialog* ShowDialog(int64_t giftCost, int count);

    void onKeyBackPressed() override;
    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    void onTouchEnded(engine::Touch*, engine::Event*) override;
    void onTouchCancelled(engine::Touch* touch, engine::Event* event) override { onTouchEnded(touch, event); }

protected:
    void OnLoaded() override;
    void OnStarted() override;

private:
    struct Heap
    {
        Gift gift;                                   // with the sum of what came
        engine::RefPtr<TopEventDialogItemBase> tile; // once the first has landed
    };
    struct Row
    {
        engine::Node& holder;
        engine::Label& label;
        std::vector<Heap> heaps;
        float spacing = 0;
    };

    /// Whether the player can pay so much premium currency. Otherwise the shop opens.
    static bool BuyReward(int64_t cost);

    void AskForGifts(int paid, int dropDelay);
    void SetRewards(const std::vector<Gift>& gifts);
    void StopWaiting();
    void FillRow(Row& row, const std::vector<Gift>& gifts, float& delay);
    void LaunchGift(Row& row, const Gift& gift, float delay);
    void LineUpButtons();
    void ShowButtons();
    void HideButtons();
    void EnableButtons(bool enable);
    bool TryShowTooltipForItem(const engine::Touch& touch, TopEventDialogItemBase* tile);

    CCB_BUTTON(OnReopen);
    CCB_BUTTON(OnFragments);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::ControlButton, m_buttonReopen);
    CCB_MEMBER(engine::Label, m_labelReopen);
    CCB_MEMBER(engine::Label, m_labelReopenFree);
    CCB_MEMBER(engine::Node, m_nodeReopen);
    CCB_MEMBER(engine::Node, m_nodeCostHolder);
    CCB_MEMBER(engine::ControlButton, m_buttonFragments);
    CCB_MEMBER(engine::Label, m_labelFragments);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelReward1);
    CCB_MEMBER(engine::Label, m_labelReward2);
    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::ColorLayer, m_layerHideBottom);
    CCB_MEMBER(engine::Node, m_nodeBottom);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::Node, m_nodeFragmentReward);
    CCB_MEMBER(engine::Node, m_nodeOtherReward);
    CCB_MEMBER(engine::Sprite, m_spriteTopBorder);

    std::vector<Row> m_rows; // the shards, then all else
    int m_count = 0;         // gifts for each payment
    int64_t m_cost = 0;      // of the next ones
    int64_t m_dropTime = 0;  // server time, before which no gift flies
    bool m_buttonsEnabled = false;
    ScopedConnection m_rewardConnection;
    ScopedConnection m_answersLost;
    ScopedConnection m_eventConnection;
    UpgradeUnlockTooltip* m_tooltip = nullptr; // a child
    engine::RefPtr<engine::Touch> m_tooltipTouch;
};
