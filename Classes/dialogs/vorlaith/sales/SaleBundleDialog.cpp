/*
 * Sells a bundle, either a numbered one or a big one known by its type. SetBundle or SetBigBundle
 * gathers the data and must succeed before Open reports and pushes the window; both end in Fill,
 * which sorts the rewards, builds the tiles and starts listening to the store. From then on a
 * check each second keeps the buttons in step with the purchase and closes the window when the
 * offer is gone. The store's answer sets m_isResultDue, which halts these checks until
 * OnBundleBought has dealt with it or TakeNextStep has handed the follow-up to a caller.
 */
#include "dialogs/vorlaith/sales/SaleBundleDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/perks/GuiAction.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

using namespace engine;
using std::to_string;

CCB_CLASS(SaleBundleDialog);

namespace
{
constexpr const char* c_layout = "sale_bundle_dialog.ccbi";
// The keys name scheduled calls, so that they can be cancelled before they run.
constexpr const char* c_timeoutKey = "SaleBundleDialog::OnBuy";
constexpr const char* c_resultKey = "result";

// Returns false so that a caller can report and give up in one statement. The Show methods then
// return null without pushing the window.
bool Fail(const std::string& reason)
{
    QX_ASSERT(false, "SaleBundleDialog: %s", reason.c_str());
    return false;
}

/// Makes the tile of any reward but the first. They get smaller down the list.
SaleBundleItemBase* CreateTile(size_t position)
{
    // Position 0 is the tile that the window already contains. Position 1 gets the big one, 2 the
    // middle one, and all from 3 on the small one.
    if (position == 1)
        return Dialogs().Create<SaleBundleItemBig>("sale_bundle_item_big.ccbi");
    auto* row = Dialogs().Create<SaleBundleItem>(position == 2 ? "sale_bundle_item_mid.ccbi" : "sale_bundle_item.ccbi");
    if (row)
        row->SetIsOdd(position % 2 == 0);
    // May be null when the layout could not be created; SetSortedReward then leaves the tile out.
    return row;
}
} // namespace

// Opening

SaleBundleDialog* SaleBundleDialog::CreateEmpty()
{
    return Dialogs().Create<SaleBundleDialog>(c_layout);
}

SaleBundleDialog* SaleBundleDialog::ShowBundleDialog(int bundleId, const std::string& source)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<SaleBundleDialog>(c_layout);
    return dialog && dialog->SetBundle(bundleId) ? dialog->Open(source) : nullptr;
}

SaleBundleDialog* SaleBundleDialog::ShowBigBundleDialog(const std::string& type, const std::string& source)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<SaleBundleDialog>(c_layout);
    return dialog && dialog->SetBigBundle(type) ? dialog->Open(source) : nullptr;
}

SaleBundleDialog* SaleBundleDialog::Open(const std::string& source)
{
    // The report names the bundle, so it must come after SetBundle or SetBigBundle has stored
    // which one it is.
    Report("open", {{"from", source}});
    return Dialogs().PushDialog(this, DialogAction::CloseCurrent);
}

void SaleBundleDialog::Report(const char* action, StatManager::Parameters details) const
{
    // The details are a copy, to which the fields common to all events of this window are added.
    details["action"] = action;
    details["bundle"] = IsBig() ? "big" : to_string(m_bundleId);
    if (IsBig())
        details["type"] = m_bigBundleType;
    gc()->GetStatManager()->Event("SaleBundleDialog", details);
}

void SaleBundleDialog::OnLoaded()
{
    motion::Spin(m_spriteShine, 15);
    motion::Spin(m_spriteWait, 1);
    UpdateLabel(m_labelBenefitText, tr("T_BUNDLE_YOUR_BENEFIT"));
    ReplaceWithRichText(m_labelBestDealText.GetNode())->SetText(tr("T_BUNDLE_BEST_DEAL"));
}

void SaleBundleDialog::OnClose()
{
    Report("close_button_pressed");
    Close();
}

// Filling

