#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/Signals.h"
#include "dialogs/vorlaith/widgets/CarouselHelper.h"
#include "engine/ui/TableView.h"
#include "game_logic/alliance/ClanInfo.h"

namespace RSX
{
class StateNode;
}

/// Lists what the tournament's chest may hold, with the page that tells the chances.
void FillTournamentCarousel(CarouselHelperBasic& carousel);
/// How many ornaments a place wins.
int64_t CountTournamentOrnaments(int eventId, int place);
/// Puts the button that leads to the chances of the tournament's chest into a node.
void SetTournamentLootbox(engine::Node* node);

/// A window about the top event's tournament: its title and its time follow the tournament from before its start to
/// after its end.
class TopEventTournamentBase : public CCBDialog
{
protected:
    /// Sets the title that stands until the tournament enters another phase.
    void SetupFirst(bool hasBegun);
    /// Shows the title and the time from now on. Call StopTimers when the window leaves the stage.
    void ShowHeader();
    void StopTimers();

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeTime);
    CCB_MEMBER(engine::Label, m_labelTime);

private:
    void Update();

    bool m_isPreparing = false; // as the title says
};

/// A player in the tournament.
class TopEventTournamentItem final : public CCBNode
{
public:
    static TopEventTournamentItem* CreateFromRSX();

    void SetData(const TopEntry& player, int eventId);
    engine::Size GetCellSize() const;
    /// Whether the finger is on what the place gives.
    bool IsOnReward(const engine::Touch* touch) const;

private:
    CCB_MEMBER(engine::NineSlice, m_spriteSelect);
    CCB_MEMBER(engine::Label, m_labelPlace);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelLevel);
    CCB_MEMBER(engine::Node, m_nodeReward1);
    CCB_MEMBER(RSX::StateNode, m_stateNodeReward);
    CCB_MEMBER(engine::Label, m_labelX);
    CCB_MEMBER(engine::Node, m_nodeCellSize);
};

/// Who has raised his event building highest. It opens on the player's own row.
class TopEventTournamentDialog final : public TopEventTournamentBase,
                                       private engine::TableSource,
                                       private engine::TableDelegate
{
public:
    static TopEventTournamentDialog* Show();

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnRemoved() override { StopTimers(); }

private:
    void OnTournamentUpdate();

    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    int numberOfCellsInTableView(engine::TableView*) override;
    void tableCellTouched(engine::TableView*, engine::TableCell* cell, engine::Touch* touch) override;

    CCB_MEMBER(engine::Sprite, m_spriteBg);
    CCB_MEMBER(engine::Label, m_labelColName);
    CCB_MEMBER(engine::Label, m_labelColBuildingLevel);
    CCB_MEMBER(engine::Label, m_labelColReward);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::Node, m_nodeLootbox);

    CarouselHelperBasic m_carousel;
    int m_eventId = 0;
    std::vector<TopEntry> m_players; // as the table counts them; a new ranking comes in pages
    engine::Size m_rowSize;
    ScopedConnection m_ratingConnection;
};
