#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"
#include "engine/ui/TableView.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/leagues/CitadelTournamentManager.h"

// The pages of CitadelRatingDialog, and their rows.

struct CitadelPromoEventData;

struct CitadelRating
{
    std::vector<CitadelClanRatingData> clans; // in the server's order
    bool loaded = false;
    int64_t ownPlace = -1;
};

/// A clan in a tournament.
class CitadelRatingItem final : public CCBLayer
{
public:
    /// The event tells what the places give; it may be null.
    void SetData(const CitadelClanRatingData& clan, bool isOwn, const CitadelPromoEventData* event);
    int32_t GetClanId() const { return m_clanId; }

protected:
    void OnLoaded() override;

private:
    CCB_MEMBER(engine::Node, m_nodeSelected);
    CCB_MEMBER(engine::Label, m_labelPosition);
    CCB_MEMBER(engine::Sprite, m_spriteIcon);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelStars);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelRewardAmount);

    int32_t m_clanId = 0;
};

/// The clans of the running tournament, or of the one that a notice tells of. The page shows what it has read until the
/// manager has read the list anew.
class CitadelRatingTab final : public CCBLayer, private engine::TableSource
{
public:
    using Notice = CitadelTournamentManager::Notice;

    void RefreshRatingData();
    void SetNotice(const Notice& notice);
    CitadelRating GetRating() const;

protected:
    void OnLoaded() override;

private:
    engine::Size cellSizeForTable(engine::TableView* table) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_shown.clans.size()); }
    const CitadelPromoEventData* GetEvent() const;

    CCB_MEMBER(engine::Label, m_labelLoading);
    CCB_MEMBER(engine::Node, m_nodeTable);

    CitadelRating m_shown;
    Notice m_notice;                      // null: the running tournament
    engine::TableView* m_table = nullptr; // a child of its node
    bool m_isAwaited = false;
    ScopedConnection m_ratingConnection;
};

/// A member of the player's clan.
class CitadelClanRatingItem final : public CCBLayer
{
public:
    void SetData(const ClanMemberInfo& member, size_t place);

private:
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelPlace);
    CCB_MEMBER(engine::Label, m_labelRole);
    CCB_MEMBER(engine::Label, m_labelStarsAmount);
    CCB_MEMBER(engine::Node, m_nodeStarsAmount);
};

/// The members of the player's clan, who won most stars first; or why there are none.
class CitadelClanRatingTab final : public CCBLayer, private engine::TableSource
{
public:
    void RefreshData();
    void SetMessage(const std::string& text);

protected:
    void OnLoaded() override;

private:
    void SetClanInfo(const ClanInfo& clan, const CitadelScores& scores);
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_members.size()); }

    CCB_MEMBER(engine::Label, m_labelMessage);
    CCB_MEMBER(engine::TableView, m_tableView);

    std::vector<ClanMemberInfo> m_members;
    engine::Size m_rowSize;
};
