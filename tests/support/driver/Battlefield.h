#pragma once

#include "battle_logic/DeployMode.h"
#include "haxe/IBattleWrapper.h"
#include "tests/support/driver/Driver.h"

class BattleMapLayer;
class BattleMapLayerBase;

/// The battle or replay that a driver with `.java = true` has on its screen, and the fingers that fight it.
///
///     Battlefield field = Battlefield::Mission(game, "1");     or, after a window has started one, Battlefield(game)
///     field.Choose(DeployMode::ArmyUnit, c_archer);
///     field.Tap(field.OpenCell({20, 31}), 3);
///     field.Storm();
///     field.FightToTheEnd();
///     field.GoHome();
class Battlefield
{
public:
    using Here = Driver::Here;

    /// Waits until the village stands and nothing covers it.
    explicit Battlefield(Driver& game, Here here = Here::current());
    // These start one as the windows do.
    static Battlefield Mission(Driver& game, const std::string& id, Here here = Here::current());
    static Battlefield Pvp(Driver& game, Here here = Here::current());
    /// A mission with a configuration of the test's own (see Config.java), of which the server books nothing.
    static Battlefield Staged(Driver& game, const std::string& config, Here here = Here::current());
    /// Only makes that the server's answer to the start of any mission.
    static void Stage(Driver& game, const std::string& config);

    /// It outlives its scene.
    IBattleWrapper& Battle() const { return *m_battle; }
    BattleMapLayerBase& Map(Here here = Here::current()) const;
    /// Not in a replay.
    BattleMapLayer& Layer(Here here = Here::current()) const;

    /// Taps that tile of the HUD; type 0 is the first of which there are any left.
    void Choose(DeployMode mode, int typeId = 0, Here here = Here::current());
    /// The cell nearest to this one where units may enter.
    server::Cell OpenCell(server::Cell near, Here here = Here::current()) const;
    /// The middle of the castle, or of the map.
    server::Cell Centre(Here here = Here::current()) const;
    void Tap(server::Cell cell, int times = 1, Here here = Here::current());
    /// A finger comes down there, and stays until Lift.
    void Rest(server::Cell cell, Driver::Seconds time, Here here = Here::current());
    void Lift();
    /// Sends in all units that the HUD shows, heroes and allies too, from two sides of the castle.
    void Storm(Here here = Here::current());

    /// In long frames.
    void FightToTheEnd(Here here = Here::current());
    /// By the button of the window with the result.
    void GoHome(Here here = Here::current());

private:
    Driver& m_game;
    std::shared_ptr<IBattleWrapper> m_battle;
};
