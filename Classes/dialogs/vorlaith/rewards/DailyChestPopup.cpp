/*
 * Shows what a chest held, either as rows of items or as a plain list of resources. Show has the
 * gifts at hand and fills the popup before pushing it, while ShowWithLoading pushes it with a
 * spinning loader and fills it when the gifts are announced. Both ways end in SetReward, which
 * picks the rows if there is at least one relic shard. That choice lives on in the visibility of
 * m_nodeTopRes, by which OnOk decides whether to lead on to the relics.
 */
#include "dialogs/vorlaith/rewards/DailyChestPopup.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <numbers>

using namespace engine;

CCB_CLASS(DailyChestItem);
CCB_CLASS(DailyChestPopup);

namespace
{
constexpr int c_columns = 2;
// Makes five full rows of two.
constexpr size_t c_mostItems = 10;
constexpr float c_gap = 10; // layout units
} // namespace

void DailyChestItem::SetShards(const RelicInfo& relic, int64_t amount)
{
    const std::string name = tr("T_ARTEFACT_NAME_" + std::to_string(relic.id));
    m_labelCaption->setString(tr("T_POPUP_OPENEDCHEST_PIECE_NAME", name));
    m_labelCount->setString("x" + FormatGrouped(amount));
    const RelicInfo::Level* first = relic.GetLevel(1);
    // The text describes the first boost of the relic's first level; a relic without that level or
    // without boosts gets an empty text.
    const Lib::Boost* boost = first && !first->boosts.empty() ? BoostTable().GetBoost(first->boosts.front()) : nullptr;
    m_labelText->setString(boost ? tr("T_BOOST_DESC_SHORT_" + std::to_string(boost->templateId)) : "");
    if (const std::string picture = "relics/" + relic.assetKey + ".png"; SpriteFrameExists(picture.c_str()))
        InstallSprite(m_nodeArtHolder.GetNode(), Sprite::createWithFrameName(picture));
}

void DailyChestItem::SetResource(int id, int64_t amount)
{
    m_labelCaption->setString(tr("T_RESOURCE_" + std::to_string(id)));
    // With no description below it, the caption moves halfway towards the empty place: from 80 and
    // 40 to 60. Another call would move it again, to 50, so call this once for an item.
    m_labelCaption->setPositionY((m_labelCaption->positionY() + m_labelText->positionY()) / 2);
    m_labelText->setVisible(false);
    m_labelCount->setString("x" + FormatGrouped(amount));
    InstallSprite(m_nodeArtHolder.GetNode(), getResourceSprite(id, ResourceSpriteSize::Big));
}

DailyChestPopup* DailyChestPopup::Show(const std::vector<Gift>& gifts, const std::string& okCaption)
{
    auto* popup = Dialogs().CreateUnlessCurrent<DailyChestPopup>("daily_chest_popup.ccbi");
    if (!popup)
        return nullptr;
    // This caption lasts only when there are shards, as ShowResources sets its own.
    UpdateLabel(popup->m_okLabel, okCaption);
    popup->SetReward(gifts);
    return Dialogs().PushDialog(popup);
}

void DailyChestPopup::ShowWithLoading()
{
    auto* popup = Dialogs().CreateUnlessCurrent<DailyChestPopup>("daily_chest_popup.ccbi");
    if (!popup)
        return;
    SoundHelper::GetDension()->PlaySound("sound/chest_open_02_v2.mp3");
    // Connects before the popup is pushed, so that it is listening by the time it shows.
    popup->WaitForDailyChestRewardInfo();
    Dialogs().PushDialog(popup);
}

void DailyChestPopup::OnLoaded()
{
    m_nodeTopRes->setVisible(false);
    m_spriteLoader->setVisible(false);
    UpdateLabel(m_okLabel, tr("T_POPUP_OPENEDCHEST_BUTTON"));
    UpdateLabel(m_titleLabel, tr("T_POPUP_OPENEDCHEST_TITLE"), LabelConfig(c_labelOutlineColorBrown));
}

void DailyChestPopup::OnAdded()
{
    constexpr float c_period = std::numbers::pi_v<float> / 3;
    m_nodeMain->runAction(easeElasticOut(motion::ScaleBack(m_nodeMain, 0.5f, 0.4f), c_period));
}

void DailyChestPopup::WaitForDailyChestRewardInfo()
{
    m_spriteLoader->setVisible(true);
    motion::Spin(m_spriteLoader, 1);
    m_farmConnection = Artefacts().GetDailyFarmConnection().Connect([this](const std::vector<Gift>& gifts) {
        // Closing waits for the scheduler, so that the popup isn't closed from inside the signal
        // that is still calling it.
        if (gifts.empty()) // refused
            scheduleOnce([this](float) { Close(); }, 0, "refused");
        else
            SetReward(gifts);
    });
}

