/*
 * Passes the design data's questions about the player on to the building, unit, diamond and
 * roulette managers. It keeps no state, so one shared instance serves all callers, and each answer
 * is as current as the manager that gives it.
 */
#include "game_logic/player/ManagersPlayerView.h"

#include "game_logic/army/UnitManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/treasures/RouletteManager.h"
#include "game_logic/village/BuildingManager.h"

#include "schemas/diamonds_generated.h"

namespace
{
class ManagersPlayerView final : public Lib::PlayerView
{
public:
    int GetCastleLevel() const override { return Buildings().GetCastleLevel(); }
    int GetUnitLevel(int unitId) const override { return Units().GetLevel(unitId); }
    int GetPictureUnit(int unitId) const override { return Units().GetPrototypeIdIfNeeded(unitId); }
    int GetDiamondLevel(int diamondId) const override { return Diamonds().GetDiamondLevel(diamondId); }

    int GetAbilityDiamond(int unitId) const override
    {
        return Diamonds().GetDiamondId(true, unitId, Lib::Diamond::Effect::Ability);
    }

    Roulette GetRoulette() const override
    {
        // The leading :: reaches the global accessor, since plain Roulette names the returned type
        // here. Without terms the answer is a default Roulette.
        const RouletteEventTerms* terms = ::Roulette().GetTerms();
        return terms ? Roulette{terms->rouletteType, terms->asset} : Roulette();
    }
};
} // namespace

const Lib::PlayerView& GetManagersPlayerView()
{
    static const ManagersPlayerView view;
    return view;
}
