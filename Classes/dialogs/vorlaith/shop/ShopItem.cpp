/*
 * Fills the shop's building cards and carries a tapped card out of the shop into the village. The
 * static creators go through Make, which loads a layout and hands the type to SetBuilding; that
 * sets the state shared by the cards and lets the subclass show its terms. A tap runs OnTap, then
 * Build in a later frame, which ends in a flight to a cell or in a fade with a hint. Cards with a
 * deadline watch the clock: the gift card turns grey, and the sale card hides itself after
 * signalling for a replacement. m_available and m_busy decide whether a tap or a timer may still
 * act.
 */
#include "dialogs/vorlaith/shop/ShopItem.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "consumables/SaleDayManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/map/Isometry.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "map_layers/home/HomeMapLayer.h"
#include "promo_actions/PromoEventData.h"
#include "schemas/buildings_generated.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>

CCB_CLASS(ShopItem);
CCB_CLASS(GiftBuildingShopItem);
CCB_CLASS(ShopItemAction);

using namespace engine;
using Lib::Buildings::Class;
using std::to_string;
using utils::timeFormat::formatTime;

namespace
{
// Both the tutorial anchor and the lookups in UpdateMarkerNew use this window name, so they have
// to change together.
constexpr const char* c_window = "ShopDialogTab";
// The key under which the sale timer is scheduled, and by which EndSale stops it.
constexpr const char* c_saleTimer = "UpdateTimer";
constexpr int c_aboveTheVillage = 999;

std::string BuildingName(int typeId)
{
    return tr("T_BUILDING_" + to_string(typeId));
}

// Takes the first entry of the cost list. The result is null for a missing level and for a missing
// or empty list, so callers have to allow for that.
const Lib::Resources* PriceOf(const Lib::Buildings::Level* level)
{
    return level && level->costs() && level->costs()->size() > 0 ? level->costs()->Get(0) : nullptr;
}

/// What has to be built or upgraded before the shop sells this type; empty when nothing brings it.
std::string RequirementOf(int typeId)
{
    // The search stops at the first building in table order with a level that unlocks the type.
    // Levels are numbered from 1 by their place in the list: an unlock found in the third entry
    // gives number 3 and the upgrade text, one in the first entry the text about building it.
    for (const Lib::Buildings::Info* building : Lib::Each(BuildingTable().GetAllBuildings()))
    {
        int number = 0;
        for (const Lib::Buildings::Level* level : Lib::Each(building->levels()))
        {
            ++number;
            for (const Lib::Buildings::BuildingUnlock* unlock : Lib::Each(level->buildingUnlocks()))
            {
                // An unlock with a count of 0 adds no building, so it is no answer to what the
                // player has to do.
                if (unlock->buildingType() != typeId || unlock->count() == 0 || !building->type())
                    continue;
                return tr(number == 1 ? "T_CONDITION_BUILDING_FIRST" : "T_NEED_BUILDING",
                          BuildingName(building->type()->id()), number);
            }
        }
    }
    return {};
}

void SuggestMakingRoom()
{
    const BuildingManager& buildings = Buildings();
    const bool canClear = std::ranges::any_of(buildings.GetBuildingsOfClass(Class::Region), [&](const auto& region) {
        return BuildingManager::GetCastleLevelToCleanRegion(region) <= buildings.GetCastleLevel();
    });
    Tell(tr(canClear ? "T_SUGGEST_NOT_ENOUGH_FREE_SPACE" : "T_SUGGEST_CLEAN_UP_HOME_MAP"));
}
} // namespace

// Any building

template <class Card>
Card* BuildingCard::Make(const char* layout, int typeId)
{
    // The type is looked up first, so that no layout is loaded for an unknown one.
    const Lib::Buildings::Info* building = BuildingTable().GetBuildingInfo(typeId);
    Card* card = building ? Dialogs().Create<Card>(layout) : nullptr;
    if (card)
        card->SetBuilding(building);
    return card;
}

void BuildingCard::OnLoaded()
{
    UpdateLabel(m_labelNew, "NEW");
    m_labelTimeCaption->setString(tr("T_BUILD_TIME_SHOP"));
    m_labelLimitCaption->setString(tr("T_CONSTRUCTED_SHOP"));
}

// Depends on m_typeId, which is -1 until SetBuilding has run.
ShopTab BuildingCard::GetTab() const
{
    return Shop2Dialog::GetTabByBuildingId(m_typeId);
}

