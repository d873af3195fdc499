#include "dialogs/vorlaith/mail/MessageDialog.h"

#include "common/ccb/Layout.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/alliance/ClanIncomingInviteDialog.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/framework/TabControl.h"
#include "dialogs/vorlaith/system/InviteMoreDialog.h"
#include "dialogs/vorlaith/widgets/NewItemsPopup.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;
using namespace MessageTypes;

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

const MessageItem* FindReport(TableCell* cell)
{
    const auto* report = dynamic_cast<ScrollItemCell<MessageItem>*>(cell);
    return report && report->GetItem()->GetMessage() ? report->GetItem() : nullptr;
}

const MessageItemBase* FindLetter(TableCell* cell)
{
    const auto* letter = dynamic_cast<ScrollItemCell<IMessageItem>*>(cell);
    return letter ? letter->GetItem()->GetItem() : nullptr;
}

// The letters

void RemoveEndedNews()
{
    std::vector<std::string> ended;
    for (const auto& news : Mail().GetNewsMessages())
    {
        if (news->end < gc()->GetTime(0))
            ended.push_back(news->ident);
    }
    for (const std::string& ident : ended)
        Mail().RemoveNewsMessageByIdent(ident);
}

/// All kinds in one list.
std::vector<std::shared_ptr<IMessage>> GetLetters()
{
    std::vector<std::shared_ptr<IMessage>> letters;
    const auto add = [&](const char* type, const auto& messages) {
        for (const auto& message : messages)
        {
            std::string id = message->id;
            if constexpr (requires { message->ident; })
                id = message->ident; // news are known by their content
            letters.push_back(std::make_shared<MessageBase>(std::move(id), type, message));
        }
    };
    add(MESSAGE_TYPE_FROM_SUPPORT, Mail().GetFromSupportMessages());
    add(MESSAGE_TYPE_PROMO_REWARD, Mail().GetPromoRewardMessages());
    add(MESSAGE_TYPE_CRUSADE_RESULT, Mail().GetCrusadeRewardMessages());
    add(MESSAGE_TYPE_TOPEVENT_RESULT, Mail().GetRewardMessages());
    add(MESSAGE_TYPE_CLAN_QUEST_REWARD, Mail().GetClanQuestRewardMessages());
    add(MESSAGE_TYPE_TOPEVENT_OLD, Mail().GetTopEventGiftMessages());
    add(MESSAGE_TYPE_GEM_REWARD, Mail().GetGemRewardMessages());
    add(NOTICE_TYPE_GLOBAL_NEWS, Mail().GetNewsMessages());
    return letters;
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
    RemoveEndedNews();
    Mail().RemoveExpiredClanQuestRewardMessages();
    AddTabsControl();
    const auto update = [this] {
        Reload();
        UpdateCounters();
    };
    m_mailConnection = Mail().GetMailSignal().Connect(update);
    m_invitesConnection = Alliance().GetClanInvitesChangedSignal().Connect(update);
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
    Reload(); // what is being swiped away is gone
    m_mode = mode;
    if (!m_lists.contains(mode))
        m_lists[mode] = CreatePage(mode);
    for (const auto& [other, list] : m_lists)
        list->parent()->setVisible(other == mode);
    ShowInvitation(false);
    Reload();
}

TableViewExtended* MessageDialog::CreatePage(Mode mode)
{
    auto* page = make<Node>();
    page->setContentSize(m_nodeTable->contentSize());
    m_nodeTable->addChild(page);
    auto* table = TableViewExtended::create(nullptr, m_nodeTable->contentSize());
    table->setFillOrder(TableView::FillOrder::TopDown);
    table->SetExtendedDelegate(this);
    page->addChild(table);
    const auto fight = [] { PvpPveDialog::ShowDialog("mail"); };
    const auto findClan = [] { ClanDialog::ShowDialog(ClanDialog::Tabs::Search); };
    if (mode == Mode::Defence)
        m_defences.Attach(*table, {tr("T_NO_DEFENCE_MAIL_DESCRIPTION")});
    else if (mode == Mode::Attack)
        m_attacks.Attach(*table, {tr("T_NO_ATTACK_MAIL_DESCRIPTION"), tr("T_TO_BATTLE"), fight});
    else if (mode == Mode::Invites)
        m_invites.Attach(*table, {tr("T_STILL_NOT_INVITED"), tr("T_ALLIANCES"), findClan});
    else if ((m_inviteFriends = InviteMoreDialog::create(tr("T_INVITE_FRIENDS_FOR_MORE_FRIENDS"))))
    {
        Layout::AddAndCenterInParent(page, m_inviteFriends);
        m_letters.Attach(*table);
    }
    else
        m_letters.Attach(*table, {tr("T_NO_GIFT_MAIL_DESCRIPTION")});
    return table;
}

void MessageDialog::Reload()
{
    if (const auto list = m_lists.find(m_mode); list != m_lists.end())
        list->second->LandAll(); // which takes reports out of the mail

    if (m_mode == Mode::Defence)
    {
        m_defences.SetRecords(Mail().GetDefenceMessages());
        Mail().MarkDefenceLogRead();
    }
    else if (m_mode == Mode::Attack)
        m_attacks.SetRecords(Mail().GetAttackMessages());
    else if (m_mode == Mode::Post)
    {
        m_letters.SetRecords(GetLetters());
        if (m_inviteFriends)
            m_inviteFriends->setVisible(m_letters.GetRecords().empty());
    }
    else if (m_mode == Mode::Invites)
        m_invites.SetRecords(Alliance().GetInviteMessages());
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

// What the player does with the rows

bool MessageDialog::OnBeforeCellSwipe(TableCell* cell)
{
    ButtonPopup::Remove();
    const MessageItemBase* letter = FindLetter(cell);
    return FindReport(cell) || (letter && !letter->IsImportant());
}

/// Letters come back.
void MessageDialog::OnCellSwipe(TableCell* cell)
{
    if (const MessageItem* report = FindReport(cell))
        Mail().RemoveMessage(report->GetMessage()->GetId());
    Reload();
}

void MessageDialog::VisitPlayer(const std::string& userId)
{
    auto back = std::make_shared<MailAction>();
    back->mode = int(m_mode);
    Scenes().VisitVillage(userId, back);
}

// Invitations

void MessageDialog::ShowInviteView(const InviteAllyMessage& message)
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
    m_invitation->SetData(&message);
    ShowInvitation(true);
}

/// In place of the lists.
void MessageDialog::ShowInvitation(bool show)
{
    m_nodeInviteDialog->setVisible(show);
    m_nodeTop->setVisible(!show);
    m_nodeTable->setVisible(!show);
}
