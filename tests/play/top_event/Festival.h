#pragma once

#include "server/rules/events/TopEvent.h"
#include "tests/play/upgrade/ObjectWindows.h"

/// What belongs to the top event of the sample game.
enum : int
{
    c_tokens = 345,
    c_ribbons = 346,
    c_elixir = 347,
    c_tentPermit = 348
};

/// Pitches the player's tent, and raises it.
inline void PitchTent(server::Turn& turn, int level)
{
    server::Building& tent = Add(turn, c_pavilion);
    turn.player.resources.erase(c_tentPermit);
    server::TurnTopEvent(turn);
    turn.player.topEvent.level = tent.level = level;
}

/// Until the gifts have flown out of the chest.
inline void AwaitGifts(Driver& game)
{
    game.Until([&] { return dynamic_cast<engine::ControlButton&>(game.See("m_buttonReopen")).isEnabled(); });
}