void BuildingCard::SetBuilding(const Lib::Buildings::Info* building)
{
    // A card left unfilled keeps m_available false, so OnTap stops there and the flight never
    // meets a null m_view.
    if (!building || !building->type())
        return;
    m_typeId = building->type()->id();
    m_builder = building->type()->buildingClass() == Class::Builder;
    m_labelName->setString(BuildingName(m_typeId));
    m_labelInfo->setString(tr("T_BUILDING_DESCRIPTION_" + to_string(m_typeId)));
    // Removing the old picture leaves m_view dangling until the next line sets it again.
    m_nodeArtHolder->removeAllChildren();
    m_view = CompositeViewFactory::CreateForGUI(m_typeId, 1, m_nodeArtHolder.GetNode(), false);

    const BuildingManager& village = Buildings();
    // Builders are counted as a class, other buildings by their own type; the limit below makes
    // the same distinction.
    const int count =
        m_builder ? village.GetBuildingsCountOfClass(Class::Builder) : village.GetBuildingsCountOfType(m_typeId);
    // The limit is never shown below what the player owns: with 3 standing and 2 allowed the label
    // reads 3/3, not 3/2.
    const int limit = std::max(count, m_builder ? BuildingTable().GetBuildersMaxAmount()
                                                : village.GetMaxAvailableBuildings(m_typeId));
    m_nodeCount->setVisible(limit > 0);
    m_labelLimit->setString(to_string(count) + "/" + to_string(limit));

    const Lib::Buildings::Level* first = BuildingTable().GetBuildingLevel(m_typeId, 1);
    // A missing first level counts as no building time, and gets the text for being built at once.
    const int64_t time = first ? Boosts().GetBoostedConstructionTime(first->buildTime()) : 0;
    m_labelTime->setString(time > 0 ? formatTime(time) : tr("T_BUILT_AT_ONCE"));

    // Has to be set before ShowTerms and UpdateMarkerNew, as both may read it.
    m_available = village.CanHaveMoreBuildings(m_typeId);
    ShowTerms(first, count, limit);
    UpdateMarkerNew();
    // The cost is noted while the card is being filled, and Build passes on this same value, even
    // if the cost has changed by then.
    if (m_available)
        m_shownCost = Shop().GetBuyBuildingCost(m_typeId);
    else
        RenderDisabled();
    if (!tutor::Enabled())
        return;
    // For type 5 the anchor is named "Item5", the name UpdateMarkerNew asks about.
    auto* anchor = GuiCustomElementAnchor::create(c_window, "Item" + to_string(m_typeId));
    anchor->SetRef(this);
    addChild(anchor);
}

void BuildingCard::SetEnabled(bool enabled)
{
    if (enabled)
        return;
    // Cleared before the marker is updated, since the marker shows only on an available card.
    m_available = false;
    RenderDisabled();
    UpdateMarkerNew();
}

void BuildingCard::RenderDisabled()
{
    SetGrey(true);
    m_nodeTime->setVisible(false);
}

void BuildingCard::UpdateMarkerNew()
{
    // During the tutorial type 5 counts as new if "Item5" is enabled and either the card is on
    // sale or "New5" is enabled too. Otherwise the markers manager decides.
    const auto isTaught = [this](const char* element) {
        return SimpleGuiElement::IsEnabled(c_window, element + to_string(m_typeId));
    };
    const bool isNew = tutor::Enabled() ? isTaught("Item") && (IsOnSale() || isTaught("New"))
                                        : Sl::Get<BuildMarkersManager>()->IsNew(m_typeId);
    if (Node* marker = m_labelNew->parent())
        marker->setVisible(isNew && m_available);
}

void BuildingCard::OnTap()
{
    if (!m_available)
        return;
    Report("tap on lot");
    // Build takes the card out of the shop and closes the dialogs, so it waits for the scheduler
    // instead of running within the tap.
    scheduleOnce([this](float) { Build(); }, 0, "ShopItem : build building");
}

void BuildingCard::Build()
{
    GuiLayer* hud = GuiLayer::GetActive();
    HomeMapLayer* map = gc()->GetHomeMapLayer();
    // Checked again here because the card may have begun to move, or the home screen may have
    // gone, since the tap.
    if (!hud || !map || m_busy)
        return;
    Shop().ExpectNewBuildingCost(m_shownCost);
    hud->HideBuildingSelector();
    // The card has to hang on the map before the dialogs close, or it would go down with the shop.
    LeaveShop(*map, c_aboveTheVillage);
    Dialogs().CloseAllDialogs();

    const Vec2 cell = gc()->GetHomeMap()->GetBuildPlace(m_typeId, map->GetHighlight());
    // A negative coordinate means that no free place was found. A card on sale then flies to the
    // cell at the current map position instead; another card fades out with a hint.
    if (cell.x >= 0 && cell.y >= 0)
        FlyToCell(cell);
    else if (IsOnSale())
        FlyToCell(Isometry::IsoPositionFor(map->IsoOfCurrentPos()));
    else
        FadeForLackOfRoom();
}

