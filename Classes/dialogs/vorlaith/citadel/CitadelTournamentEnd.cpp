/*
 * Tells how a finished tournament ended, in one of two windows: with a reward or without.
 * CreateDialog chooses the window and gives it the notice before it is shown, because OnAdded
 * already relies on what SetNotice has set up. OnAdded hides the parts and starts a chain in which
 * each step schedules the next: ShowContent, ShowBox, ShowButtons, ShowClose. Both windows
 * override ShowContent to bring in their own picture or items, then hand on to the base. Until the
 * last step OnClose does nothing.
 */
#include "dialogs/vorlaith/citadel/CitadelTournamentEnd.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/citadel/CitadelMotions.h"
#include "dialogs/vorlaith/citadel/CitadelRatingDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "promo_actions/PromoActionsManager.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

using namespace engine;
using motion::After;
using std::to_string;
using utils::string::replace;

CCB_CLASS(CitadelTournamentEndBad);
CCB_CLASS(CitadelTournamentEndReward);
CCB_CLASS(CitadelTournamentEndRewardItem);

namespace
{
// Seconds between the starts of two items' flights.
constexpr float c_betweenItems = 0.1f;

/// Puts a number into a text, and the word after it into the right form.
std::string Count(const std::string& text, const std::string& parameter, int number)
{
    return replace3End(replace(text, parameter, to_string(number)), number);
}
} // namespace

// Returns null without a notice, or when the window can't be made. The reward needs both a win of
// the clan and enough stars of the player: with a minimum of 10, a win with 12 stars gives the
// reward window, a win with 9 or a loss with 12 the other.
CitadelTournamentEnd* CitadelTournamentEnd::CreateDialog(const Notice& notice)
{
    if (!notice)
        return nullptr;
    CitadelTournamentEnd* dialog = nullptr;
    if (notice->allianceWin && notice->userStars >= notice->minRewardStars)
        dialog = Dialogs().Create<CitadelTournamentEndReward>("citadel_tournament_end_reward.ccbi");
    else
        dialog = Dialogs().Create<CitadelTournamentEndBad>("citadel_tournament_end.ccbi");
    if (dialog)
        dialog->SetNotice(notice);
    return dialog;
}

CitadelTournamentEnd* CitadelTournamentEnd::ShowNoticeDialog(const std::string& noticeId)
{
    // Shown only over the home screen, and not while another such window is current. The caller
    // gets null then, and the rewards aren't consumed.
    if (!HomeGuiInterface::GetInterface() || Dialogs().IsCurrent<CitadelTournamentEnd>())
        return nullptr;
    auto* tournament = Sl::Get<CitadelTournamentManager>();
    const Notice notice = tournament->GetTournamentNoticeById(noticeId);
    CitadelTournamentEnd* dialog = Dialogs().PushDialog(CreateDialog(notice), DialogAction::CloseCurrent);
    if (dialog) // otherwise the letter stays for another time
        tournament->ConsumeTournamentRewards(notice);
    return dialog;
}

// Only creates the window for the last notice: it neither pushes it nor consumes the rewards.
CitadelTournamentEnd* CitadelTournamentEnd::ShowDialog()
{
    return CreateDialog(Sl::Get<CitadelTournamentManager>()->GetTournamentLastNotice());
}

void CitadelTournamentEnd::OnLoaded()
{
    // The height and the buttons' position as the layout has them. OnAdded moves the buttons away,
    // and ShowBox and ShowButtons bring both back to these values.
    m_boxHeight = m_spriteBg->contentSize().height;
    m_buttonsY = m_nodeButtons->positionY();
    UpdateLabel(m_labelButtonRating, tr("T_RATINGS"));
    utils::sound::PlayOpenSound();
}

void CitadelTournamentEnd::OnAdded()
{
    m_closeAllowed = false;
    m_labelText->setOpacity(0);
    m_spriteBg->setVisible(false);
    m_buttonClose->setVisible(false);
    // Set for old letters by SetNotice. With the rating button gone, the other one moves to the
    // middle.
    if (m_ratingLocked)
    {
        ShowButton(m_buttonRating, false);
        m_buttonReward->setPositionX(m_nodeButtons->contentSize().width / 2);
    }
    // Lowered by their own height below zero, from where ShowButtons lets them rise.
    m_nodeButtons->setPositionY(-m_nodeButtons->contentSize().height);
    motion::FadeIn(m_layerBg, 0, 0.5f, 229);
    citadel::PopIn(m_labelTitle, 4, 0.25f);
    runAction(After(0.75f, [this] { ShowContent(0.75f); }));
    SetIsDialog();
    AddDelegateWithCloseWide();
}

