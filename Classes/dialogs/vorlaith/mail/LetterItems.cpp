/*
 * Fills the mail rows for news, gifts, tournament results, expiring rewards and promotions, and
 * acts on their buttons. Refresh reads the letter's data and sets texts, pictures and marks;
 * OnCollect goes back to that data to open a window or to collect. Where a tap starts a
 * collection, the button is disabled first and a later Refresh enables it again, so the row can
 * serve another letter. Rows with icons share SetPicture.
 */
#include "dialogs/vorlaith/mail/LetterItems.h"

#include "Crusade/windows/CrusadeRewardDialog.h"
#include "account/FriendData.h"
#include "common/ccb/CCBClass.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Assert.h"
#include "common/utils/files/FileHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/citadel/CitadelTournamentEnd.h"
#include "dialogs/vorlaith/mail/NewsScrollDialog.h"
#include "dialogs/vorlaith/mail/PromoRewardDialog.h"
#include "dialogs/vorlaith/rewards/DailyChestPopup.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "engine/files/Files.h"
#include "engine/input/TouchDispatcher.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/rewards_generated.h"
#include "top_event/TopEventEndDialog.h"
#include "utils/TextValues.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(NewsMessageItem);
CCB_CLASS(GiftMessageItem);
CCB_CLASS(RewardMessageItem);
CCB_CLASS(PromoRewardMessageItem);

namespace
{
/// False when there is no such picture.
bool SetPicture(const CCBMember<Node>& place, const std::string& picture)
{
    // The old picture goes first, or a refreshed row would stack one upon another. It is gone even
    // when the new one is missing, so a caller that needs a picture must then try another.
    place->removeAllChildren();
    return utils::image::StretchImageIntoNode(place.GetNode(), picture);
}
} // namespace

// News

void NewsMessageItem::OnLoaded()
{
    m_labelCaption->setString(tr("T_NOTICE_CONVERT_TITLE"));
    UpdateLabel(m_labelCollect, tr("T_OPEN_UP"));
}

void NewsMessageItem::Refresh()
{
    m_spriteImportant->setVisible(IsImportant());
}

void NewsMessageItem::OnCollect()
{
    NewsScrollDialog::Show(m_data->GetId());
}

void NewsMessageItem::OnRemove()
{
    engine::TouchDispatcher::instance().breakDoubleTap(); // the next item moves up
    Mail().RemoveNewsMessageByIdent(m_data->GetId());
}

// Gifts and the results of tournaments

void GiftMessageItem::Refresh()
{
    const auto reward = GetData<RewardMessageData>();
    // The reward's type decides how the data is read: the two tournament results need no gift
    // data, and anything else is read as GiftMessageData, here and in OnCollect.
    if (reward.rewardType == RewardMessageData::RewardType::TopEvent)
        ShowTournament("T_TOP_EVENT_REWARD_MESSAGE", "message_topevent");
    else if (reward.rewardType == RewardMessageData::RewardType::FairTournament)
        ShowTournament("T_CITADEL_REWARD_MESSAGE", "message_citadel");
    else
        ShowGift(GetData<GiftMessageData>());
    m_spriteImportant->setVisible(IsImportant());
    m_buttonCollect->setEnabled(true);
    UpdateLabel(m_labelCollect, tr("T_COLLECT"));
}

void GiftMessageItem::SetIcon(const std::string& picture)
{
    SetPicture(m_nodeForIcon, picture);
}

void GiftMessageItem::ShowTournament(const char* text, const char* icon)
{
    m_labelWhite->setString(tr(text));
    m_labelWhite->setVisible(true);
    m_labelBrown->setVisible(false);
    m_spriteBrown->setVisible(true);
    m_spriteRed->setVisible(false);
    m_spriteBackgroundForGems->setVisible(false);
    SetIcon(icon);
}

