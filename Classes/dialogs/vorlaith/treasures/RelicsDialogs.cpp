/*
 * Runs two windows about a single relic: one explains its bonus and where its shards can be had,
 * the other sells the next level for gold. Both are filled from a copy of the relic's list data
 * before they are pushed, and look up the rules by the relic's id for texts and bars. The first
 * searches for the source of shards again whenever the event manager signals an update. The second
 * recolours its price when resources change and closes on the upgrade signal.
 */
#include "dialogs/vorlaith/treasures/RelicsDialogs.h"

#include "common/utils/Schedule.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "schemas/relicChests_generated.h"
#include "schemas/topEvent_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/gifts/TopEventGifts.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include <algorithm>

using std::to_string;
using Data = RelicsDataSource::Data;

CCB_CLASS(RelicsInfoDialog);
CCB_CLASS(RelicsUpgradeDialog);

namespace
{
constexpr float c_wordGap = 8; // layout units

/// The text for what a relic's first level gives. Empty when the rules don't say.
std::string DescribeBoost(const char* key, const RelicInfo& relic)
{
    // Only the first boost of level 1 is described. Its template id completes the key: template 7
    // with "T_BOOST_DESC_LONG_" gives "T_BOOST_DESC_LONG_7".
    const RelicInfo::Level* first = relic.GetLevel(1);
    const Lib::Boost* boost = first && !first->boosts.empty() ? BoostTable().GetBoost(first->boosts.front()) : nullptr;
    return boost ? tr(key + to_string(boost->templateId)) : "";
}

/// Shows a share of a bar that is still as full as in its layout.
void ShowBar(engine::Node& bar, int value, int maximum)
{
    // A value of 15 with a maximum of 60 gives a share of 0.25, and a maximum of 0 gives an empty
    // bar instead of a division by zero. The present size counts as the full one, so a bar may go
    // through here only once per window.
    ShowShare(bar, bar.contentSize(), maximum > 0 ? float(value) / float(maximum) : 0);
}

// Both nodes need the same parent, because a bounding box is in the parent's coordinates. The text
// of `before` must be set already. A box from 100 with width 40 puts the word at 156 when the
// resolution scale is 2.
void PlaceBehind(engine::Node& word, const engine::Node& before)
{
    const engine::Rect box = before.boundingBox();
    word.setPositionX(box.x + box.width + c_wordGap * engine::Reader::resolutionScale);
}

bool Holds(const Lib::Rewards* rewards, int shardId)
{
    // The type is checked along with the id, since a gift of another type could carry the same
    // number.
    return std::ranges::any_of(utils::gift::GiftsFromFlat(rewards), [=](const Gift& gift) {
        return gift.type == Lib::RewardType::Resource && gift.id == shardId;
    });
}
} // namespace

// What it gives

RelicsInfoDialog* RelicsInfoDialog::Show(const Data& data)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<RelicsInfoDialog>("relics_info_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetData(data);
    return Dialogs().PushDialog(dialog);
}

void RelicsInfoDialog::SetData(const Data& data)
{
    m_relicIcon->SetData(data);
    UpdateLabel(m_labelTitle, tr("T_ARTEFACT_NAME_" + to_string(data.id)), LabelConfig(c_labelOutlineColorBrown));
    // A relic that isn't made yet has no bonus to show, so level 0 swaps the progress block for a
    // description that stands alone.
    m_nodeProgress->setVisible(data.level > 0);
    m_labelLongDescriptionSingle->setVisible(data.level == 0);
    if (const RelicInfo* relic = Artefacts().GetRelicInfoById(data.id))
        ShowBonus(data, *relic);
    ShowSource(data);
    // The lambda holds its own copy of `data`, because the caller's object may be gone when the
    // signal comes.
    m_eventConnection = TopEvent().GetUpdateSignal().Connect([this, data] { ShowSource(data); });
}

