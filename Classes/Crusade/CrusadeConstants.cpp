/*
 * Lists shown resource ids; 327 leads for alliance members only.
 */
#include "Crusade/CrusadeConstants.h"

std::span<const int> Crusade::GetShownResources(bool isInAlliance)
{
    static constexpr std::array all = {327, 330, 331, 328};
    return std::span(all).subspan(isInAlliance ? 0 : 1);
}
