#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/TableViewExtended.h"
#include "dialogs/vorlaith/mail/MailLists.h"

class ClanIncomingInviteDialog;
class NewItemsPopup;
class TabControl;

/// The player's mail: what happened in battles, letters with gifts and news, and invitations. Reports can be swiped
/// away.
class MessageDialog final : public CCBDialog,
                            private engine::TableDelegate,
                            private TableViewExtendedDelegate,
                            private IInviteMessageView
{
public:
    enum class Mode : int32_t
    {
        Auto, // where there is something new
        Defence,
        Attack,
        Post,
        Invites
    };

    /// Nothing while it is the current window.
    static void ShowDialog(Mode mode);
    /// Not pushed. Null when there is no layout for it.
    static MessageDialog* Create(Mode mode);

private:
    struct List
    {
        TableViewExtended* table = nullptr; // in m_nodeTable
        std::unique_ptr<MailListSource> source;
    };

    void OnLoaded() override;
    void AddTabsControl();
    void SetEnabledTab(Mode mode);
    /// The tabs call it.
    void SetMessageMode(Mode mode);
    List CreateList(Mode mode);
    std::unique_ptr<MailListSource> CreateDataSourceWithMode(Mode mode);

    void OnMessagesChanged();
    void Reload();
    void CheckNoMessages();
    /// Why there is nothing to see; null when there is.
    const char* FindEmptyHint();
    void UpdateCounters();
    void SetCounter(Mode mode, int count);

    void tableCellTouched(engine::TableView*, engine::TableCell* cell, engine::Touch* touch) override;
    bool OnBeforeCellSwipe(engine::TableCell* cell) override;
    void OnCellSwipe(engine::TableCell* cell) override;
    void ShowInviteView(const std::shared_ptr<InviteAllyMessage>& message) override;
    void ShowInvitation(bool show);

    CCB_BUTTON(OnClan);
    CCB_MEMBER(engine::Label, m_noMessages);
    CCB_MEMBER(engine::Label, m_labelClan);
    CCB_MEMBER(engine::Label, m_labelClanButton);
    CCB_MEMBER(engine::Node, m_nodeTop);
    CCB_MEMBER(engine::Node, m_nodeForInviteMoreDialog);
    CCB_MEMBER(engine::Node, m_nodeInviteDialog);
    CCB_MEMBER(engine::Node, m_nodeClanLabel);
    CCB_MEMBER(engine::Node, m_nodeTable);

    Mode m_mode = Mode::Auto;
    TabControl* m_tabs = nullptr;                     // in m_nodeTop
    std::map<Mode, List> m_lists;                     // made when they are first shown
    std::map<Mode, NewItemsPopup*> m_counters;        // on the tabs
    ClanIncomingInviteDialog* m_invitation = nullptr; // in m_nodeInviteDialog
    ScopedConnection m_mailConnection;
    ScopedConnection m_invitesConnection;
};
