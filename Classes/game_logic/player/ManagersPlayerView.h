#pragma once

#include "game_logic/gamelib/PlayerView.h"

/// Answers the design data's questions about the player from the managers, which must exist while it is asked.
const Lib::PlayerView& GetManagersPlayerView();