void RelicsInfoDialog::ShowBonus(const Data& data, const RelicInfo& relic)
{
    const std::string description = DescribeBoost("T_BOOST_DESC_LONG_", relic);
    m_labelLongDescriptionSingle->setString(description);
    m_labelLongDescription->setString(description);
    m_labelShortDescription->setString(DescribeBoost("T_BOOST_DESC_SHORT_", relic));
    const int bonus = GetRelicBonus(relic, data.level);
    m_labelBonusCurrent->setString(to_string(bonus) + "%");
    PlaceBehind(*m_labelBonusCurrent, *m_labelShortDescription);
    // The bar is measured against the bonus of the highest level: 20% now and 50% at the top fill
    // 0.4 of it.
    ShowBar(*m_spriteProgress, bonus, GetRelicBonus(relic, relic.maxLevel));
}

// The first match wins. A relic at its highest level, or one without rules, needs no source. Any
// rarity but legendary gets missions and chests without a look at what these hold. A legendary
// relic is searched for in the running event first and then in the chests, so the event wins if
// both have it.
RelicsInfoDialog::Source RelicsInfoDialog::FindSource(const Data& data)
{
    const RelicInfo* relic = Artefacts().GetRelicInfoById(data.id);
    if (data.isMaxLevel || !relic)
        return Source::None;
    if (data.rarity != int(Lib::RelicChest::Rarity::Legendary))
        return Source::MissionsAndChests;

    const TopEventManager& events = TopEvent();
    // Each step can yield null, with the events switched off, no run or no data for it, and the
    // search then goes on to the chests.
    const EventScheduleInfo* run = events.IsEnabled() ? events.GetPromoInfo(true) : nullptr;
    const Lib::TopEvent::EventData* event = run ? events.GetEvent(run->eventId) : nullptr;
    if (event && Holds(event->gifts(), relic->shardResourceId))
        return Source::TopEvent;
    const bool isOnSale = std::ranges::any_of(Artefacts().GetChestsLib(), [&](const auto& place) {
        const int chest = place.second.chestId;
        // A place whose chest id isn't positive is passed over.
        return chest > 0 && Holds(Artefacts().GetChestAssortment(chest), relic->shardResourceId);
    });
    return isOnSale ? Source::LegendaryChest : Source::None;
}

// Shows exactly one of three blocks. The block with one button serves both the event and the
// legendary chest, so `m_source` is kept for OnPromoEvent to tell them apart. All texts are set
// each time, also in hidden blocks.
void RelicsInfoDialog::ShowSource(const Data& data)
{
    m_source = FindSource(data);
    m_nodeWithoutButtons->setVisible(m_source == Source::None);
    m_nodeWithButtons->setVisible(m_source == Source::MissionsAndChests);
    m_nodeWithButton->setVisible(m_source == Source::TopEvent || m_source == Source::LegendaryChest);

    const bool isEvent = m_source == Source::TopEvent;
    // There are two reasons for having no source: the relic is complete, or nothing offers its
    // shards now.
    m_labelNoFragments->setString(tr(data.isMaxLevel ? "T_MAX_LEVEL_RELIC" : "T_NO_FRAGMENTS"));
    m_labelQuestion1->setString(tr("T_HOW_TO_GET_FRAGMENTS_QUESTION"));
    m_labelAnswer1->setString(tr(isEvent ? "T_FRAGMENT_ANSWER_REWARD" : "T_FRAGMENT_ANSWER_LEGENDARY_CHEST"));
    UpdateLabel(m_labelPromoEvent, tr(isEvent ? "T_FRAGMENT_GO_PROMO_EVENT" : "T_FRAGMENT_GO_BUY_LEGENDARY_CHEST"));
    m_labelQuestion2->setString(tr("T_HOW_TO_GET_FRAGMENTS_QUESTION"));
    m_labelAnswer2->setString(tr("T_FRAGMENT_ANSWER_DAILY_QUEST"));
    UpdateLabel(m_labelQuest, tr("T_FRAGMENT_GO_DAILY_QUEST"));
    UpdateLabel(m_labelChest, tr("T_FRAGMENT_GO_BUY_CHEST"));
}

void RelicsInfoDialog::OnQuest()
{
    Dialogs().CloseAllDialogs();
    // The quests belong to the clan house. A player without one is led to that building in the
    // shop instead.
    if (Buildings().GetBuildingsCountOfType(BuildingTypes::c_clanHouse) <= 0)
        Shop2Dialog::ShowShopFind("RelicsInfo Dialog", BuildingTypes::c_clanHouse);
    else
        ClanDialog::ShowDialog(ClanDialog::Quests);
}

