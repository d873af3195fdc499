#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <set>
#include <string>

/// Digits that follow each ident on the wire: the call's place in its batch.
constexpr size_t c_batchIdentNumberSize = 3;

/// Calls gathered for one request. Each is written as text the moment it is queued.
class GameProtocolBatch
{
public:
    GameProtocolBatch() { Reset(); }

    /// Arguments that are no object are sent as {}. An empty ident asks for no answer.
    void AddRequest(const JVal& args, const std::string& ident, const std::string& name);
    /// Hands out the finished text and empties the batch.
    void Build(std::string& out);
    void Reset();

    bool HaveIdent(const std::string& ident) const { return m_idents.count(ident) != 0; }
    bool IsEmpty() const { return m_count == 0; }
    uint64_t Count() const { return m_count; }
    /// Whether any of the calls asks for an answer.
    bool AwaitsAnswer() const { return m_idents.size() > m_idents.count(""); }

private:
    std::set<std::string> m_idents; // without their numbers
    std::string m_body;
    uint64_t m_count = 0;
};
