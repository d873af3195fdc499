#pragma once

/// What a tap on the battle's map drops.
enum class DeployMode
{
    None,
    ArmyUnit,
    ArmySpell,
    ExtraSpell, // outside the armies
    ExtraUnit,
    ClanUnits,
    Hero
};
