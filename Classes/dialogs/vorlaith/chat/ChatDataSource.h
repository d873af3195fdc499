#pragma once

#include "engine/ui/TableView.h"
#include "game_logic/alliance/ClanHelpRequest.h"
#include "game_logic/chat/ChatMessageInfo.h"

#include <memory>
#include <vector>

class ChatMessage;

/// Feeds the list of a chat's lines. Each line is measured once, in a row that nobody sees.
class ChatDataSource : public engine::TableSource
{
public:
    ChatDataSource();
    ~ChatDataSource() override;

    /// Sets the node that menus are added to.
    void SetPopupNode(engine::Node* node) { m_popupNode = node; }
    /// Room above the first line, in pixels.
    void SetFirstAdditional(float height) { m_firstAdditional = height; }

    /// Tells a line from the others.
    using Key = std::pair<int64_t, std::string>;

    /// Takes what there is to show. The table has to be reloaded then.
    virtual void Start() = 0;
    virtual std::vector<Key> GetKeys() const = 0;
    void CellTouched(engine::TableCell* cell, const engine::Vec2& touch);
    /// Takes the request's card out of a cell that is about to show another line.
    void UnbindRequest(engine::TableCell* cell);

    /// The nearest request from a line on, in steps of 1 or -1, that the player can still answer; -1 when there is
    /// none.
    virtual int FindUnhelped(int /*from*/, int /*step*/) const { return -1; }

    engine::Size tableCellSizeForIndex(engine::TableView* table, int index) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

protected:
    virtual void SetMessageInfo(ChatMessage& row, int index) = 0;
    virtual float GetHeight(int index) = 0;
    /// Null when there is no layout for it.
    ChatMessage* GetMeasuringRow();

private:
    engine::RefPtr<engine::Node> m_popupNode;
    engine::RefPtr<ChatMessage> m_measuringRow;
    float m_firstAdditional = 0;
};

/// The clan's chat, with the requests for soldiers among its lines.
class AllianceChatDataSource final : public ChatDataSource
{
public:
    void Start() override;
    std::vector<Key> GetKeys() const override;
    int FindUnhelped(int from, int step) const override;
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_rows.size()); }

private:
    /// Either a message or a request; the other one is null.
    struct Row
    {
        std::shared_ptr<ChatMessageInfo> message;
        std::shared_ptr<ClanHelpRequest> request;
    };

    void SetMessageInfo(ChatMessage& row, int index) override;
    float GetHeight(int index) override;

    std::vector<Row> m_rows;
};

/// The chat of all players.
class GlobalChatDataSource final : public ChatDataSource
{
public:
    void Start() override;
    std::vector<Key> GetKeys() const override;
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_rows.size()); }

private:
    void SetMessageInfo(ChatMessage& row, int index) override;
    float GetHeight(int index) override;

    std::vector<std::shared_ptr<ChatMessageInfo>> m_rows;
};
