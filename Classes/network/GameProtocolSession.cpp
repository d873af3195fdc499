#include "network/GameProtocol.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Md5.h"
#include "network/AccountSync.h"
#include "network/CredentialsManager.h"
#include "network/GameApi.h"
#include "platform/DeviceInfoManager.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include <random>

namespace
{
constexpr const char* c_category = "GameProtocol";

void AddDeviceInfo(JVal& args)
{
    for (const auto& [key, value] : DeviceInfoManager::Instance().GetSystemInfo())
        JsonHelperWrite::SetString(args, key.c_str(), value);
}
} // namespace

GameProtocol::GameProtocol()
{
    SetNetworkId(c_networkId);
    SetAppId(c_appId);
    m_headers["Content-Type"] = "text/json";
    m_headers["X-Application-Version"] =
        utils::FindOrDefault(DeviceInfoManager::Instance().GetSystemInfo(), "package.version");

    SubscribeOwnIdents();
    ListenToEventBus();
}

GameProtocol::~GameProtocol() = default;

void GameProtocol::SubscribeOwnIdents()
{
    SubscribeToIdent("_time", [this](const std::string&, const JsonValue&) { SetConnected(); });
    SubscribeToIdent("_register", [this](const std::string&, const JsonValue& result) { OnRegister(result); });
    SubscribeToIdent("_token", [](const std::string&, const JsonValue&) {
        LoggerDoLog(ILogger::Info, c_category, "Push token saved on server");
    });
    SubscribeToIdent("_login", [](const std::string&, const JsonValue&) {
        if (IAccountSync* accounts = Sl::Get<IAccountSync>())
            accounts->OnLoggedIn();
    });
    SubscribeToIdent("_getIndexer", [this](const std::string&, const JsonValue& result) { OnIndex(result); });
}

void GameProtocol::ListenToEventBus()
{
    m_facebookConnection = EventBus::Instance()->m_facebookIdReceived.Connect([this](const char* id) {
        if (m_status.code != StatusCode::Ok)
            return;
        AddRequestToBatch(Args{{"facebookId", id}}, "", "setFacebookId", false);
    });
    m_deviceInfoConnection = EventBus::Instance()->m_deviceInfoChanged.Connect(
        [this](const std::string& key, const std::string& value) { OnDeviceInfo(key, value); });
}

void GameProtocol::OnDeviceInfo(const std::string& key, const std::string& value)
{
    LoggerDoLog(ILogger::Info, c_category, "got async system info signal, status code = %d", int(m_status.code));
    if (m_status.code != StatusCode::Ok && m_status.code != StatusCode::InProgress)
        return;
    LoggerDoLog(ILogger::Info, c_category, "seems to be connected");
    if (key != "androidAdvertisingId")
        return;

    LoggerDoLog(ILogger::Info, c_category, "Android advertising id sent to server");
    LoggerDoLog(ILogger::Info, c_category, "got androidAdvertisingId: %s", value.c_str());
    AddRequestToBatch(Args{{"androidAdvertisingId", value}}, "", "setAndroidAdvertisingId", false);
    m_deviceInfoConnection.Disconnect(); // once per process
}

void GameProtocol::Register()
{
    LoggerDoLog(ILogger::Info, c_category, "Register");
    Reset();
    m_authToken.clear();
    SetStatus(StatusCode::InProgress, Error::Ok);
    if (IAccountSync* accounts = Sl::Get<IAccountSync>())
        accounts->InitUser();
}

void GameProtocol::Login()
{
    LoggerDoLog(ILogger::Info, c_category, "login");
    const CredentialsManager& credentials = *CredentialsManager::Instance();
    SetCredentials(credentials.GetUserId(), credentials.GetToken());

    Args args{{"password", credentials.GetPassword()}, {"recover", "1"}};
    AddDeviceInfo(args);
    QueueLogin(args);
}

void GameProtocol::Login(const std::string& userId, const std::string& token, const std::string& password)
{
    SetCredentials(userId, token);
    LoggerDoLog(ILogger::Info, c_category, "login as user id %s", userId.c_str());

    Args args{{"password", password}};
    AddDeviceInfo(args);
    if (!m_refId.empty())
    {
        JsonHelperWrite::AddString(args, "refType", "invitation");
        JsonHelperWrite::AddString(args, "refId", m_refId);
    }
    QueueLogin(args);
}

void GameProtocol::QueueLogin(const JVal& args)
{
    AddRequestToBatch(args, "_login", "login", false);
    AddRequestToBatch("_time", "getTime", false);
    ExecuteRequestBatch();
}

void GameProtocol::LoginAsNew(const std::string& locale)
{
    LoggerDoLog(ILogger::Info, c_category, "login as new");
    JVal args;
    AddDeviceInfo(args);
    JsonHelperWrite::SetString(args, "locale", locale);
    CancelRequest(m_registration); // its late answer would take this one's place
    m_registration = ExecuteSingleRpcCall("_register", "registration", args, false);
    AddRequestToBatch("_time", "getTime", false);
}

