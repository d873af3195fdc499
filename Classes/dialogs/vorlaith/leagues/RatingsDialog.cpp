/*
 * Runs the ratings window: three tabs above one node that holds a single page. Activate adapts the
 * tabs to the player's league, ActivateTab chooses a page through CreateTabPage, and Place puts it
 * in. News about a season's result or a change of league takes the place of the first tab's page,
 * and m_isNews then holds off the signals until a tab is activated. Pages opened through SetPage
 * hide the tabs and offer a way back. Statistics gather in m_stats until SendStats sends and
 * empties them.
 */
#include "dialogs/vorlaith/leagues/RatingsDialog.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/leagues/LeagueInfoPages.h"
#include "dialogs/vorlaith/leagues/LeaguePages.h"
#include "dialogs/vorlaith/leagues/SeasonPages.h"
#include "dialogs/vorlaith/leagues/TournamentPages.h"
#include "engine/input/Touch.h"
#include "engine/ui/TableView.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/perks/GuiAction.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(RatingsTab);
CCB_CLASS(RatingsDialog);

namespace
{
constexpr const char* c_tabNames[] = {"tabMyLeague", "tabLegendaryLeague", "tabBrotherhood"};

template <class Page>
RatingsPage* Create(const char* layout)
{
    // Returns the base type, so that two different pages can stand in one conditional expression.
    return Dialogs().Create<Page>(layout);
}

/// The player's alliance needs stars of him that he hasn't won yet.
bool LacksStars()
{
    // False without an alliance, its info or the player's entry in it. With 10 stars needed, 7
    // give true and 10 give false.
    const GameInfo& player = gc()->GetGameInfo();
    const auto clan = player.GetAllianceId() != 0 ? player.GetClanInfo() : nullptr;
    const ClanMemberInfo* member = clan ? clan->FindMember(player.GetId()) : nullptr;
    return member && member->pvpStarsWeekly < Leagues().GetBrotherhoodTournamentMinPvpStars();
}
} // namespace

// A tab

void RatingsTab::SetText(const std::string& caption)
{
    const LabelConfig brown(c_labelOutlineColorBrown);
    UpdateLabel(m_labelActive, caption, brown);
    UpdateLabel(m_labelInactive, caption, brown);
}

void RatingsTab::SetActive(bool active)
{
    m_spriteActive->setVisible(active);
    m_labelActive->setVisible(active);
    m_spriteInactive->setVisible(!active);
    m_labelInactive->setVisible(!active);
}

bool RatingsTab::IsTouchInside(const Touch* touch) const
{
    // Measured in the tab's own coordinates, so it holds when Activate has moved the tab.
    return Rect({}, contentSize()).contains(toNode(touch->location()));
}

// The window

