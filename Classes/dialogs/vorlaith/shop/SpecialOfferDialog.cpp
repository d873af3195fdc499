/*
 * Shows the ad network's offers as a row of pages, one offer to a page. OnOffersChanged copies the
 * network's list into m_offers and reloads the table, which asks tableCellAtIndex for cells; each
 * cell's item then fetches its picture through the dialog's one image manager. m_page holds the
 * page to show: Turn changes it, OffsetOfPage converts it to a scroll offset, and ShowCurrentItem
 * slides there. Closing the dialog ends the picture requests and empties their cache.
 */
#include "dialogs/vorlaith/shop/SpecialOfferDialog.h"

#include "ads/AdController.h"
#include "ads/NativeOffers.h"
#include "ads/OfferwallButton.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Strips.h"
#include "game_logic/controller/GameController.h"
#include "platform/PlatformUtils.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"

CCB_CLASS(SpecialOfferDialog);
CCB_CLASS(SpecialOfferItem);

namespace
{
void Spin(const CCBMember<engine::Sprite>& loader, bool spins)
{
    // Stopped first even when it is to spin, so that repeated calls for one item don't pile up
    // spin actions.
    loader->stopAllActions();
    loader->setVisible(spins);
    if (spins)
        motion::Spin(loader, 1);
}
} // namespace

void SpecialOfferItem::SetData(const Offer& offer, const std::string& currency)
{
    m_offer = offer;
    m_labelTitle->setString(offer.title);
    m_labelDescription->setString(offer.description);
    UpdateLabel(m_labelButton, tr("T_EARN") + " " + FormatGrouped(offer.rewards) + " " + currency);
    LoggerDoLog(ILogger::Info, "Vorlaith", "SpecialOfferItem thumb url: %s", offer.iconUrl.c_str());
    LoggerDoLog(ILogger::Info, "Vorlaith", "SpecialOfferItem link url: %s", offer.clickUrl.c_str());
    LoggerDoLog(ILogger::Info, "Vorlaith", "SpecialOfferItem offer id: %lld", static_cast<long long>(offer.offerId));

    // An item can be given another offer, so the last offer's picture and its wait for an answer
    // are dropped first.
    m_nodeForIcon->removeAllChildren();
    m_imageConnection = {};
    // Without a manager or a picture address the texts above still stand; only the picture and the
    // spinner are left out.
    const bool loads =
        QX_ASSERT(m_images, "Loading offer before setting remoteImagesManager") && !offer.iconUrl.empty();
    Spin(m_spriteLoader, loads);
    if (!loads)
        return;
    // Connected before the request, so that an answer given during the call below isn't missed.
    m_imageConnection = m_images->GetImageLoadedConnection().Connect(
        [this](const std::string& url, engine::SpriteFrame* picture) { OnRemoteImageSignal(url, picture); });
    m_images->GetOrRequestSprite(offer.iconUrl);
}

void SpecialOfferItem::OnRemoteImageSignal(const std::string& url, engine::SpriteFrame* picture)
{
    // The manager serves all items of the dialog, so answers for other offers arrive here too.
    if (url != m_offer.iconUrl)
        return;
    m_imageConnection = {};
    if (!picture)
        return;
    Spin(m_spriteLoader, false);
    auto* icon = engine::Sprite::createWithFrame(picture);
    const engine::Size &room = m_nodeForIcon->contentSize(), &size = icon->contentSize();
    // The larger ratio makes the picture cover the whole room. For a room of 100 x 100 and a
    // picture of 200 x 100 the ratios are 0.5 and 1; scale 1 fills the height and lets the width
    // stick out, where 0.5 would leave gaps.
    icon->setScale(std::max(room.width / size.width, room.height / size.height));
    Layout::AddAndCenterInParent(m_nodeForIcon.GetNode(), icon);
}

void SpecialOfferItem::OnButton()
{
    if (m_offer.clickUrl.empty())
        return;
    // Reported before the link is opened, since that may take the player out of the game.
    gc()->GetStatManager()->Event("specialOfferEarn", {{"offerId", std::to_string(m_offer.offerId)}});
    Ad::Controller()->SendLog(Ad::Log::Click, Ad::Format::Offerwall, "mapNative");
    utils::sound::PlayClickSound();
    PlatformUtils::Platform::OpenForeignUrl(m_offer.clickUrl);
}

void SpecialOfferDialog::Show()
{
    // The opening is logged only when a window was really created, not when this one is already on
    // top.
    if (auto* dialog = Dialogs().CreateUnlessCurrent<SpecialOfferDialog>("special_offer_dialog.ccbi"))
    {
        Ad::Controller()->SendLog(Ad::Log::Open, Ad::Format::Offerwall, "mapNative");
        Dialogs().PushDialog(dialog);
    }
}