void GameProtocol::SetCredentials(const std::string& userId, const std::string& token)
{
    QX_ASSERT(!userId.empty(), "got empty user id");
    QX_ASSERT(!token.empty(), "got empty token");
    m_authToken = token;
    std::string& current = m_headers["X-Auth-User-Id"];
    if (!current.empty() && current != userId)
        DropCalls(); // they were another player's
    current = userId;
}

void GameProtocol::OnRegister(const JsonValue& result)
{
    LoggerDoLog(ILogger::Info, c_category, "onRegister");
    std::string userId;
    std::string authKey;
    std::string password;
    const bool complete = JsonHelper::ReadString(result, "userId", userId) &&
                          JsonHelper::ReadString(result, "authKey", authKey) &&
                          JsonHelper::ReadString(result, "password", password);
    if (!QX_ASSERT(complete, "registration failed, something went wrong"))
        return OnError(Error::Protocol);

    LoggerDoLog(ILogger::Info, c_category, "Registered userId: %s", userId.c_str());
    if (IAccountSync* accounts = Sl::Get<IAccountSync>())
        accounts->OnRegisteredNew(userId, authKey, password);
    EventBus::Instance()->m_registered.Call();
    SetConnected();
}

void GameProtocol::SetConnected()
{
    LoggerDoLog(ILogger::Info, c_category, "GameProtocol is connected");
    SetStatus(StatusCode::Ok, Error::Ok);
    EventBus::Instance()->m_protocolConnected.Call();
}

void GameProtocol::GetIndex()
{
    ExecuteSingleRpcCall("_getIndexer", "getIndexer", JVal(), false);
}

void GameProtocol::OnIndex(const JsonValue& result)
{
    std::string index;
    std::vector<std::string> urls;
    if (JsonHelper::ReadString(result, "currentVersionIndex", index))
    {
        for (const JsonValue& url : JsonHelper::GetArray(result, "indexVersionUrls").GetArray())
            urls.push_back(JsonHelper::ReadString(url));
    }
    else
    {
        JsonHelper::ReadString(result, "indexUrl", index);
    }
    if (urls.empty() && !index.empty())
        urls.push_back(index);

    LoggerDoLog(ILogger::Info, c_category, "index url \"%s\"", index.c_str());
    m_indexSignal.Call(index, urls);
}

void GameProtocol::SendPushToken(const std::string& token)
{
    if (token.empty())
        return;
    AddRequestToBatch(Args{{"token", token}}, "_token", "setToken", false);
}

void GameProtocol::SetNetworkId(const std::string& id)
{
    m_headers["X-Auth-Network-Ident"] = id;
}

void GameProtocol::SetAppId(const std::string& id)
{
    m_headers["X-Auth-Application-Id"] = id;
}

void GameProtocol::ApplyHeaders(HttpRequest& request) const
{
    request.m_headers = m_headers;
}

GameProtocol::Request GameProtocol::CreateRpcRequest() const
{
    const Request request = std::make_shared<HttpRequest>(GetEndpoint().c_str(), "");
    ApplyHeaders(*request);
    return request;
}

void GameProtocol::PrepareRequest(HttpRequest& request, bool sign)
{
    if (m_requestCount == 1)
    {
        request.m_headers["X-Auth-Session-Init"] = "1";
        GenSession(m_sessionId);
    }
    if (!sign)
    {
        request.m_headers.erase("X-Auth-User-Id");
        return;
    }

    const auto userId = request.m_headers.find("X-Auth-User-Id");
    QX_ASSERT(userId != request.m_headers.end() && !userId->second.empty(),
              "Missing or emty userId when signinig request!");
    const uint64_t number = m_requestCount++;
    request.m_headers["X-Auth-Session-Id"] = m_sessionId;
    Sign(request.m_postData, number, request.m_headers["X-Auth-Signature"]);
    request.m_headers["X-Request-Id"] = std::to_string(number);
}

void GameProtocol::Sign(const std::string& body, uint64_t number, std::string& out) const
{
    const std::string head = std::to_string(number) + ':' + m_authToken + ':' + m_sessionId + ':';
    MD5Context context;
    MD5Init(&context);
    for (const std::string_view part : {std::string_view(head), std::string_view(body), std::string_view(":")})
        MD5Update(&context, part.data(), uint32_t(part.size()));
    Md5Digest digest;
    MD5Final(digest, &context);
    utils::md5::HexDigest(digest, out);
}

void GenSession(std::string& out)
{
    static constexpr std::string_view alphabet = "1234567890qwertyuiopasdfghjklzxcvbnmQWERTYUIOPASDFGHJKLZXCVBNM";
    std::random_device random; // the system's source: an id tells nothing about the next one
    std::uniform_int_distribution<size_t> place(0, alphabet.size() - 1);
    out.resize(14);
    for (char& c : out)
        c = alphabet[place(random)];
}
