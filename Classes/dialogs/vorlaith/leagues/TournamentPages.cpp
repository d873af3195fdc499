#include "dialogs/vorlaith/leagues/TournamentPages.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/alliance/ClanInfoDialog.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/leagues/RatingsDialog.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/GameLib.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/leagues/TopManager.h"
#include "utils/ResourceSprites.h"
#include "utils/TimeFormat.h"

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
const std::vector<TopEntry>& Alliances()
{
    return gc()->GetTopManager().GetTop("allianceTop");
}

const std::vector<TopEntry>& Players()
{
    return gc()->GetTopManager().GetTop("userLeagueScore");
}

/// 0 for places that get none.
int WeeklyReward(int place)
{
    const auto& rewards = gc()->GetGameLib()->GetAllianceTopWeeklyRewards();
    return place >= 1 && size_t(place) <= rewards.size() ? rewards[size_t(place) - 1] : 0;
}

/// -1 when he isn't among them.
int IndexOfPlayer()
{
    const auto found = std::ranges::find(Players(), gc()->GetGameInfo().GetId(), &TopEntry::id);
    return found != Players().end() ? int(found - Players().begin()) : -1;
}
} // namespace

// The alliances

void RatingsItemBrotherhood::OnLoaded()
{
    m_labelRewardTitle->setString(tr("T_TOURNAMENT_REWARD"));
}

void RatingsItemBrotherhood::SetIdx(int index)
{
    const TopEntry& alliance = Alliances().at(size_t(index));
    m_labelPlace->setString(to_string(alliance.place));
    AddClanIcon(m_spriteFrame.GetNode(), alliance.icon, false);
    m_labelName->setString(alliance.name);
    m_labelPvP->setString(to_string(alliance.score));
    const int reward = WeeklyReward(alliance.place);
    m_nodeReward->setVisible(reward > 0);
    m_labelRewardAmount->setString(to_string(reward));
    m_labelMembers->setVisible(reward <= 0);
    m_labelMembers->setString(to_string(alliance.membersCount) + "/" +
                              to_string(Sl::Get<AllianceManager>()->GetAllianceMembersLimit()));
}

void RatingsPageBrotherhood::OnLoaded()
{
    m_labelTitle->setString(tr("T_ALLIANCE_TOURNAMENT"));
    m_labelNoRatings->setString(tr("T_BEGINNING_TOURN_BROTHERHOOD"));
    UpdateLabel(m_labelToBattle, tr("T_TO_BATTLE"));
    ShowStars();
    m_alliances.Create(
        m_nodeForTable.GetNode(), "ratings_item_brotherhood.ccbi", [] { return int(Alliances().size()); },
        [](const RatingsItemBrotherhood&, int index) {
            const std::string& id = Alliances().at(size_t(index)).id;
            ClanInfoDialog::ShowClan(utils::string::toNumber<int64_t>(id), false, false);
        });
    m_topConnection = gc()->GetTopManager().GetChangedSignal().Connect([this] { Update(); });
    Update();
}

void RatingsPageBrotherhood::ShowStars()
{
    m_labelNoStarsTitle->setString(tr("T_NEED_STARS_BRO_TOURNEY"));
    const GameInfo& player = gc()->GetGameInfo();
    const auto clan = player.GetClanInfo();
    if (const ClanMemberInfo* member = clan ? clan->FindMember(player.GetId()) : nullptr)
        m_labelNoStarsAmount->setString(to_string(member->pvpStarsWeekly) + "/" +
                                        to_string(Sl::Get<LeaguesManager>()->GetBrotherhoodTournamentMinPvpStars()));
}

void RatingsPageBrotherhood::Update()
{
    m_labelNoRatings->setVisible(Alliances().empty());
    m_alliances.GetTable()->reload();
}

void RatingsPageBrotherhood::OnAdded()
{
    EverySecond([this] {
        const int64_t left = gc()->GetTimeLeft(Sl::Get<AllianceManager>()->GetAllianceTournamentEnd());
        m_labelTimeLeft->setString(left < 0 ? tr("T_CONTEST_ENDED")
                                            : tr("T_TOURNAMENT_TIME_LEFT") + " " + utils::timeFormat::formatTime(left));
    });
}

void RatingsPageBrotherhood::OnInfo()
{
    if (Pressed("buttonInfo"))
        m_owner->SetPage(Dialogs().Create<RatingsPageTournamentRules>("ratings_page_tournament_rules.ccbi"));
}

void RatingsPageBrotherhood::ToBattle()
{
    PvpPveDialog::ShowDialog("RatingsPageBrotherhood");
}

// Its rules

void RatingsItemTournamentRules::SetData(int place, const std::string& emblem, const std::string& name, int64_t score,
                                         int reward)
{
    m_labelPlace->setString(to_string(place) + ".");
    AddClanIcon(m_nodeForIcon.GetNode(), emblem, true);
    m_labelName->setString(name);
    m_labelPvP->setString(to_string(score));
    m_labelReward->setString(to_string(reward));
}

void RatingsPageTournamentRules::OnLoaded()
{
    m_labelTitle->setString(tr("T_TOURNAMENT_INFO"));
    m_labelDescription->setString(tr("T_TOURNAMENT_DESCRIPTION"));
    m_labelWinners->setString(tr("T_LAST_WEEK_WINNERS"));
    m_labelMorale->setString(tr("T_PVP_SCORE"));
    m_labelRewards->setString(tr("T_TOURNAMENT_AWARDS"));

    float y = m_nodeForItems->contentSize().height;
    int place = 0;
    for (const TopEntry& alliance : gc()->GetTopManager().GetTop("prevAllianceTop"))
    {
        auto* row = Dialogs().Create<RatingsItemTournamentRules>("ratings_item_tournament_rules.ccbi");
        if (!row)
            return;
        ++place;
        row->SetData(place, alliance.icon, alliance.name, alliance.score, WeeklyReward(place));
        row->setAnchor({0, 1});
        row->setPosition(0, y);
        m_nodeForItems->addChild(row);
        y -= row->contentSize().height;
    }
}

// Medals

void RatingsItemMedalsRating::SetIdx(int index)
{
    const GameInfo& player = gc()->GetGameInfo();
    const auto count = Players().size();
    setVisible(size_t(index) != count);
    if (size_t(index) < count)
    {
        const TopEntry& entry = Players()[size_t(index)];
        m_labelPlace->setString(to_string(entry.place));
        m_labelName->setString(entry.name);
        m_labelClan->setString(entry.allianceTitle);
        m_labelAmount->setString(to_string(entry.score));
        m_spriteMyUserId->setVisible(entry.id == player.GetId());
        return;
    }
    const auto clan = player.GetClanInfo();
    m_labelPlace->setString("");
    m_labelName->setString(player.GetVillageCaption());
    m_labelClan->setString(clan ? clan->title : "");
    m_labelAmount->setString(to_string(player.GetResource(Sl::Get<LeaguesManager>()->GetMedalResourceId())));
    m_spriteMyUserId->setVisible(true);
}

void RatingsPageMedalsRating::OnLoaded()
{
    m_labelTitle->setString(tr("T_LEAGUE_MEDALS_RATING"));
    const auto count = [] { return int(Players().size()) + (IndexOfPlayer() < 0 ? 2 : 0); };
    m_players.Create(m_nodeForTable.GetNode(), "ratings_item_medals_rating.ccbi", count);
    m_players.Centre(IndexOfPlayer() < 0 ? count() - 1 : IndexOfPlayer());
    m_topConnection = gc()->GetTopManager().GetChangedSignal().Connect([this] { m_players.GetTable()->reload(); });
}