void BuildingCard::FlyToCell(const Vec2& cell)
{
    OnFlight();
    const Lib::Buildings::Type& type = *BuildingTable().GetBuildingType(m_typeId);
    const float scale = 1 / m_view->scale(); // at which the picture is as large as the building will be
    // The target is the middle of the building's ground: a 3 by 3 building at cell (10, 12) is
    // centred on (11.5, 13.5). The second argument is the picture's anchor in the card's own
    // space, so the picture lands there and not the card's corner.
    FlyTo(Isometry::PositionForIsoAt(cell + Vec2(type.width(), type.height()) * 0.5f),
          toNode(m_view->toWorldFromAnchor({})), scale);

    // The bounce takes 0.1 + 0.2 seconds, which the delay of 0.3 in the sequence below waits out
    // before landing.
    const auto bounce = [this] {
        m_nodeArtHolder->runAction(Sequence::create(ScaleTo::create(0.1f, 1.3f), ScaleTo::create(0.2f, 1)));
    };
    // The home screen is told of the building while the picture is still there; the picture then
    // fades for 0.2 seconds, and the card removes itself after the same time.
    const auto land = [this] {
        if (GuiLayer* hud = GuiLayer::GetActive())
            hud->OnBuild(m_typeId);
        m_nodeArtHolder->runAction(RecursiveFadeTo::create(0.2f, 0));
    };
    runAction(Sequence::create(TakeOff(), easeIn(ScaleTo::create(0.5f, scale), 1.5f), Call::create(bounce),
                               Delay::create(0.3f), Call::create(land), Delay::create(0.2f), RemoveSelf::create()));
}

void BuildingCard::FadeForLackOfRoom()
{
    const auto fade = [this] { m_nodeArtHolder->runAction(RecursiveFadeTo::create(0.5f, 0)); };
    // The 0.6 seconds outlast the fade of 0.5, so the hint comes up once the picture is gone.
    runAction(Sequence::create(TakeOff(), Call::create(fade), Delay::create(0.6f), Call::create(SuggestMakingRoom),
                               RemoveSelf::create()));
}

// At the usual price

ShopItem* ShopItem::CreateAndFill(int typeId)
{
    return Make<ShopItem>("shop_item_new.ccbi", typeId);
}

void ShopItem::ShowTerms(const Lib::Buildings::Level* level, int count, int limit)
{
    // Reset first, because the paths without a boosted price leave it alone, and onClick and
    // OnFlight rely on it.
    m_costBoosted = false;
    // A limit of 0 means that the type isn't unlocked yet, so the card names what would bring it.
    // With a limit above 0 it says that the limit is reached, if the count equals it.
    if (!m_available && limit == 0)
        return ShowRemark(RequirementOf(m_typeId));
    if (!m_available)
        return ShowRemark(limit == count ? tr("T_REACHED_LIMIT_BUILDINGS") : "");

    const ResourceMap price = utils::gift::ResourceMapFromFlat(PriceOf(level));
    // A price of one unit of a single resource marks a building already won. If the player holds 3
    // of that resource, the card shows the free text with x3.
    m_free = price.size() == 1 && price.begin()->second == 1; // the one piece is the building itself
    if (m_free)
        ShowRemark(tr("G_DECOR_FREE") + " x" + to_string(gc()->GetGameInfo().GetResource(price.begin()->first)));
    else if (IsBuilder()) // an event may lower the price of one for whom no sale is announced
        ShowPrice(Shop().GetBuyBuildingCost(m_typeId), PlayerResources());
    else if (!price.empty())
        ShowPrice(Boosts().GetBoostedConstructionCost(PriceOf(level), m_costBoosted), PlayerResources());
}

void ShopItem::ShowRemark(const std::string& text)
{
    UpdateLabel(m_labelRequirement, text);
    m_labelRequirement->setVisible(true);
}

void ShopItem::Blink()
{
    m_spriteHighlight->setVisible(true);
    m_spriteHighlight->setOpacity(0);
    // One round takes 0.2 + 0.4 + 0.5 = 1.1 seconds, so the two end after 2.2. The highlight ends
    // at opacity 0 but stays visible as a node.
    m_spriteHighlight->runAction(
        Repeat::create(Sequence::create(Delay::create(0.2f), FadeTo::create(0.4f, 64), FadeTo::create(0.5f, 0)), 2));
}

void ShopItem::onClick(Touch* touch)
{
    // With a boosted price the shop has to confirm the boost first; if it doesn't, the whole click
    // is dropped before the base class sees it.
    if (!m_costBoosted || Shop().CheckExpectedNewBuildingBoost())
        BuildingCard::onClick(touch);
}