bool SaleBundleDialog::SetBundle(int bundleId)
{
    // The offer is put together from three sources: the rules with the featured gifts, the billing
    // lot with the rewards, and the running bundle with its end time. All are checked before
    // anything in the window changes.
    const auto rules = SaleBundleTable().GetBundle(bundleId);
    if (!rules)
        return Fail("Cant find SaleBundleLib bundle (" + to_string(bundleId) + ")");
    const auto lot = BillingTable().GetLot(rules->billingId);
    if (!lot)
        return Fail("Cant find BillingLib lot (" + to_string(rules->billingId) + ")");
    const auto bundle = SaleBundles().GetBundle(bundleId);
    if (!bundle)
        return Fail("Bundle (" + to_string(bundleId) + ") not found in SaleBundleManager");

    m_bundleId = bundleId;
    InitWithColor(SaleBundleTable().GetBundleColor(), SaleBundles().GetBundleDecorElementIndex(bundleId));
    UpdateLabel(m_labelTitle, tr("T_BUNDLE_TITLE_1"));
    UpdateLabel(m_labelBenefitValue, to_string(rules->bonusPercent) + "%");
    // Refers to local data, which is fine because Fill uses the rank for sorting and doesn't keep
    // it.
    const Rank rank = [&](const Gift& gift) {
        return bundles::GetPriority(gift, rules->firstViewGift, rules->secondViewGift);
    };
    return Fill(*lot, lot->additionalReward, rank, bundle->endTime);
}

bool SaleBundleDialog::SetBigBundle(const std::string& type)
{
    const auto bundle = SaleBundles().GetBigBundle(type);
    if (!bundle)
        return Fail("There are no bigbundle in SaleBundleManager");
    if (!bundle->billing)
        return Fail("Cant find billing lot in big bundle");

    // Stored first, as it is what Report, IsOnOffer and DoNextStep later find the bundle by.
    m_bigBundleType = type;
    InitWithColor(SaleBundleTable().GetBigBundleColor(SaleBundles().GetBigBundleColorIndex(type)),
                  SaleBundles().GetBigBundleDecorElementIndex(type));
    // A hidden bundle can be looked at but not bought. The later checks change just the visibility
    // of the button, so it stays disabled.
    if (bundle->IsHidden())
    {
        renderGrey(m_buttonBuy.GetNode(), true);
        m_buttonBuy->setEnabled(false);
    }

    const auto known = SaleBundleTable().GetBigBundle(type);
    // A type without an entry gets a default look, so the code below needs no second path for it.
    const Lib::BigBundleConfig look = known ? *known : Lib::BigBundleConfig();
    UpdateLabel(m_labelTitle,
                tr(look.title.empty() ? "T_BIG_BUNDLE_TITLE_" + to_string(SaleBundles().GetBigBundleTitleId(type))
                                      : look.title));
    // A negative profit means that the design data sets none, and the manager's figure is used.
    // Zero is a real value, and hides the number.
    const int benefit = look.profit >= 0 ? look.profit : SaleBundles().GetBigBundleBeneficium(type);
    UpdateLabel(m_labelBenefitValue, to_string(benefit) + "%");
    m_labelBenefitValue->setVisible(benefit != 0);
    if (!look.header.empty())
        UpdateLabel(m_labelBenefitText, tr(look.header));

    const Rank rank = [&](const Gift& gift) {
        // An order set for this very bundle wins over the general one by kind.
        return look.HasOrders() ? look.GetOrder(gift.type, gift.id) : bundles::GetPriority(gift);
    };
    return Fill(*bundle->billing, bundle->rewards, rank, bundle->endTime);
}

void SaleBundleDialog::InitWithColor(const Lib::BundleColor& color, int decorIndex)
{
    for (const char* name : {"m_spriteColorBgTop", "m_spriteColorBgBot"})
        GetElement(name)->setColor(color.background);
    for (const char* name : {"m_spriteColorRibbon", "m_spriteColorScrollBg"})
        GetElement(name)->setColor(color.scroll);
    GetElement("m_spriteColorTimetBg")->setColor(IsBig() ? color.scroll : color.background);
    m_itemColor = color.scroll;

    constexpr unsigned c_decors = 4;
    // The remainder is taken unsigned, so exactly one pair of decorations shows whatever the
    // index: 5 gives pair 1, and -1 gives pair 3.
    for (unsigned i = 0; i < c_decors; ++i)
        for (const char* side : {"m_spriteDecorLeft", "m_spriteDecorRight"})
            GetElement(side + to_string(i))->setVisible(i == unsigned(decorIndex) % c_decors);
}

