#include "dialogs/vorlaith/mail/MessageDialog.h"

#include "common/ccb/Layout.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/alliance/ClanIncomingInviteDialog.h"
#include "dialogs/vorlaith/framework/TabControl.h"
#include "dialogs/vorlaith/mail/IMessageItem.h"
#include "dialogs/vorlaith/widgets/ButtonPopup.h"
#include "dialogs/vorlaith/widgets/NewItemsPopup.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/army/RevengeManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/mail/MessageManager.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;
using BattleCell = ScrollItemCell<MessageItem>;

CCB_CLASS(MessageDialog);

namespace
{
struct Tab
{
    MessageDialog::Mode mode;
    const char* caption;
    const char* name; // in the statistics
};
constexpr Tab c_tabs[] = {{MessageDialog::Mode::Defence, "T_DEFENCE_LOG", "defence"},
                          {MessageDialog::Mode::Attack, "T_ATTACK_MAIL", "attack"},
                          {MessageDialog::Mode::Post, "T_POST", "messages"},
                          {MessageDialog::Mode::Invites, "T_INVITES", "invite"}};

MessageManager& Mail()
{
    return *Sl::Get<MessageManager>();
}

AllianceManager& Alliance()
{
    return *Sl::Get<AllianceManager>();
}
} // namespace

void MessageDialog::ShowDialog(Mode mode)
{
    if (!Dialogs().IsCurrent<MessageDialog>())
        Dialogs().PushDialog(Create(mode), DialogAction::CloseCurrent);
}

MessageDialog* MessageDialog::Create(Mode mode)
{
    auto* dialog = Dialogs().Create<MessageDialog>("message_dialog.ccbi");
    if (dialog)
        dialog->SetEnabledTab(mode);
    return dialog;
}

void MessageDialog::OnLoaded()
{
    m_labelClan->setString(tr("T_STILL_NOT_INVITED"));
    UpdateLabel(m_labelClanButton, tr("T_ALLIANCES"));
    AddTabsControl();
    m_mailConnection = Mail().GetMailSignal().Connect([this] { OnMessagesChanged(); });
    m_invitesConnection = Alliance().GetClanInvitesChangedSignal().Connect([this] { OnMessagesChanged(); });
    UpdateCounters();
}

// The tabs

void MessageDialog::AddTabsControl()
{
    std::vector<TabItemInfo> tabs;
    for (const Tab& tab : c_tabs)
    {
        if (tab.mode != Mode::Invites || Alliance().IsInvitesAvailable())
            tabs.push_back({tr(tab.caption), int(tab.mode), [this, mode = tab.mode] { SetMessageMode(mode); }, {}});
    }
    m_tabs = TabControl::create();
    m_tabs->SetTabFileName("tab_item_mail.ccbi", true);
    m_tabs->SetItems(tabs);
    Layout::AddAndAlignInParent(m_nodeTop.GetNode(), m_tabs, {Layout::HAlign::Left, Layout::VAlign::Bottom});
}

void MessageDialog::SetEnabledTab(Mode mode)
{
    if (mode == Mode::Auto)
        mode = Mail().GetGiftMessagesCount() > 0     ? Mode::Post
               : Mail().GetDefenceMessages().empty() ? Mode::Attack
                                                     : Mode::Defence;
    m_tabs->EnableItem(int(mode));
}

void MessageDialog::SetMessageMode(Mode mode)
{
    const auto tab = std::ranges::find(c_tabs, mode, &Tab::mode);
    gc()->GetStatManager()->Event("defenceAttackWindow", {{"tab", tab->name}});
    ButtonPopup::Remove();
    if (m_mode != Mode::Auto)
        m_lists[m_mode].table->reload(); // what is being swiped away is gone
    if (!m_lists.contains(mode))
        m_lists.emplace(mode, CreateList(mode));
    m_mode = mode;
    for (const auto& [other, list] : m_lists)
    {
        list.table->setVisible(other == mode);
        list.table->setTouchEnabled(other == mode);
    }
    ShowInvitation(false);
    CheckNoMessages();
    Reload();
}

MessageDialog::List MessageDialog::CreateList(Mode mode)
{
    List list{nullptr, CreateDataSourceWithMode(mode)};
    list.table = TableViewExtended::create(list.source.get(), m_nodeTable->contentSize());
    list.table->setDirection(ScrollView::Direction::Vertical);
    list.table->setFillOrder(TableView::FillOrder::TopDown);
    list.table->setTableDelegate(this);
    list.table->SetExtendedDelegate(this);
    m_nodeTable->addChild(list.table);
    return list;
}

std::unique_ptr<MailListSource> MessageDialog::CreateDataSourceWithMode(Mode mode)
{
    switch (mode)
    {
    case Mode::Attack:
        return std::make_unique<AttackLogDataSource>();
    case Mode::Post:
        return std::make_unique<UnitedGiftsMessagesDataSource>();
    case Mode::Invites:
        return std::make_unique<InvitesMessagesDataSource>(static_cast<IInviteMessageView&>(*this));
    default:
        auto source = std::make_unique<BattleResultsDataSource>();
        source->SetPunchCallback([](const std::string&, const std::string& messageId) {
            return Sl::Get<RevengeManager>()->StartRevenge(messageId);
        });
        return source;
    }
}

void MessageDialog::UpdateCounters()
{
    SetCounter(Mode::Post, Mail().GetGiftMessagesCount());
    SetCounter(Mode::Invites, Alliance().GetInvitesCount());
    SetCounter(Mode::Defence, Mail().GetUnreadDefenceMessagesCount());
}

