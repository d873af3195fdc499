/*
 * Shows a clan page and a tournament page under a head with the clan's name, place and stars. The
 * pages are created when first needed, then kept and switched by their visibility. While a
 * tournament runs, the tabs drive SelectTab, which refreshes the chosen page and the head.
 * SetNotice turns the dialog into the result of a finished tournament: it hides the tabs, which
 * also disables SelectTab, and takes the head from the rating as soon as that has loaded.
 */
#include "dialogs/vorlaith/citadel/CitadelRatingDialog.h"

#include "common/ccb/Layout.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/citadel/CitadelRatingTabs.h"
#include "dialogs/vorlaith/citadel/CitadelTabControl.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"

using std::to_string;

CCB_CLASS(CitadelRatingDialog);

void CitadelRatingDialog::OnLoaded()
{
    constexpr int c_clanTag = 1;
    constexpr int c_tournamentTag = 2;
    m_nodeNoticeTitle->setVisible(false);
    m_labelStars->setString(tr("T_BASTION_STARS") + ": ");
    m_tabControl = CitadelTabControl::create();
    m_tabControl->setContentSize(m_nodeCitadelTab->contentSize());
    m_tabControl->SetItems({{tr("T_BROTHERHOOD"), c_clanTag, [this] { SelectTab(Tab::Clan); }},
                            {tr("T_TOURNEY"), c_tournamentTag, [this] { SelectTab(Tab::Tournament); }}});
    Layout::AddAndAlignInParent(m_nodeCitadelTab.GetNode(), m_tabControl, Layout::VAlign::Top);
    m_tabControl->EnableItem(c_clanTag);
}

void CitadelRatingDialog::OnAdded()
{
    m_spriteFrame->setVisible(AddDelegateWithCloseWide());
}

// The pages

CitadelRatingTab* CitadelRatingDialog::TakeTournamentTab()
{
    // Created on the first request. If that fails the pointer stays null and the next request
    // tries again, so callers have to test the result.
    if (!m_tournamentTab && (m_tournamentTab = Dialogs().Create<CitadelRatingTab>("citadel_rating.ccbi")))
        m_nodeContent->addChild(m_tournamentTab);
    return m_tournamentTab;
}

CitadelClanRatingTab* CitadelRatingDialog::TakeClanTab()
{
    if (!m_clanTab && (m_clanTab = Dialogs().Create<CitadelClanRatingTab>("citadel_clan_rating.ccbi")))
        m_nodeContent->addChild(m_clanTab);
    return m_clanTab;
}

void CitadelRatingDialog::SelectTab(Tab tab)
{
    // The tabs are hidden once a notice is set; a selection that still arrives must not replace
    // the result.
    if (!m_tabControl->isVisible())
        return;
    if (tab == Tab::Clan)
        ShowClanTab();
    else if (TakeTournamentTab())
        m_tournamentTab->RefreshRatingData();
    UpdateClanInfo();
    // Either page may not have been created yet, so each is tested before it is switched.
    if (m_tournamentTab)
        m_tournamentTab->setVisible(tab == Tab::Tournament);
    if (m_clanTab)
        m_clanTab->setVisible(tab == Tab::Clan);
}

void CitadelRatingDialog::ShowClanTab()
{
    if (!TakeClanTab())
        return;
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    const citadel::Tourney* tourney = citadel::GetTourney();
    // With a minimum of 10, a clan of 9 gets the message and a clan of 10 the rating. Without a
    // clan or tournament data the page is refreshed as usual.
    if (clan && tourney && clan->membersCount < tourney->allianceMinMembers)
    {
        m_clanTab->SetMessage(tr("T_ALLIANCES_TOURNAMENT_MEMBERS_INFO", tourney->allianceMinMembers));
    }
    else
        m_clanTab->RefreshData();
}

// The head

void CitadelRatingDialog::UpdateClanInfo()
{
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    m_nodeHead->setVisible(clan && Citadel().IsTourneyActive());
    // Also guards the use of clan below, which may be empty: without a clan the head has just been
    // hidden.
    if (!m_nodeHead->isVisible())
        return;
    const CitadelTournamentData& data = Sl::Get<CitadelTournamentManager>()->GetTournamentData();
    ShowHead(clan->icon, clan->title, data.myPlace, data.allianceStars);
    m_labelParticipants->setString(tr("T_PARTICIPANTS") + ": " + to_string(clan->members.size()) + "/" +
                                   to_string(Alliance().GetAllianceMembersLimit()));
}

void CitadelRatingDialog::ShowHead(const std::string& icon, const std::string& title, int64_t place, int64_t stars)
{
    AddClanIcon(m_spriteIcon.GetNode(), icon, false);
    UpdateLabel(m_labelClanName, title);
    // Places count from 1, so 0 and less mean that none is known and read "...". For stars 0 is a
    // real value, and only a negative number reads "...".
    m_labelPlace->setString(tr("T_BASTION_PLACE") + ": " + (place > 0 ? to_string(place) : "..."));
    m_labelStarsCount->setString(" " + (stars < 0 ? "..." : to_string(stars)));
    using namespace Layout;
    // Has to follow the texts, whose new widths determine how the row is centred.
    Layout::DoLayout(m_nodeClanStars.GetNode(), Direction::Horizontal, HorizontalAlignment::Center,
                     VerticalAlignment::Center, ResizeBehavior::ResizeParent, 0);
}

// A finished tournament

void CitadelRatingDialog::SetNotice(const Notice& notice)
{
    m_nodeNoticeTitle->setVisible(true);
    m_tabControl->setVisible(false);
    m_labelNoticeTitle->setString(tr("T_BASTION_TOURNAMENT_RESULT"));
    // Without a notice only the title of the result is shown, and the tabs stay hidden.
    if (!notice)
        return;
    m_labelParticipants->setVisible(false);
    m_labelClanName->setPositionY(m_labelPlace->positionY()); // nothing stands below it
    // Hidden until the rating can fill it; TryShowNoticeHead takes a visible head as a sign that
    // its work is done.
    m_nodeHead->setVisible(false);
    if (m_clanTab)
        m_clanTab->setVisible(false);
    if (TakeTournamentTab())
        m_tournamentTab->SetNotice(notice);
    // The rating may be there already, so it is tried at once; the connection below covers one
    // that comes later.
    TryShowNoticeHead();
    m_ratingConnection =
        Sl::Get<CitadelTournamentManager>()->GetTournamentRatingSignal().Connect([this] { TryShowNoticeHead(); });
}

void CitadelRatingDialog::TryShowNoticeHead()
{
    if (m_nodeHead->isVisible() || !m_tournamentTab)
        return;
    const CitadelRating rating = m_tournamentTab->GetRating();
    // The own place counts from 1 and the list from 0: place 3 reads index 2. A place of 0 or one
    // beyond the loaded clans has no entry, so the head stays hidden.
    if (!rating.loaded || rating.ownPlace < 1 || rating.ownPlace > int64_t(rating.clans.size()))
        return;
    const CitadelClanRatingData& own = rating.clans[rating.ownPlace - 1];
    // An entry without a title can't fill the head yet; the next signal tries again.
    if (own.title.empty())
        return;
    m_nodeHead->setVisible(true);
    ShowHead(own.icon, own.title, own.place, own.value);
}