bool SaleBundleDialog::Fill(const Lib::StoreLot& lot, std::vector<Gift> rewards, const Rank& rank, int64_t endTime)
{
    IStoreController& store = Store();
    // The store supplies the price for the button, so a lot that it doesn't know can't be offered.
    const LotViewData* view = store.GetStoreLot(lot.storeLot);
    if (!view)
        return Fail("Cant find StoreController lot (" + lot.storeLot + ")");
    // The first tile needs a reward, and SetSortedReward takes the front of the list without
    // asking.
    if (rewards.empty())
        return Fail("Reward for billing (" + to_string(lot.id) + ") is empty");

    m_storeProductId = lot.storeLot;
    UpdateLabel(m_labelScrollHint, tr("T_BUNDLE_GET_ITEMS", rewards.size()));
    UpdateLabel(m_labelButton, tr("T_BUNDLE_BUY_NOW", view->price));
    // Lower ranks come first, and within a rank the higher id: of units 2 and 6, unit 6 leads. The
    // front of the sorted list becomes the large tile.
    std::ranges::sort(rewards, {}, [&](const Gift& gift) { return std::pair(rank(gift), -gift.id); });
    SetSortedReward(rewards);

    // The manager hears the store too, perhaps after this window.
    m_lotBoughtConnection =
        store.GetLotBoughtSignal().Connect([this](const std::string& product, bool success, const GiftReward&) {
            // The signal reports purchases of all products, so those of other lots are skipped.
            if (product != m_storeProductId)
                return;
            // The flag is set at once to stop the checks, while the handling waits for the
            // scheduler. This lets the other listeners of the signal finish before the window acts
            // and closes.
            m_isResultDue = true;
            scheduleOnce([this, success](float) { OnBundleBought(success); }, 0, c_resultKey);
        });
    UpdateLabel(m_labelTimerValue, "0");
    Countdown{.end = endTime, .format = Countdown::ClockUpToADay}.Run(m_labelTimerValue);
    schedule([this](float) { CheckTransactionInProgress(); }, "Update", 1);
    // Sets the buttons right away instead of after the first second.
    CheckTransactionInProgress();
    return true;
}

void SaleBundleDialog::SetSortedReward(const std::vector<Gift>& rewards)
{
    m_saleBundleItemFirst->SetReward(rewards.front());
    // Starts over with the large tile. The others are added from the bottom up, so this list is
    // not in the order on screen.
    m_items = {m_saleBundleItemFirst.GetNode()};

    const Size view = m_scrollView->viewSize();
    float height = 0;
    // The height grows with each tile, and a tile is placed by its centre. Two tiles of 100 and
    // 150 have their centres at 50 and 175 and give a height of 250. A tile that could not be made
    // leaves no gap.
    for (size_t position = rewards.size() - 1; position > 0; --position) // from the bottom up
    {
        SaleBundleItemBase* tile = CreateTile(position);
        if (!tile)
            continue;
        tile->SetReward(rewards[position]);
        tile->SetItemColor(m_itemColor);
        tile->setPosition(view.width / 2, height + tile->contentSize().height / 2);
        m_scrollView->addChild(tile);
        m_items.push_back(tile);
        height += tile->contentSize().height;
    }
    m_scrollView->setContentSize({view.width, height});
    // Shows the top of the list. A height of 900 in a view of 600 gives -300; a short list of 400
    // gives 200, which keeps it at the upper edge, and it doesn't scroll.
    m_scrollView->setContentOffset({0, view.height - height});
    m_scrollView->setScrollingEnabled(height > view.height);
}

// Waiting and buying

/// Whether the bundle is still on sale. One that is being bought stays beyond its time.
bool SaleBundleDialog::IsOnOffer() const
{
    return IsBig() ? bool(SaleBundles().GetBigBundle(m_bigBundleType)) : bool(SaleBundles().GetBundle(m_bundleId));
}

