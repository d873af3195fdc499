/*
 * Supplies a table with chat rows and their heights, for the clan's chat and for the chat of all
 * players. The base class handles cells and asks the derived class for the content and height at
 * an index. Start takes the list that these indexes refer to until the next Start. A text's height
 * is measured once on a spare row and then kept with the chat manager or the request, so scrolling
 * needs no new measurement.
 */
#include "dialogs/vorlaith/chat/ChatDataSource.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/chat/ChatMessage.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/chat/ChatManager.h"

using Cell = ScrollItemCell<ChatMessage>;

ChatDataSource::ChatDataSource() = default;
ChatDataSource::~ChatDataSource() = default;

// Made at the first need. It can be null when the row can't be created, which callers check, and
// the next call tries again.
ChatMessage* ChatDataSource::GetMeasuringRow()
{
    if (!m_measuringRow)
        m_measuringRow = ChatMessage::Create();
    return m_measuringRow.get();
}

engine::Size ChatDataSource::tableCellSizeForIndex(engine::TableView* table, int index)
{
    // Without this check an empty list would be read at index 0; it gets a height of zero instead.
    const bool exists = index < numberOfCellsInTableView(table); // the first one is asked for in any case
    return {table->viewSize().width, exists ? GetHeight(index) + (index == 0 ? m_firstAdditional : 0) : 0};
}

engine::TableCell* ChatDataSource::tableCellAtIndex(engine::TableView* table, int index)
{
    auto* cell = dynamic_cast<Cell*>(table->dequeueCell());
    if (!cell)
    {
        cell = engine::make<Cell>();
        if (!cell->initWithFile("chat_message.ccbi", "ChatMessage"))
            return nullptr;
        // Done for new cells alone, as a recycled one already holds its row.
        cell->addChild(cell->GetItem());
    }
    SetMessageInfo(*cell->GetItem(), index);
    const engine::Size size = tableCellSizeForIndex(table, index);
    cell->setContentSize(size);
    // The extra space of the first cell lies above its row: with a height of 80 and 20 extra, the
    // cell is 100 high and the row is placed at 80.
    cell->GetItem()->setPosition(0, size.height - (index == 0 ? m_firstAdditional : 0));
    return cell;
}

void ChatDataSource::CellTouched(engine::TableCell* touched, const engine::Vec2& touch)
{
    // Goes first, so that a touch closes the open popup even if the cell has no row to show
    // another.
    ButtonPopup::Remove();
    if (auto* cell = dynamic_cast<Cell*>(touched))
        cell->GetItem()->ShowPopup(m_popupNode.get(), touch);
}

void ChatDataSource::UnbindRequest(engine::TableCell* recycled)
{
    if (auto* cell = dynamic_cast<Cell*>(recycled))
        cell->GetItem()->UnbindRequest();
}

// The clan's chat

void AllianceChatDataSource::Start()
{
    m_rows.clear();
    const auto& requests = ClanHelp().GetRequests();
    auto request = requests.begin();
    for (const auto& message : Sl::Get<ChatManager>()->AllianceGetDialog())
    {
        for (; request != requests.end() && (*request)->createTimestamp < message->timestamp; ++request)
            m_rows.push_back({nullptr, *request});
        m_rows.push_back({message, nullptr});
    }
    // What remains is not older than the last message; without messages, these are all the
    // requests.
    for (; request != requests.end(); ++request)
        m_rows.push_back({nullptr, *request});
}

// Gives one key for each row in the same order. A request is identified by its creation time and
// its user.
std::vector<ChatDataSource::Key> AllianceChatDataSource::GetKeys() const
{
    std::vector<Key> keys;
    for (const auto& [message, request] : m_rows)
        keys.push_back(request ? Key(request->createTimestamp, request->userId) : Key(message->id, ""));
    return keys;
}

// The search includes the start, and a start outside the list gives -1. The step must not be 0, or
// the loop could stay on one row forever.
int AllianceChatDataSource::FindUnhelped(int from, int step) const
{
    for (int i = from; i >= 0 && i < std::ssize(m_rows); i += step)
        if (const auto& request = m_rows[size_t(i)].request; request && request->donated < request->donateLimit)
            return i;
    return -1;
}

void AllianceChatDataSource::SetMessageInfo(ChatMessage& row, int index)
{
    // Start sets exactly one of the two pointers in a row, so testing the request is enough.
    const Row& shown = m_rows[size_t(index)];
    if (shown.request)
        row.SetRequestInfo(shown.request);
    else
        row.SetMessage(shown.message);
}

float AllianceChatDataSource::GetHeight(int index)
{
    const Row& shown = m_rows[size_t(index)];
    if (!shown.request)
    {
        ChatManager& chat = *Sl::Get<ChatManager>();
        // A negative height means not measured yet.
        if (chat.GetHeight(shown.message->id) < 0)
            if (ChatMessage* row = GetMeasuringRow())
            {
                row->SetMessage(shown.message);
                chat.SetHeight(shown.message->id, row->GetMessageHeight());
            }
        return chat.GetHeight(shown.message->id);
    }
    ClanHelpRequest& request = *shown.request;
    if (request.itemHeight < 0)
        if (ChatMessage* row = GetMeasuringRow())
        {
            row->SetRequestText(request);
            request.itemHeight = row->GetMessageHeight();
        }
    // Only the text's height is kept. The part that depends on the state is added at each call, so
    // the row can change its size as the request goes on.
    return request.itemHeight + ClanHelp().GetRequestItemSize(request.CalcState());
}

// The chat of all players

/// Lines are trimmed and muted behind the table's back, so that it needs its own list.
void GlobalChatDataSource::Start()
{
    Sl::Get<ChatManager>()->JoinGlobalChat();
    m_rows = Sl::Get<ChatManager>()->GetGlobalMessages();
}

std::vector<ChatDataSource::Key> GlobalChatDataSource::GetKeys() const
{
    std::vector<Key> keys;
    for (const auto& message : m_rows)
        keys.emplace_back(message->id, "");
    return keys;
}

void GlobalChatDataSource::SetMessageInfo(ChatMessage& row, int index)
{
    row.SetGlobalMessage(m_rows[size_t(index)]);
}

float GlobalChatDataSource::GetHeight(int index)
{
    ChatManager& chat = *Sl::Get<ChatManager>();
    const auto& message = m_rows[size_t(index)];
    if (chat.GetGlobalHeight(message->id) < 0)
        if (ChatMessage* row = GetMeasuringRow())
        {
            // Measured with the same setter that SetMessageInfo uses for display; with another
            // one, the stored height might not fit the visible row.
            row->SetGlobalMessage(message);
            chat.SetGlobalHeight(message->id, row->GetMessageHeight());
        }
    return chat.GetGlobalHeight(message->id);
}
