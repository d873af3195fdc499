/*
 * Lists the lots of premium currency in a scrolled list and starts their purchase. SelectLots
 * fills m_source once, dearest first; a few rows, each with a pointer to it, are moved along by
 * scrollViewDidScroll and given new indices. The server's amounts, clovers and purchases on their
 * way arrive by signals, which refresh the rows in place. The offer wall may have a place in the
 * header or in a row of its own, numbered 0, ahead of the lots. The window is opened through
 * ShowDialog, which first checks that the store is ready.
 */
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"

#include "ads/AdController.h"
#include "ads/OfferwallButton.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/Clovers.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/files/Store.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/village/BuilderDialogController.h"
#include "platform/FBEvents.h"
#include "utils/StatManager.h"

#include <algorithm>

CCB_CLASS(StarmoneyShop2);
CCB_CLASS(StarmoneyShop2Item);

using std::to_string;

namespace
{
constexpr int c_shopClient = 1; // of the lots that are listed here
constexpr int c_pictureCount = 6;
constexpr engine::Color3B c_highlightColor{252, 200, 11};

/// Where the offer wall's free premium currency is offered.
enum class FreePlace
{
    Nowhere,
    Header,
    FirstRow
};

// The stored group counts only while the offer wall is enabled. A player without a group gets "1",
// the header; "2" is the first row, and any other value means no place.
FreePlace GetFreePlace()
{
    const bool offerwallEnabled = Ad::Controller()->IsOfferwallEnabled();
    const std::string group = offerwallEnabled ? engine::store::get("starmoneyGroup", "1") : "";
    return group == "1" ? FreePlace::Header : group == "2" ? FreePlace::FirstRow : FreePlace::Nowhere;
}

// The parameters are a copy, so adding the action leaves the caller's map as it was.
void Report(const char* action, StatManager::Parameters parameters)
{
    parameters["action"] = action;
    gc()->GetStatManager()->Event("billingWindow", parameters);
}

void ReportLoad(const std::vector<std::string>& lots)
{
    // Builds a quoted list by hand: the lots a and b give ["a", "b"], and no lots give [].
    std::string list;
    for (const std::string& lot : lots)
        list += (list.empty() ? "\"" : ", \"") + lot + "\"";
    StatManager::Parameters parameters{{"count", to_string(lots.size())}, {"lots", "[" + list + "]"}};
    // Clovers are named only when they multiply something; a multiplier of 1 is left out.
    for (const auto& [kind, key] :
         {std::pair(CloverKind::Billing, "cloverId"), {CloverKind::NewbieBilling, "cloverId1"}})
        if (const CloverData* clover = Clovers().GetActiveClover(kind); clover && clover->multiplier > 1)
            parameters[key] = to_string(clover->typeId);
    Report("load", parameters);
}

void ReportHit(const Lib::StoreLot& lot)
{
    IFBEvents::Instance()->SendEvent("billingClicked", {{"billing", lot.storeLot}});
    StatManager::Parameters parameters{{"storeLot", lot.storeLot}, {"billingId", to_string(lot.id)}};
    if (const CloverData* clover = Clovers().GetActiveClover(CloverKind::EventBilling))
    {
        // The active clover is reported with every hit, but as "cloverId" only when it covers the
        // lot that was tapped.
        parameters["haveCloverId"] = to_string(clover->typeId);
        if (Clovers().IsCloverForLot(clover->typeId, lot.id))
            parameters["cloverId"] = to_string(clover->typeId);
    }
    Report("hit", parameters);
}

/// A tap on free premium currency. False, and no report, when the offer wall has been switched off meanwhile.
bool ReportFreeClick(const char* from, const char* placement)
{
    if (!Ad::Controller()->IsOfferwallEnabled())
        return false;
    gc()->GetStatManager()->Event("freeGems", {{"from", from}});
    Ad::Controller()->SendLog(Ad::Log::Click, Ad::Format::Offerwall, placement);
    return true;
}
} // namespace

