/*
 * Declares the window that ranks clan members by quest stars, with its rows and their source. The
 * container names the layout of a row, the data source turns it into table cells, and the row
 * writes one member's stars and place.
 */
#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/Signals.h"
#include "dialogs/vorlaith/alliance/ClanMemberItem.h"

/// The members by the stars that each has won for the daily quest.
class DailyMissionsRatingContainer final : public ClanMemberItemContainer
{
public:
    std::string GetCCBI() const override { return "daily_missions_rating_item.ccbi"; }
};

class DailyMissionsRatingItem final : public ClanMemberItemCommon
{
private:
    // The index is the place in the sorted list, counted from 0, and decides about the badge.
    void SetMember(const ClanMemberInfo& member, int64_t index) override;

    CCB_MEMBER(engine::Label, m_labelScore);
    CCB_MEMBER(engine::Node, m_nodeForPlaceIcon);
    CCB_MEMBER(engine::Sprite, m_spriteSeparator);
};

class DailyMissionsRating final : public CCBDialog
{
public:
    /// Null anywhere but at home, and when it is the current window already.
    static DailyMissionsRating* ShowDialog();

private:
    void OnLoaded() override;
    void OnAdded() override;
    void OnClanChanged();
    void ShowMembers();

    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Node, m_nodeIcon);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelMembersText);
    CCB_MEMBER(engine::Label, m_labelMembersCount);
    CCB_MEMBER(engine::Label, m_labelClanStarsText);
    CCB_MEMBER(engine::Label, m_labelClanStarsCount);
    CCB_MEMBER(engine::Node, m_nodeScroll);

    // Typed by the base container, but holding the rating's own, whose GetCCBI gives the rows
    // their layout.
    TableViewDataSourceBasic<DailyMissionsRatingItem, ClanMemberItemContainer> m_members{
        std::make_shared<DailyMissionsRatingContainer>()};
    // Null until ShowMembers first finds a clan.
    engine::TableView* m_table = nullptr; // a child
    ScopedConnection m_clanChanged;
    ScopedConnection m_roleChanged;
};
