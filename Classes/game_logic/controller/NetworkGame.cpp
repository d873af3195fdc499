/*
 * Queues the game's requests for the player's state, battles and other villages in the protocol's
 * batch, and turns the answers into records for one listener. The constructor ties idents to
 * handlers, so an answer finds its handler by ident and not by the name of the call. The state
 * answer is the broadest: it updates a copy of the player's record and passes the other parts on
 * by name. Look-ups of a single village go past the listener to a queue of callbacks, matched to
 * their answers by order alone, so requests, answers and losses must all keep that queue in step.
 */
#include "game_logic/controller/NetworkGame.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/controller/NetworkGameListener.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/player/GameInfo.h"
#include "game_logic/player/MissionInfo.h"
#include "game_logic/player/UserInfo.h"
#include "game_logic/village/BuildingInfo.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include <algorithm>

namespace
{
constexpr const char* c_category = "NetworkGame";
constexpr const char* c_lookupIdent = "getUserVillage";

BattleInfo ReadBattle(const JsonValue& answer)
{
    BattleInfo battle;
    battle.FromJson(answer);
    return battle;
}

/// Several answers, pushes and recoveries may ask before the batch leaves.
void AskOnce(GameProtocol& protocol, const char* ident, const char* call)
{
    if (!protocol.HaveIdentInBatch(ident))
        protocol.AddRequestToBatch(ident, call, true);
}
} // namespace

// The protocol is used here at once and then kept as a bare pointer, so it must not be null and
// must outlive this object.
NetworkGame::NetworkGame(GameProtocol* protocol) : m_protocol(protocol)
{
    Subscribe("info", &NetworkGame::OnSelfInfo);
    Subscribe("getBuildings", &NetworkGame::OnBuildingsInfo);
    Subscribe("build", &NetworkGame::OnBuildStarted);
    Subscribe("upgrade", &NetworkGame::OnUpgradeStarted);
    Subscribe("upgradeCnsl", &NetworkGame::OnUpgradeCanceled);
    Subscribe("collect", &NetworkGame::OnResourceCollected);
    Subscribe("state", &NetworkGame::OnState);
    Subscribe("battle_startPvp", &NetworkGame::OnStartBattle);
    Subscribe("battle_startRevenge", &NetworkGame::OnStartBattle);
    Subscribe("battleStartMission", &NetworkGame::OnStartMission);
    Subscribe("battleStartMission_tutor", &NetworkGame::OnStartMissionTutor);
    Subscribe("battleStartDefense", &NetworkGame::OnStartDefense);
    Subscribe("battle_replay", &NetworkGame::OnPlayReplay);
    Subscribe("getMissions", &NetworkGame::OnMissions);
    Subscribe("userLeagueScore", &NetworkGame::OnGetTop);
    Subscribe("boostGetAll", &NetworkGame::OnBoost);
    Subscribe("visitVillage", &NetworkGame::OnVisitVillage);
    Subscribe("rateUs", &NetworkGame::OnGotUserReviewAvailability);
    Subscribe("reviews", &NetworkGame::OnGotReviewsCount);
    // Subscribed directly, because Subscribe drops answers while there is no listener. Here each
    // answer has to take its callback off the queue, listener or not, or the later answers would
    // reach the wrong callbacks.
    protocol->SubscribeToIdent(
        c_lookupIdent, [this](const std::string& ident, const JsonValue& answer) { OnGetUserVillage(ident, answer); });

    m_answersLost = protocol->GetAnswersLostSignal().Connect([this] { DropLostLookups(); });
}

void NetworkGame::Subscribe(const char* ident, Method method)
{
    // The listener is looked up when the answer arrives, not when subscribing, so it may be set,
    // changed or taken away after construction. The handlers rely on this check and use m_listener
    // without one of their own.
    m_protocol->SubscribeToIdent(ident, [this, method](const std::string& answered, const JsonValue& answer) {
        if (m_listener)
            (this->*method)(answered, answer);
    });
}