// A row

void StarmoneyShop2Item::OnLoaded()
{
    UpdateLabel(m_labelTapjoy, tr("M_FREE_GEMS"));
    UpdateLabel(m_labelFree, tr("T_FREE_SMALL"));
    // The laid-out colours are kept because ShowMarks may dye these labels for one lot and must
    // restore them for the next.
    m_freeColor = m_labelFree->color();
    m_bonusColor = m_labelBonus->color();
    setVisible(false);
}

void StarmoneyShop2Item::SetInfo(int index)
{
    // Scrolling calls this for every row at every step; only a row whose index changed is drawn
    // anew.
    if (std::exchange(m_index, index) != index)
        Refresh();
}

const LotViewData* StarmoneyShop2Item::GetLot() const
{
    // Indices count from 1, so lot 1 is lots[0]. The free row (0), a row not yet placed (-1) and
    // rows past the end give null. The pointer stays good because the list isn't changed after
    // SelectLots.
    return m_source && m_index >= 1 && m_index <= int(m_source->lots.size()) ? &m_source->lots[m_index - 1] : nullptr;
}

void StarmoneyShop2Item::Refresh()
{
    const LotViewData* lot = GetLot();
    // The place is asked for anew here, so a free row hides when the offer wall has been switched
    // off since the window opened.
    const bool isFree = m_index == c_freeRow && GetFreePlace() == FreePlace::FirstRow;
    if (isFree)
        Ad::Controller()->SendLog(Ad::Log::Impression, Ad::Format::Offerwall, "freeGemsShopItem");
    setVisible(lot || isFree);
    m_nodeTapjoy->setVisible(isFree);
    m_nodeInfo->setVisible(lot);
    if (!lot)
        return;
    ShowPrice(*lot);
    ShowAmounts(*lot);
    ShowMarks(*lot);
}

void StarmoneyShop2Item::ShowPrice(const LotViewData& lot)
{
    const bool isOnItsWay = Store().IsOnItsWay(lot.storeLot);
    UpdateLabel(m_labelCost, isOnItsWay ? tr("T_ON_ITS_WAY") : lot.price);
    // A refresh by a signal may come within the second after a tap, so the rest has to be checked
    // here too, or it would free the button early.
    m_buttonBuy->setEnabled(!isOnItsWay && !m_isResting);
}

void StarmoneyShop2Item::ShowAmounts(const LotViewData& lot)
{
    // Pictures go by rank from the cheapest, up to 6. Of 8 lots the last row has 8 + 1 - 8 = 1,
    // row 4 has 5, and rows 1 to 3 all have 6.
    const int rank = std::min(int(m_source->lots.size()) + 1 - m_index, c_pictureCount);
    m_nodePicture->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodePicture.GetNode(), "rubies_" + to_string(rank) + ".png");

    // The base is the amount without its own bonus, and what the server told is compared with
    // that. An amount of 1200 with a bonus of 200 has a base of 1000; if the server tells 1500,
    // the row shows 1000 and "+500". A negative bonus counts as none, and until the server answers
    // the extra is 0 and hidden.
    const int64_t base = lot.amount - std::max<int64_t>(lot.bonus, 0);
    const auto told = m_source->amounts.find(lot.storeLot);
    const int64_t extra = told == m_source->amounts.end() ? 0 : told->second.amount - base;
    m_labelAmount->setString(FormatGrouped(base));
    UpdateLabel(m_labelBonus, "+" + FormatGrouped(extra));
    m_nodeBonusContainer->setVisible(extra > 0);
    // Ends a spring that is still running and leaves the bonus at full size, as the row may now
    // show another lot.
    m_nodeBonus->stopAllActions();
    m_nodeBonus->setScale(1);
    m_nodeBonus->setVisible(m_bonusShown);
}