void SaleBundleDialog::CheckTransactionInProgress()
{
    // The offer may already be gone once the result is in. Closing here would skip the next step.
    if (m_isResultDue)
        return;
    if (!IsOnOffer())
        return Close();

    // A purchase that an earlier run of the game began locks the offer for a while.
    const bool isUnderWay = SaleBundles().IsTransactionInProgress();
    const int64_t unlockTime = IsBig() ? SaleBundles().GetBigBundleUnlockTimestamp(m_bigBundleType)
                                       : SaleBundles().GetBundleUnlockTimestamp(m_bundleId);
    // The button needs both: no purchase under way, and less than a second left of the lock.
    const bool isReady = !isUnderWay && gc()->GetTimeLeft(unlockTime) < 1;
    m_buttonBuy->setVisible(isReady);
    m_nodeWait->setVisible(!isReady);
    // What follows is for a change of state alone. Without this, the timeout would be scheduled
    // anew each second.
    if (std::exchange(m_isWaiting, isUnderWay) == isUnderWay)
        return;

    m_buttonClose->setVisible(!isUnderWay);
    if (!isUnderWay)
        return unschedule(c_timeoutKey);
    // If the store stays silent for too long, the player gets the close button back. The purchase
    // still counts as under way, so the buy button remains hidden.
    const auto unlockClose = [this](float) {
        Report("unlocking_close_button", {{"reason", "purchase_response_timeout"}});
        m_buttonClose->setVisible(true);
    };
    scheduleOnce(unlockClose, float(SaleBundleTable().GetPurchaseResponseTimeout()), c_timeoutKey);
}

void SaleBundleDialog::OnBuy()
{
    if (m_isResultDue)
        return;
    Report("buy_button_pressed");
    // The offer may have ended since the last check. Nothing is bought then, and the check below
    // closes the window.
    if (IsOnOffer() && IsBig())
        SaleBundles().BuyBigBundle(m_bigBundleType);
    else if (IsOnOffer())
        SaleBundles().BuyBundle(m_bundleId);
    CheckTransactionInProgress();
}

void SaleBundleDialog::OnBundleBought(bool success)
{
    if (!success)
    {
        // Cleared first, since the check returns early while a result is due; it then brings the
        // buttons back or closes the window.
        m_isResultDue = false;
        return CheckTransactionInProgress();
    }
    // Comes before closing because AnimateFarm takes pictures, and their places on screen, from
    // the tiles of this window.
    DoNextStep();
    Close();
}

// Hands what comes after the purchase to a caller, who decides when it happens. Gives null when no
// result has arrived.
std::function<void()> SaleBundleDialog::TakeNextStep()
{
    if (!m_isResultDue)
        return nullptr;
    // Otherwise OnBundleBought would carry out the same step a second time.
    unschedule(c_resultKey);
    // The reference keeps the window and its tiles alive for as long as the function is held.
    return [window = RefPtr<SaleBundleDialog>(this)] { window->DoNextStep(); };
}

void SaleBundleDialog::DoNextStep()
{
    // A big bundle may name an action to follow it, which replaces the flight of the decor.
    if (const auto look = IsBig() ? SaleBundleTable().GetBigBundle(m_bigBundleType) : nullptr; look && look->follow)
        look->follow->DoAction();
    else
        for (const SaleBundleItemBase* tile : m_items)
            AnimateFarm(*tile);
}

/// Decor flies to the shop, where it waits to be placed.
void SaleBundleDialog::AnimateFarm(const SaleBundleItemBase& tile)
{
    // There is nowhere to fly unless the active screen is a GuiLayer, and rewards that don't stand
    // for a building stay where they are.
    auto* home = dynamic_cast<GuiLayer*>(Dialogs().GetActiveGui());
    if (!home || !utils::gift::GetBuildingType(tile.GetReward()))
        return;
    // Holds the picture while it has no parent, since leaving the tile could otherwise destroy it.
    const RefPtr<Node> picture(tile.GetRewardNode());
    // Converted while the picture still has its parent, so that it starts its flight from the same
    // spot on screen.
    picture->setPosition(home->toNode(picture->parent()->toWorld(picture->position())));
    picture->removeFromParent();
    home->AnimateShopNewBuilding(picture.get());
}
