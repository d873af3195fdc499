#pragma once

#include "dialogs/vorlaith/widgets/touch/TooltipPopup.h"

/// What a chest of the clan's daily quest may hold: a line for each rarity of its shards.
class DailyMissionRewardTooltip final : public TooltipPopup
{
public:
    /// Null when there is no layout for it.
    static DailyMissionRewardTooltip* Create();
    void AddTooptipNode(int chestId, engine::Node* node, bool swallow);

private:
    void SetChest(int chestId);
    void AddLine(int64_t amount, int rarity);

    CCB_MEMBER(engine::Node, m_puzzleHolder);
    CCB_MEMBER(engine::NineSlice, m_spriteBg);
};
