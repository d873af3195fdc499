#pragma once

#include "dialogs/vorlaith/mail/MessageItemBase.h"
#include "engine/ui/TableView.h"

#include <map>

/// A cell for letters of all kinds. It keeps a row for each kind that it has shown.
class IMessageItem final : public engine::TableCell
{
public:
    /// Kinds that have no row leave the cell empty.
    void SetData(const std::shared_ptr<IMessage>& message);
    /// Null when it is empty.
    MessageItemBase* GetItem() const { return m_item; }
    void reset() override;

private:
    std::map<std::string, engine::RefPtr<MessageItemBase>> m_items; // by the message's type
    MessageItemBase* m_item = nullptr;
};
