/*
 * Ranks the clan's members by their quest stars, in a table under the clan's name, emblem and
 * totals. ShowMembers does all the filling: first when the window is added, then on each change of
 * the clan or of a member's role. Without a clan the window closes.
 */
#include "dialogs/vorlaith/alliance/DailyMissionsRating.h"

#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanQuestManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"

CCB_CLASS(DailyMissionsRatingItem);
CCB_CLASS(DailyMissionsRating);

using std::to_string;

void DailyMissionsRatingItem::SetMember(const ClanMemberInfo& member, int64_t index)
{
    constexpr const char* c_badges[] = {"rating_gold.png", "rating_silver.png", "rating_bronze.png"};
    m_labelScore->setString(to_string(member.questStars));
    m_nodeForPlaceIcon->removeAllChildren();
    // Places 0 to 2 get a badge; the range is checked before the array is read. From the fourth
    // on, or when the picture can't be put in, the separator stands in its place.
    const bool hasBadge = index < std::ssize(c_badges) &&
                          utils::image::StretchImageIntoNode(m_nodeForPlaceIcon.GetNode(), c_badges[index]);
    m_spriteSeparator->setVisible(!hasBadge);
}

DailyMissionsRating* DailyMissionsRating::ShowDialog()
{
    return Dialogs().PushDialog(Dialogs().CreateAtHome<DailyMissionsRating>("daily_missions_rating.ccbi"));
}

void DailyMissionsRating::OnLoaded()
{
    UpdateLabel(m_labelCaption, tr("T_RATING_CLAN_TITLE"));
    m_labelMembersText->setString(tr("T_ALLIANCE_MEMBERS") + ":");
    m_labelClanStarsText->setString(tr("T_STARS_CLAN_QUEST"));
}

void DailyMissionsRating::OnAdded()
{
    m_clanChanged = Alliance().GetClanChangedConnection().Connect([this] { OnClanChanged(); });
    m_roleChanged = Alliance().GetMemberRoleChangedSignal().Connect([this](const std::string&, int) { ShowMembers(); });
    ShowMembers();
}

void DailyMissionsRating::OnClanChanged()
{
    if (gc()->GetGameInfo().GetClanInfo())
        ShowMembers();
    else
        Close();
}

void DailyMissionsRating::ShowMembers()
{
    m_labelClanStarsCount->setString(to_string(ClanQuest().GetClanStars()));
    // Sorts before the table reads the clan. If there is none, the star count above is already
    // fresh while the rest stays as it was.
    const std::shared_ptr<ClanInfo> clan = ClanQuest().SortClanInfoByQuestStars();
    if (!clan)
        return;
    EllipsizeLabel(m_labelName, clan->title, m_labelName->fitSize().width);
    m_labelMembersCount->setString(to_string(clan->membersCount) + "/" +
                                   to_string(Alliance().GetAllianceMembersLimit()));
    AddClanIcon(m_nodeIcon.GetNode(), clan->icon, false);

    // The container needs its clan and parent before the table is made or reloaded, as the rows
    // come from it. The table is made once; later calls reload the same one.
    m_members.GetContainer()->SetInfo(clan);
    m_members.GetContainer()->SetParent(this);
    if (m_table)
        ReloadInPlace(*m_table);
    else
        m_table = m_members.AddTable(m_nodeScroll.GetNode());
}
