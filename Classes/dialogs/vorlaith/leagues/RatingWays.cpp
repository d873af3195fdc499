// What leads to the ratings: the home screen, news and perk tasks.
#include "dialogs/vorlaith/home/HomeButtons.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"

namespace
{
void ShowRatings([[maybe_unused]] const char* source)
{
    // TODO(RatingsDialog): ShowDialog(source).
}
} // namespace

HOME_BUTTON("OnMenuTop", [] { ShowRatings("buttonRatings"); });
HOME_BUTTON("OnRatingBar", [] { ShowRatings("buttonRatings"); });
HOME_BUTTON("OnLeague", [] { ShowRatings("iconLeague"); });

void RatingAction::DoAction()
{
    // TODO(RatingsDialog): return when one is the current dialog, or "ratings_dialog.ccbi" can't be created; after the
    // report Activate(), ActivateTab(tab) and push it with DialogAction::CloseCurrent.
    gui_action::Report("rating", {{"tab", std::to_string(tab)}});
}
