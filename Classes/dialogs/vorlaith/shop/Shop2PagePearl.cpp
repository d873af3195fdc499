/*
 * Shows the lots sold for pearls as cards in a scroll strip and carries a purchase from the tap to
 * the reward. A tapped card hands its lot id back to the page, which checks the lot, asks the
 * player, checks again and then buys. The result comes either at once or later through a signal,
 * and both ways end in the same method, which shows the reward and refreshes the cards. Cards keep
 * the id, price and state flags; the lot itself is looked up anew in the table for each refresh.
 */
#include "dialogs/vorlaith/shop/Shop2PagePearl.h"

#include "Crusade/CrusadeConstants.h"
#include "Crusade/CrusadeManager.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/rewards/PearlShopRewardDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "dialogs/vorlaith/widgets/Strips.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/village/BuildingManager.h"
#include "map_layers/home/HomeMapLayer.h"
#include "schemas/buildings_generated.h"
#include "schemas/shopLots_generated.h"
#include "shop/LotsLib.h"
#include "shop/PurchaseManager.h"
#include "utils/RequirementUtils.h"

#include <algorithm>

static const CCBClass<Shop2PagePearl> s_pageClass("PerlShopTab");
static const CCBClass<Shop2ItemPearl> s_itemClass("PerlShopTabItem");

using Lib::RewardSubtype;
using Lib::RewardType;
using Lot = Shop2ItemPearl::Lot;
using std::to_string;

namespace
{
constexpr const char* c_model = "Dialogs/PearlShop/PerlShopTab.rsa";
constexpr const char* c_frames = "PearlShop";
constexpr float c_blinkStep = 0.2f; // seconds from one lot to the next
constexpr float c_shadeReach = 100; // of hidden lots, over which a shade grows

// Taken from the lot's preview, not from what a purchase finally yields. The carousel, the search
// for a wanted subtype and the storage check all read this list.
std::vector<Gift> ShownRewards(const Lot& lot)
{
    return utils::gift::GiftsFromFlat(lot.previewRewards());
}

void ShowPearls(engine::Node* node, const ResourceMap& amounts, const ResourceMap* available)
{
    CostGuiHelper{.m_node = node,
                  .m_cost = &amounts,
                  .m_notEnoughColor = {234, 86, 88},
                  .m_available = available,
                  .m_fontSize = 28,
                  .m_parentScale = utils::GetResolutionScale()}
        .FitIntoNode();
}

// Tests only rewards given as a percentage of the whole storage, not of its free part. With a
// capacity of 1000 and a reward of 10, 100 units are added: holding 950 gives 1050 and overflows,
// while holding 900 gives exactly 1000 and still fits.
bool WouldOverflow(const Gift& gift)
{
    if (gift.type != RewardType::ResourcePercent)
        return false;
    const auto room = float(Buildings().GetMaxResource(gift.id));
    return float(Resources().GetResource(gift.id)) + float(gift.amount) * room / 100 > room;
}

void LookAtPort()
{
    // Map and port are looked up before the dialogs close, so that without either of them the
    // player stays where he is.
    HomeMapLayer* map = gc()->GetHomeMapLayer();
    const auto ports = Buildings().GetBuildingsOfClass(Lib::Buildings::Class::CrusadePort);
    if (!map || ports.empty())
        return;
    Dialogs().CloseAllDialogs();
    map->LookAtIsoAndZoomAction(ports.front().GetPos(), map->maxScale(), 0.5f);
}
} // namespace

// A lot

Shop2ItemPearl* Shop2ItemPearl::Create(const Lot& lot, std::function<void(int)> onTap)
{
    auto* item = Dialogs().CreateFromModel<Shop2ItemPearl>(c_model, "PerlShopTabItem", c_frames);
    if (!item)
        return nullptr;
    item->setScale(1); // the page has the screen's scale
    item->m_onTap = std::move(onTap);
    item->SetLot(lot);
    return item;
}

