#include "game_logic/player/BattleDialogShowModeManager.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "utils/EventBus.h"

BattleDialogShowModeManager::BattleDialogShowModeManager(Connectable<>& missionsChanged)
{
    m_connections.AddConnection(missionsChanged.Connect([this] { m_missionStars.reset(); }));
    m_connections.AddConnection(EventBus::Instance()->m_screenChanged.Connect(
        [this](std::string_view screen) { m_victimsCounter = screen == "Battle" ? m_victimsCounter + 1 : 0; }));
}

void BattleDialogShowModeManager::OnGotLibData(const JsonValue& root)
{
    const JsonValue& settings = JsonHelper::GetValue(JsonHelper::GetValue(root, "rule"), "StartBattleDialogSettings");
    JsonHelper::ReadInt(settings, "TwoSubwindowsMissionNumber", m_twoSubwindowsMissionNumber);
    JsonHelper::ReadInt(settings, "AmountStarUnlockPvp", m_amountStarUnlockPvp);
    m_missionStars.reset();
}

uint64_t BattleDialogShowModeManager::GetMissionStars() const
{
    if (!m_missionStars)
    {
        m_missionStars = 0;
        for (const auto& [id, mission] : gc()->GetMissions())
            *m_missionStars += uint64_t(std::max(mission.GetStars(), 0));
    }
    return *m_missionStars;
}

bool BattleDialogShowModeManager::IsPvpUnlocked() const
{
    return UserSettings().GetBoolSetting(UserSettingKeys::PvpUnlocked, false);
}

void BattleDialogShowModeManager::RpcUnlockPvp()
{
    UserSettings().SetSetting(UserSettingKeys::PvpUnlocked, true);
}

GAME_MANAGER_MADE_BY(BattleDialogShowModeManager,
                     [] { return std::make_shared<BattleDialogShowModeManager>(gc()->GetMissionsChangedSignal()); });
