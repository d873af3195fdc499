/*
 * Supplies the mail tables with row sizes and cells, for battles, letters and invitations. Battles
 * and invitations are read from their managers on each request, while letters are first gathered
 * from eight lists into m_messages and served from there. UpdateData must therefore run again
 * after the mail changes, or the table goes on showing the old letters. Cells are recycled, so
 * each request fills its cell anew from the message at that index.
 */
#include "dialogs/vorlaith/mail/MailLists.h"

#include "dialogs/vorlaith/mail/IMessageItem.h"
#include "dialogs/vorlaith/mail/InviteMessageItem.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/mail/MessageManager.h"

using namespace engine;
using namespace MessageTypes;

namespace
{
const MessageManager& Mail()
{
    return *Sl::Get<MessageManager>();
}
} // namespace

Size MailListSource::cellSizeForTable(TableView* table)
{
    // A row is built just to be measured. If that fails the height stays 0, so the next call tries
    // again.
    if (m_height < 1)
    {
        const Node* row = Dialogs().CreateDialog(m_layout, "MailRow");
        m_height = row ? row->contentSize().height : 0;
    }
    return {table->viewSize().width, m_height};
}

// Battles

const BattleResultsDataSource::Messages& BattleResultsDataSource::GetMessages() const
{
    return Mail().GetDefenceMessages();
}

const BattleResultsDataSource::Messages& AttackLogDataSource::GetMessages() const
{
    return Mail().GetAttackMessages();
}

TableCell* BattleResultsDataSource::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = ScrollItemCell<MessageItem>::Take(table, m_layout, cellSizeForTable(table));
    if (!cell)
        return nullptr;
    cell->GetItem()->SetPunchCallback(m_punchCallback);
    cell->GetItem()->SetSharedReplays(m_sharedReplays);
    cell->GetItem()->SetData(GetMessages()[size_t(index)]);
    return cell;
}

// Letters

UnitedGiftsMessagesDataSource::UnitedGiftsMessagesDataSource() : MailListSource("gift_message_item.ccbi")
{
    MessageManager& mail = *Sl::Get<MessageManager>();
    std::vector<std::string> ended;
    // The idents are collected first, since removing news inside this loop would change the list
    // it walks through.
    for (const auto& news : mail.GetNewsMessages())
    {
        if (news->end < gc()->GetTime(0))
            ended.push_back(news->ident);
    }
    for (const std::string& ident : ended)
        mail.RemoveNewsMessageByIdent(ident);
    mail.RemoveExpiredClanQuestRewardMessages();
    UpdateData();
}

template <class Messages>
void UnitedGiftsMessagesDataSource::Add(const char* type, const Messages& messages)
{
    for (const auto& message : messages)
    {
        std::string id = message->id;
        // Decided at compile time: messages with an ident field use it as their id, and for other
        // types the assignment is not compiled at all.
        if constexpr (requires { message->ident; })
            id = message->ident; // news are known by their content
        m_messages.push_back(std::make_shared<MessageBase>(std::move(id), type, message));
    }
}

void UnitedGiftsMessagesDataSource::UpdateData()
{
    // Rebuilt from nothing, so letters that are gone drop out. The calls below set the order in
    // the list, with letters from support first and news last.
    m_messages.clear();
    Add(MESSAGE_TYPE_FROM_SUPPORT, Mail().GetFromSupportMessages());
    Add(MESSAGE_TYPE_PROMO_REWARD, Mail().GetPromoRewardMessages());
    Add(MESSAGE_TYPE_CRUSADE_RESULT, Mail().GetCrusadeRewardMessages());
    Add(MESSAGE_TYPE_TOPEVENT_RESULT, Mail().GetRewardMessages());
    Add(MESSAGE_TYPE_CLAN_QUEST_REWARD, Mail().GetClanQuestRewardMessages());
    Add(MESSAGE_TYPE_TOPEVENT_OLD, Mail().GetTopEventGiftMessages());
    Add(MESSAGE_TYPE_GEM_REWARD, Mail().GetGemRewardMessages());
    Add(NOTICE_TYPE_GLOBAL_NEWS, Mail().GetNewsMessages());
}

TableCell* UnitedGiftsMessagesDataSource::tableCellAtIndex(TableView* table, int index)
{
    // The cast holds because the cells made here are IMessageItem. A recycled one can take a
    // letter of another type, as it swaps the item inside.
    auto* cell = static_cast<IMessageItem*>(table->dequeueCell());
    if (!cell)
    {
        cell = make<IMessageItem>();
        cell->setContentSize(cellSizeForTable(table));
    }
    cell->SetData(m_messages[size_t(index)]);
    return cell;
}

// Invitations

int InvitesMessagesDataSource::numberOfCellsInTableView(TableView*)
{
    return int(Sl::Get<AllianceManager>()->GetInviteMessages().size());
}

TableCell* InvitesMessagesDataSource::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = ScrollItemCell<InviteMessageItem>::Take(table, m_layout, cellSizeForTable(table));
    if (!cell)
        return nullptr;
    // The callback captures this source, which must outlive the cells that hold it.
    cell->GetItem()->SetCollectCallback([this](const auto& message) { m_inviteView.ShowInviteView(message); });
    cell->GetItem()->SetData(Sl::Get<AllianceManager>()->GetInviteMessages()[size_t(index)]);
    return cell;
}
