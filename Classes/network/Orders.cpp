#include "network/Orders.h"

#include "network/GameProtocol.h"

void Orders::Send(const char* call, const JVal& args, const char* ident)
{
    Expect();
    m_protocol->AddRequestToBatch(args, ident ? ident : call, call, false);
}

void Orders::Send(const char* call)
{
    Send(call, JVal());
}

void Orders::Expect()
{
    m_last = m_protocol->GetNextCall();
}

bool Orders::AreKnown() const
{
    return m_protocol->IsAnswered(m_last);
}