void MessageDialog::SetCounter(Mode mode, int count)
{
    TabItem* tab = m_tabs->GetTabItemByTag(int(mode));
    if (!tab)
        return;
    NewItemsPopup*& counter = m_counters[mode];
    if (!counter && (counter = NewItemsPopup::Create()))
        Layout::AddAndPositionInParent(tab, counter, {1, 0.7f}, {0.5f, 0.5f});
    if (counter)
        counter->SetNumber(count);
}

// The list

void MessageDialog::OnMessagesChanged()
{
    if (m_mode != Mode::Auto)
        CheckNoMessages();
    UpdateCounters();
    if (m_mode != Mode::Auto)
        Reload();
}

/// The rows stay where they are, as long as there are enough below them.
void MessageDialog::Reload()
{
    const List& list = m_lists[m_mode];
    const Vec2 offset = list.table->contentOffset();
    if (auto* letters = dynamic_cast<UnitedGiftsMessagesDataSource*>(list.source.get()))
        letters->UpdateData();
    list.table->reload();
    list.table->setContentOffset({list.table->contentOffset().x, std::max(offset.y, list.table->minOffset().y)});
}

const char* MessageDialog::FindEmptyHint()
{
    switch (m_mode)
    {
    case Mode::Defence:
        if (Mail().GetDefenceMessages().empty())
            return "T_NO_DEFENCE_MAIL_DESCRIPTION";
        Mail().MarkDefenceLogRead();
        return nullptr;
    case Mode::Attack:
        return Mail().GetAttackMessages().empty() ? "T_NO_ATTACK_MAIL_DESCRIPTION" : nullptr;
    case Mode::Post:
        // TODO(UniqueLinkDialog): where links are enabled InviteMoreDialog stands in place of the hint, with
        // "T_INVITE_FRIENDS_FOR_MORE_FRIENDS".
        return Mail().GetGiftMessagesCountFull() == 0 ? "T_NO_GIFT_MAIL_DESCRIPTION" : nullptr;
    default:
        return Alliance().GetInviteMessages().empty() ? "T_STILL_NOT_INVITED" : nullptr;
    }
}

void MessageDialog::CheckNoMessages()
{
    const char* hint = FindEmptyHint();
    const bool isInvites = m_mode == Mode::Invites; // these have a way out of their own
    m_noMessages->setVisible(hint && !isInvites);
    m_nodeClanLabel->parent()->setVisible(hint && isInvites);
    if (hint)
        m_noMessages->setString(tr(hint));
}

void MessageDialog::tableCellTouched(TableView*, TableCell* cell, Touch* touch)
{
    const auto* battle = dynamic_cast<BattleCell*>(cell);
    if (!battle || !battle->GetItem()->GetMessage() || !battle->GetItem()->IsEnemySideTouched(touch))
        return;
    const auto visit = [id = battle->GetItem()->GetMessage()->GetEnemyId()] {
        Sl::Get<ChangeSceneManager>()->VisitVillage(id);
        ButtonPopup::Remove();
    };
    if (ButtonPopup* popup = ButtonPopup::Create({{ButtonPopup::GlamBrown, tr("M_VISIT"), visit}}))
    {
        popup->setPosition(toNode(battle->GetItem()->GetEnemyContextMenuPos()));
        addChild(popup);
    }
}

// Swiping away

bool MessageDialog::OnBeforeCellSwipe(TableCell* cell)
{
    ButtonPopup::Remove();
    const auto* letter = dynamic_cast<IMessageItem*>(cell);
    return dynamic_cast<BattleCell*>(cell) || (letter && letter->GetItem() && !letter->GetItem()->IsImportant());
}

void MessageDialog::OnCellSwipe(TableCell* cell)
{
    const float height = cell->contentSize().height;
    bool isGone = false;
    if (const auto* battle = dynamic_cast<BattleCell*>(cell); battle && battle->GetItem()->GetMessage())
    {
        Mail().RemoveMessage(battle->GetItem()->GetMessage()->GetId());
        isGone = true;
    }
    else if (const auto* letter = dynamic_cast<IMessageItem*>(cell); letter && letter->GetItem())
        isGone = letter->GetItem()->OnSwipe();

    // What can't go comes back. Otherwise the rows above stay, and those below close the gap.
    TableView* table = m_lists[m_mode].table;
    const Vec2 offset = table->contentOffset();
    Reload();
    const float least = std::min(table->minOffset().y, table->maxOffset().y);
    const float most = std::max(table->minOffset().y, table->maxOffset().y);
    table->setContentOffset({offset.x, std::clamp(offset.y + (isGone ? height : 0), least, most)});
    CheckNoMessages();
}

// Invitations

void MessageDialog::ShowInviteView(const std::shared_ptr<InviteAllyMessage>& message)
{
    if (!m_invitation)
    {
        m_invitation = ClanIncomingInviteDialog::Create();
        if (!m_invitation)
            return;
        m_invitation->SetOnBackCallback([this] { ShowInvitation(false); });
        m_invitation->SetOnRejectCallback([this] { ShowInvitation(false); });
        m_invitation->SetOnJoinCallback([this] { Close(); });
        Layout::AddAndCenterInParent(m_nodeInviteDialog.GetNode(), m_invitation);
    }
    m_invitation->SetData(message.get());
    ShowInvitation(true);
}

/// In place of the lists.
void MessageDialog::ShowInvitation(bool show)
{
    m_nodeInviteDialog->setVisible(show);
    m_nodeTop->setVisible(!show);
    m_nodeTable->setVisible(!show);
}

void MessageDialog::OnClan()
{
    ClanDialog::ShowDialog(ClanDialog::Tabs::Search);
}
