#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/framework/Tooltip.h"

class PearlShopInnerItem;

namespace Lib
{
struct Rewards;
}

/// What a chest of the crusade may hold, how many stars open it, and the button that does. A finger on a reward is told
/// what it is.
class CrusadeIslandInfoDialog final : public CCBDialog
{
public:
    /// Null, and nothing shown, when the window is open already, and for a chest that holds nothing. A locked chest
    /// can't be opened whatever the stars.
    static CrusadeIslandInfoDialog* Show(int chestId, bool locked, std::function<void()> onCollect);

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    void onTouchEnded(engine::Touch*, engine::Event*) override { m_tooltip->setVisible(false); }
    void onTouchCancelled(engine::Touch*, engine::Event*) override { m_tooltip->setVisible(false); }

private:
    CCB_BUTTON(OnCollect);

    bool SetRelicChest(int relicChestId);
    PearlShopInnerItem* AddItem(engine::Node& line, float scale, float gap);
    void UpdateData();
    void ShowTooltip(const PearlShopInnerItem& item);

    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(engine::Node, m_nodeTopLine);
    CCB_MEMBER(engine::Node, m_nodeBotLine);
    CCB_MEMBER(LabelTooltipWithTitle, m_tooltip);
    CCB_MEMBER(LinearLayoutNode, m_layoutStartsUnlock);
    CCB_MEMBER(engine::Label, m_labelUnlockStars);
    CCB_MEMBER(RSX::StateNode, m_stateButton);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);

    std::function<void()> m_onCollect;
    std::vector<PearlShopInnerItem*> m_items; // children of the lines
    int m_chestId = 0;
    int m_starsNeeded = 0;
    bool m_isLocked = true;
};