void ShopItem::OnTap()
{
    // Ends a blink still running, so that the highlight doesn't travel with the card.
    m_spriteHighlight->stopAllActions();
    m_spriteHighlight->setVisible(false);
    BuildingCard::OnTap();
}

// FlyToCell calls this before the card moves; a card that fades for lack of room never gets here.
void ShopItem::OnFlight()
{
    if (!m_costBoosted)
        Shop().ExpectNewBuildingBoost(-1);
}

// The present of an event

GiftBuildingShopItem* GiftBuildingShopItem::CreateAndFill(int typeId)
{
    const int64_t dueDate = Sl::Get<GiftBuildingsManager>()->GetDueDate();
    // Without a due date the card isn't created at all. The same date then drives the countdown.
    auto* card = dueDate > 0 ? Make<GiftBuildingShopItem>("shop_item_gift_building.ccbi", typeId) : nullptr;
    if (card)
        card->SetDueDate(dueDate);
    return card;
}

void GiftBuildingShopItem::OnStarted()
{
    // The button gets a function and not a value, so it can ask which side of the card is showing
    // now.
    LootboxButton::CreateInside(m_nodeLootbox.GetNode(), "giftBuilding", [this] { return m_infoShown; });
}

void GiftBuildingShopItem::SetDueDate(int64_t dueDate)
{
    UpdateLabel(m_labelDueDateCaption, tr("T_NY_2019_DUE_DATE"));
    UpdateLabel(m_labelDueDate, "0");
    // At the end the card stays in its tab, grey and without its marker.
    Countdown{.end = dueDate, .onEnd = [this] { SetEnabled(false); }, .format = Countdown::Words}.Run(m_labelDueDate);
}

// A builder on sale

ShopItemAction* ShopItemAction::CreateAndFill(int typeId)
{
    return Make<ShopItemAction>("shop_item_action.ccbi", typeId);
}

void ShopItemAction::ShowTerms(const Lib::Buildings::Level* level, int, int)
{
    const int64_t usual = PriceOf(level) ? utils::gift::GetResourceValue(PriceOf(level), c_resourceStarMoney, true) : 0;
    const BuilderSalePromoEventData* sale = Sl::Get<SaleDayManager>()->GetActiveBuilderSaleData();
    // A sale priced in another resource is ignored: the usual price is shown, and the discount
    // stays hidden.
    const int64_t price =
        sale && sale->upgradeCost.resourceId == c_resourceStarMoney ? sale->upgradeCost.amount : usual;
    UpdateLabel(m_labelPrice, FormatGrouped(price));
    UpdateLabel(m_labelPriceOld, FormatGrouped(usual));
    CentreRow(m_spriteRuby.GetNode(), m_labelPrice.GetNode());
    UpdateLabel(m_labelDiscountText, tr("T_SALE"));
    // The division rounds down, so the discount rounds up: 299 instead of 499 gives 100 - 59 =
    // 41%. A usual price of 0 is caught to avoid dividing by it.
    UpdateLabel(m_labelDiscountPercent, to_string(usual > 0 ? 100 - price * 100 / usual : 100) + "%");
    m_nodeDiscount->setVisible(price < usual);
    m_nodePriceOld->setVisible(price < usual);

    schedule([this](float) { UpdateTimer(); }, c_saleTimer, 0.5f);
    // The first tick comes after half a second; this call fills the label until then.
    UpdateTimer();
}

void ShopItemAction::UpdateTimer()
{
    const int64_t left = Sl::Get<SaleDayManager>()->GetBuilderSaleTime();
    // When the time is up but the card is busy or the sale still counts as active, nothing
    // happens, and the next tick tries again.
    if (left > 0)
        UpdateLabel(m_labelTimeLeft, formatTime(left));
    else if (!m_busy && !Sl::Get<SaleDayManager>()->IsBuilderSaleActive()) // the end of a flip would wake it again
        EndSale();
}

void ShopItemAction::EndSale()
{
    // Marks the card as leaving; with the timer stopped as well, the ending can't start twice.
    m_busy = true;
    unschedule(c_saleTimer);
    m_spriteSplash->runAction(easeIn(FadeIn::create(0.15f), 2));
    // Runs after 0.05 + 0.1 seconds, just when the splash has faded in fully, so the lot
    // disappears and the replacement is called for behind it. The card itself is hidden
    // afterwards, not removed.
    const auto giveWay = [this] {
        m_nodeLot->setVisible(false);
        m_spriteSplash->runAction(easeOut(FadeOut::create(0.1f), 2));
        m_actionCanceled.Call();
    };
    runAction(Sequence::create(easeIn(ScaleBy::create(0.05f, 0.98f), 2), easeIn(ScaleBy::create(0.1f, 1.03f), 2),
                               Call::create(giveWay), Delay::create(0.2f), Hide::create()));
}