void RelicsInfoDialog::OnChest()
{
    // The task is tied to gc() and captures nothing from this window, so it still works after
    // Close() below.
    ScheduleOnce([](float) { RelicsMainDialog::ShowDialog("chests", false); }, gc(), 0, "relics_show_chests");
    Close();
}

void RelicsInfoDialog::OnPromoEvent()
{
    if (m_source == Source::LegendaryChest)
        OnChest();
    else
        TopEventGifts::Show(true);
}

// Its next level

RelicsUpgradeDialog* RelicsUpgradeDialog::Show(const Data& data)
{
    // Turns the player away before a window is built, so a second upgrade can't be ordered while
    // one is running.
    if (Artefacts().IsUpgradeInProgress())
        return nullptr;
    auto* dialog = Dialogs().CreateUnlessCurrent<RelicsUpgradeDialog>("relics_upgrade_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetData(data);
    return Dialogs().PushDialog(dialog);
}

void RelicsUpgradeDialog::OnLoaded()
{
    const auto close = [this](int) { Close(); };
    m_connections.AddConnection(Artefacts().GetUpgradeSignal().Connect(close));
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int) { ShowPrice(); }));
}

void RelicsUpgradeDialog::SetData(const Data& data)
{
    // Must come before ShowPrice, which reads the cost from `m_data`. OnMake takes the order from
    // it too.
    m_data = data;
    m_relicIcon->SetData(data);
    const bool isOwned = data.level > 0;
    const std::string title = isOwned ? tr("T_RELIC_IMPROVE", data.level + 1) : tr("T_RELIC_CREATE");
    UpdateLabel(m_labelTitle, title, LabelConfig(c_labelOutlineColorBrown));
    m_labelName->setString(tr("T_ARTEFACT_NAME_" + to_string(data.id)));
    ShowPrice();

    const RelicInfo* relic = Artefacts().GetRelicInfoById(data.id);
    // Without rules the title, name and price are already in place, while bars and bonus texts
    // stay as they are in the layout.
    if (!relic)
        return;
    const int current = GetRelicBonus(*relic, data.level);
    const int next = GetRelicBonus(*relic, data.level + 1);
    const int highest = GetRelicBonus(*relic, relic->maxLevel);
    // With bonuses of 10 now, 15 next and 50 at the top, the bars get 0.2 and 0.3 and the texts
    // read "10%" and "+5%". At level 0 the next bonus takes the place of the current one and the
    // gain stays empty.
    ShowBar(*m_spriteProgress, current, highest);
    ShowBar(*m_spriteGain, next, highest);

    m_labelLongDescription->setString(DescribeBoost("T_BOOST_DESC_LONG_", *relic));
    m_labelShortDescription->setString(DescribeBoost("T_BOOST_DESC_SHORT_", *relic));
    m_labelBonusCurrent->setString(to_string(isOwned ? current : next) + "%");
    m_labelBonusGain->setString(isOwned ? "+" + to_string(next - current) + "%" : "");
    // The order counts: the gain is placed behind the current bonus, which must have its own place
    // and text by then.
    PlaceBehind(*m_labelBonusCurrent, *m_labelShortDescription);
    PlaceBehind(*m_labelBonusGain, *m_labelBonusCurrent);
}

void RelicsUpgradeDialog::ShowPrice()
{
    const bool canPay = Resources().GetResource(c_resourceGold) >= m_data.cost;
    m_labelPrice->setTextColor(canPay ? c_labelColorLight : c_labelColorRed);
    UpdateLabel(m_labelPrice, FormatGrouped(m_data.cost), LabelConfig(c_labelOutlineColorBrown));
    CentreRow(m_spriteCoin.GetNode(), m_labelPrice.GetNode());
}

void RelicsUpgradeDialog::OnMake()
{
    // The flag is never cleared, so one window orders at most one upgrade, however often the
    // button is tapped.
    if (std::exchange(m_isMaking, true))
        return;
    Close();
    Shop().UpgradeRelic(m_data.id, m_data.level, m_data.cost);
}