/// Premium currency is named, anything else a surprise.
void GiftMessageItem::ShowGift(const GiftMessageData& gift)
{
    m_labelBrown->setVisible(true);
    const std::vector<Gift> none;
    // The empty list gives the reference something to bind to when the letter has no reward; the
    // row then shows a chest gift.
    const std::vector<Gift>& rewards = gift.GetReward() ? *gift.GetReward() : none;
    // Premium currency is resource 0. The first such gift gives the amount, and further ones are
    // not added to it.
    const auto gems = std::ranges::find_if(
        rewards, [](const Gift& one) { return one.type == Lib::RewardType::Resource && one.id == 0; });
    const bool hasGems = gems != rewards.end();
    m_spriteBrown->setVisible(!hasGems);
    m_spriteRed->setVisible(hasGems);
    m_spriteBackgroundForGems->setVisible(hasGems);
    m_nodeForIcon->setVisible(!hasGems);
    if (hasGems)
        SetStarMoneyGift(gems->amount);
    else
        SetChestGift();

    // The brown text has to be set by now, since ShowSender measures it to see how much room is
    // left for the name.
    const FriendData* sender = gift.GetFriendData();
    m_labelWhite->setVisible(sender != nullptr);
    m_labelBrown->setPositionX(m_labelWhite->positionX() + (sender ? ShowSender(sender->villageCaption) : 0));
}

/// As much of the name as the text after it leaves room for; gives its width.
float GiftMessageItem::ShowSender(const std::string& name)
{
    const std::string colon = ": ";
    const auto widthOf = [](const auto& label) { return label->contentSize().width * label->scaleX(); };
    const engine::Rect card = m_spriteBackgroundForGems->boundingBox();
    m_labelWhite->setString(colon);
    // The margin on the left is kept free on the right as well. With card.x 10, a card width of
    // 300, the label at 30, a colon of 8 and a brown text of 120, taken is 60 - 10 + 8 + 120 =
    // 178, which leaves 310 - 178 = 132 for the name. The line then ends at 30 + 132 + 8 + 120 =
    // 290, which is 20 before the right edge, just as it starts 20 after the left one.
    const float taken = 2 * m_labelWhite->positionX() - card.x + widthOf(m_labelWhite) + widthOf(m_labelBrown);
    EllipsizeLabel(m_labelWhite, name, card.x + card.width - taken);
    // Added after the cut, so that a shortened name keeps its colon.
    m_labelWhite->setString(m_labelWhite->string() + colon);
    return widthOf(m_labelWhite);
}

void GiftMessageItem::SetStarMoneyGift(int64_t amount)
{
    m_labelBrown->setString(tr("T_HERE_IS_YOUR_REWARD") + " +" + FormatGrouped(amount));
}

void GiftMessageItem::SetChestGift()
{
    m_labelBrown->setString(tr("T_X_SENT_YOU_GIFT"));
    SetIcon("gift");
}

void GiftMessageItem::OnCollect()
{
    switch (GetData<RewardMessageData>().rewardType)
    {
    case RewardMessageData::RewardType::TopEvent:
        TopEventEndDialog::ShowTournament();
        break;
    case RewardMessageData::RewardType::FairTournament:
        CitadelTournamentEnd::ShowNoticeDialog(m_data->GetId());
        break;
    default:
        CollectGift(GetData<GiftMessageData>());
    }
}

/// The letter leaves the list, and with it this row.
void GiftMessageItem::CollectGift(const GiftMessageData& gift)
{
    m_buttonCollect->setEnabled(false);
    // Read first, as the calls below take the letter out of the mail and this row may go with it.
    const bool isGem = m_data->GetType() == MessageTypes::MESSAGE_TYPE_GEM_REWARD;
    if (gift.GetReward())
        CollectGifts(*gift.GetReward(), {.addResources = true, .throughPortal = true});
    Mail().MarkAsReadNotices({gift.id});
    if (isGem)
        Mail().RemoveGemRewardMessageById(gift.id);
    else
        Mail().RemoveTopEventMessageById(gift.id);
}

// Rewards that expire