void StarmoneyShop2Item::ShowMarks(const LotViewData& lot)
{
    const CloverData* clover = Clovers().GetActiveCloverForShop();
    // `lucky` implies that there is a clover, which lets the lines below read its colours without
    // asking again.
    const bool lucky = clover && Clovers().IsCloverForLot(clover->typeId, lot.storeLot);
    // A clover may hide the "best" marks on all lots, not just on those it covers.
    const bool best = (lot.bestPrice || lot.bestBuy) && !(clover && clover->hideBest);
    const bool dyesText = lucky && !clover->colorText.empty(), dyesBack = lucky && !clover->colorBack.empty();

    m_spriteRubySmall->setVisible(!lucky);
    m_spriteRubySmallClover->setVisible(lucky);
    m_labelBonus->setColor(dyesText ? GetColorValue(clover->colorText) : m_bonusColor);
    m_labelFree->setColor(dyesText ? GetColorValue(clover->colorText) : m_freeColor);
    m_spriteBackHighlight->setColor(dyesBack ? GetColorValue(clover->colorBack) : c_highlightColor);
    // The highlight serves both a best lot and a clover's colour, while the arrow gives way to a
    // clover on the lot.
    m_spriteBackHighlight->setVisible(best || dyesBack);
    m_nodeArrow->setVisible(best && !lucky);
    UpdateLabel(m_labelArrow, lot.bestPrice ? tr("T_BEST_VALUE") : lot.bestBuy ? tr("T_BEST_BUY") : "");
}

void StarmoneyShop2Item::AnimateBonus(float delay)
{
    // The flag also tells ShowAmounts that the bonus may be seen, so from now on later lots in
    // this row show theirs at once.
    if (std::exchange(m_bonusShown, true))
        return;
    m_nodeBonus->setVisible(true);
    m_nodeBonus->setScale(0);
    m_nodeBonus->runAction(engine::Sequence::create(
        engine::Delay::create(delay), engine::easeElasticOut(engine::ScaleTo::create(0.4f, 1), 0.6283185f)));
}

void StarmoneyShop2Item::OnBuy()
{
    utils::sound::PlayClickSound();
    const LotViewData* lot = GetLot();
    if (!lot)
        return;
    // Until the store's own window covers it: a double tap would start two purchases.
    m_isResting = true;
    m_buttonBuy->setEnabled(false);
    // Refresh is used instead of just enabling the button: by then the lot may be on its way, or
    // the row may show another one.
    const auto wake = [this](float) {
        m_isResting = false;
        Refresh();
    };
    scheduleOnce(wake, 1, "rest");
    // Only lots known to the billing table are reported; the purchase starts either way.
    if (const auto rules = BillingTable().GetLot(lot->storeLot))
        ReportHit(*rules);
    Store().BuyLot(lot->storeLot);
}

void StarmoneyShop2Item::OnTapjoy()
{
    // Nothing is shown if the offer wall is off by now.
    if (ReportFreeClick("billingLot", "freeGemsShopItem"))
        Ad::Controller()->ShowOffers(Ad::Placement::IapStore);
}

// The shop

void StarmoneyShop2::ShowForAction(std::function<void()> action, const WantedContentPacker::Ptr& packer,
                                   bool closeCurrent)
{
    // When the shop doesn't open, the action is dropped.
    if (StarmoneyShop2* shop = ShowDialogWithStatistics(packer, closeCurrent))
        shop->m_wantedAction = std::move(action);
}

StarmoneyShop2* StarmoneyShop2::ShowDialogWithStatistics(const WantedContentPacker::Ptr& packer, bool closeCurrent)
{
    if (packer && packer->GetActionType() != WantedActionType::None)
    {
        StatManager::Parameters parameters = packer->GenerateStringMap();
        // The missing amount is sent as the event's value when it is known and above 0: "25" is
        // sent as 25. If it is absent or 0, the event goes without a value.
        const auto missing = parameters.find(GetName(WantedParamType::RequiredRubies));
        if (const int amount = missing == parameters.end() ? 0 : utils::string::toNumber<int>(missing->second);
            amount > 0)
            IFBEvents::Instance()->SendEvent("noRubies", amount, parameters);
        else
            IFBEvents::Instance()->SendEvent("noRubies", parameters);
        // Added only now, so that the event above doesn't carry it. The report is sent even if the
        // store then turns out not to be ready.
        parameters["from"] = "notEnoughRubies";
        Report("open", parameters);
    }
    return ShowDialog(closeCurrent);
}

