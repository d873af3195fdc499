/*
 * Shows one kind of soldier in the info window, reads the bonus panel as text and closes the
 * window again.
 */
#pragma once

#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "tests/support/driver/Driver.h"

/// Opens a kind of soldier's info window, and tells what strengthens him.
inline std::string BonusesOf(Driver& game, int unitType)
{
    using namespace std::literals;
    InfoGameObjectDialog::ShowUnitInfo(unitType, 1, false, true, false);
    game.See("InfoGameObjectDialog");
    game.Settle();
    game.Wait(0.5s);
    const bool isStrengthened = game.Sees("InfoBonusPanelItem");
    // A soldier without a bonus item gives an empty text and no picture.
    const std::string text = isStrengthened ? game.Text("InfoBonusPanel") : "";
    if (isStrengthened)
        game.Picture("bonuses");
    game.Back();
    game.SeeNo("InfoGameObjectDialog");
    return text;
}
