// What leads to the ratings: the home screen, news and perk tasks.
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeButtons.h"
#include "dialogs/vorlaith/leagues/RatingsDialog.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"

HOME_BUTTON("OnMenuTop", [] { RatingsDialog::ShowDialog("buttonRatings"); });
HOME_BUTTON("OnRatingBar", [] { RatingsDialog::ShowDialog("buttonRatings"); });
// The source goes into the statistics, which is how the league icon is told from the two ways
// above.
HOME_BUTTON("OnLeague", [] { RatingsDialog::ShowDialog("iconLeague"); });

void RatingAction::DoAction()
{
    // With the ratings already open nothing is reported and the shown tab stays. ShowDialog limits
    // the tab to those that exist.
    if (Dialogs().IsCurrent<RatingsDialog>())
        return;
    gui_action::Report("rating", {{"tab", std::to_string(tab)}});
    RatingsDialog::ShowDialog(GetSource(), tab);
}
