/*
 * Opens the journal of battles, fills its table and scrolls to the island in question. The log
 * shared with the rows holds that island, while the reports themselves are read from the crusade's
 * manager. The table must be attached and loaded before the scroll, whose limits depend on its
 * content. Later changes of the messages only reload it.
 */
#include "Crusade/windows/CrusadeLogDialog.h"

#include "Crusade/CrusadeManager.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "game_logic/controller/GameController.h"
#include "utils/StatManager.h"

#include <algorithm>

CCB_CLASS(CrusadeLogDialog);

CrusadeLogDialog* CrusadeLogDialog::ShowDialog(const std::string& islandId)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<CrusadeLogDialog>("crusade_log_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->m_log = std::make_shared<CrusadeLog>(islandId);
    dialog->m_source.SetContainer(dialog->m_log);
    dialog->m_source.Attach(dialog->m_tableView.GetNode());
    dialog->Reload();
    dialog->ScrollToIsland();
    // The connection is a member of the dialog, so the captured pointer isn't used after the
    // dialog is gone.
    dialog->m_messagesConnection = Voyage().GetMessagesConnection().Connect([dialog] { dialog->Reload(); });
    return Dialogs().PushDialog(dialog, DialogAction::CloseAll);
}

void CrusadeLogDialog::OnAdded()
{
    gc()->GetStatManager()->Event("CrusadeBattleLog", {{"action", "open"}});
}

void CrusadeLogDialog::OnCloseInternal()
{
    gc()->GetStatManager()->Event("CrusadeBattleLog", {{"action", "close"}});
}

void CrusadeLogDialog::Reload()
{
    m_labelEmpty->setVisible(m_log->GetSize() == 0);
    ReloadInPlace(*m_tableView);
}

void CrusadeLogDialog::ScrollToIsland()
{
    const auto& reports = Voyage().GetMessages();
    const auto first = std::ranges::find_if(reports, [this](const auto& report) { return m_log->IsInFocus(*report); });
    if (first == reports.end())
        return;
    // Rows stand in the order of the reports and are equally high. With cells of 100, a report at
    // index 2 and a top of -700, the offset becomes -500.
    const float above = float(first - reports.begin()) * m_log->GetCellSize().height;
    const float top = m_tableView->minOffset().y, bottom = m_tableView->maxOffset().y;
    // A list shorter than the view can have its top offset above the bottom one, and clamp needs
    // its limits in order.
    m_tableView->setContentOffset({0, std::clamp(top + above, std::min(top, bottom), std::max(top, bottom))});
}