RatingsDialog* RatingsDialog::ShowDialog(const std::string& source, int tab)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<RatingsDialog>("ratings_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetStatAction("pressed", source);
    // Set before Activate, which builds the page for this tab. A number beyond the last tab ends
    // up at Brotherhood.
    dialog->m_tab = std::clamp<int>(tab, MyLeague, Brotherhood);
    dialog->Activate();
    return Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void RatingsDialog::OnLoaded()
{
    // The original places are kept because Activate moves the third tab for a legend and has to be
    // able to move it back.
    m_tabs = {m_tab0.GetNode(), m_tab1.GetNode(), m_tab2.GetNode()};
    for (size_t i = 0; i < m_tabs.size(); ++i)
        m_tabPlaces[i] = m_tabs[i]->positionX();
    m_tabs[LegendaryLeague]->SetText(tr("T_DRAGON_TOURNEY"));
    m_tabs[Brotherhood]->SetText(tr("T_SCORE_ALLIANCE_PVP"));
    // The callbacks use this dialog, so the connections are kept in it.
    m_newsConnection = Leagues().GetNewsSignal().Connect([this] { OnNews(); });
    m_infoConnection = Leagues().GetLeagueInfoSignal().Connect([this] { Activate(); });
    Alliance().GetAllianceTop();
    Alliance().GetPrevAllianceTop();
    gc()->GetTop();
}

/// A legend has one list: the second tab is left out.
void RatingsDialog::Activate()
{
    // A refresh would replace the news before the player has moved on from it.
    if (m_isNews)
        return;
    const bool isLegend = Leagues().IsInLegendaryLeague();
    m_tabs[MyLeague]->SetText(isLegend ? Leagues().GetLeagueLongName(Leagues().GetLeagueInfo().leagueTypeId)
                                       : tr("T_SCORE_GUILDS"));
    m_tabs[LegendaryLeague]->setVisible(!isLegend);
    // Closes the gap: for a legend the third tab stands where the second would be.
    m_tabs[Brotherhood]->setPositionX(m_tabPlaces[isLegend ? LegendaryLeague : Brotherhood]);

    // Has to be read first, as ActivateTab replaces the page along with its table.
    const float scroll = GetScroll();
    // The tab that is left out can't stay chosen, so a legend who had it open gets the first one.
    ActivateTab(isLegend && m_tab == LegendaryLeague ? MyLeague : m_tab);
    if (scroll > 0)
        ScrollTo(scroll);
}

void RatingsDialog::ActivateTab(int tab)
{
    // The flag is cleared first, and the news page removed before CreateTabPage looks for news, or
    // the same news could come up again.
    if (std::exchange(m_isNews, false))
    {
        Place(nullptr); // which counts them as seen
        Leagues().RequestLeaguesInfo();
    }
    m_tab = std::clamp<int>(tab, MyLeague, Brotherhood);
    for (int i = 0; i < int(m_tabs.size()); ++i)
        m_tabs[size_t(i)]->SetActive(i == m_tab);
    ShowTabs(true);
    Place(CreateTabPage());
    utils::sound::PlayClickSound();
    SendStats();
}

void RatingsDialog::ShowTabs(bool show)
{
    // Tabs and back button exclude each other, so the button's visibility also tells whether a
    // page was opened on top of a tab.
    m_nodeForTabs->setVisible(show);
    ShowButton(m_buttonBack, !show);
    m_background2->setVisible(!show);
}

void RatingsDialog::Place(RatingsPage* page)
{
    // The old page goes out and m_page changes with it, so that GetScroll never meets a removed
    // page. Null just empties the place.
    m_nodeForPage->removeAllChildren();
    m_page = page;
    if (!page)
        return;
    page->SetOwner(this);
    const Size room = m_nodeForPage->contentSize();
    page->setAnchor({0.5f, 0});
    // Centres the page in the height that the tabs leave; hidden tabs count as 0. In a room of 600
    // with tabs of 80, a page of 400 stands at 60, or at 100 without tabs. ShowTabs therefore has
    // to come before Place.
    page->setPosition(room.width / 2, (room.height - m_nodeForTabs->contentSize().height * m_nodeForTabs->isVisible() -
                                       page->contentSize().height) /
                                          2);
    m_nodeForPage->addChild(page);
    SetStatAction("added", page->name());
}

// Pages

RatingsPage* RatingsDialog::CreateTabPage()
{
    if (m_tab == Brotherhood)
        return Create<RatingsPageBrotherhood>(LacksStars() ? "ratings_page_brotherhood_no_stars.ccbi"
                                                           : "ratings_page_brotherhood.ccbi");
    if (m_tab == LegendaryLeague)
        return Create<RatingsPageLegendaryLeague>("ratings_page_legendary_league.ccbi");

    const LeagueSeasonResult& result = Leagues().GetSeasonResult();
    // Done before the search for news, so that this tab shows its usual page. OnNews skips this
    // step, and there CreateNewsPage has a page for such a result.
    if (result.isSet && result.leagueTypeId == 0) // the page itself says as much
        Leagues().ResetLeagueSeasonResult();
    if (RatingsPage* news = CreateNewsPage())
        return news;
    // Reached only without news. The lack of a season outweighs the league, so even a player with
    // a league sees the waiting page.
    if (!Leagues().IsSeasonActive())
        return Create<RatingsPageGetReady>("ratings_page_get_ready.ccbi");
    return Leagues().GetLeagueInfo().leagueTypeId != 0 ? Create<RatingsPageMyLeague>("ratings_page_my_league.ccbi")
                                                       : Create<RatingsPageNoLeague>("ratings_page_no_league.ccbi");
}

/// Null when there are none, or of a league that the design data doesn't know.
RatingsPage* RatingsDialog::CreateNewsPage()
{
    // A season's result goes before a change of league, which is looked at only when no result is
    // set.
    const LeagueSeasonResult& result = Leagues().GetSeasonResult();
    RatingsPage* page = nullptr;
    if (result.isSet && result.leagueTypeId != 0)
    {
        const auto& leagues = Leagues().GetLeaguesParameters();
        const auto league = leagues.find(result.leagueTypeId);
        if (league != leagues.end())
            page = league->second.legendary
                       ? Create<RatingsPageEndSeasonLegendary>("ratings_page_end_season_legendary.ccbi")
                       : Create<RatingsPageEndSeason>("ratings_page_end_season.ccbi");
    }
    else if (result.isSet)
        page = gc()->GetGameInfo().GetPvpScore() < Leagues().GetMinimumScore()
                   ? Create<RatingsPageNoLeague>("ratings_page_no_league.ccbi")
                   : Create<RatingsPageEndSeasonUnranked>("ratings_page_end_season_unranked.ccbi");
    else if (Leagues().IsLeagueChanged())
        page = RatingsPageChangeLeague::Create(Leagues().GetLeagueChangeInfo().fromTypeId,
                                               Leagues().GetLeagueChangeInfo().currentTypeId);
    // The flag is set here, before the page is shown, so a caller that gets a page has to place
    // it.
    m_isNews = page != nullptr;
    return page;
}

void RatingsDialog::OnNews()
{
    // News on screen isn't replaced by further news.
    if (m_isNews)
        return;
    RatingsPage* page = CreateNewsPage();
    if (!page)
        return;
    m_stats = {{"changed", "leagueInfo"}};
    m_tab = MyLeague;
    // The tabs are marked by hand, since ActivateTab would clear the news flag and create a page
    // of its own.
    for (int i = 0; i < int(m_tabs.size()); ++i)
        m_tabs[size_t(i)]->SetActive(i == m_tab);
    ShowTabs(true);
    Place(page);
}

void RatingsDialog::SetPage(RatingsPage* page)
{
    // A page that couldn't be created leaves the current one in place.
    if (!page)
        return;
    // The chosen tab is left as it is, which is how OnBack knows where to return.
    ShowTabs(false);
    Place(page);
    SendStats();
    utils::sound::PlayOpenSound();
}

void RatingsDialog::OnBack()
{
    SetStatAction("pressed", "buttonBack");
    utils::sound::PlayCloseSound();
    ActivateTab(m_tab);
}

void RatingsDialog::onKeyBackPressed()
{
    // On a page opened from a tab the key goes one step back; elsewhere the base class handles it.
    if (m_buttonBack->isVisible())
        OnBack();
    else
        CCBDialog::onKeyBackPressed();
}

void RatingsDialog::OnClose()
{
    Close();
}

void RatingsDialog::OnCloseInternal()
{
    SetStatAction("pressed", "buttonClose");
    // Removed before the statistics are sent, so that what the page does on leaving is over by
    // then.
    Place(nullptr);
    SendStats();
}

bool RatingsDialog::onTouchBegan(Touch* touch, Event*)
{
    for (int i = 0; m_nodeForTabs->isVisible() && i < int(m_tabs.size()); ++i)
    {
        const RatingsTab* tab = m_tabs[size_t(i)];
        // A legend's hidden second tab still lies under the moved third one, so it must be passed
        // over.
        if (!tab->isVisible() || !tab->IsTouchInside(touch))
            continue;
        SetStatAction("pressed", c_tabNames[i]);
        ActivateTab(i);
        break;
    }
    return true;
}

// Visits

float RatingsDialog::GetScroll() const
{
    const TableView* table = m_page ? m_page->GetTable() : nullptr;
    // The distance from the lowest offset: with an offset of -300 and a lowest one of -500 it is
    // 200. Zero also stands for a page without a table.
    return table ? table->contentOffset().y - table->minOffset().y : 0;
}

void RatingsDialog::ScrollTo(float scroll)
{
    TableView* table = m_page ? m_page->GetTable() : nullptr;
    // A table that fits its room has nothing to scroll. The distance is added to the present
    // lowest offset and stops at 0: 200 gives -300 with a lowest offset of -500, but 0 with -150.
    if (table && table->minOffset().y < 0)
        table->setContentOffset({0, std::min(table->minOffset().y + scroll, 0.0f)});
}

void RatingsDialog::VisitPlayer(const std::string& userId)
{
    // Carries the tab and the scroll as plain values, because this window may be gone when the
    // player returns.
    struct Return final : GuiAction
    {
        Return(int from, float offset) : tab(from), scroll(offset) {}
        void DoAction() override
        {
            // The new window already has its page when ShowDialog returns, so it can be scrolled
            // at once.
            if (RatingsDialog* dialog = ShowDialog("visit", tab))
                dialog->ScrollTo(scroll);
        }
        const int tab;
        const float scroll;
    };
    Scenes().VisitVillage(userId, std::make_shared<Return>(m_tab, GetScroll()));
}

// Statistics

void RatingsDialog::SetStatAction(const std::string& key, const std::string& value)
{
    if (key.empty())
        return;
    // An empty value takes out an entry that is there.
    if (value.empty() && m_stats.erase(key) > 0)
        return;
    m_stats[key] = value;
}

void RatingsDialog::OnPopupButton(const std::string& name)
{
    SetStatAction("pressed", name);
    SendStats();
}

void RatingsDialog::SendStats()
{
    // Leaves m_stats empty, so the next event doesn't repeat these entries.
    gc()->GetStatManager()->Event("pvp.leagues", std::exchange(m_stats, {}));
}
