/*
 * Finds out which villages the player's accounts lead to and logs in with one of them.
 * FetchAccounts asks each active service for its account, CheckAccount has the server name its
 * village, and m_checked wakes InitUser, which waits until no fetch or check is open. It then logs
 * in, registers a new player or offers a choice through m_mismatch. After the login OnGameReady
 * binds accounts that have no village yet. Callbacks hold references to entries of m_services, so
 * these must stay where they are once the constructor has added them.
 */
#include "account/SyncServiceManager.h"

#include "account/FacebookService.h"
#include "account/GdprManager.h"
#include "account/LocalStorageService.h"
#include "account/SignInService.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "platform/DeviceInfoManager.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <array>

namespace
{
constexpr const char* c_category = "SyncServiceManager";
constexpr int c_postponeTime = 300; // seconds
constexpr int c_cannotBeBound = 12;

// Masks in place and goes down into nested objects: {"password": {"userId": "7"}} becomes
// {"password": {"userId": "***"}}. Numbers such as error codes stay readable.
void HideTexts(JVal& value)
{
    if (value.IsString())
        JsonHelperWrite::SetString(value, "***");
    else if (value.IsObject())
        for (auto& member : value.GetObject())
            HideTexts(member.value);
}

/// Every text of these calls is a credential or close to one.
template <class Value>
void LogWithoutTexts(const std::string& title, const Value& value)
{
    // The value itself is still to be sent or read, so a copy is masked.
    JVal copy;
    JsonHelperWrite::Copy(copy, value);
    HideTexts(copy);
    LogJsonValue(title.c_str(), copy);
}

int ReadCode(const JsonValue& answer, const char* name)
{
    int code = 0;
    JsonHelper::ReadInt(answer, name, code);
    return code;
}

JVal ProofOf(const SyncService& service)
{
    JVal proof;
    service.FillAuthenticationInfo(proof);
    return proof;
}

/// Tells what has become of the service's account.
void Tell(const SyncService& service, const char* key)
{
    // While such a message is current, a further one is dropped, not queued.
    if (Dialogs().IsCurrent<DisconnectedDialog>())
        return;
    if (auto* dialog = DisconnectedDialog::CreateForMessage(tr(key, service.GetTag())))
        Dialogs().PushDialog(dialog);
}
} // namespace

SyncServiceManager::SyncServiceManager(GameProtocol* protocol)
    : m_protocol(protocol),
      m_facebook(std::make_shared<FacebookService>())
{
    LoggerDoLog(ILogger::Debug, c_category, "creating");
    // The order counts: GatherAccounts keeps the first service that leads to a village. With the
    // local one in front, a village that is also bound to Google is entered with the stored
    // credentials.
    m_services.push_back({std::make_shared<LocalStorageService>(), State::NoInfo, {}});
    m_services.push_back({m_facebook, State::NoInfo, {}});
    m_services.push_back({std::make_shared<SignInService>(), State::NoInfo, {}});
    m_gameReady = EventBus::Instance()->m_gameReady.Connect([this] { OnGameReady(); });
}

// One service's account

void SyncServiceManager::ServiceInfo::Clear()
{
    state = State::NoInfo;
    account = {};
}

void SyncServiceManager::FetchAccounts()
{
    LoggerDoLog(ILogger::Debug, c_category, "fetch accounts");
    for (ServiceInfo& info : m_services)
        FetchAccount(info);
}

void SyncServiceManager::FetchAccount(ServiceInfo& info)
{
    if (!info.service->IsActive() || info.state == State::FetchInProgress)
        return; // a slow sign-in is awaited, not taken for none
    // An external account that is already known is only checked again, without a new sign-in. Its
    // village is emptied first, so old data can't pass for the new answer.
    if (info.state != State::NoInfo && info.account.IsExternal())
    {
        info.account.village = {};
        CheckAccount(info);
        return;
    }

    info.account = {};
    // Must be set before the call. The local service calls back inside RetrieveAccount, and the
    // state that OnAccount sets then has to last.
    info.state = State::FetchInProgress;
    // On false the service won't call back, so an empty account is passed on in its place.
    // Otherwise the fetch would stay open and InitUser would wait for ever.
    if (!info.service->RetrieveAccount([this, &info](const Account& account) { OnAccount(info, account); }))
        OnAccount(info, {});
}

