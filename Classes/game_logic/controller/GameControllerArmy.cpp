#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/heroes/HeroManager.h"

void GameController::AddUnits(const UnitBreeder& units)
{
    m_gameInfo.AddUnits(units.unitId, units.count);
    m_networkGame->OnUnitsAdded();
    UnitCountChanged(units);
}

void GameController::AddHero(const UnitBreeder& hero)
{
    if (hero.kind == UnitBreeder::AllChanged)
        return;
    Heroes().AddHero(hero.unitId);
    m_signals.heroUnlocked.Call(hero);
}

void GameController::UpdateUnitLevel(int unitId, int level)
{
    GetUnitManager().UpdateUnitLevel(unitId, level);
}

bool GameController::CanStartBattle() const
{
    return m_gameInfo.GetUnitSlots() > 0 || Heroes().IsAnyReady() || Armies().HaveArmy();
}
