#include "game_logic/village/GameObjectView.h"

#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/gamelib/army/UnitLib.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

namespace utils::GameObjectView
{
namespace
{
bool HasAnimations(const Lib::ObjectAssetData* assets)
{
    return assets && assets->animations() && assets->animations()->size() > 0;
}
} // namespace

bool UnitViewCanBeCreated(int unitId)
{
    const int pictureId = Lib::GetPlayerView().GetPictureUnit(unitId);
    const Lib::Units::Type* type = UnitTable().GetUnitType(pictureId);
    return type && HasAnimations(type->assetData());
}

bool BuildingViewCanBeCreated(int typeId)
{
    const Lib::Buildings::Type* type = BuildingTable().GetBuildingType(typeId);
    return type && HasAnimations(type->assets());
}
} // namespace utils::GameObjectView
