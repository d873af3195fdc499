/*
 * Shows the weekly tournament of the alliances, its rules with the last winners, and the rating by
 * medals. The two ratings work alike: the page attaches its list, subscribes to changes of the top
 * manager and fills the list once by the same function, and each row then draws itself from one
 * entry. The rules page reads last week's winners once and lays out its rows by hand. Rewards are
 * looked up by place for both the current standings and the winners.
 */
#include "dialogs/vorlaith/leagues/TournamentPages.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/alliance/ClanInfoDialog.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/leagues/RatingsDialog.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/GameLib.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/leagues/TopManager.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

#include <algorithm>

using namespace engine;
using std::to_string;

CCB_CLASS(RatingsItemBrotherhood);
CCB_CLASS(RatingsPageBrotherhood);
CCB_CLASS(RatingsItemTournamentRules);
CCB_CLASS(RatingsPageTournamentRules);
CCB_CLASS(RatingsItemMedalsRating);
CCB_CLASS(RatingsPageMedalsRating);

namespace
{
/// 0 for places that get none.
int WeeklyReward(int place)
{
    // Places count from 1 and the list from 0. With three rewards, place 3 reads index 2, while
    // places 0 and 4 get nothing.
    const auto& rewards = gc()->GetGameLib()->GetAllianceTopWeeklyRewards();
    return place >= 1 && size_t(place) <= rewards.size() ? rewards[size_t(place) - 1] : 0;
}

/// Those with the most medals. A player who isn't among them follows after a gap.
std::vector<TopEntry> GetMedalPlayers()
{
    // A copy, since entries may be appended that the manager's own list must not have.
    std::vector<TopEntry> players = gc()->GetTopManager().GetTop("userLeagueScore");
    const GameInfo& player = gc()->GetGameInfo();
    if (std::ranges::find(players, player.GetId(), &TopEntry::id) != players.end())
        return players;
    const auto clan = player.GetClanInfo();
    // An empty list grows to one entry, the player's. A list of 50 grows to 52: index 50 stays
    // blank as the gap and index 51 is the player. The blank entry has no id, by which its row
    // knows to hide.
    players.resize(players.empty() ? 1 : players.size() + 2);
    players.back().id = player.GetId();
    players.back().name = player.GetVillageCaption();
    players.back().allianceTitle = clan ? clan->title : "";
    // The score is the player's current stock of medals, as the rating holds no entry to take it
    // from.
    players.back().score = player.GetResource(Leagues().GetMedalResourceId());
    return players;
}
} // namespace

// The alliances

void RatingsItemBrotherhood::OnLoaded()
{
    m_labelRewardTitle->setString(tr("T_TOURNAMENT_REWARD"));
}

void RatingsItemBrotherhood::SetRecord(const TopEntry& alliance, int)
{
    m_allianceId = utils::string::toNumber<int64_t>(alliance.id);
    m_labelPlace->setString(to_string(alliance.place));
    AddClanIcon(m_spriteFrame.GetNode(), alliance.icon, false);
    m_labelName->setString(alliance.name);
    m_labelPvP->setString(FormatGrouped(alliance.score));
    const int reward = WeeklyReward(alliance.place);
    // Reward and member count take turns: a place with a reward shows the reward, any other shows
    // how full the alliance is.
    m_nodeReward->setVisible(reward > 0);
    m_labelRewardAmount->setString(FormatGrouped(reward));
    m_labelMembers->setVisible(reward <= 0);
    m_labelMembers->setString(to_string(alliance.membersCount) + "/" + to_string(Alliance().GetAllianceMembersLimit()));
}

void RatingsItemBrotherhood::OnTap()
{
    ClanInfoDialog::ShowClan(m_allianceId, false, false);
}

void RatingsPageBrotherhood::OnLoaded()
{
    m_labelTitle->setString(tr("T_ALLIANCE_TOURNAMENT"));
    UpdateLabel(m_labelToBattle, tr("T_TO_BATTLE"));
    ShowStars();
    // Used for the first filling and for each later change, so both show the same data.
    const auto update = [this] { m_alliances.SetRecords(gc()->GetTopManager().GetTop("allianceTop")); };
    m_alliances.Attach(*m_tableView, {tr("T_BEGINNING_TOURN_BROTHERHOOD")});
    m_topConnection = gc()->GetTopManager().GetChangedSignal().Connect(update);
    update();
    Countdown{.end = Alliance().GetAllianceTournamentEnd(),
              .onEnd = [this] { m_labelTimeLeft->setString(tr("T_CONTEST_ENDED")); },
              .text = tr("T_TOURNAMENT_TIME_LEFT"),
              .format = Countdown::Words}
        .Run(m_labelTimeLeft);
}

