/*
 * Fills a table with a heading and, below it, a row for each clan, both drawn by the same kind of
 * item. The container translates row numbers into clans; SetData asks it and shows the heading,
 * the clan or the text for an empty list. It also keeps the clan's id, by which a tap opens the
 * card.
 */
#include "dialogs/vorlaith/alliance/ClanItem.h"

#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/alliance/ClanInfoDialog.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

CCB_CLASS(ClanItem);

using std::to_string;

// Rows are one ahead of the list: with three clans, rows 1 to 3 give elements 0 to 2, while 0 and
// 4 give null. The pointer leads into the list held by the container.
const ClanInfo* ClanItemContainer::GetClan(int64_t row) const
{
    return m_clans && row > 0 && row <= std::ssize(*m_clans) ? &(*m_clans)[size_t(row - 1)] : nullptr;
}

int64_t ClanItemContainer::GetSize() const
{
    // The second row carries the text for an empty list. Without a list, or without such a text,
    // only the heading counts; three clans make four rows.
    if (m_clans && m_clans->empty() && !m_nothing.empty())
        return 2;
    return 1 + (m_clans ? std::ssize(*m_clans) : 0);
}

void ClanItem::OnLoaded()
{
    m_labelStarsWeekly->setString(tr("T_CLAN_MEMBERS_STARS_WEEKLY"));
    m_labelExp->setString(tr("T_CLAN_MEMBERS_PVP_SCORE"));
    m_labelTroopsText->setString(tr("T_TROOPS_PER_WEEK") + ":");
}

void ClanItem::SetData(std::shared_ptr<ClanItemContainer> container, int64_t index)
{
    if (!container)
        return;
    const ClanInfo* clan = container->GetClan(index);
    m_clanId = clan ? clan->id : -1;
    // Exactly one of the three parts is visible, and all are set on every call, since an item may
    // have shown another kind of row before.
    m_nodeHeader->setVisible(index <= 0);
    m_nodeClan->setVisible(clan);
    m_labelNotFound->setVisible(index > 0 && !clan);
    m_labelNotFound->setString(container->GetNothing());
    if (index <= 0)
        ShowHeader(container->GetHeader());
    else if (clan)
        ShowClan(*clan);
}

void ClanItem::ShowHeader(const std::string& text)
{
    m_labelHeader->setString(text);
    // Both ornaments keep the same distance from 0: a heading 100 wide at scale 1 puts them at -64
    // and 64.
    const float x = m_labelHeader->boundingBox().width / 2 + 14 * utils::GetResolutionScale();
    m_spriteLeft->setPositionX(-x);
    m_spriteRight->setPositionX(x);
}

void ClanItem::ShowClan(const ClanInfo& clan)
{
    EllipsizeLabel(m_labelClan, clan.title, m_nodeNameSize->contentSize().width);
    m_labelMembers->setString(to_string(clan.membersCount) + "/" + to_string(Alliance().GetAllianceMembersLimit()));
    m_labelScore->setString(FormatGrouped(clan.pvpScore));
    m_labelStars->setString(FormatGrouped(clan.weeklyStars));
    m_labelTroopsCount->setString(FormatGrouped(int32_t(clan.weeklyDonated)));
    const engine::Rect caption = m_labelTroopsText->boundingBox();
    m_labelTroopsCount->setPositionX(caption.x + caption.width + 6 * utils::GetResolutionScale());
    AddClanIcon(m_nodeClanSprite.GetNode(), clan.icon, false);
    m_spriteLock->setVisible(!clan.isOpen);
}

void ClanItem::Touched()
{
    if (m_clanId > 0)
        ClanInfoDialog::ShowClan(m_clanId, false, false);
}