// Takes the account over without asking the server: it is Ready at once. This serves the local
// account right after its credentials have been replaced.
void SyncServiceManager::RefreshAccount(ServiceInfo& info)
{
    if (!info.service->IsActive())
        return;
    info.Clear();
    info.service->RetrieveAccount([&info](const Account& account) {
        if (account.type == Account::No)
            return;
        info.account = account;
        info.state = State::Ready;
    });
}

void SyncServiceManager::OnAccount(ServiceInfo& info, const Account& account)
{
    LoggerDoLog(ILogger::Info, c_category, "%s account has arrived, type %s", info.service->GetTag(),
                Account::GetTypeTag(account.type));
    if (account.type == Account::No)
    {
        // The next FetchAccount will then ask the service afresh. The signal is fired here too,
        // since InitUser may be waiting for just this service.
        info.state = State::NoInfo;
        m_checked.Call();
        return;
    }
    info.account = account;
    CheckAccount(info);
}

void SyncServiceManager::CheckAccount(ServiceInfo& info)
{
    info.state = State::CheckInProgress;
    const std::string tag = info.service->GetTag();
    const bool isExternal = info.account.IsExternal();
    LoggerDoLog(ILogger::Info, c_category, "%s account is being checked", tag.c_str());
    if (!isExternal && (info.account.userId.empty() || info.account.password.empty()))
    {
        LoggerDoLog(ILogger::Info, c_category, "empty credentials, do not validate");
        info.state = State::Ready;
        return;
    }

    Args arguments;
    // For an external account the user id is what the server is to find out, so only the local one
    // sends it.
    if (!isExternal)
        JsonHelperWrite::AddString(arguments, "userId", info.account.userId);
    JsonHelperWrite::AddField(arguments, "extAuth", ProofOf(*info.service));
    LogWithoutTexts("auth check request", arguments);

    // Gives each service its own ident, such as "_checkExtAuthGoogle", so checks that run at the
    // same time don't get each other's answers.
    const std::string ident = "_checkExtAuth" + tag;
    m_protocol->SubscribeToIdent(ident, [this, &info, ident, tag, isExternal](const auto&, const JsonValue& answer) {
        // Set before the answer is handled, because the handlers may put the state back to NoInfo.
        info.state = State::Ready;
        LogWithoutTexts(tag + " auth check response", answer);
        if (isExternal)
            OnCheckExternal(info, answer);
        else
            OnCheckLocal(info, answer);
        // Comes after the handlers: it may run InitUser at once, which reads the state and village
        // they have set.
        m_checked.Call();
        m_protocol->UnsubscribeFromIdent(ident);
    });
    m_protocol->ExecuteSingleRpcCall(ident, "checkExternalAccount", arguments, false);
}

void SyncServiceManager::OnCheckLocal(ServiceInfo& info, const JsonValue& answer)
{
    const bool hasError = ReadCode(answer, "errorCode") != 0;
    const bool isMissing = ReadCode(answer, "notFound") != 0;
    LoggerDoLog(ILogger::Info, c_category, "%s user id %s", info.service->GetTag(),
                hasError    ? "validation error"
                : isMissing ? "not found"
                            : "okay");
    if (!hasError && !isMissing)
    {
        VillageSyncData& village = info.account.village;
        village.Read(answer);
        if (village.state != VillageSyncData::Found) // it is there all the same, and no other takes its place unasked
        {
            // A local account's user id is also its village id. OnCheckExternal relies on the same
            // when it compares a village with the stored user id.
            village.villageId = info.account.userId;
            village.state = VillageSyncData::Found;
        }
        return;
    }

    if (info.account.type == Account::Local)
        CredentialsManager::Instance()->DropCredentials();
    info.Clear();
}

