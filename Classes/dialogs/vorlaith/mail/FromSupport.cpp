/*
 * Shows a letter from support as a row in the mail list and as a dialog that hands over its gifts.
 * A tap on the row passes the letter's data to Show, which builds the dialog, fills it through
 * SetData and then pushes it. SetData keeps the gift tiles in m_rewardItems, and the tooltip and
 * the closing flight work from that list. The button and the countdown share m_collecting, so that
 * expiry does not close the dialog while gifts still fly.
 */
#include "dialogs/vorlaith/mail/FromSupport.h"

#include "common/RSX/RSXAction.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/rewards/GiftTiles.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/input/Listener.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "game_logic/mail/MessageManager.h"
#include "schemas/rewards_generated.h"
#include "utils/TextValues.h"

using namespace engine;

CCB_CLASS(FromSupportItem);
CCB_CLASS(FromSupportDialog);

namespace
{
constexpr const char* c_dialogModel = "Dialogs/MailMessage/FromSupportDialog.rsa";

/// What the letter can show. The right to a new name comes silently.
std::vector<Gift> VisibleGifts(std::vector<Gift> gifts)
{
    const int renames = Lib::Loc::Get<Lib::RulesLib>()->GetRenameResource();
    std::erase_if(gifts, [&](const Gift& gift) {
        const bool isShown = gift.type == Lib::RewardType::Unit || gift.type == Lib::RewardType::Artefact ||
                             gift.type == Lib::RewardType::Spell || gift.type == Lib::RewardType::Resource;
        // Without the test for renames above zero, a rule value of 0 would match resource 0 and
        // hide it from the letter.
        return !isShown || (gift.type == Lib::RewardType::Resource && renames > 0 && gift.id == renames);
    });
    return gifts;
}
} // namespace

// In the list

FromSupportItem* FromSupportItem::CreateItem()
{
    auto* item = Dialogs().CreatePart<FromSupportItem>("Dialogs/MailMessage/FromSupportItem.rsa", "FromSupportItem");
    if (item)
        item->setScale(utils::GetResolutionScale()); // as layouts are
    return item;
}

void FromSupportItem::OnLoaded()
{
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), "message_from_support.png");
    UpdateLabel(m_labelCollect, tr("T_OPEN_UP"));
    m_labelTitle->SetText(tr("T_MESSAGE_FROM_SUPPORT"));
}

void FromSupportItem::Refresh()
{
    m_spriteImportant->setVisible(IsImportant());
    Countdown{.end = m_data->GetData()->expireTime, .text = tr("T_WILL_EXPIRE_IN")}.Run(m_labelExpire);
}

void FromSupportItem::OnCollect()
{
    FromSupportDialog::Show(GetData<FromSupportMessageData>());
}

// The letter

FromSupportDialog* FromSupportDialog::Show(const FromSupportMessageData& data)
{
    if (Dialogs().IsCurrent<FromSupportDialog>())
        return nullptr;
    auto* dialog = Dialogs().CreateFromModel<FromSupportDialog>(c_dialogModel, "FromSupportDialog");
    if (!dialog)
        return nullptr;
    dialog->SetData(data);
    return Dialogs().PushDialog(dialog);
}

void FromSupportDialog::SetData(const FromSupportMessageData& data)
{
    m_messageId = data.id;
    m_labelTitle->SetText(tr("T_MESSAGE_FROM_SUPPORT"));
    m_labelMessage->SetText(tr(data.locale));
    m_labelTicketId->SetText(data.ticketId > 0 ? tr("T_TICKET_NUMBER", std::to_string(data.ticketId)) : "");
    m_rewardItems = ShowGiftTiles(m_nodeForItems.GetNode(), VisibleGifts(data.rewards));
    m_labelCollect->SetText(tr(m_rewardItems.empty() ? "T_OK" : "T_COLLECT"));
    // The condition becomes a state number: 0 with gifts, 1 without.
    m_stateNodeParent->SetState(m_rewardItems.empty());
    m_stateNodeCollect->SetState(0);
    m_tooltip->setVisible(false);
    const auto close = [this] {
        if (!m_collecting)
            Close();
    };
    Countdown{.end = data.expireTime, .onEnd = close, .text = tr("T_WILL_EXPIRE_IN")}.Run(m_labelTime);
    // A letter without tiles counts as read as soon as it is filled in. One that holds nothing but
    // the right to a new name has no tiles either, so it takes this path too.
    if (m_rewardItems.empty())
        Mail().SetReadSupport(m_messageId);
}

void FromSupportDialog::OnStarted()
{
    OneByOneListener& listener = m_touches.Add(*m_nodeForItems, true);
    listener.began = [this](Touch* touch, Event*) { return ShowTileTooltip(*m_tooltip, m_rewardItems, touch); };
    // A cancelled touch hides the tooltip as well, or it would stay up after the touch is gone.
    listener.ended = listener.cancelled = [this](Touch*, Event*) { m_tooltip->setVisible(false); };
}

/// The gifts fly off one after another before the letter closes.
void FromSupportDialog::OnCollect()
{
    if (std::exchange(m_collecting, true))
        return;
    // The reward is requested before any animation, so the early return below, for lack of tiles
    // or of a FarmAction, still comes after the request.
    Mail().FarmExpiringReward(m_messageId);
    const RefPtr<RSX::Action> flight = RSX::Action::create({c_dialogModel, "FarmAction"});
    if (m_rewardItems.empty() || !flight)
        return Close();
    const float duration = flight->duration();
    float delay = 0;
    for (PearlShopRewardItem* item : m_rewardItems)
    {
        item->setCascadeColor(true);
        item->setCascadeOpacity(true);
        // Each tile gets its own clone, because a running action keeps the state of one node.
        item->runAction(motion::After(delay, flight->clone()));
        delay += 0.3f * duration;
    }
    m_stateNodeCollect->Play(0, RSX::StateNode::c_lastState, false, 30);
    // With a flight of 1 second and three tiles, the starts are at 0, 0.3 and 0.6, and delay ends
    // at 0.9. Closing at 0.9 + 0.7 = 1.6 is just when the last flight ends, 0.6 + 1.0.
    runAction(motion::After(delay + 0.7f * duration, [this] { Close(); }));
}