bool NetworkGame::IsConnected() const
{
    return m_protocol->GetStatus().code == GameProtocol::StatusCode::Ok;
}

void NetworkGame::Disconnect()
{
    m_protocol->Reset();
}

void NetworkGame::Process()
{
    m_protocol->Process();
}

void NetworkGame::AddStateRequest()
{
    m_protocol->AddStateRequest();
}

std::string NetworkGame::Version() const
{
    // Without a listener the version is empty, and the battle calls are still queued with it.
    return m_listener ? m_listener->GetBattleVersion() : std::string();
}

void NetworkGame::GetSelfInfo()
{
    if (m_protocol->HaveIdentInBatch("info")) // several answers and pushes of one frame may ask
        return;
    // Cleared only when a new request is really queued. If one already waits in the batch, the
    // flag stays as it is, and a set flag makes the next answer ask once more.
    m_infoLacksUnits = false;
    m_protocol->AddRequestToBatch("info", "getSelfInfo", true);
    // The boosts come in an answer of their own, so they are asked for along with the record.
    // Either answer may be handled first, and OnSelfInfo allows for that.
    BoostGetAll();
}

void NetworkGame::GetMissions()
{
    AskOnce(*m_protocol, "getMissions", "getMissions");
}

void NetworkGame::RpcRequestBuildings()
{
    AskOnce(*m_protocol, "getBuildings", "getBuildings");
}

void NetworkGame::BoostGetAll()
{
    AskOnce(*m_protocol, "boostGetAll", "boostGetAll");
}

void NetworkGame::GetUserReviewIsAvailable()
{
    AskOnce(*m_protocol, "rateUs", "userReviewIsAvailable");
}

void NetworkGame::GetReviewsCount()
{
    AskOnce(*m_protocol, "reviews", "userReviewCount");
}

void NetworkGame::AccelerateBuilding(int buildingId, bool)
{
    Accelerate(buildingId, [this](JVal& args) {
        // The ident has no handler in this class. The effect shows through the buildings asked for
        // here and the state that Accelerate asks for afterwards.
        m_protocol->AddRequestToBatch(args, "accelerateBuilding", "accelerateBuilding", false);
        RpcRequestBuildings();
    });
}

void NetworkGame::Accelerate(int buildingId, const std::function<void(JVal&)>& send)
{
    Args args{{"buildingId", buildingId}};
    // The sender runs before this method returns and may add to the arguments, which live only for
    // this call. It must not keep a reference to them.
    send(args);
    AddStateRequest();
}

void NetworkGame::ChangePlayerName(const std::string& name, bool free)
{
    m_protocol->AddRequestToBatch(Args{{"name", name}, {"free", free}}, "playerRename", "playerRename", false);
    AddStateRequest();
}

void NetworkGame::SetLaguage(const std::string& language)
{
    m_protocol->AddRequestToBatch(Args{{"language", language}}, "", "setLanguage", false);
}

void NetworkGame::StartBattle(int attempts)
{
    m_protocol->AddRequestToBatch(Args{{"version", Version()}, {"attemptsCount", attempts}}, "battle_startPvp",
                                  "battle_startPvp", false);
}

void NetworkGame::StartMission(const std::string& missionId, bool tutorial)
{
    // Both idents go with the same call and differ only in the handler they lead to: the
    // tutorial's marks the battle with isTutorial before handing it on.
    m_protocol->AddRequestToBatch(Args{{"id", missionId}, {"version", Version()}},
                                  tutorial ? "battleStartMission_tutor" : "battleStartMission", "battle_startMission",
                                  false);
}