void SyncServiceManager::OnCheckExternal(ServiceInfo& info, const JsonValue& answer)
{
    VillageSyncData& village = info.account.village;
    if (ReadCode(answer, "errorCode") != 0)
    {
        // With NoInfo the next FetchAccount asks the service for a new account instead of checking
        // this one again.
        info.state = State::NoInfo;
        village.state = VillageSyncData::Unknown;
        return;
    }

    // In a running game the recovery binds the account or offers the choice between the villages.
    if (ReadCode(answer, "notFound") != 0)
    {
        village.state = VillageSyncData::Unbound;
        // There is no village id yet, so the postponement is looked up under the account's user
        // id. A village that was found is looked up under its own id.
        if (!IsPostponed(info.account.userId) && gc()->IsConnected())
            gc()->Recover(true);
        return;
    }
    village.Read(answer);
    if (village.state != VillageSyncData::Found)
        return;
    const bool isPlayed = village.villageId == CredentialsManager::Instance()->GetUserId();
    // Without a running game nothing needs to be recovered: the village is marked Found, and
    // GatherAccounts will pick it up.
    if (gc()->IsConnected() && !isPlayed && !IsPostponed(village.villageId))
        gc()->Recover(true);
}

bool SyncServiceManager::IsWaitingForCheckAuthResponse() const
{
    // Indexed by the state's number, so the names must keep the order of State's values.
    constexpr std::array<const char*, 4> StateNames = {"no info", "fetch in progress", "check in progress", "ready"};
    for (const ServiceInfo& info : m_services)
        LoggerDoLog(ILogger::Debug, c_category, "%s: %s", info.service->GetTag(), StateNames[size_t(info.state)]);
    // NoInfo doesn't count as waiting, or a service that was never asked for want of consent would
    // hold up the login.
    return std::any_of(m_services.begin(), m_services.end(), [](const ServiceInfo& info) {
        return info.state == State::FetchInProgress || info.state == State::CheckInProgress;
    });
}

// The choice

void SyncServiceManager::InitUser()
{
    LoggerDoLog(ILogger::Info, c_category, "init user");
    if (m_isIn && CredentialsManager::Instance()->HaveCredentials())
        return GoOn(); // after a pause: he has chosen his village when he came
    if (IsWaitingForCheckAuthResponse())
    {
        LoggerDoLog(ILogger::Debug, c_category, "wait for check auth response");
        // Runs InitUser again after each answer, until the last open check is done.
        m_waiting = m_checked.Connect([this] { InitUser(); });
        return;
    }

    // From here on the choice is made. A connection left in place would start InitUser again with
    // the next check during the game.
    m_waiting.Disconnect();
    GatherAccounts();
    if (m_gathered.empty())
    {
        LoggerDoLog(ILogger::Info, c_category, "no credentials found");
        LoginAsStoredOrNew();
    }
    else if (m_gathered.size() == 1)
    {
        Login(m_gathered.front());
    }
    else if (const auto chosen = std::ranges::find(m_gathered, m_chosenVillage,
                                                   [](const Account& account) { return account.village.villageId; });
             chosen != m_gathered.end())
    {
        // The player picked this village before a recovery, so he isn't asked a second time.
        Login(Account(*chosen));
    }
    else
    {
        LoggerDoLog(ILogger::Info, c_category, "multiple accounts found, now resolve");
        ResolveAccounts("");
    }
}

void SyncServiceManager::GatherAccounts()
{
    m_gathered.clear();
    for (const ServiceInfo& info : m_services)
    {
        const VillageSyncData& village = info.account.village;
        // Several accounts may lead to one village. If the local and the Google account both have
        // village "7", only the local one is kept, and there is nothing to choose.
        const bool isKnown = std::any_of(m_gathered.begin(), m_gathered.end(), [&](const Account& other) {
            return other.village.villageId == village.villageId;
        });
        if (info.state != State::Ready || info.account.type == Account::No || village.state != VillageSyncData::Found ||
            isKnown || IsPostponed(village.villageId))
            continue;
        m_gathered.push_back(info.account);
        m_gathered.back().village.source = info.service->GetTag();
    }
    // Most starmoney first, and the town hall level breaks ties: (500, 3) comes before (200, 9),
    // and that before (200, 4). Full ties keep the order of the services. ResolveAccounts offers
    // the first two.
    std::stable_sort(m_gathered.begin(), m_gathered.end(), [](const Account& a, const Account& b) {
        return std::pair(a.village.starmoney, a.village.townHallLevel) >
               std::pair(b.village.starmoney, b.village.townHallLevel);
    });
}

