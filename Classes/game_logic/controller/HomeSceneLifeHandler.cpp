#include "game_logic/controller/HomeSceneLifeHandler.h"

#include "common/utils/MasterSLocator.h"
#include "game_logic/alliance/ClanHelpManager.h"

namespace
{
// While one home scene takes another's place both live: the old one must not silence the new one.
int s_liveHomes = 0;

void EnableNotifications(bool enabled)
{
    if (ClanHelpManager* help = Sl::TryGet<ClanHelpManager>())
        help->EnableNotifications(enabled);
}
} // namespace

HomeSceneLifeHandler::HomeSceneLifeHandler()
{
    ++s_liveHomes;
    EnableNotifications(true);
}

HomeSceneLifeHandler::~HomeSceneLifeHandler()
{
    if (--s_liveHomes == 0)
        EnableNotifications(false);
}
