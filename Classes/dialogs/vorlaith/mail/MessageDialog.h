#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/TableViewExtended.h"
#include "dialogs/vorlaith/framework/ListSource.h"
#include "dialogs/vorlaith/mail/IMessageItem.h"
#include "dialogs/vorlaith/mail/InviteMessageItem.h"
#include "dialogs/vorlaith/mail/MessageItem.h"

class ClanIncomingInviteDialog;
class InviteMoreDialog;
class NewItemsPopup;
class TabControl;

/// The player's mail: what happened in battles, letters with gifts and news, and invitations. Reports can be swiped
/// away.
class MessageDialog final : public CCBDialog, public IInviteMessageView, private TableViewExtendedDelegate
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

    /// Opens the window. Does nothing when it is the current one already.
    static void ShowDialog(Mode mode);
    /// Makes the window without showing it. Null when there is no layout for it.
    static MessageDialog* Create(Mode mode);

    /// Leaves for another player's village. The way home leads back to this tab.
    void VisitPlayer(const std::string& userId);
    void ShowInviteView(const InviteAllyMessage& message) override;

private:
    void OnLoaded() override;
    void AddTabsControl();
    void SetEnabledTab(Mode mode);
    /// Shows the list of a tab. Called by the tabs.
    void SetMessageMode(Mode mode);
    TableViewExtended* CreatePage(Mode mode);
    void Reload();
    void UpdateCounters();
    void SetCounter(Mode mode, int count);

    bool OnBeforeCellSwipe(engine::TableCell* cell) override;
    void OnCellSwipe(engine::TableCell* cell) override;
    void ShowInvitation(bool show);

    CCB_MEMBER(engine::Node, m_nodeTop);
    CCB_MEMBER(engine::Node, m_nodeInviteDialog);
    CCB_MEMBER(engine::Node, m_nodeTable);

    Mode m_mode = Mode::Auto;
    TabControl* m_tabs = nullptr;                     // in m_nodeTop
    std::map<Mode, TableViewExtended*> m_lists;       // each on a page in m_nodeTable, made when first shown
    std::map<Mode, NewItemsPopup*> m_counters;        // on the tabs
    InviteMoreDialog* m_inviteFriends = nullptr;      // in place of letters; null where nobody can be invited
    ClanIncomingInviteDialog* m_invitation = nullptr; // in m_nodeInviteDialog
    ListSource<MessageItem, std::shared_ptr<BattleMessage>> m_defences{"message_item.ccbi"};
    ListSource<MessageItem, std::shared_ptr<BattleMessage>> m_attacks{"message_item.ccbi"};
    ListSource<IMessageItem, std::shared_ptr<IMessage>> m_letters{"i_message_item.ccbi"};
    ListSource<InviteMessageItem, std::shared_ptr<InviteAllyMessage>> m_invites{"invite_message_item.ccbi"};
    ScopedConnection m_mailConnection;
    ScopedConnection m_invitesConnection;
};
