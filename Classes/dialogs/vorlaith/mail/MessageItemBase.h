#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/mail/MessageData.h"

#include <memory>

/// A letter in the list: it can be opened or collected. It holds its message until the row shows another one.
class MessageItemBase : public CCBNode
{
public:
    void SetData(std::shared_ptr<IMessage> message)
    {
        m_data = std::move(message);
        Refresh();
    }
    void Release() { m_data.reset(); }
    /// Whether it still wants the player's attention. Such letters can't be swiped out.
    bool IsImportant() const { return !m_data || !m_data->GetData() || m_data->GetData()->IsImportant(); }

protected:
    virtual void Refresh() = 0;
    virtual void OnCollect() = 0;
    /// The letter's data; empty when it is of another kind.
    template <class Data>
    Data GetData() const;

    std::shared_ptr<IMessage> m_data;

    CCB_MEMBER(engine::ControlButton, m_buttonCollect);
    CCB_MEMBER(engine::Label, m_labelCollect);

private:
    const CCBButtonHandler m_handlerOnCollect{this, "OnCollect", [this] { OnCollect(); }};
};

template <class Data>
Data MessageItemBase::GetData() const
{
    struct Visitor final : IMessageDataVisitor
    {
        using IMessageDataVisitor::Visit;
        void Visit(Data& visited) override { data = visited; }

        Data data;
    } visitor;
    if (m_data && m_data->GetData())
        m_data->GetData()->AcceptVisitor(&visitor);
    return visitor.data;
}
