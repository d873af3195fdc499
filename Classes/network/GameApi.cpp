#include "network/GameApi.h"

#include "common/utils/Config.h"

std::string GetEndpoint()
{
    return config::Text("server.endpoint", "https://localhost:8443/api/");
}