void CitadelTournamentEnd::ShowContent(float duration)
{
    // Waits as long as the content needs to come in, then opens the box.
    runAction(After(duration, [this] { ShowBox(); }));
}

void CitadelTournamentEnd::ShowBox()
{
    // The text waits until the box has unrolled, and is fully there when the buttons start at 0.5
    // s.
    citadel::Unroll(m_spriteBg, m_boxHeight, 0, 0.3f);
    motion::FadeIn(m_labelText, 0.3f, 0.2f);
    runAction(After(0.5f, [this] { ShowButtons(0.5f); }));
}

void CitadelTournamentEnd::ShowButtons(float delay)
{
    Action* rise = MoveTo::create(0.5f, {m_nodeButtons->positionX(), m_buttonsY});
    m_nodeButtons->runAction(easeElasticOut(rise, citadel::c_elasticPeriod));
    runAction(After(delay, [this] { ShowClose(); }));
}

void CitadelTournamentEnd::ShowClose()
{
    // From now on OnClose works too; OnButton never asks for this flag.
    m_closeAllowed = true;
    m_buttonClose->setVisible(true);
    motion::FadeIn(m_buttonClose, 0, 1);
}

void CitadelTournamentEnd::OnButton()
{
    Close();
}

void CitadelTournamentEnd::OnClose()
{
    if (m_closeAllowed)
        Close();
}

void CitadelTournamentEnd::OnRating()
{
    if (m_ratingLocked)
        return;
    // Asked for before the window exists, so that the list may come sooner. The notice is set
    // before the push, so the window opens with the right tournament.
    Sl::Get<CitadelTournamentManager>()->RequestTournamentNoticeTop(m_notice);
    auto* rating = Dialogs().Create<CitadelRatingDialog>("citadel_rating_dialog.ccbi");
    if (rating)
        rating->SetNotice(m_notice);
    Dialogs().PushDialog(rating);
}

void CitadelTournamentEnd::OnCloseInternal()
{
    utils::sound::PlayCloseSound();
}

// Without a reward

void CitadelTournamentEndBad::SetNotice(const Notice& notice)
{
    CitadelTournamentEnd::SetNotice(notice);
    // Lacking stars goes before a lost tournament: with 3 stars of 10 the player reads about the
    // stars, whether or not the clan won. With enough stars the clan must have lost, or
    // CreateDialog would have chosen the other window.
    const bool lackedStars = notice->userStars < notice->minRewardStars;
    m_labelTitle->setString(tr("T_CONTEST_ENDED"));
    UpdateLabel(m_labelButton, tr("T_CONTINUE"));
    m_labelText->setString(lackedStars ? Count(Count(tr("T_CITADEL_LOOSE_STARS"), "%param1%", notice->minRewardStars),
                                               "%param2%", std::max(notice->userStars, 0))
                                       : tr("T_CITADEL_TOURNAMENT_LOOSE"));
    Sprite* picture = utils::image::CreateSpriteWithId(lackedStars ? "Victory_760x260.png" : "Defeat_760x260.png");
    if (!picture)
        return;
    picture->setScale(1.3f * utils::GetResolutionScale());
    m_nodeForImage->addChild(picture);
}

void CitadelTournamentEndBad::OnAdded()
{
    // Must come after SetNotice has added the picture, and before the base starts the chain, so
    // that the picture doesn't show before its fade.
    RecursiveSetOpacity(m_nodeForImage.GetNode(), 0);
    CitadelTournamentEnd::OnAdded();
}

void CitadelTournamentEndBad::ShowContent(float duration)
{
    // The fade and the wait for the box take the same time, so the box opens when the picture is
    // fully there.
    m_nodeForImage->runAction(RecursiveFadeTo::create(duration, 255));
    CitadelTournamentEnd::ShowContent(duration);
}

