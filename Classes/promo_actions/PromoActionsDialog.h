/*
 * Pairs a table window with its row type: the window owns the list and serves its own table as
 * source and delegate, while a row keeps its sale and opens it through the controller.
 */
#pragma once

#include "common/ccb/CCBDialog.h"
#include "engine/ui/TableView.h"
#include "promo_actions/PromoActionView.h"

/// One sale in the list.
class PromoActionsItem final : public PromoActionView
{
public:
    void SetData(const PromoAction& action);
    /// `from` tells analytics what was touched.
    void Open(const char* from) const;

protected:
    void OnLoaded() override;
    // A row taken away while highlighted would otherwise come back enlarged, as highlighting
    // scales it up.
    void OnRemoved() override { setScale(1); }

private:
    CCB_BUTTON(OnMore);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelTimeTitle);
    CCB_MEMBER(engine::Label, m_labelTimeAmount);
    CCB_MEMBER(engine::Label, m_labelMore);
};

/// Lists the sales that run, and closes with the last one.
class PromoActionsDialog final : public CCBDialog, private engine::TableSource, private engine::TableDelegate
{
public:
    /// The shown one comes first, then those that end soonest.
    void SetData(std::vector<PromoAction> actions, const PromoAction& shown);

protected:
    void OnLoaded() override;

private:
    void Refresh();
    void CloseBecause(const char* why);
    void SetActions(std::vector<PromoAction> actions);

    // Read straight from m_actions, so the table has to be reloaded after each change to that
    // list.
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_actions.size()); }
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void tableCellTouched(engine::TableView*, engine::TableCell* cell, engine::Touch*) override;
    void tableCellHighlighted(engine::TableView*, engine::TableCell* cell) override;
    void tableCellUnhighlighted(engine::TableView*, engine::TableCell* cell) override;

    CCB_BUTTON(OnClose);
    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::Label, m_labelTitle);
    std::vector<PromoAction> m_actions;
    // Kept after SetData because each refresh sorts by it again.
    PromoAction m_shown;
    // Its callback holds `this`, so the connection must end with the window.
    ScopedConnection m_listChanged;
};