StarmoneyShop2* StarmoneyShop2::ShowDialog(bool closeCurrent)
{
    if (!CheckStoreReady())
        return nullptr;
    auto* shop = Dialogs().CreateUnlessCurrent<StarmoneyShop2>("starmoney_shop2.ccbi");
    return Dialogs().PushDialog(shop, closeCurrent ? DialogAction::CloseCurrent : DialogAction::None);
}

bool StarmoneyShop2::CheckStoreReady()
{
    if (Store().IsPopulated())
        return true;
    Store().ReportPopulateStatus();
    Tell(tr("T_SHOP_LOADING"));
    return false;
}

std::vector<std::string> StarmoneyShop2::GetLotNames()
{
    std::vector<std::string> names;
    for (const auto& [name, lot] : Store().GetLotViewMap())
        if (lot.client == c_shopClient)
            names.push_back(name);
    return names;
}

void StarmoneyShop2::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_BILLING_WINDOW_HEADER"));
    // The signals are connected before SelectLots asks for amounts and clovers, so that no answer
    // is missed. MakeRows comes last, because the height of the list depends on the number of
    // lots.
    m_connections.AddConnection(
        Store().GotLotAmountSignal().Connect([this](const auto& amounts) { OnLotAmounts(amounts); }));
    m_connections.AddConnection(Clovers().GetGotCloversSignal().Connect([this] { Refresh(); }));
    m_connections.AddConnection(Store().GetOnItsWaySignal().Connect([this] { Refresh(); }));
    SelectLots();
    SetUpOfferwallButton();
    MakeRows();
}

void StarmoneyShop2::SelectLots()
{
    const std::vector<std::string> names = GetLotNames();
    Store().RequestLotAmount(names);
    Clovers().GetClovers(); // a castle's level may have brought one
    ReportLoad(names);
    for (const std::string& name : names)
        m_source.lots.push_back(*Store().GetStoreLot(name));
    // Sorted by falling cost; lots of equal cost keep the order in which the store lists them.
    std::ranges::stable_sort(m_source.lots, std::greater(), &LotViewData::cost);
}

void StarmoneyShop2::SetUpOfferwallButton()
{
    m_nodeTapjoy->setVisible(GetFreePlace() == FreePlace::Header);
    UpdateLabel(m_labelTapjoy, tr("M_FREE_GEMS_2"));
    if (!m_nodeTapjoy->isVisible())
        return;
    Ad::Controller()->SendLog(Ad::Log::Impression, Ad::Format::Offerwall, "freeGemsOnCash");
    // The node shows that the offer wall has its place here, the button that it has something to
    // offer right now. The button is set once by hand, as the signal only tells of later changes.
    const auto show = [this](bool available) { m_buttonTapjoy->setVisible(available); };
    show(Ad::Controller()->IsOfferwallAvailable());
    m_connections.AddConnection(Ad::Controller()->GetOfferwallSignal().Connect(show));
}