// Removes the rejected account and goes on until one is left. With A, B and C the question is A or
// B; rejecting B leads to A or C, and rejecting C then logs in with A.
void SyncServiceManager::ResolveAccounts(const std::string& rejectedUserId)
{
    const auto rejected = std::find_if(m_gathered.begin(), m_gathered.end(),
                                       [&](const Account& account) { return account.userId == rejectedUserId; });
    if (rejected != m_gathered.end())
    {
        // Keeps GatherAccounts and OnCheckExternal from bringing the rejected village up again
        // while the postponement runs.
        if (rejected->type == Account::GameCenter || rejected->type == Account::GoogleSignIn)
            Postpone(rejected->village.villageId);
        m_gathered.erase(rejected);
    }

    if (m_gathered.empty())
        return; // a recovery came between; it chooses anew
    if (m_gathered.size() == 1)
    {
        // Opening an external account may lead through a recovery, after which InitUser gathers
        // all accounts anew. It finds the player's choice here.
        m_chosenVillage = m_gathered.front().village.villageId;
        return Login(m_gathered.front());
    }

    const Account& first = m_gathered[0];
    const Account& second = m_gathered[1];
    // Each callback names the account to drop, not the one to keep. It holds a copy of the id,
    // because m_gathered may have been rebuilt by the time the player answers.
    m_mismatch.Call(
        first.village, second.village, [this, id = second.userId] { ResolveAccounts(id); },
        [this, id = first.userId] { ResolveAccounts(id); });
}

void SyncServiceManager::Login(const Account& account)
{
    if (account.IsExternal())
        LoginExternal(account);
    else
        LoginLocal(account);
}

void SyncServiceManager::LoginLocal(const Account& account)
{
    CredentialsManager& stored = *CredentialsManager::Instance();
    if (account.userId != stored.GetUserId() || account.password != stored.GetPassword())
    {
        LoggerDoLog(ILogger::Info, c_category, "log in with a new user id");
        // The store must be written before RefreshAccount, which reads the credentials back from
        // there.
        stored.SetCredentials(account.userId, account.token, account.password);
        RefreshAccount(Local());
        m_protocol->Login(stored.GetUserId(), stored.GetToken(), stored.GetPassword());
        m_protocol->SendPushToken(DeviceInfoManager::Instance().GetPushToken());
        return;
    }
    GoOn();
}

/// Logs in with the village that was played last, unless the player is logged in.
void SyncServiceManager::GoOn()
{
    if (!gc()->IsConnected())
    {
        LoggerDoLog(ILogger::Info, c_category, "log in with the current user id");
        m_protocol->Login();
        return;
    }
    LoggerDoLog(ILogger::Info, c_category, "already logged in, login is omitted");
    // No login is sent, so the steps that follow one are taken here directly.
    OnGameReady();
    OnLoggedIn();
}

void SyncServiceManager::LoginExternal(const Account& account)
{
    const ServiceInfo* info = FindByType(account.type);
    if (!info)
        return;
    LoggerDoLog(ILogger::Info, c_category, "%s id is used to recover the user id", info->service->GetTag());
    // The proof comes from the service, not from the gathered copy, and so holds the token of the
    // latest sign-in.
    const Args arguments{{"extAuth", ProofOf(*info->service)}};
    LogWithoutTexts("auth request", arguments);

    constexpr const char* Ident = "_extAuthRecover";
    // The account is captured by value, since the caller's may lie in m_gathered, which can be
    // cleared before the answer comes.
    m_protocol->SubscribeToIdent(Ident, [this, account](const auto&, const JsonValue& answer) {
        OnAuthResponse(answer, account);
        m_protocol->UnsubscribeFromIdent(Ident);
    });
    m_protocol->ExecuteSingleRpcCall(Ident, "externalAuth", arguments, false);
}

