#include "game_logic/player/PromoEvents.h"

#include "common/utils/MasterSLocator.h"

IPromoEvents& IPromoEvents::Get()
{
    static IPromoEvents none;
    IPromoEvents* events = Sl::TryGet<IPromoEvents>();
    return events ? *events : none;
}