void NetworkGame::StartDefenseBattle(const std::vector<DefenseUnitConfig>& units, int duration)
{
    // Each unit becomes an object of its own in the array, which is then moved into the arguments,
    // so the list is empty afterwards. A duration of 0 leaves the member out, while 90 sends
    // "duration": 90.
    JVal list(rapidjson::kArrayType);
    for (const DefenseUnitConfig& unit : units)
        JsonHelperWrite::PushBack(list, Args{{"id", unit.id}, {"level", unit.level}, {"amount", unit.amount}});
    Args args{{"units", std::move(list)}};
    if (duration >= 1)
        JsonHelperWrite::AddInt(args, "duration", duration);
    m_protocol->AddRequestToBatch(args, "battleStartDefense", "battle_defenseConfig", false);
}

void NetworkGame::PlayReplay(const std::string& battleId)
{
    m_protocol->AddRequestToBatch(Args{{"battleId", battleId}}, "battle_replay", "battle_replay", false);
    AddStateRequest();
}

void NetworkGame::RpcStartRevengeOld(const std::string& noticeId)
{
    // Shares its ident with RpcStartRevenge, though the calls differ. Both answers therefore reach
    // OnStartBattle and are marked as revenge.
    m_protocol->AddRequestToBatch(Args{{"noticeId", noticeId}, {"version", Version()}}, "battle_startRevenge",
                                  "battle_startRevenge", false);
}

void NetworkGame::RpcStartRevenge(const std::string& battleId)
{
    m_protocol->AddRequestToBatch(Args{{"battleId", battleId}, {"version", Version()}}, "battle_startRevenge",
                                  "battle_startRevengeFromBattleLog", false);
}

void NetworkGame::RpcStartBastion(int fairId, bool forPremium)
{
    // The ident is that of an ordinary mission, so the answer takes the same way through
    // OnStartMission.
    m_protocol->AddRequestToBatch(Args{{"fairId", fairId}, {"forStarmoney", forPremium}, {"version", Version()}},
                                  "battleStartMission", "battle_startBastion", false);
}

void NetworkGame::VisitVillage(const std::string& userId)
{
    // The same call as in GetVillageInfo, but under another ident. This answer goes to the
    // listener and must not touch the queue of callbacks.
    m_protocol->AddRequestToBatch(Args{{"userId", userId}}, "visitVillage", "getUserVillage", false);
}

void NetworkGame::GetVillageInfo(const std::string& userId, VillageCallback callback)
{
    // Has to be worked out before the request is added, since that puts the ident into the batch.
    // Two look-ups in one batch give 1, then 2. Once that batch has left, the next look-up starts
    // at 1 again, though the first two callbacks may still be queued.
    m_lookupsInBatch = m_protocol->HaveIdentInBatch(c_lookupIdent) ? m_lookupsInBatch + 1 : 1;
    m_villageInfoCallbacks.push_back(std::move(callback));
    m_protocol->AddRequestToBatch(Args{{"userId", userId}}, c_lookupIdent, "getUserVillage", false);
}

/// Drops the callbacks whose answers were lost. Calls that still wait in the batch will be answered.
void NetworkGame::DropLostLookups()
{
    // The waiting calls are the newest, so the lost ones stand at the front. With three callbacks
    // queued and one call still in the batch, two are dropped and the last stays. With none in the
    // batch the whole queue is emptied.
    const size_t waiting = m_protocol->HaveIdentInBatch(c_lookupIdent) ? m_lookupsInBatch : 0;
    while (m_villageInfoCallbacks.size() > waiting)
        m_villageInfoCallbacks.pop_front();
}

void NetworkGame::GetTop()
{
    // Asks for the first 100 places. The ident equals the "top" argument, and OnGetTop passes it
    // on to the listener as the kind of the list.
    m_protocol->AddRequestToBatch(Args{{"offset", 0}, {"limit", 100}, {"withNames", 1}, {"top", "userLeagueScore"}},
                                  "userLeagueScore", "getTop", false);
}