// With one

void CitadelTournamentEndRewardItem::SetReward(const std::string& asset, const CostPair& reward)
{
    // Loaded first, so that pictures from it can be found by name.
    SFLI::FrameLoader::Instance().LoadFile("CitadelDialog_pkm.sfli");
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), asset);
    const ResourceMap amount = utils::gift::ResourceMapFromPair(reward);
    CostGuiHelper{.m_node = m_nodeAmount.GetNode(),
                  .m_cost = &amount,
                  .m_spriteSize = ResourceSpriteSize::Medium,
                  .m_textColor = {252, 232, 190},
                  .m_fontSize = 30}
        .CreateAndLayoutCostData();
}

void CitadelTournamentEndRewardItem::SetOldStyleArtefact(int artefactId)
{
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), utils::ArtefactFilter::GetArtefactIconName(artefactId));
    // An artefact is shown without an amount.
    m_nodeAmount->removeAllChildren();
}

// The node owns the item; m_items only points to it, for the animation. Null when the item can't
// be made, and then neither gets it.
CitadelTournamentEndRewardItem* CitadelTournamentEndReward::AddItem()
{
    auto* item = Dialogs().Create<CitadelTournamentEndRewardItem>("citadel_tournament_reward_item");
    if (!item)
        return nullptr;
    m_nodeRewards->addChild(item);
    m_items.push_back(item);
    return item;
}

// Takes the prize from the event's table by the clan's place. Only if that yields no item does the
// letter's own reward count.
void CitadelTournamentEndReward::SetNotice(const Notice& notice)
{
    CitadelTournamentEnd::SetNotice(notice);
    m_ratingLocked = false;
    m_labelTitle->setString(tr("T_GLORY_HERO"));
    m_labelText->setString(tr("T_ALLIANCE_GOT_CONTEST_PLACE", notice->place));
    UpdateLabel(m_labelButton, tr("T_TAKE_REWARD"));
    // Both are emptied together, since the pointers in m_items would otherwise outlive the items.
    m_items.clear();
    m_nodeRewards->removeAllChildren();

    const auto* event = PromoCalendar().FindData<CitadelPromoEventData>(notice->promoId);
    if (const auto* prize = citadel::FindPrize(event, notice->place))
        if (CitadelTournamentEndRewardItem* item = AddItem())
            item->SetReward(prize->asset, prize->reward);
    if (!m_items.empty())
        return;

    for (const Gift& gift : notice->reward) // an old letter brings its own reward
    {
        // Other kinds of gifts are reported and skipped; they neither show nor lock the rating.
        if (!QX_ASSERT(gift.type == Lib::RewardType::Artefact, "Citadel has old-style reward without artefacts"))
            continue;
        if (CitadelTournamentEndRewardItem* item = AddItem())
            item->SetOldStyleArtefact(gift.id);
        // OnAdded hides the rating button for this, and OnRating does nothing.
        m_ratingLocked = true;
    }
}

void CitadelTournamentEndReward::OnAdded()
{
    // The items exist since SetNotice. They are hidden before the base starts the chain, so that
    // they first appear in flight.
    for (Node* item : m_items)
        RecursiveSetOpacity(item, 0);
    CitadelTournamentEnd::OnAdded();
}

void CitadelTournamentEndReward::ShowContent(float duration)
{
    const float gap = 30 * utils::GetResolutionScale();
    float delay = 0;
    // The first item's offset from the middle, in steps of one item and a gap. Three items stand
    // at -1, 0 and 1, two at -0.5 and 0.5: with a width of 100 and a gap of 30 those two are 65 to
    // the left and to the right.
    float place = (1 - float(m_items.size())) / 2;
    for (Node* item : m_items)
    {
        const Vec2 to = m_nodeDestPos->position() + Vec2(place++ * (gap + item->contentSize().width), 0);
        citadel::FlyIn(item, m_nodeStartPos->position(), to, delay, duration);
        delay += c_betweenItems;
    }
    // The box waits for the last item. Three items start at 0, 0.1 and 0.2 s; with a duration of
    // 0.75 s the last lands at 0.95 s and the box opens at 1.05 s.
    CitadelTournamentEnd::ShowContent(duration + delay);
}
