// What leads to the perk book: the home screen, and a greeting after login.
#include "dialogs/vorlaith/home/HomeButtons.h"
#include "dialogs/vorlaith/perks/PerksDialog.h"
#include "game_logic/perks/PerksLib.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "promo_actions/InfoWindowAction.h"

namespace
{
void OnMenuPerks()
{
    PerksDialog::ShowDialog("menu");
}

/// Whether the perk book is to be introduced now. True only once in a player's life.
bool WantsPerksWelcome()
{
    UserSettingsManager& settings = UserSettings();
    if (settings.GetBoolSetting(UserSettingKeys::PerksWelcomeShown, false) ||
        Buildings().GetCastleLevel() < PerksTable().GetMinCastleWelcome())
        return false;
    settings.SetSetting(UserSettingKeys::PerksWelcomeShown, true);
    return true;
}

CCBLayer* ShowPerksWelcome()
{
    return PerksDialog::GetWelcomeDialog();
}
} // namespace

HOME_BUTTON("OnMenuPerks", OnMenuPerks);
GREETING("PerksWelcome", {WantsPerksWelcome, ShowPerksWelcome});