void NetworkGame::OnSelfInfo(const std::string&, const JsonValue& answer)
{
    GameInfo info;
    info.FromJson(answer);
    // Boosts are carried over only for the same player. After a change of player the old ones must
    // not show up in the new record.
    if (const GameInfo& known = m_listener->GetGameInfo(); known.GetId() == info.GetId())
    {
        std::vector<BoostInfo> boosts = known.GetBoostInfos(); // their own answer may have come before this one
        info.SetBoostInfos(boosts);
    }
    m_listener->GotGameInfo(info);
    UnitBreeder all;
    all.unitId = all.count = -1;
    m_listener->UnitCountChanged(all);
    // Units were added after this answer's request was queued, so the record is asked for again.
    // GetSelfInfo clears the flag when it queues the request, which ends the repetition unless
    // more units are added meanwhile.
    if (m_infoLacksUnits)
        GetSelfInfo();
}

void NetworkGame::OnBuildingsInfo(const std::string& ident, const JsonValue& answer)
{
    LoggerDoLog(ILogger::Info, c_category, "NetworkGame::OnBuildingsInfo");
    m_listener->GotBuildingsInfo(ident, answer);
}

void NetworkGame::OnBuildStarted(const std::string&, const JsonValue& answer)
{
    m_listener->BuildStarted(JsonHelper::ReadInt<int>(JsonHelper::GetValue(answer, "result")),
                             JsonHelper::ReadInt<int>(JsonHelper::GetValue(answer, "clientId")));
}

void NetworkGame::OnUpgradeStarted(const std::string&, const JsonValue&)
{
    m_listener->UpgradeStarted();
}

void NetworkGame::OnUpgradeCanceled(const std::string&, const JsonValue&)
{
    m_listener->UpgradeCanceled();
}

void NetworkGame::OnResourceCollected(const std::string&, const JsonValue& answer)
{
    // Both members are needed to tell what was collected and where. An answer lacking either is
    // dropped without a word to the listener.
    if (!JsonHelper::HasValue(answer, "buildingId") || !JsonHelper::HasValue(answer, "reward"))
        return;
    ResourceMap resources;
    utils::gift::ReadResourceMap(answer, "reward", resources);
    m_listener->ResourceCollected(JsonHelper::ReadInt<int>(JsonHelper::GetValue(answer, "buildingId")), resources);
}

void NetworkGame::OnMissions(const std::string&, const JsonValue& answer)
{
    Missions missions;
    JsonHelper::EnumerateArr(answer, "mission", [&missions](uint64_t, const JsonValue& element) {
        MissionInfo mission;
        mission.FromJson(element);
        // If an id comes twice, the later mission replaces the earlier one.
        missions.insert_or_assign(mission.GetId(), mission);
    });
    m_listener->OnMissions(missions);
}

void NetworkGame::OnGetTop(const std::string& ident, const JsonValue& answer)
{
    std::vector<TopEntry> entries;
    JsonHelper::EnumerateArr(answer, "result", [&entries](uint64_t, const JsonValue& element) {
        ReadJsonProperty(entries.emplace_back(), element);
    });
    // The listener gets the entries by rising place, whatever order the server sent. Entries with
    // equal places may come in either order.
    std::sort(entries.begin(), entries.end(),
              [](const TopEntry& left, const TopEntry& right) { return left.place < right.place; });
    m_listener->OnTopData(ident.c_str(), entries);
}

void NetworkGame::OnBoost(const std::string&, const JsonValue& answer)
{
    // Writes straight into the listener's own record, unlike OnState, which works on a copy. The
    // notice follows even when the answer held no list.
    ReadBoostInfo(m_listener->GetGameInfo(), answer);
    m_listener->OnBoost();
}

void NetworkGame::OnGotUserReviewAvailability(const std::string&, const JsonValue& answer)
{
    // The answer is expected to be a bare boolean. Anything else is ignored, so the listener hears
    // nothing rather than a false "not available".
    if (answer.IsBool())
        m_listener->OnGotUserReviewAvailability(answer.GetBool());
}

void NetworkGame::OnGotReviewsCount(const std::string&, const JsonValue& answer)
{
    m_listener->OnGotReviewsCount(JsonHelper::ReadInt<int>(answer));
}

