/*
 * Reports client events to the server by two routes. Event and SendStat add a "clientStat" request
 * to the protocol's batch, while SimpleEvent puts everything into the query of its own HTTP
 * request, which SendCallback repeats on failure. All three senders use the protocol object
 * without a check, so it must be there and outlive the manager.
 */
#include "utils/StatManager.h"

#include "common/network/Http.h"
#include "common/network/Url.h"
#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "engine/base/Clock.h"
#include "network/GameApi.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

namespace
{
constexpr const char* c_category = "StatManager";
constexpr int c_maxAttempts = 11;
constexpr int c_httpOk = 200;

void Log(const std::string& event, const StatManager::Parameters& parameters)
{
    if (parameters.empty())
        LoggerDoLog(ILogger::Info, c_category, "%s", event.c_str());
    else
        LoggerDoLog(ILogger::Info, c_category, "%s: \"%s\"", event.c_str(),
                    utils::string::ToString(parameters).c_str());
}
} // namespace

void StatManager::Event(const std::string& name, const Parameters& parameters, const std::string& prefix)
{
    // Leaves before the log call too, so a dropped event leaves no trace in the log.
    if (m_protocol->GetStatus().code != GameProtocol::StatusCode::Ok)
        return;

    // With the default prefix, the name "start" becomes ".client.start".
    const std::string type = prefix + name;
    Args args{{"type", type}};
    // Without parameters the request has no "info" field at all, rather than an empty one.
    if (!parameters.empty())
    {
        JVal info;
        for (const auto& [key, value] : parameters)
            JsonHelperWrite::AddString(info, key, value);
        JsonHelperWrite::AddField(args, "info", std::move(info));
    }
    m_protocol->AddRequestToBatch(args, "", "clientStat", false);
    Log("event \"" + type + "\"", parameters);
}

void StatManager::SendStat(const std::string& eventType, const std::string& action, const std::string& place,
                           const std::string& placeDetail, const std::string& actionDetail1, int actionValue1,
                           const std::string& actionDetail2, int actionValue2, const std::string& actionDetail3,
                           int actionValue3, const std::string& actionDetail4f, float actionValue4f)
{
    JVal info(rapidjson::kObjectType);
    const auto addText = [&](const char* name, const std::string& text) {
        if (!text.empty())
            JsonHelperWrite::AddString(info, name, text);
    };
    // A zero isn't written, so the receiver can't tell an actionValue1 of 0 from one that wasn't
    // given.
    const auto addNumber = [&](const char* name, int64_t number) {
        if (number != 0)
            JsonHelperWrite::AddInt(info, name, number);
    };
    addNumber("ts", engine::clock::microseconds());
    addText("eventType", eventType);
    addText("action", action);
    addText("place", place);
    addText("placeDetail", placeDetail);
    addText("actionDetail1", actionDetail1);
    addNumber("actionValue1", actionValue1);
    addText("actionDetail2", actionDetail2);
    addNumber("actionValue2", actionValue2);
    addText("actionDetail3", actionDetail3);
    addNumber("actionValue3", actionValue3);
    addText("actionDetail4f", actionDetail4f);
    // The float is compared with a small tolerance instead of exact zero: 0.00005 is left out,
    // -0.5 is sent.
    if (actionValue4f > 0.0001f || actionValue4f < -0.0001f)
        JsonHelperWrite::AddFloat(info, "actionValue4f", double(actionValue4f));

    // Takes over the contents of info, so every field must have been added before this point.
    m_protocol->AddRequestToBatch(Args{{"type", ".client.clientEventDebug"}, {"info", std::move(info)}}, "",
                                  "clientStat", false);
}

void StatManager::SimpleEvent(const std::string& type, const std::string& userId, const Parameters& parameters)
{
    std::string url = GetEndpoint() + "clientStat/?networkIdent=" + c_networkId + "&applicationId=" + c_appId +
                      "&type=" + UrlEncode(type);
    if (!userId.empty())
        url += "&userId=" + UrlEncode(userId);
    // Names and values are encoded, since a raw "&" or "=" in them would split the query; the
    // brackets are written as they are. The parameter step = 3 adds "&info[step]=3".
    for (const auto& [key, value] : parameters)
        url += "&info[" + UrlEncode(key) + "]=" + UrlEncode(value);

    const auto request = std::make_shared<HttpRequest>(url.c_str());
    m_protocol->ApplyHeaders(*request);
    // The callback is static and holds its own copy of the URL, so it doesn't depend on this
    // StatManager still existing when the answer comes.
    Http::sharedInstance()->MakeRequest(request, std::bind_front(SendCallback, url));
    Log("SimpleEvent SEND: \"" + type + "\"", parameters);
}

void StatManager::SendCallback(const std::string& url, bool ok, const HttpResponse& response,
                               const std::shared_ptr<HttpRequest>& request)
{
    // Both are needed: a completed exchange with another code, such as 500 or even 204, counts as
    // a failure and is repeated.
    if (ok && response.m_code == c_httpOk)
        return;
    // The count isn't raised in this function; the limit relies on the sending side doing so for
    // each attempt.
    if (request->m_retryCount >= c_maxAttempts)
    {
        LoggerDoLog(ILogger::Error, c_category, "SimpleEvent FAILED: %s", url.c_str());
        return;
    }
    LoggerDoLog(ILogger::Error, c_category, "SimpleEvent RESEND %d: %s", request->m_retryCount, url.c_str());
    // Sends the same request object again, which keeps its headers and its count; a new one would
    // start counting afresh. No delay is added here.
    Http::sharedInstance()->MakeRequest(request, std::bind_front(SendCallback, url));
}
