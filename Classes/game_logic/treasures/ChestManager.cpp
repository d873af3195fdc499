#include "game_logic/treasures/ChestManager.h"

#include "ads/Ad.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/map/Map.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"
#include "utils/TimeFormat.h"

namespace
{
constexpr const char* c_category = "ChestManager";

/// After its ad the ruby chest stays away until then, whatever the list says.
int64_t GetHiddenUntil()
{
    return UserSettings().GetIntSetting(UserSettingKeys::ChestFarmTime, 0);
}

void LogRubyChest(const ChestData& chest)
{
    const int64_t left = gc()->GetTimeLeft(chest.availableTimestamp);
    if (left <= 0)
        LoggerDoLog(ILogger::Info, c_category, "ads chest available");
    else
        LoggerDoLog(ILogger::Info, c_category, "ads chest will be available in %s (%d sec)",
                    utils::timeFormat::formatTimeHMS(left).c_str(), int(left));
}
} // namespace

ChestManager::ChestManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add("chests", this, &ChestManager::OnGotChests);
    m_subscriptions.Add("farm", this, &ChestManager::OnFarm);
    if (auto* ads = Sl::TryGet<IRubyChestAds>())
        m_adStateConnection =
            ads->GetStateSignal().Connect([this](Ad::Event event, Ad::State state) { OnAdEvent(event, state); });
}

void ChestManager::RequestChests()
{
    m_protocol->AddRequestToBatch("chests", "chestGetAll", false);
}

void ChestManager::OnGotChests(const JsonValue& answer)
{
    m_chests.clear();
    JsonHelper::EnumerateArr(answer, "chest", [this](uint64_t, const JsonValue& value) {
        ChestData& chest = m_chests.emplace_back();
        JsonHelper::ReadInt(value, "id", chest.id);
        JsonHelper::ReadInt(value, "availableTimestamp", chest.availableTimestamp);
        JsonHelper::ReadInt(value, "nextCooldown", chest.nextCooldown);
        if (chest.id == c_rubyChestId)
            LogRubyChest(chest);
    });
    SignalUpdate();
    ScheduleRefresh();
}

void ChestManager::SignalUpdate()
{
    m_updateSignal.Call();
    m_updateViewSignal.Call();
}

void ChestManager::ScheduleRefresh()
{
    m_refreshTimer.Unschedule();
    const int64_t now = gc()->GetTime(0);
    int64_t next = GetHiddenUntil();
    for (const ChestData& chest : m_chests)
    {
        if (chest.availableTimestamp > now && (next <= now || chest.availableTimestamp < next))
            next = chest.availableTimestamp;
    }
    if (next <= now)
        return;

    const auto refresh = [this] {
        LoggerDoLog(ILogger::Info, c_category, "now update chests");
        RequestChests();
    };
    m_refreshTimer.Schedule(refresh, next + 1);
    LoggerDoLog(ILogger::Info, c_category, "will update chests in %d sec", int(next - now));
}

void ChestManager::Farm(int chestId)
{
    m_protocol->AddRequestToBatch(Args{{"chestId", chestId}}, "farm", "chestFarm", false);
}

void ChestManager::OnFarm(const JsonValue& answer)
{
    if (int64_t premium = 0; JsonHelper::ReadInt(answer, "starmoney", premium))
    {
        Resources().SetStarMoney(premium);
        gc()->UpdateGui();
    }
    RequestChests();
}

void ChestManager::ResetChest(int position)
{
    if (position < 0 || position >= std::ssize(m_chests))
        return;
    m_chests[size_t(position)].availableTimestamp = gc()->GetTime(3600);
    SignalUpdate();
}

const ChestData* ChestManager::FindRubyChest() const
{
    const auto found = std::ranges::find(m_chests, c_rubyChestId, &ChestData::id);
    return found != m_chests.end() ? &*found : nullptr;
}

bool ChestManager::IsRubyChestReady() const
{
    const ChestData* chest = FindRubyChest();
    return chest && gc()->GetTimeLeft(chest->availableTimestamp) <= 0;
}

int ChestManager::GetRubyChestCooldown() const
{
    const ChestData* chest = FindRubyChest();
    return chest ? chest->nextCooldown : 0;
}

bool ChestManager::IsRubyChestOffered() const
{
    const ChestInfo* rules = gc()->GetGameLib()->GetChestInfo(c_rubyChestId);
    return rules && rules->conditionsEnabled && Buildings().GetCastleLevel() >= rules->conditionsCastleLevel;
}

bool ChestManager::IsRubyChestVisible(bool hideWhileStarting) const
{
    const auto* ads = Sl::TryGet<IRubyChestAds>();
    if (!IsRubyChestOffered() || gc()->GetTime(0) < GetHiddenUntil() || !ads || !ads->IsRubyAdAvailable())
        return false;
    const Ad::State state = ads->GetState();
    return (state == Ad::State::Ready || (state == Ad::State::Starting && !hideWhileStarting)) && IsRubyChestReady();
}

void ChestManager::PlayAd(int buildingServerId)
{
    const auto map = gc()->GetHomeMap();
    GameBuilding* chest = map ? map->GetBuildingByServerId(buildingServerId) : nullptr;
    if (!chest || !IsRubyChestVisible(true)) // a video that starts already may be another building's
        return;
    auto* ads = Sl::Get<IRubyChestAds>();
    m_farmState = FarmState::AdRequested;
    ads->PlayRubyAd(chest);
    if (ads->GetState() != Ad::State::Starting) // declined: the next video belongs to something else
        m_farmState = FarmState::Idle;
    m_updateViewSignal.Call();
}

void ChestManager::OnAdEvent(Ad::Event event, Ad::State state)
{
    LoggerDoLog(ILogger::Info, c_category, "ads chest got event %d %d, expect %d", int(event), int(state),
                int(m_farmState));
    const bool isOver = event == Ad::Event::PlaybackFinished || event == Ad::Event::PlaybackAborted;
    if (m_farmState == FarmState::AdRequested && event == Ad::Event::PlaybackStarted)
        m_farmState = FarmState::AdPlaying;
    else if (m_farmState == FarmState::AdRequested && isOver)
        m_farmState = FarmState::Idle; // it never started
    else if (m_farmState == FarmState::AdPlaying && isOver)
    {
        m_farmState = FarmState::Idle;
        EventBus::Instance()->m_selectBuilding.Call(nullptr);
    }
    m_updateViewSignal.Call();
}

/// The server empties the chest only when the reward is claimed.
void ChestManager::OnAdWatched()
{
    const int cooldown = GetRubyChestCooldown();
    LoggerDoLog(ILogger::Debug, c_category, "Set local chest cooldown %d sec", cooldown);
    UserSettings().SetSetting(UserSettingKeys::ChestFarmTime, long(gc()->GetTime(cooldown)));
    m_farmState = FarmState::Farmable;
    m_farmRubySignal.Call();
    m_updateViewSignal.Call();
}

void ChestManager::FinishFarm()
{
    m_farmState = FarmState::Idle;
    m_updateViewSignal.Call();
}

GAME_MANAGER(ChestManager);
GAME_SYNC(Chests, [] { Sl::Get<ChestManager>()->RequestChests(); });