void NetworkGame::ReadBoostInfo(GameInfo& info, const JsonValue& answer)
{
    if (!JsonHelper::HasArray(answer, "boost"))
        return;
    // Collected in a fresh list, so that boosts absent from the answer disappear from the record
    // instead of piling up.
    std::vector<BoostInfo> boosts;
    JsonHelper::EnumerateArr(answer, "boost", [&boosts](uint64_t, const JsonValue& element) {
        ReadJsonProperty(boosts.emplace_back(), element);
    });
    info.SetBoostInfos(boosts);
}

void NetworkGame::OnState(const std::string& ident, const JsonValue& answer)
{
    if (!answer.IsObject())
        return;
    // The listener gets the whole answer together with the name of the array that concerns it, and
    // nothing when that array is absent.
    const auto handOn = [&](const char* part) {
        if (JsonHelper::HasArray(answer, part))
            m_listener->OnStatePart(part, ident, answer);
    };

    // A copy, so the listener's record keeps its old values during the calls below and takes over
    // the changes in one go through GotGameInfo.
    GameInfo info = m_listener->GetGameInfo();
    if (JsonHelper::HasArray(answer, "buildingChanged") || JsonHelper::HasArray(answer, "building"))
        OnBuildingsInfo(ident, answer);
    const bool changed = ReadState(info, answer);
    handOn("perkTask");
    handOn("research");
    if (JsonHelper::HasArray(answer, "mission"))
        OnMissions(ident, answer);
    handOn("notices");
    handOn("heroes");
    if (JsonHelper::HasArray(answer, "artefact"))
        m_listener->OnArtefact();

    if (changed)
    {
        // The record goes first, so that a listener reading the boosts in OnBoost can find the new
        // ones in it.
        m_listener->GotGameInfo(info);
        m_listener->OnBoost();
    }
    if (JsonHelper::HasArray(answer, "researchQueue"))
        LoggerDoLog(ILogger::Info, c_category, "researchQueue arrived in state");
    handOn("researchQueue");
    m_listener->OnAccelerateBuilding();
}

/// Applies what has changed of the player's own record; false when nothing of it was there.
bool NetworkGame::ReadState(GameInfo& info, const JsonValue& answer)
{
    // Must be copied before ReadResourceMap writes into the record. If the points were 40 and
    // "battlePassResource" brings 40 again, the maps are equal and that alone is no change. With
    // 45 they differ and it counts.
    const ResourceMap before = info.GetResources(); // the battle pass's points may come alone
    bool changed = info.ReadResourceMap(answer) ||
                   (JsonHelper::HasValue(answer, "battlePassResource") && info.GetResources() != before);
    // A member that is present counts as a change even if its value equals the old one. Only the
    // battle pass's points are compared.
    const auto onMember = [&](const char* name, auto&& read) {
        JsonHelper::DoForVal(answer, name, read);
        changed = changed || JsonHelper::HasValue(answer, name);
    };

    // Read before "alliance", so a clan record in the same answer is set after the id and is not
    // wiped by it. An id of 0 clears the clan, any other id keeps the known record until a new one
    // arrives.
    onMember("allianceId", [&](const JsonValue& value) {
        info.SetAllianceId(JsonHelper::ReadInt<int64_t>(value));
        if (info.GetAllianceId() == 0)
            info.SetClanInfo(nullptr); // a record that is gone isn't told
    });
    onMember("alliance", [&](const JsonValue& value) {
        const auto clan = std::make_shared<ClanInfo>();
        ReadJsonProperty(*clan, value);
        info.SetClanInfo(clan);
    });
    onMember("experience", [&](const JsonValue& value) { info.SetExperience(JsonHelper::ReadInt<int64_t>(value)); });
    onMember("protectionExpireTime",
             [&](const JsonValue& value) { info.SetProtectionExpireTime(JsonHelper::ReadInt<int64_t>(value)); });
    onMember("villageCaption", [&](const JsonValue& value) {
        info.SetVillageCaption(value.IsNull() ? std::string() : JsonHelper::ValueAsString(value));
    });

    // Tested by whether the number could be read, not by its value, so a 0 that ends the row of
    // attacks is stored too.
    int attacks = 0;
    if (JsonHelper::ReadInt(answer, "attackIndex", attacks))
    {
        info.SetAttacksInRow(attacks);
        changed = true;
    }
    ReadBoostInfo(info, answer);
    // Research isn't stored here, but it makes the caller announce the record all the same, as a
    // list of boosts does.
    return changed || JsonHelper::HasArray(answer, "research") || JsonHelper::HasArray(answer, "boost");
}

