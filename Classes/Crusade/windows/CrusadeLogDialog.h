#pragma once

#include "Crusade/windows/CrusadeLogItem.h"
#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/framework/TableViewBasic.h"

/// The journal of the crusade: a report of each battle.
class CrusadeLogDialog final : public CCBDialog
{
public:
    /// Opens the journal at the first report of the island with this id in decimal or, when it is empty, of the one
    /// selected on the map. Closes all other windows; null when the journal is on top already.
    static CrusadeLogDialog* ShowDialog(const std::string& islandId);

private:
    void OnAdded() override;
    void OnCloseInternal() override;
    void Reload();
    void ScrollToIsland();

    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::Label, m_labelEmpty);

    std::shared_ptr<CrusadeLog> m_log;
    TableViewDataSourceBasic<CrusadeLogItem, CrusadeLog> m_source;
    ScopedConnection m_messagesConnection;
};