void SpecialOfferDialog::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_SPECIAL_OFFER"));
    UpdateLabel(m_labelToOfferwall, tr("T_OPEN_OFFERWALL"));
    m_nodeOfferwall->setVisible(Ad::Controller()->IsOfferwallEnabled());
    // Source and delegate must be set before OnOffersChanged, whose reload asks them for cells.
    m_tableViewOffers->setSource(this);
    m_tableViewOffers->setTableDelegate(this);
    // With dragging off, pages turn through the arrows, which keeps m_page in step with what is
    // seen.
    m_tableViewOffers->setScrollingEnabled(false);

    m_offersReceived = OfferNetwork().GetOfferReceivedConnection().Connect([this] { OnOffersChanged(); });
    OnOffersChanged();
    // Opens at the furthest offer seen so far. With 5 offers and index 3 that is page 3; if only 3
    // offers are left, 3 is out of range and it starts at 0.
    const int furthest = int(OfferNetwork().GetMaxShownOfferIndex());
    m_page = furthest < Count() ? furthest : 0;
    // OnOffersChanged has just begun a slide to page 0; it is stopped so that the window opens at
    // its page without moving.
    m_tableViewOffers->stopScrolling();
    m_tableViewOffers->setContentOffset(OffsetOfPage());
}

void SpecialOfferDialog::OnAdded()
{
    gc()->GetStatManager()->Event("specialOffersOpen");
}

/// Without any the window waits while more are loading, and else closes.
void SpecialOfferDialog::OnOffersChanged()
{
    m_offers = OfferNetwork().GetOffers();
    const bool loading = OfferNetwork().IsOffersLoading();
    // The offset is kept across the reload, so that ShowCurrentItem slides from where the player
    // was.
    const engine::Vec2 offset = m_tableViewOffers->contentOffset();
    m_tableViewOffers->reload();
    m_tableViewOffers->setContentOffset(offset);
    Spin(m_spriteLoader, m_offers.empty() && loading);
    // The list may have shrunk: page 4 of 3 offers becomes 2. For an empty list min gives -1, and
    // max brings it back to 0.
    m_page = std::max(0, std::min(m_page, Count() - 1));
    ShowCurrentItem();
    if (!QX_ASSERT(loading || !m_offers.empty(), "Dont show special offers window if there are no special offers"))
        Close();
}

// Pages lie side by side, each as wide as the view, and the content moves left: page 2 at a width
// of 300 is at x = -600. The height is left as it is.
engine::Vec2 SpecialOfferDialog::OffsetOfPage() const
{
    return {-float(m_page) * m_tableViewOffers->viewSize().width, m_tableViewOffers->contentOffset().y};
}

void SpecialOfferDialog::ShowCurrentItem()
{
    m_tableViewOffers->stopScrolling();
    m_tableViewOffers->setContentOffsetInDuration(OffsetOfPage(), 0.3f);
}

// Does nothing at either end, not even a report. The network is told the new page, from which
// OnLoaded picks its start the next time.
void SpecialOfferDialog::Turn(int by, const char* direction)
{
    if (m_page + by < 0 || m_page + by >= Count())
        return;
    m_page += by;
    OfferNetwork().NotifyShownOfferIndex(size_t(m_page));
    gc()->GetStatManager()->Event("specialOffersScroll", {{"direction", direction}});
    ShowCurrentItem();
}

void SpecialOfferDialog::OnLeft()
{
    Turn(-1, "left");
}

void SpecialOfferDialog::OnRight()
{
    Turn(1, "right");
}

engine::TableCell* SpecialOfferDialog::tableCellAtIndex(engine::TableView* table, int index)
{
    auto* cell = ScrollItemCell<SpecialOfferItem>::Take(table, "special_offer_item.ccbi", table->viewSize());
    if (!cell)
        return nullptr;
    // The manager goes in before the data, because SetData starts loading at once. The index fits
    // m_offers because every change of that list is followed by a reload.
    cell->GetItem()->SetRemoteImagesManager(&m_images);
    cell->GetItem()->SetData(m_offers[size_t(index)], OfferNetwork().GetCurrency());
    return cell;
}

void SpecialOfferDialog::scrollViewDidScroll(engine::ScrollView* view)
{
    // The arrows follow the real offset, not m_page; a rest of up to 1 counts as the end, so
    // rounding doesn't leave an arrow showing.
    m_buttonLeft->setVisible(HiddenAtLeft(*view) > 1);
    m_buttonRight->setVisible(HiddenAtRight(*view) > 1);
}

void SpecialOfferDialog::OnOfferwall()
{
    // Asked again, since the offer wall may have been switched off after OnLoaded showed the
    // button.
    if (!Ad::Controller()->IsOfferwallEnabled())
        return;
    gc()->GetStatManager()->Event("freeGems", {{"from", "specialOfferWindow"}});
    Ad::Controller()->SendLog(Ad::Log::Impression, Ad::Format::Offerwall, "nativeWindow", "regularOfferwall");
    m_offerwallClosed = ShowOffersFrom(*m_buttonOfferwall, Ad::Placement::HomeScreen);
}

void SpecialOfferDialog::OnCloseInternal()
{
    gc()->GetStatManager()->Event("specialOffersClose");
    // Requests stop before the cache is cleared, so that no late answer fills it again.
    m_images.StopAllRequests();
    m_images.ClearAllDataInCache();
}