void SyncServiceManager::OnAuthResponse(const JsonValue& answer, const Account& account)
{
    LogWithoutTexts("auth response", answer);
    if (const JsonValue* error = JsonHelper::TryGetValue(answer, "errorCode"))
    {
        const std::string code = JsonHelper::ValueAsString(*error);
        LoggerDoLog(ILogger::Debug, c_category, "recover failed with error \"%s\"", code.c_str());
        // Only an expired token is met with a new sign-in. After any other error another village
        // is played.
        if (code != "TOKEN_EXPIRED")
            return OnVillageLocked(account);

        LoggerDoLog(ILogger::Warning, c_category, "token expired, manual sign in required");
        // Connected before ManualSignIn, which may report a failure before it returns. Whether the
        // sign-in fails or its account gets checked, m_checked then starts InitUser over.
        m_waiting = m_checked.Connect([this] { InitUser(); });
        if (ServiceInfo* info = FindByType(account.type))
        {
            // Makes InitUser wait for the sign-in. Set after the call, it would overwrite the
            // result of one that failed at once.
            info->state = State::FetchInProgress;
            info->service->ManualSignIn();
        }
        return;
    }

    std::string userId;
    std::string token;
    std::string password;
    // All three are needed to log in. When one is missing, the stored credentials stay as they
    // were.
    if (!JsonHelper::ReadString(answer, "id", userId) || !JsonHelper::ReadString(answer, "token", token) ||
        !JsonHelper::ReadString(answer, "password", password))
    {
        LoggerDoLog(ILogger::Info, c_category, "recovering the user id failed");
        return OnVillageLocked(account);
    }

    LoggerDoLog(ILogger::Info, c_category, "user id recovered");
    CredentialsManager::Instance()->SetCredentials(userId, token, password);
    // Reads back the credentials just stored, so it has to follow SetCredentials. It also replaces
    // the whole account, which is why the village is put in afterwards; it stands in until the
    // check is answered.
    FetchAccount(Local());
    Local().account.village = account.village;
    if (gc()->IsConnected())
        return gc()->Recover(true);
    m_protocol->ResetRequestCount();
    m_protocol->Login(userId, token, password);
}

/// Plays another village that this device knows, since this one can't be opened. Nobody is registered in its place.
void SyncServiceManager::OnVillageLocked(const Account& account)
{
    if (!CredentialsManager::Instance()->HaveCredentials())
        return m_protocol->OnError(GameProtocol::Error::Protocol); // the player may try again
    // At home he may be logged out there.
    const ServiceInfo* info = FindByType(account.type);
    m_lockedVillage = EventBus::Instance()->m_homeSceneReady.Connect([this, service = info ? info->service : nullptr] {
        // Takes the connection over, so that it ends when this lambda returns and the message
        // comes up only once.
        const ScopedConnection once = std::move(m_lockedVillage);
        if (service)
            Tell(*service, "T_EXTAUTH_LOCKED");
    });
    LoginAsStoredOrNew();
}

/// Logs in with the stored credentials, and registers a new player only when there are none. His would replace them,
/// and the village would be lost.
void SyncServiceManager::LoginAsStoredOrNew()
{
    CredentialsManager& stored = *CredentialsManager::Instance();
    // A locked store that shows no credentials isn't taken for an empty one.
    if (!stored.HaveCredentials() && stored.IsLocked())
        return m_protocol->OnError(GameProtocol::Error::Protocol); // the player may try again
    if (stored.HaveCredentials())                                  // perhaps only since this last look
    {
        LoggerDoLog(ILogger::Info, c_category, "log in with the stored credentials");
        m_protocol->Login();
        return;
    }
    LoggerDoLog(ILogger::Info, c_category, "registering as new user");
    m_protocol->LoginAsNew(Localization::Current()->GetCurrentLanguage());
}

// After the login

void SyncServiceManager::OnRegisteredNew(const std::string& userId, const std::string& token,
                                         const std::string& password)
{
    // Both places get the credentials before Login. LoginLocal then finds the account equal to the
    // stored one and leaves the rest to GoOn.
    m_protocol->SetCredentials(userId, token);
    CredentialsManager::Instance()->SetCredentials(userId, token, password);
    RefreshAccount(Local());
    // RefreshAccount hasn't asked the server about the new account. That check follows once, after
    // the first login.
    m_registration = m_loggedIn.Connect([this] {
        FetchAccount(Local());
        m_registration.Disconnect();
    });
    Login(Local().account);
}

void SyncServiceManager::OnLoggedIn()
{
    // Until Reset, InitUser now goes on with the stored village instead of choosing again.
    m_isIn = true;
    tutor::Resume();
    m_loggedIn.Call();
}

