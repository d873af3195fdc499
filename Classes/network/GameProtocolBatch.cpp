#include "network/GameProtocolBatch.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "utils/JsonHelperWrite.h"

#include <rapidjson/document.h>

namespace
{
constexpr const char* c_category = "GameProtocol";

std::string CallNumber(uint64_t place)
{
    std::string digits = std::to_string(place);
    QX_ASSERT(digits.size() <= c_batchIdentNumberSize, "batch have over 1000 requests");
    if (digits.size() < c_batchIdentNumberSize)
        digits.insert(0, c_batchIdentNumberSize - digits.size(), '0');
    return digits.substr(digits.size() - c_batchIdentNumberSize);
}
} // namespace

void GameProtocolBatch::AddRequest(const JVal& args, const std::string& ident, const std::string& name)
{
    if (m_count != 0)
        m_body += ',';
    m_body.append(R"({"name":")").append(name).append("\"");
    if (!ident.empty())
        m_body.append(R"(,"ident":")").append(ident).append(CallNumber(m_count)).append("\"");
    m_idents.insert(ident); // the empty one too: it tells that a call without an answer waits
    m_body.append(R"(,"args":)").append(args.IsObject() ? JsonHelperWrite::AsString(args, false) : "{}");
    m_body += '}';
    ++m_count;
}

void GameProtocolBatch::Build(std::string& out)
{
    LoggerDoLog(ILogger::Debug, c_category, "GameProtocolBatch::Build");
    for (const std::string& ident : m_idents)
        LoggerDoLog(ILogger::Debug, c_category, "ident = %s", ident.c_str());

    m_body += "]}";
    out = std::move(m_body);
    Reset();
}

void GameProtocolBatch::Reset()
{
    m_body = R"({"calls":[)";
    m_count = 0;
    m_idents.clear();
}