// Runs at creation and again on each refresh, so it overwrites every flag and empties what it
// fills. The flags come first: ShowLimit may still add to m_soldOut, and the texts, the grey look
// and the price node depend on the outcome.
void Shop2ItemPearl::SetLot(const Lot& lot)
{
    // A card takes its id from the first lot and keeps it, since the page finds the lot for a
    // refresh by that id.
    QX_ASSERT(m_lotId == 0 || m_lotId == lot.id(), "reset to another lot");
    m_lotId = lot.id();
    m_price = utils::gift::ResourceMapFromFlat(lot.cost());
    // Two sets of requirements: failing the purchasable ones counts as sold out, failing the
    // others as locked.
    m_soldOut = !utils::requirements::MeetsRequirements(lot.purchasableRequirements());
    m_requirementsMet = utils::requirements::MeetsRequirements(lot.requirements());
    // The resting look is the last state; AnimateBlink goes back to state 0 and plays from there.
    m_stateNodeParent->SetState(m_stateNodeParent->GetStateCount() - 1);
    ShowLimit(lot.purchaseLimit());
    ShowTexts();
    OnResourceChanged();

    // Without this a refresh would lay a second chest over the first.
    m_nodeForChest->removeAllChildren();
    if (engine::Sprite* chest = utils::image::CreateSpriteWithId("pearl_chest_" + to_string(lot.chestType()) + ".png"))
    {
        utils::image::StretchIntoNode(m_nodeForChest.GetNode(), chest);
        // A locked chest is drawn at 160 of 255, about 63 percent; a sold out one stays opaque if
        // its requirements are met.
        chest->setOpacity(m_requirementsMet ? 255 : 160);
    }
    (IsOnSale() ? renderNormal : renderGrey)(this, true);
    FillCarousel(lot);
}

// A limit of 0 or less means no limit, so the counter is hidden and m_soldOut stays as it was.
// With a limit of 3 and one purchase the label reads "2/3"; after three it reads "0/3" and the lot
// is sold out.
void Shop2ItemPearl::ShowLimit(int limit)
{
    m_nodeLimit->setVisible(limit > 0);
    if (limit <= 0)
        return;
    const int left = std::max(0, limit - Purchases().GetPurchasesCount(m_lotId));
    m_labelLimit->SetText(to_string(left) + "/" + to_string(limit));
    // Only adds to the flag, so purchases left over can't undo a failed purchasable requirement.
    m_soldOut |= left == 0;
}

// Sold out wins over locked. For a locked lot 7 the description key ends in "7_GREY" and the
// requirement is shown; once sold out, that line is blank again. Each label is set in every case,
// so no text survives from an earlier state.
void Shop2ItemPearl::ShowTexts()
{
    const std::string id = to_string(m_lotId);
    const bool locked = !m_soldOut && !m_requirementsMet;
    m_labelTitle->SetText(tr("T_PEARL_CHEST_TITLE_" + id));
    m_labelDescription->SetText(m_soldOut ? tr("T_PURCHASED")
                                          : tr("T_PEARL_CHEST_DESCRIPTION_" + id + (locked ? "_GREY" : "")));
    m_labelRequirement->SetText(locked ? tr("T_PEARL_CHEST_REQUIREMENTS_" + id) : "");
    m_labelPurchased->SetText(m_soldOut ? tr("T_PEARL_CHEST_SOLD_OUT") : "");
    m_nodePrice->setVisible(IsOnSale());
}

void Shop2ItemPearl::OnResourceChanged()
{
    ShowPearls(m_nodeForPrice.GetNode(), m_price, PlayerResources());
}

void Shop2ItemPearl::FillCarousel(const Lot& lot)
{
    // Each SetLot comes through here, so the rewards of the previous call have to go first.
    m_carousel.CleanCarousel();
    for (const Gift& gift : ShownRewards(lot))
    {
        // Other rewards, such as plain resources, are left out of the carousel, though they still
        // count in the storage check.
        const bool isBuilding = gift.type == RewardType::Resource && gift.subtype == RewardSubtype::BuildingResource;
        if (isBuilding || gift.type == RewardType::Random || gift.type == RewardType::Consumable)
            m_carousel.AddReward({.type = gift.type, .subtype = gift.subtype, .id = gift.id});
    }
    // The info button depends on the filtered list: a lot whose rewards were all left out has
    // nothing to open.
    ShowButton(m_button_OnInfo, !m_carousel.GetRewards().empty());
    if (m_carousel.GetRewards().empty())
        return;
    const bool tellsChances = LootboxButton::IsAvailable();
    m_carousel.SetBottomTooltip(tr(tellsChances ? "T_LOOTBOX_CAROUSEL" : "T_PEARL_CHEST_CAROUSEL_TOOLTIP"));
    if (tellsChances)
        m_carousel.UseLootbox("pearlShop");
    m_carousel.SetData();
}