void SyncServiceManager::OnGameReady()
{
    // The choice has been carried out and must not decide a later one.
    m_chosenVillage.clear();
    for (ServiceInfo& info : m_services)
    {
        const bool isFacebook = info.service == m_facebook;
        if (info.state != State::Ready || (isFacebook && !m_facebook->IsLoggedIn()))
            continue;
        const VillageSyncData& village = info.account.village;
        if (village.state == VillageSyncData::Unbound && !tutor::Enabled())
        {
            // After a refused binding the account is postponed under its user id, so the same
            // request isn't repeated at each login.
            if (!IsPostponed(info.account.userId))
                Bind(info);
        }
        else if (isFacebook && village.villageId != CredentialsManager::Instance()->GetUserId())
            LogOutOfFacebook(info);
    }
}

void SyncServiceManager::Bind(ServiceInfo& info)
{
    const std::string ident = info.service->BindIdent();
    // Drops the subscription of an earlier request that got no answer, so that one answer isn't
    // handled twice.
    m_protocol->UnsubscribeFromIdent(ident);
    m_protocol->SubscribeToIdent(ident, [this, &info, ident](const auto&, const JsonValue& answer) {
        // After any other answer the village stays Unbound here until the next check.
        if (ReadCode(answer, "errorCode") == c_cannotBeBound)
            OnCannotBeBound(info);
        m_protocol->UnsubscribeFromIdent(ident);
    });
    info.service->SendAuthenticationInfo(*m_protocol);
}

void SyncServiceManager::OnCannotBeBound(ServiceInfo& info)
{
    // Facebook is logged out, while any other service stays signed in and is only put off.
    if (info.service == m_facebook)
        LogOutOfFacebook(info);
    else
    {
        Postpone(info.account.userId);
        info.account.village.state = VillageSyncData::Unknown; // until it is checked anew
    }
    Tell(*info.service, "T_EXTAUTH_CANNOT_BE_BOUND");
}

void SyncServiceManager::LogOutOfFacebook(ServiceInfo& info)
{
    m_facebook->Logout();
    // Empties the account but keeps the service, which OnCannotBeBound still needs for its
    // message.
    info.Clear();
}

void SyncServiceManager::Reset()
{
    // InitUser has to choose again from now on. m_chosenVillage is left alone, so a village picked
    // before a recovery still counts after it.
    m_isIn = false;
    m_gathered.clear();
    m_waiting.Disconnect();
    // Without consent even the local account has to wait; GdprLoadingState has the accounts
    // fetched once it is given.
    if (Sl::Get<GdprManager>()->GetConsent())
        FetchAccounts();
}

void SyncServiceManager::Purge()
{
    LoggerDoLog(ILogger::Debug, c_category, "purge current user");
    CredentialsManager::Instance()->SetCredentials("", "", "");
    for (ServiceInfo& info : m_services)
    {
        info.service->Clean();
        // A Google account stays known, so the next fetch can check it without signing in again.
        if (info.account.type != Account::GoogleSignIn)
            info.Clear();
    }
}

SyncServiceManager::ServiceInfo* SyncServiceManager::FindByType(Account::Type type)
{
    // Looks at the accounts held now, so a service whose account has been cleared isn't found by
    // its former type.
    const auto found = std::find_if(m_services.begin(), m_services.end(),
                                    [type](const ServiceInfo& info) { return info.account.type == type; });
    return found != m_services.end() ? &*found : nullptr;
}

void SyncServiceManager::Postpone(const std::string& id)
{
    // The id is a village id for a found village and a user id for an unbound account. Postponing
    // it again starts the time anew.
    m_postponed[id] = gc()->GetTime(c_postponeTime);
}

bool SyncServiceManager::IsPostponed(const std::string& id) const
{
    const auto found = m_postponed.find(id);
    // An entry whose time has run out stays in the map but no longer counts.
    return found != m_postponed.end() && gc()->GetTimeLeft(found->second) > 0;
}

GAME_MANAGER(SyncServiceManager);
// The protocol knows the account service by this face only.
GAME_MANAGER_MADE_BY(IAccountSync, [] {
    // Points to the manager without owning it: the owner part is empty, so letting go of the last
    // copy deletes nothing.
    return std::shared_ptr<IAccountSync>(std::shared_ptr<void>(), Sl::Get<SyncServiceManager>());
});
