/*
 * Plays the opening of a portal, lets the player tap through the cards and ends with an offer to
 * open it again, or without one. Show builds the window and fills the deck before it is pushed.
 * The opening animation starts the deck at its labelled frame, or a tap does so earlier. The
 * deck's empty signal or a tap that finds nothing left leads to ShowEnd, which leaves the Dealing
 * phase for good.
 */
#include "dialogs/vorlaith/heroes/shop/TavernOpenPortalDialog.h"

#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"

CCB_CLASS(TavernOpenPortalDialog);

namespace
{
// States of the button that opens the portal again.
enum Button
{
    Ready,
    Busy
};
} // namespace

void TavernOpenPortalDialog::Show(int portalId, const GiftReward& reward)
{
    // One that is open already is the one that asked for more.
    auto* dialog = HomeGuiInterface::GetInterface() ? tavern::Create<TavernOpenPortalDialog>() : nullptr;
    if (!dialog)
        return;
    dialog->SetPortal(portalId);
    dialog->m_heroPortalDeck->SetReward(reward);
    Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void TavernOpenPortalDialog::OnLoaded()
{
    m_labelTitle->setString(tr("T_YOUR_REWARD"));
    m_labelOpenNextTitle->setString(tr("T_HERO_PORTAL_BUY_MORE"));
    m_labelOpenNext->setString(tr("T_OPEN_MORE"));
    m_labelCloseTitle->setString(tr("T_HERO_PORTAL_CLOSE_TITLE"));
    m_labelButtonOk->setString(tr("T_OK"));
}

void TavernOpenPortalDialog::SetPortal(int portalId)
{
    m_portalId = portalId;
    const Lib::HeroPortalInfo* portal = HeroPortalTable().GetHeroPortalInfo(portalId);
    // Slot 1 has colour 0; an unknown portal gets that one too.
    m_rsxLinkPortal->SetPortalColorId(portal ? portal->slot - 1 : 0);
}

void TavernOpenPortalDialog::OnStarted()
{
    FillBackgound(m_spriteBg.GetNode());
    tavern::PlaySound("sound/Dialog/TavernDialog/HeroPortalBgOpen.mp3");
    m_stateNode->SetMulti(Dealing);
    tavern::Play(*m_stateNode);
    m_deckConnection = m_stateNode->GetLabledFrameConnection().Connect([this](const std::string& moment) {
        if (moment == "deck")
            Deal();
    });
    m_emptyConnection = m_heroPortalDeck->GetEmptyDeckConnection().Connect([this] { ShowEnd(); });
}

void TavernOpenPortalDialog::Deal()
{
    // Both the labelled frame and a skipping tap lead here, and the deck must be started only
    // once.
    if (!m_heroPortalDeck->HasStarted())
        m_heroPortalDeck->NextReward();
}

// Taps

void TavernOpenPortalDialog::onTouchEnded(engine::Touch*, engine::Event*)
{
    // The order matters: a running window animation takes the tap first, then the deck, and only
    // when neither has a use for it does the end come.
    if (!SkipCurrentAnim() && m_stateNode->GetMulti() == Dealing && !m_heroPortalDeck->Next())
        ShowEnd();
}

bool TavernOpenPortalDialog::SkipCurrentAnim()
{
    if (!m_stateNode->IsPlaying())
        return false;
    // Both are read before the jump, which may itself change what they tell.
    const bool isOpening = m_stateNode->GetMulti() == Dealing;
    const bool isDealt = m_heroPortalDeck->HasStarted();
    m_stateNode->SetState(m_stateNode->GetStateCount() - 1, true);
    if (!isOpening)
        return true;
    if (isDealt)
        return false; // the tap is for the cards
    // The tap came before the deck had started. It starts it and skips the first deal as well, so
    // this one tap brings the first card.
    Deal();
    m_heroPortalDeck->SkipCurrentAnim();
    return true;
}

void TavernOpenPortalDialog::onKeyBackPressed()
{
    // The back key does nothing until all cards have been dealt.
    if (m_stateNode->GetMulti() != Dealing)
        Close();
}

// The end

void TavernOpenPortalDialog::ShowEnd()
{
    // A tap on the last leaving card gets here twice: first by the deck's empty signal, then
    // because Next returns false. The second call must not play the end again.
    if (m_stateNode->GetMulti() != Dealing)
        return;
    tavern::PlaySound("sound/Dialog/TavernDialog/HeroPortalBgEndingClose.mp3");
    // ShowOffer fills the labels and the button before the set that shows them is chosen.
    m_stateNode->SetMulti(ShowOffer() ? Offer : Closed);
    tavern::Play(*m_stateNode);
}

bool TavernOpenPortalDialog::ShowOffer()
{
    const Lib::HeroPortalInfo* portal = HeroPortalTable().GetHeroPortalInfo(m_portalId);
    if (!portal || !portal->requirements.MeetsRequirements())
        return false;
    const bool isForMoney = portal->billingId > 0;
    if (isForMoney)
    {
        const LotViewData* lot = Store().GetStoreLot(portal->billingId);
        // Without a store lot there is no price to show, so the window ends without an offer.
        if (!lot)
            return false;
        m_labelCost->setString(lot->price);
    }
    m_labelScrollCost->setString(std::to_string(portal->openCost));
    m_layoutCost->UpdateLayout();
    // State 1 shows the price in money, state 0 the opening cost.
    m_stateNodeBuyCost->SetState(isForMoney);
    m_stateNodeButton->SetState(Ready);
    // A transaction may still be running when the cards are done; the button then starts out busy.
    if (Heroes().IsTransactionInProgress())
        AwaitPortal();
    return true;
}

void TavernOpenPortalDialog::OnOpenNext()
{
    // A busy button ignores further taps, so one opening is asked for at a time.
    if (m_stateNodeButton->GetState() == Busy || !Heroes().CheckAndOpenHeroPortal(m_portalId))
        return;
    utils::sound::PlayClickSound();
    AwaitPortal();
}

void TavernOpenPortalDialog::AwaitPortal()
{
    m_stateNodeButton->SetState(Busy);
    // The button is freed whether the transaction succeeded or not.
    m_purchaseConnection =
        Heroes().GetTransactionCompleteConnection().Connect([this](bool) { m_stateNodeButton->SetState(Ready); });
}

void TavernOpenPortalDialog::OnOk()
{
    Close();
}
