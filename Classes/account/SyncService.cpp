/*
 * Wraps a service's proof as "extAuth" and queues it under the service's own BindIdent, which
 * tells its answer from those of the others.
 */
#include "account/SyncService.h"

#include "common/utils/Logger.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

void SyncService::SendAuthenticationInfo(GameProtocol& protocol) const
{
    LoggerDoLog(ILogger::Info, "SyncService", "send %s auth info", GetTag());
    JVal proof;
    FillAuthenticationInfo(proof);
    protocol.AddRequestToBatch(Args{{"extAuth", std::move(proof)}}, BindIdent(), "setAsyncDeviceInfo", false);
}
