#pragma once

#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/mail/MessageItem.h"

struct InviteAllyMessage;

// What feeds the lists of the mail window.

/// Rows of one size: as high as their layout, and as wide as the table.
class MailListSource : public engine::TableSource
{
public:
    explicit MailListSource(std::string layout) : m_layout(std::move(layout)) {}
    engine::Size cellSizeForTable(engine::TableView* table) override;

protected:
    const std::string m_layout;

private:
    float m_height = 0;
};

/// The attacks on the village.
class BattleResultsDataSource : public MailListSource
{
public:
    BattleResultsDataSource() : MailListSource("message_item.ccbi") {}
    /// See MessageItem.
    void SetPunchCallback(MessageItem::PunchCallback callback) { m_punchCallback = std::move(callback); }

    int numberOfCellsInTableView(engine::TableView*) override { return int(GetMessages().size()); }
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

protected:
    using Messages = std::vector<std::shared_ptr<BattleMessage>>;
    virtual const Messages& GetMessages() const;

private:
    MessageItem::PunchCallback m_punchCallback;
    const MessageItem::Replays m_sharedReplays = std::make_shared<std::set<std::string>>();
};

/// The player's own attacks.
class AttackLogDataSource final : public BattleResultsDataSource
{
    const Messages& GetMessages() const override;
};

/// Letters, gifts and news, all kinds in one list.
class UnitedGiftsMessagesDataSource final : public MailListSource
{
public:
    /// Removes what has ended first.
    UnitedGiftsMessagesDataSource();
    /// Takes the messages as they are now.
    void UpdateData();

    int numberOfCellsInTableView(engine::TableView*) override { return int(m_messages.size()); }
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

private:
    template <class Messages>
    void Add(const char* type, const Messages& messages);

    std::vector<std::shared_ptr<IMessage>> m_messages;
};

struct IInviteMessageView
{
    virtual ~IInviteMessageView() = default;
    virtual void ShowInviteView(const std::shared_ptr<InviteAllyMessage>& message) = 0;
};

/// The alliances that have invited the player.
class InvitesMessagesDataSource final : public MailListSource
{
public:
    /// The view opens them.
    explicit InvitesMessagesDataSource(IInviteMessageView& view)
        : MailListSource("invite_message_item.ccbi"),
          m_inviteView(view)
    {
    }

    int numberOfCellsInTableView(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

private:
    IInviteMessageView& m_inviteView;
};
