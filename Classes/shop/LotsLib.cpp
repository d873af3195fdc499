/*
 * Looks up shop offers in a flat file and tells which offers of the pearl shop the player may see
 * now. Requirements are checked afresh at each call, so the answers change as the player advances.
 */
#include "shop/LotsLib.h"

#include "common/utils/Assert.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "utils/RequirementUtils.h"

#include "schemas/shopLots_generated.h"

#include <algorithm>

namespace Lib
{
namespace
{
bool IsInPearlShop(const ShopLot::ShopLot* lot)
{
    return lot && lot->pearlShop() && utils::requirements::MeetsRequirements(lot->requirements());
}
} // namespace

LotsLib::LotsLib() : m_file("flat/shopLots.fl", "shopLots", "no shopLots in flat lib") {}

const ShopLot::ShopLot* LotsLib::GetLot(int id) const
{
    const ShopLot::ShopLots* lots = m_file.Get();
    const ShopLot::ShopLot* lot = lots ? FindSorted(lots->offers(), id, &ShopLot::ShopLot::id) : nullptr;
    // Without the file there is no report about the single lot.
    QX_ASSERT(lot || !lots, "ShopLot %i not found", id);
    return lot;
}

bool LotsLib::IsPearlShopUnlocked() const
{
    const ShopLot::ShopLots* lots = m_file.Get();
    return lots && std::any_of(lots->offers()->begin(), lots->offers()->end(), IsInPearlShop);
}

std::vector<int> LotsLib::GetAvailablePearlShopLots() const
{
    const ShopLot::ShopLots* lots = m_file.Get();
    if (!lots || !lots->pearlShopOfferIds())
        return {};
    std::vector<int> ids(lots->pearlShopOfferIds()->begin(), lots->pearlShopOfferIds()->end());
    // This also drops listed ids that have no lot. The order stays: from 3, 1, 2 with 1 locked
    // come 3, 2.
    std::erase_if(ids, [this](int id) { return !IsInPearlShop(GetLot(id)); });
    return ids;
}
} // namespace Lib