void Shop2ItemPearl::OnInfo()
{
    m_carousel.ShowCarousel(0);
}

// This refusal is what keeps onClick, and with it m_onTap, from running for locked and sold out
// lots.
bool Shop2ItemPearl::isTouchInsideControl(engine::Touch* touch)
{
    return IsOnSale() && IsTouchInBB(touch, this);
}

void Shop2ItemPearl::AnimateBlink(float delay)
{
    // Set at once and not after the delay, so that a card waiting for its turn already stands at
    // the start of the animation.
    m_stateNodeParent->SetState(0);
    scheduleOnce([this](float) { m_stateNodeParent->Play(0, RSX::StateNode::c_lastState, false, 30); }, delay, "AB");
}

// The page

Shop2PagePearl* Shop2PagePearl::Create(RewardSubtype wanted)
{
    auto* page = Dialogs().CreateFromModel<Shop2PagePearl>(c_model, "PerlShopTab", c_frames);
    if (!page)
        return nullptr;
    page->setPosition(0, 0);
    page->InitWithDefaultSubType(wanted);
    return page;
}

// Cards keep the order of the available lots. The target is the first one whose preview has the
// wanted subtype; RewardSubtype::Wrong means that nothing is wanted.
void Shop2PagePearl::InitWithDefaultSubType(RewardSubtype wanted)
{
    const Shop2ItemPearl* target = nullptr;
    for (const int id : LotsTable().GetAvailablePearlShopLots())
    {
        const Lot* lot = LotsTable().GetLot(id);
        Shop2ItemPearl* item =
            lot ? Shop2ItemPearl::Create(*lot, [this](int tapped) { ConfirmPurchase(tapped); }) : nullptr;
        // Lots that are absent from the table or get no card are skipped, so m_items never holds
        // null and the loops over it need no check.
        if (!item)
            continue;
        m_items.push_back(item);
        if (!target && wanted != RewardSubtype::Wrong && std::ranges::count(ShownRewards(*lot), wanted, &Gift::subtype))
            target = item;
    }
    m_scrollView->setDelegate(this);
    LineUpInStrip(*m_scrollView, m_items);
    if (target)
        CentreInStrip(*m_scrollView, *target);

    m_labelUpdateTimer->SetText(tr("T_PEARL_SHOP_UPDATE_TIME"));
    m_resourcesConnection = Resources().GetResourceChangedConnection().Connect([this](int) { UpdateResourceAmount(); });
    UpdateResourceAmount();

    // UpdateLots comes first, because SetLot puts a card into its last state and would undo the
    // start of a blink. The connection is made before the request below, so its answer can't be
    // missed.
    m_purchaseInfoConnection = Purchases().GetShopPurchaseInfoConnection().Connect([this] {
        UpdateLots();
        CheckAndBlink();
    });
    // Once the reset time has passed, the known purchase counts are out of date. New ones are
    // requested, and the blink waits for them in the handler above.
    if (gc()->GetTimeLeft(Purchases().GetShopResetTimestamp()) <= 0)
        Purchases().RequestShopPurchasesInfo();
    else
        CheckAndBlink();
}

void Shop2PagePearl::scrollViewDidScroll(engine::ScrollView* view)
{
    // Grows evenly up to half the node's width scale: 50 hidden gives 0.25, and 100 or more gives
    // 0.5.
    const auto shade = [](float hidden) { return std::min(hidden / c_shadeReach, 1.0f) / 2; };
    m_nodeShadeLeft->setScaleX(shade(HiddenAtLeft(*view)));
    m_nodeShadeRight->setScaleX(shade(HiddenAtRight(*view)));
}

void Shop2PagePearl::UpdateResourceAmount()
{
    ShowPearls(m_nodeForResources.GetNode(), {{Crusade::c_pearls, Resources().GetResource(Crusade::c_pearls)}},
               nullptr);
    for (Shop2ItemPearl* item : m_items)
        item->OnResourceChanged();
}

void Shop2PagePearl::UpdateLots()
{
    // A lot that has left the table keeps the last look of its card.
    for (Shop2ItemPearl* item : m_items)
        if (const Lot* lot = LotsTable().GetLot(item->GetLotId()))
            item->SetLot(*lot);
}