void RatingsPageBrotherhood::ShowStars()
{
    m_labelNoStarsTitle->setString(tr("T_NEED_STARS_BRO_TOURNEY"));
    const GameInfo& player = gc()->GetGameInfo();
    const auto clan = player.GetClanInfo();
    // Without an alliance, or when the player isn't found among its members, the amount keeps the
    // text of the layout.
    if (const ClanMemberInfo* member = clan ? clan->FindMember(player.GetId()) : nullptr)
        m_labelNoStarsAmount->setString(to_string(member->pvpStarsWeekly) + "/" +
                                        to_string(Leagues().GetBrotherhoodTournamentMinPvpStars()));
}

void RatingsPageBrotherhood::OnInfo()
{
    if (Pressed("buttonInfo"))
        m_owner->SetPage(Dialogs().Create<RatingsPageTournamentRules>("ratings_page_tournament_rules.ccbi"));
}

void RatingsPageBrotherhood::ToBattle()
{
    // Goes straight to the choice of battles, without the question that GoToArena asks while
    // battles against players are locked.
    PvpPveDialog::ShowDialog("RatingsPageBrotherhood");
}

// Its rules

void RatingsItemTournamentRules::SetData(int place, const std::string& emblem, const std::string& name, int64_t score,
                                         int reward)
{
    m_labelPlace->setString(to_string(place) + ".");
    AddClanIcon(m_nodeForIcon.GetNode(), emblem, true);
    m_labelName->setString(name);
    m_labelPvP->setString(FormatGrouped(score));
    m_labelReward->setString(FormatGrouped(reward));
}

void RatingsPageTournamentRules::OnLoaded()
{
    m_labelTitle->setString(tr("T_TOURNAMENT_INFO"));
    m_labelDescription->setString(tr("T_TOURNAMENT_DESCRIPTION"));
    const std::vector<TopEntry>& winners = gc()->GetTopManager().GetTop("prevAllianceTop");
    m_labelWinners->setString(tr(winners.empty() ? "T_NO_WINNERS" : "T_LAST_WEEK_WINNERS"));
    m_labelMorale->setString(winners.empty() ? "" : tr("T_PVP_SCORE"));
    m_labelRewards->setString(winners.empty() ? "" : tr("T_TOURNAMENT_AWARDS"));

    // The y axis points up, so the rows start at the node's full height and go down. With a height
    // of 300 and rows of 60 their upper edges lie at 300, 240, 180 and so on.
    float y = m_nodeForItems->contentSize().height;
    int place = 0;
    for (const TopEntry& alliance : winners)
    {
        auto* row = Dialogs().Create<RatingsItemTournamentRules>("ratings_item_tournament_rules.ccbi");
        // All rows share one layout, so if it can't be made for this row there is no point in
        // trying the next.
        if (!row)
            return;
        // The place follows from the order of the list, not from the entry's own field, and the
        // reward is looked up by it.
        ++place;
        row->SetData(place, alliance.icon, alliance.name, alliance.score, WeeklyReward(place));
        row->setAnchor({0, 1});
        row->setPosition(0, y);
        m_nodeForItems->addChild(row);
        y -= row->contentSize().height;
    }
}

// Medals

void RatingsItemMedalsRating::SetRecord(const TopEntry& player, int)
{
    // Set both ways, so that a row which showed the gap before becomes visible again with a real
    // player.
    setVisible(!player.id.empty());
    // A player appended below the rating is given no place there, and a place of 0 leaves the
    // label empty.
    m_labelPlace->setString(player.place > 0 ? to_string(player.place) : "");
    m_labelName->setString(player.name);
    m_labelClan->setString(player.allianceTitle);
    m_labelAmount->setString(FormatGrouped(player.score));
    m_spriteMyUserId->setVisible(player.id == gc()->GetGameInfo().GetId());
}

void RatingsPageMedalsRating::OnLoaded()
{
    m_labelTitle->setString(tr("T_LEAGUE_MEDALS_RATING"));
    const auto update = [this] { m_players.SetRecords(GetMedalPlayers()); };
    m_players.Attach(*m_tableView);
    m_topConnection = gc()->GetTopManager().GetChangedSignal().Connect(update);
    update();
    // The search needs the list filled by the update above, and GetMedalPlayers sees to it that
    // the player is in it. Scrolling happens here and not in the update, so that later changes
    // don't call for a jump back to the player's row.
    const auto me = std::ranges::find(m_players.GetRecords(), gc()->GetGameInfo().GetId(), &TopEntry::id);
    m_players.ScrollTo(int(me - m_players.GetRecords().begin()));
}
