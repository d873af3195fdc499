#include "game_logic/player/ManagersPlayerView.h"

#include "common/utils/MasterSLocator.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/village/BuildingManager.h"

#include "schemas/diamonds_generated.h"

namespace
{
class ManagersPlayerView final : public Lib::PlayerView
{
public:
    int GetCastleLevel() const override { return Sl::Get<BuildingManager>()->GetCastleLevel(); }
    int GetUnitLevel(int unitId) const override { return Sl::Get<UnitManager>()->GetLevel(unitId); }
    int GetPictureUnit(int unitId) const override { return Sl::Get<UnitManager>()->GetPrototypeIdIfNeeded(unitId); }
    int GetDiamondLevel(int diamondId) const override { return Sl::Get<DiamondManager>()->GetDiamondLevel(diamondId); }

    int GetAbilityDiamond(int unitId) const override
    {
        return Sl::Get<DiamondManager>()->GetDiamondId(true, unitId, Lib::Diamond::Effect::Ability);
    }

    // TODO(PromoActionsManager): override GetRoulette with the roulette type and asset of the current event of the
    // promo type "roulette", when its id is above 0.
};
} // namespace

const Lib::PlayerView& GetManagersPlayerView()
{
    static const ManagersPlayerView view;
    return view;
}