void Shop2PagePearl::CheckAndBlink()
{
    if (Purchases().IsPearlShopVisited())
        return;
    // The visit is noted before the markers are updated, so that the update can take it into
    // account.
    Purchases().OnPearlTabVisited();
    Sl::Get<BuildMarkersManager>()->SignalMarkersUpdate({});
    // The blink runs along the strip: the first card starts at once, the fourth after 0.6 seconds.
    for (size_t i = 0; i < m_items.size(); ++i)
        m_items[i]->AnimateBlink(float(i) * c_blinkStep);
}

void Shop2PagePearl::OnInfo()
{
    const std::string title = tr("T_SHOP_WIZARD");
    const std::string hint = tr("T_SHOP_WIZARD_HINT");
    if (Voyage().IsActive())
        Question{.title = title, .message = hint, .yes = tr("T_FOLLOW"), .onYes = LookAtPort}.Ask();
    else
        Tell(title, hint);
}

// Buying

bool Shop2PagePearl::CheckPurchase(int lotId) const
{
    // Runs before the question and again before buying, because counts, storage and pearls can
    // change while the question is open. Only full storage and too few pearls are explained to the
    // player; the earlier refusals are silent.
    const Lot* lot = LotsTable().GetLot(lotId);
    if (!lot || Purchases().IsPurchaseInProgress())
        return false;
    if (lot->purchaseLimit() > 0 && Purchases().GetPurchasesCount(lotId) >= lot->purchaseLimit())
        return false;
    if (std::ranges::any_of(ShownRewards(*lot), WouldOverflow))
    {
        gc()->AddNotification(tr("T_PEARLS_SHOP_RES_STORAGE_FULL"));
        return false;
    }
    if (Purchases().HaveResourcesForPurchase(lotId))
        return true;
    Tell(tr("T_SHOP_WIZARD"), tr("T_SHOP_WIZARD_NO_PEARLS"));
    return false;
}

void Shop2PagePearl::ConfirmPurchase(int lotId)
{
    // While another dialog lies over the shop, a tap neither opens a question nor brings up the
    // messages of CheckPurchase.
    if (!Dialogs().IsCurrent<Shop2Dialog>() || !CheckPurchase(lotId))
        return;
    // Can't be null here, as CheckPurchase refuses an id without a lot.
    const Lot& lot = *LotsTable().GetLot(lotId);
    const ResourceMap price = utils::gift::ResourceMapFromFlat(lot.cost());
    // Only a price in exactly one kind of resource goes on to the question.
    if (price.size() != 1)
        return;
    Question{.title = tr("T_PEARL_SHOP_CONFIRM_TITLE"),
             .message = tr("T_PEARL_SHOP_CONFIRM_TEXT_" + to_string(lotId)),
             .yes = tr("T_BUY"),
             .price = price,
             .onYes = [this, lotId, chestKind = lot.chestType()] { PurchaseLot(lotId, chestKind); },
             .host = Dialogs().GetCurrentDialog()}
        .Ask();
}

void Shop2PagePearl::PurchaseLot(int lotId, int chestKind)
{
    if (m_purchaseWaiting || !CheckPurchase(lotId))
        return;
    // Done brings the reward along, Waiting leaves it to the signal, and any other status ends the
    // attempt with m_purchaseWaiting false, so the player can try again.
    const PurchaseManager::Result result = Purchases().TryPurchaseInstant(lotId);
    m_purchaseWaiting = result.status == PurchaseStatus::Waiting;
    if (result.status == PurchaseStatus::Done)
        OnPurchaseDone(chestKind, result.reward);
    else if (m_purchaseWaiting)
        m_purchaseConnection = Purchases().GetPurchaseSignal().Connect(
            [this, chestKind](const GiftReward& reward) { OnPurchaseDone(chestKind, reward); });
}

void Shop2PagePearl::OnPurchaseDone(int chestKind, const GiftReward& reward)
{
    m_purchaseWaiting = false;
    PearlShopRewardDialog::Show(reward, chestKind, false);
    // Put off because this method may be running inside the signal's own handler; dropping the
    // connection here would destroy the lambda that is still being executed.
    const auto refresh = [this](float) {
        m_purchaseConnection = {};
        UpdateLots();
    };
    scheduleOnce(refresh, 0, "Purchased");
}