void NetworkGame::OnStartBattle(const std::string& ident, const JsonValue& answer)
{
    BattleInfo battle = ReadBattle(answer);
    battle.isRevenge = ident == "battle_startRevenge";
    m_listener->OnStartBattle(std::move(battle));
}

void NetworkGame::OnStartMission(const std::string&, const JsonValue& answer)
{
    m_listener->OnStartMission(ReadBattle(answer));
}

void NetworkGame::OnStartMissionTutor(const std::string&, const JsonValue& answer)
{
    BattleInfo battle = ReadBattle(answer);
    battle.isTutorial = true;
    m_listener->OnStartMission(std::move(battle));
}

void NetworkGame::OnStartDefense(const std::string&, const JsonValue& answer)
{
    m_listener->OnStartDefense(ReadBattle(answer));
}

void NetworkGame::OnPlayReplay(const std::string&, const JsonValue& answer)
{
    BattleInfo battle = ReadBattle(answer);
    // A replay with an error is only logged here and still handed on, so the listener must check
    // errorCode itself.
    if (!battle.errorCode.empty())
        LoggerDoLog(ILogger::Error, c_category, "Replay error: %s", battle.errorCode.c_str());
    m_listener->OnStartReplay(std::move(battle));
}

void NetworkGame::OnVisitVillage(const std::string&, const JsonValue& answer)
{
    LoggerDoLog(ILogger::Info, c_category, "NetworkGame::OnUserVillage");
    // The tasks come either directly as "perkTasks": [...] or one level deeper as "perkTasks":
    // {"perkTasks": [...]}. Both forms end as the same array for the listener.
    const JsonValue& perks = JsonHelper::GetValue(answer, "perkTasks");
    const JsonValue& tasks = perks.IsArray() ? perks : JsonHelper::GetArray(perks, "perkTasks");
    std::vector<BuildingInfo> buildings;
    ReadJsonProperty(buildings, answer, "building");
    const auto user = std::make_shared<UserInfo>();
    user->FromJson(JsonHelper::GetValue(answer, "user"));
    m_listener->OnVisitVillage(user, buildings, tasks);
}

void NetworkGame::OnGetUserVillage(const std::string&, const JsonValue& answer)
{
    LoggerDoLog(ILogger::Info, c_category, "NetworkGame::OnGetUserVillage");
    VillageCallback callback;
    if (!m_villageInfoCallbacks.empty())
    {
        // Taken off the queue before the answer is checked for an error. With A and B asked for
        // and A refused, A's callback is dropped and B's stands in front for the next answer.
        // Being off the queue, the callback may also start another look-up.
        callback = std::move(m_villageInfoCallbacks.front());
        m_villageInfoCallbacks.pop_front();
    }

    std::string error;
    JsonHelper::ReadString(answer, "error", error);
    if (!error.empty())
    {
        LoggerDoLog(ILogger::Error, c_category, "Error %s", error.c_str());
        return;
    }
    std::vector<BuildingInfo> buildings;
    ReadJsonProperty(buildings, answer, "building");
    UserInfo user;
    user.FromJson(JsonHelper::GetValue(answer, "user"));
    // The buildings and the user are locals handed over by reference, so the callback must copy or
    // move out what it wants to keep.
    if (QX_ASSERT(callback, "Empty callback"))
        callback(buildings, user);
}
