/*
 * Holds the current view as a borrowed pointer that is never null.
 */
#include "game_logic/gamelib/PlayerView.h"

namespace Lib
{
namespace
{
const PlayerView c_nobody;
const PlayerView* s_view = &c_nobody;
} // namespace

void SetPlayerView(const PlayerView* view)
{
    s_view = view ? view : &c_nobody;
}

const PlayerView& GetPlayerView()
{
    return *s_view;
}
} // namespace Lib