void RewardMessageItem::Refresh()
{
    if (m_type == Type::CrusadeTournament)
    {
        UpdateLabel(m_labelCollect, tr("T_CRUSADE_TOURNAMENT_RESULT"));
        m_labelWhite->setString(tr("T_CRUSADE_MESSAGE_TITLE"));
        SetPicture(m_nodeForIcon, "message_crusade");
    }
    else if (!ShowChest())
        return;
    m_spriteImportant->setVisible(IsImportant());
    m_buttonCollect->setEnabled(true);
    Countdown{.end = m_data->GetData()->expireTime,
              .text = tr("T_WILL_EXPIRE_IN"),
              .format = m_type == Type::CrusadeTournament ? Countdown::Format : Countdown::Clock}
        .Run(m_labelBrown);
}

bool RewardMessageItem::ShowChest()
{
    const int chestId = GetData<ClanQuestRewardMessageData>().chestId;
    const bool isKnown = Artefacts().GetChestInfo(chestId) != nullptr;
    // Set both ways, so a row hidden for an unknown chest comes back when it gets a known one.
    setVisible(isKnown);
    if (!QX_ASSERT(isKnown, "Unknown chest id %d", chestId))
        return false;
    // Chest 3, for example, takes the text T_RELIC_CHEST_3 and the picture daily_chest_3_big.
    const std::string number = std::to_string(chestId);
    UpdateLabel(m_labelCollect, tr("T_OPEN_UP"));
    m_labelWhite->setString(tr("T_RELIC_CHEST_POST_REWARD", tr("T_RELIC_CHEST_" + number)));
    SetPicture(m_nodeForIcon, "daily_chest_" + number + "_big");
    return true;
}

void RewardMessageItem::OnCollect()
{
    if (m_type == Type::CrusadeTournament)
    {
        CrusadeRewardDialog::Show(GetData<CrusadeRewardMessageData>());
        return;
    }
    m_buttonCollect->setEnabled(false);
    DailyChestPopup::ShowWithLoading();
    Mail().FarmClanQuestReward(m_data->GetId());
}

// Letters of promotions

void PromoRewardMessageItem::Refresh()
{
    const auto reward = GetData<RewardMessageData>();
    // Texts and picture are rebuilt when the promotion changes, or when the place holds no picture
    // yet.
    if (m_asset != reward.rewardAsset || !m_nodeForIcon->childCount())
        SetAsset(reward.rewardAsset);
    m_labelFarm->setString(tr("T_AVAILABLE_AFTER"));
    m_buttonCollect->setEnabled(true);
    Countdown{.end = reward.farmStart, .onEnd = [this] { ShowAvailable(true); }, .format = Countdown::Words}.Run(
        m_labelFarmTime);
    // Sets the state for now, while onEnd switches it later. With less than one second left the
    // letter already counts as available.
    ShowAvailable(gc()->GetTimeLeft(reward.farmStart) < 1);
}

void PromoRewardMessageItem::SetAsset(const std::string& asset)
{
    m_asset = asset;
    const std::string key = "T_LETTER_BUTTON_" + asset;
    UpdateLabel(m_labelCollect, tr(Localization::Current()->HasText(key) ? key : "T_COLLECT"));
    m_labelWhite->setString(tr("T_LETTER_MESSAGE_TITLE_" + asset));
    const std::string pictures = "RewardMessages" + FileHelper::EscapeFileName(asset) + "_pkm.sfli";
    // The promotion's frames are loaded before its icon is looked up. Without a file of its own,
    // or when the icon is not found, the default picture is used. An asset named summer would look
    // for message_icon_summer.
    const bool hasOwn = files::exists(pictures);
    if (hasOwn)
        SFLI::FrameLoader::Instance().LoadFile(pictures);
    if (!hasOwn || !SetPicture(m_nodeForIcon, "message_icon_" + asset))
        SetPicture(m_nodeForIcon, "message_icon_default");
}

void PromoRewardMessageItem::ShowAvailable(bool available)
{
    m_nodeCollect->setVisible(available);
    m_labelFarm->setVisible(!available);
    m_labelFarmTime->setVisible(!available);
    m_spriteImportant->setVisible(available);
}

void PromoRewardMessageItem::OnCollect()
{
    m_buttonCollect->setEnabled(false);
    PromoRewardDialog::ShowMessageGift(m_data->GetId(), m_asset);
}
