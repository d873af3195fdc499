#include "game_logic/loading/LoadingStat.h"

#include "common/utils/StringUtils.h"
#include "common/utils/Time.h"
#include "game_logic/controller/GameController.h"
#include "network/CredentialsManager.h"
#include "platform/DeviceInfoManager.h"
#include "utils/StatManager.h"

namespace Loading
{
int64_t g_loadingStartMs = 0;

namespace
{
void SendStateStat(const char* event, const std::string& state, StatParameters parameters)
{
    parameters["state"] = state;
    parameters["time"] = LoadingTime();
    SendLoadingStat(event, std::move(parameters));
}
} // namespace

void SendLoadingStat(const std::string& event, StatParameters parameters)
{
    parameters["sid"] = DeviceInfoManager::Instance().GetSid();
    gc()->GetStatManager()->SimpleEvent(event, CredentialsManager::Instance()->GetUserId(), parameters);
}

void SendLoadingErrorStat(const std::string& state, StatParameters parameters)
{
    SendStateStat(".client.preloader.state.error", state, std::move(parameters));
}

void SendLoadingInfoStat(const std::string& state, StatParameters parameters)
{
    SendStateStat(".client.preloader.state.info", state, std::move(parameters));
}

std::string LoadingTime()
{
    return utils::string::toString(float(TimeMilliseconds() - g_loadingStartMs) / 1000);
}
} // namespace Loading
