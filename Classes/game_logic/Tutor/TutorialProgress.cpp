/*
 * Compares the player's tutorial progress with the final step, 999.
 */
#include "game_logic/Tutor/TutorialProgress.h"

#include "game_logic/controller/GameController.h"

bool tutor::Enabled()
{
    return gc()->GetGameInfo().GetTutorProgress() < c_lastStep;
}