void StarmoneyShop2::MakeRows()
{
    const engine::Size view = m_scroll->viewSize();
    float height = 0;
    // The first row has to exist before its height is known, hence the loop that tests at the end.
    // For a view of 500 and rows of 120 it makes 4 + 2 = 6, the most that can be partly in sight
    // at once.
    do
    {
        auto* row = Dialogs().Create<StarmoneyShop2Item>("starmoney_shop2_item.ccbi");
        height = row ? row->contentSize().height : 0;
        if (!QX_ASSERT(height > 0, "can't create dialog item"))
            return;
        row->SetLotSource(&m_source);
        row->setPositionX(view.width / 2);
        m_scroll->addChild(row);
        m_rows.push_back(row);
    } while (m_rows.size() < size_t(view.height / height) + 2);

    m_firstIndex = GetFreePlace() == FreePlace::FirstRow ? StarmoneyShop2Item::c_freeRow : 1;
    // One row for each lot, and one more with the free row: 10 lots give 10 rows from index 1, but
    // 11 from index 0.
    m_scroll->setContentSize({view.width, height * float(int(m_source.lots.size()) + 1 - m_firstIndex)});
    m_scroll->setDelegate(this);
    // The smallest offset is the top of the list. The delegate is set before it, so that a scroll
    // caused here already places the rows, which stay hidden until they get an index.
    m_scroll->setContentOffset({0, m_scroll->minOffset().y});
}

void StarmoneyShop2::scrollViewDidScroll(engine::ScrollView* view)
{
    const float height = m_rows.front()->contentSize().height, top = view->minOffset().y;
    // Counts the rows that have gone past the top. With a smallest offset of -700, an offset of
    // -460 and rows of 120 it is 240 / 120 = 2. The clamp keeps a pull beyond either end from
    // giving numbers outside the list.
    const int passed = int(std::clamp(view->contentOffset().y - top, 0.0f, std::max(0.0f, -top)) / height);
    for (int number = passed; number < passed + int(m_rows.size()); ++number)
    {
        // The remainder ties each number to a fixed row. With 6 rows, going from 0 to 1 passed
        // gives only number 6 a new row, the one that showed 0; the other five keep their lots and
        // aren't redrawn.
        StarmoneyShop2Item* row = m_rows[size_t(number) % m_rows.size()];
        row->setPositionY(view->contentSize().height - height * (float(number) + 0.5f));
        row->SetInfo(m_firstIndex + number);
    }
}

void StarmoneyShop2::OnLotAmounts(const IStoreController::LotAmounts& amounts)
{
    m_source.amounts = amounts;
    // Refresh comes first, since it stops the actions on the bonus and would cut off the springs
    // started below.
    Refresh();
    // The last row starts at once and each one before it 0.15 s later; with 6 rows the first waits
    // 0.75 s.
    for (size_t i = 0; i < m_rows.size(); ++i)
        m_rows[i]->AnimateBonus(0.15f * float(m_rows.size() - 1 - i));
}

void StarmoneyShop2::Refresh()
{
    for (StarmoneyShop2Item* row : m_rows)
        row->Refresh();
    UpdateClover();
}

void StarmoneyShop2::UpdateClover()
{
    const CloverData* clover = Clovers().GetActiveCloverForShop();
    // The tile is rebuilt only when the clover changes, as Refresh runs at every signal. 0 stands
    // for no clover.
    if ((clover ? clover->typeId : 0) == m_shownCloverId)
        return;
    m_nodeClover->removeAllChildren();
    CloverShopItem* tile = CloverShopItem::Create();
    // If no tile could be made, 0 is kept, so that the next call tries again.
    m_shownCloverId = tile ? clover->typeId : 0;
    Layout::AddAndCenterInParent(m_nodeClover.GetNode(), tile);
}

void StarmoneyShop2::OnTapjoy()
{
    if (ReportFreeClick("billingWindow", "freeGemsOnCash"))
        m_offerwallClosed = ShowOffersFrom(*m_buttonTapjoy, Ad::Placement::IapStore);
}

void StarmoneyShop2::OnClose()
{
    // The builder's delayed actions are run by the close button, not by OnCloseInternal, and
    // before the window closes.
    gc()->GetBuilderDialogController()->ProcessDelayedActions();
    Close();
}

void StarmoneyShop2::OnCloseInternal()
{
    if (m_onClose)
        m_onClose();
}
