#pragma once

#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/LibLocator.h"

#include <vector>

namespace Lib
{
namespace ShopLot
{
// schemas/shopLots_generated.h
struct ShopLot;
struct ShopLots;
} // namespace ShopLot

/// The offers that cost resources: those of the pearl shop, the crusade's shop and the battle pass.
class LotsLib
{
public:
    LotsLib();
    void Load() { m_file.Drop(); }

    /// Null after a report when there is none.
    const ShopLot::ShopLot* GetLot(int id) const;
    /// Whether the player meets the requirements of any offer of the pearl shop.
    bool IsPearlShopUnlocked() const;
    /// The ids of the pearl shop's offers whose requirements the player meets, in the order of the shop.
    std::vector<int> GetAvailablePearlShopLots() const;

private:
    FlatRoot<ShopLot::ShopLots> m_file;
};
} // namespace Lib

inline const Lib::LotsLib& LotsTable()
{
    return *Lib::Loc::Get<Lib::LotsLib>();
}