void DailyChestPopup::SetReward(const std::vector<Gift>& gifts)
{
    m_spriteLoader->stopAllActions();
    m_spriteLoader->setVisible(false);
    // One shard is enough for the rows, which then take the other gifts too; just one of the two
    // nodes is visible.
    const bool hasShards = std::ranges::count(gifts, Lib::RewardSubtype::RelicShard, &Gift::subtype) > 0;
    m_nodeReward->setVisible(hasShards);
    m_nodeTopRes->setVisible(!hasShards);
    if (hasShards)
        ShowShards(gifts);
    else
        ShowResources(gifts);
}

/// Lists the shards in rows from the top, all of them in the middle of their node. What isn't a shard comes last.
void DailyChestPopup::ShowShards(std::vector<Gift> gifts)
{
    // Reorders its own copy of the gifts and keeps the order within both groups: a resource, shard
    // A and shard B become A, B and the resource. Shards thus get their places first when there
    // are too many gifts.
    std::ranges::stable_partition(gifts, ArtefactsManager::IsShard, &Gift::id);
    std::vector<DailyChestItem*> items;
    for (const Gift& gift : gifts)
    {
        const RelicInfo* relic = Artefacts().GetRelicInfoByShardId(gift.id);
        // A shard whose relic isn't found is left out, while a gift that is no shard goes on as a
        // resource.
        const bool isKnown = relic || !ArtefactsManager::IsShard(gift.id);
        auto* item = isKnown && items.size() < c_mostItems
                         ? dynamic_cast<DailyChestItem*>(
                               Dialogs().CreateDialog("daily_chest_item.ccbi", CCBClass<DailyChestItem>::Name()))
                         : nullptr;
        if (!item)
            continue;
        if (relic)
            item->SetShards(*relic, gift.amount);
        else
            item->SetResource(gift.id, gift.amount);
        items.push_back(item);
    }

    m_nodeReward->removeAllChildren();
    const float gap = c_gap * Reader::resolutionScale;
    // Rounds up, so 5 items take (5 + 2 - 1) / 2 = 3 rows. With items 100 high and a gap of 10
    // they need 3 * 110 - 10 = 320.
    const int rows = (int(items.size()) + c_columns - 1) / c_columns;
    const float height = items.empty() ? 0 : float(rows) * (items.front()->contentSize().height + gap) - gap;
    // Only shrinks: a height of 320 in a node of 240 gives 0.75, and a lower one stays at 1. The
    // inner max avoids a division by zero when there are no items.
    const float scale = std::min(1.0f, m_nodeReward->contentSize().height / std::max(height, 1.0f));
    for (int i = 0; DailyChestItem * item : items)
    {
        const int row = i / c_columns;
        // The last row may be short: the fifth item is alone in its row, so its offset is 0 and it
        // stands in the middle. Two in a row stand half a step to either side.
        const int inRow = std::min(c_columns, int(items.size()) - row * c_columns);
        const Size step = Size(item->contentSize().width + gap, item->contentSize().height + gap) * scale;
        item->setScale(scale);
        item->setAnchor({0.5f, 0.5f});
        item->setPosition(m_nodeReward->contentSize().width / 2 +
                              (float(i % c_columns) - float(inRow - 1) / 2) * step.width,
                          m_nodeReward->contentSize().height / 2 + (float(rows - 1) / 2 - float(row)) * step.height);
        m_nodeReward->addChild(item);
        ++i;
    }
}

void DailyChestPopup::ShowResources(const std::vector<Gift>& gifts)
{
    ResourceMap resources;
    // Gifts of the same resource are added up into one entry, and other types of gift aren't
    // listed.
    for (const Gift& gift : gifts)
        if (gift.type == Lib::RewardType::Resource)
            resources[gift.id] += gift.amount;
    m_labelResounceInfo->setString(tr("T_DAILY_CHEST_EMPTY"));
    UpdateLabel(m_okLabel, tr("T_OK_GOOD"));
    CostGuiHelper{.m_node = m_nodeResources.GetNode(),
                  .m_cost = &resources,
                  .m_spriteSize = ResourceSpriteSize::Medium,
                  .m_textColor = c_inkColor,
                  .m_fontSize = 30,
                  .m_spacing = 24,
                  .m_labelConfig = plainLabelConfig}
        .FitIntoNode();
}

void DailyChestPopup::OnOk()
{
    Close();
    if (m_nodeTopRes->isVisible()) // there is no shard to look at
        return;
    // If the relics window is on top already, the windows stay open; otherwise all are closed
    // before it is shown.
    if (!Dialogs().IsCurrent<RelicsMainDialog>())
        Dialogs().CloseAllDialogs();
    RelicsMainDialog::ShowDialog("relics", true);
}
