#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/mail/MessageData.h"

#include <memory>

/// A row of the mail's lists. It holds the record that it shows until its cell is used again.
template <class Record>
class RegularItem
{
public:
    virtual ~RegularItem() = default;

    void SetData(std::shared_ptr<Record> data)
    {
        m_data = std::move(data);
        Refresh();
    }
    virtual void Refresh() = 0;
    virtual void OnRecycled() { m_data.reset(); }

protected:
    std::shared_ptr<Record> m_data;
};

/// A letter: it can be opened or collected.
class MessageItemBase : public CCBNode, public RegularItem<IMessage>
{
public:
    /// Whether it still wants the player's attention; such letters can't be swiped away.
    bool IsImportant() const { return !m_data || !m_data->GetData() || m_data->GetData()->IsImportant(); }
    /// The player has swiped it out: whether it is gone for good.
    virtual bool OnSwipe() const { return false; }

protected:
    virtual void OnCollect() = 0;
    /// The letter's data; empty when it is of another kind.
    template <class Data>
    Data GetData() const;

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
