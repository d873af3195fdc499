/*
 * Lists the shards that a chest may hold, one line for each run of equal rarity, and fits the
 * background around them. Each registered node carries its chest's id, and the lines are built
 * anew when the tooltip is shown at a touch, so one tooltip serves all the chests.
 */
#include "dialogs/vorlaith/alliance/DailyMissionRewardTooltip.h"

#include "common/ccb/Layout.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/treasures/RelicsInfoChest.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/treasures/ArtefactsManager.h"

CCB_CLASS(DailyMissionRewardTooltip);

namespace
{
// Layout units
constexpr float c_margin = 22; // around the lines
constexpr float c_lineWidth = 320;
} // namespace

DailyMissionRewardTooltip* DailyMissionRewardTooltip::Create()
{
    return Dialogs().Create<DailyMissionRewardTooltip>("daily_mission_reward_tooltip.ccbi");
}

void DailyMissionRewardTooltip::AddTooptipNode(int chestId, engine::Node* node, bool swallow)
{
    // The id is copied into the callbacks, which run long after this call has returned.
    TooltipPopup::AddTooptipNode(
        node, swallow, [=, this](const engine::Vec2& point) { ShowAt(point, [=, this] { SetChest(chestId); }); });
}

void DailyMissionRewardTooltip::SetChest(int chestId)
{
    m_puzzleHolder->removeAllChildren();
    const ArtefactsManager& artefacts = Artefacts();
    int last = 0;
    for (const Gift& gift : utils::gift::GiftsFromFlat(artefacts.GetChestAssortment(chestId)))
    {
        const int rarity = artefacts.GetShardRarity(gift.id);
        // Gifts without a rarity are passed over and leave `last` alone. Rarities 1, 1, 2, 0, 2
        // give two lines, with the amounts of the first 1 and the first 2.
        if (rarity > 0 && std::exchange(last, rarity) != rarity)
            AddLine(gift.amount, rarity);
    }
    Layout::DoLayout(m_puzzleHolder.GetNode(), Layout::Direction::Vertical, Layout::HorizontalAlignment::Left,
                     Layout::VerticalAlignment::Top, Layout::ResizeBehavior::ResizeParent, 2);

    const float scale = utils::GetResolutionScale();
    // The holder's size is already scaled, the margins aren't; the background wants layout units
    // again. At scale 2, a holder of 640 x 200 gives a tooltip of 728 x 288 and a background of
    // 364 x 144.
    const engine::Size size = m_puzzleHolder->contentSize() + engine::Size(2 * c_margin, 2 * c_margin) * scale;
    setContentSize(size);
    m_spriteBg->setPreferredSize(size / scale);
    Layout::CenterInParent(m_spriteBg.GetNode());
    Layout::CenterInParent(m_puzzleHolder.GetNode());
}

void DailyMissionRewardTooltip::AddLine(int64_t amount, int rarity)
{
    auto* line = Dialogs().Create<RelicsInfoPuzzle>("relics_info_puzzle.ccbi");
    if (!line)
        return;
    line->SetImagePrefix("daily");
    line->SetSlot(amount, rarity);
    line->setContentSize({c_lineWidth * utils::GetResolutionScale(), line->contentSize().height});
    line->setIgnoreAnchorForPosition(false);
    m_puzzleHolder->addChild(line, -int(m_puzzleHolder->childCount())); // columns grow upward
}
