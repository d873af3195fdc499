#include "common/utils/MasterSLocator.h"
#include "common/utils/StringUtils.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/loading/LoadingManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/player/UserInfo.h"
#include "game_logic/village/BuildingInfo.h"
#include "game_logic/village/HomeMapController.h"
#include "haxe/HxWrapper.h"
#include "network/GameProtocol.h"
#include "platform/FBEvents.h"
#include "utils/EventBus.h"
#include "utils/TextValues.h"

#include <utility>

namespace
{
/// Whether the player still awaits the scene of an answer. A full recovery leads him home instead.
bool IsSceneAwaited()
{
    return gc()->GetLoadingManager()->IsReady();
}
} // namespace

void GameController::GotGameInfo(const GameInfo& info)
{
    // This record is older than the calls that still wait, and undoes what the player has paid for them. Not all of
    // them ask for the state themselves.
    if (m_gameProtocol->HasQueuedCalls())
        m_gameProtocol->AddStateRequest();

    // Another player's record is no level-up.
    if (info.GetLevel() > m_gameInfo.GetLevel() && info.GetId() == m_gameInfo.GetId())
    {
        IFBEvents::Instance()->SendEvent("newLevel", {{"level", utils::string::toString(info.GetLevel())}});
        Perks().OnUserLevel(int(info.GetLevel()));
        AddNotification(tr("T_NEW_LEVEL", info.GetLevel()));
    }
    const std::shared_ptr<ClanInfo> oldClan = m_gameInfo.GetClanInfo();
    GameInfo told = info;
    Armies().KeepUnsentPayments(told);
    m_gameInfo = std::move(told);
    EventBus::Instance()->m_pvpScoreUpdated.Call(m_gameInfo.GetPvpScore());
    Alliance().OnRecordReplaced(oldClan.get());
    m_signals.gotGameInfo.Call();
    UpdateGui();
    Resources().SignalResourcesChanged();
}

void GameController::UnitCountChanged(const UnitBreeder& units)
{
    m_signals.unitCountChanged.Call(units);
}

void GameController::OnAccelerateBuilding()
{
    if (Home().IsAccelerationUnanswered())
        return; // this state is older than the call
    // It may start the next acceleration.
    if (const Action done = std::exchange(m_acceleratedBuildingCallback, nullptr))
        done();
}

void GameController::OnMissions(Missions& missions)
{
    for (auto& [id, mission] : missions)
        (m_gameLib.IsHiddenMission(id) ? m_hiddenMissions : m_missions).insert_or_assign(id, std::move(mission));
    m_signals.missionsChanged.Call();
}

const MissionInfo* GameController::GetMission(const std::string& id) const
{
    for (const Missions* missions : {&m_missions, &m_hiddenMissions})
    {
        const auto found = missions->find(id);
        if (found != missions->end())
            return &found->second;
    }
    return nullptr;
}

void GameController::OnTopData(const char* kind, std::vector<TopEntry>& entries)
{
    m_topManager.SetTopData(kind, entries);
}

void GameController::OnBoost()
{
    Armies().CheckBoost();
    Boosts().ClearHomeCache();
    m_signals.boost.Call();
    UpdateGui();
}

void GameController::OnStartBattle(BattleInfo battle)
{
    if (IsSceneAwaited())
        Scenes().OnStartBattle(std::move(battle));
}

void GameController::OnStartMission(BattleInfo battle)
{
    if (IsSceneAwaited())
        Scenes().OnStartMission(std::move(battle));
}

void GameController::OnStartReplay(BattleInfo battle)
{
    if (IsSceneAwaited())
        Scenes().OnStartReplay(std::move(battle));
}

void GameController::OnStartDefense(BattleInfo battle)
{
    if (IsSceneAwaited())
        Scenes().OnStartDefense(std::move(battle));
}

void GameController::OnVisitVillage(std::shared_ptr<UserInfo> user, std::vector<BuildingInfo>& buildings,
                                    const JsonValue& perkTasks)
{
    if (!IsSceneAwaited())
        return;
    const auto perks = std::make_shared<VillagePerksInfo>();
    perks->LoadFromJson(perkTasks);
    Scenes().OnVisitVillage(user, buildings, perks);
}

void GameController::OnStatePart(const std::string& part, const std::string&, const JsonValue& answer)
{
    wiring::ReadStatePart(part, answer);
}

std::string GameController::GetBattleVersion()
{
    return Sl::Get<hx::HxWrapper>()->GetData().battleVersion;
}
