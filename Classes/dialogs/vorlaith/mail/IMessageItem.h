#pragma once

#include "dialogs/vorlaith/mail/MessageItemBase.h"

#include <map>

/// A row for letters of all kinds. It keeps an item for each kind that it has shown.
class IMessageItem final : public CCBNode
{
public:
    /// Kinds that have no item leave the row empty.
    void SetRecord(const std::shared_ptr<IMessage>& message, int);
    void Release();
    static const std::string& KeyOf(const std::shared_ptr<IMessage>& message) { return message->GetId(); }

    /// Null when it is empty.
    MessageItemBase* GetItem() const { return m_item; }

private:
    std::map<std::string, engine::RefPtr<MessageItemBase>> m_items; // by the message's type
    MessageItemBase* m_item = nullptr;
};
