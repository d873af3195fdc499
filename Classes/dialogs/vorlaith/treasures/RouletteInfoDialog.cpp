/*
 * Opens the window that explains the running roulette and fills it in. Show picks the layout by
 * the type of the event, so a type needs a layout file of its own. OnLoaded then adds the lootbox,
 * the time between free spins and the troops. Opening and closing are both reported to the
 * statistics.
 */
#include "dialogs/vorlaith/treasures/RouletteInfoDialog.h"

#include "common/RSX/RSXStateNode.h"
#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "common/utils/files/FileHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/treasures/RouletteLib.h"
#include "game_logic/treasures/RouletteManager.h"
#include "game_logic/village/BuildingManager.h"
#include "promo_actions/PromoActionsManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

CCB_CLASS(RouletteInfoDialog);

namespace
{
void Report(const char* action)
{
    gc()->GetStatManager()->Event("RouletteInfoDialog", {{"action", action}});
}
} // namespace

RouletteInfoDialog* RouletteInfoDialog::Show()
{
    const auto& roulette = Roulette();
    if (!QX_ASSERT(roulette.IsActive(), "RouletteInfoDialog::Show: There is no active Roulette event"))
        return nullptr;
    // The type becomes part of a file name, hence the escaping.
    const std::string type = FileHelper::EscapeFileName(roulette.GetRouletteEventType());
    auto* dialog = Dialogs().PushDialog(
        Dialogs().CreateFromModelAtHome<RouletteInfoDialog>("Dialogs/Roulette/RouletteInfoDialog_" + type + ".rsa"));
    if (dialog)
        Report("open");
    return dialog;
}

void RouletteInfoDialog::OnLoaded()
{
    LootboxButton::CreateInside(m_nodeLootbox.GetNode(), "roulette");
    ShowCooldown();
    ShowUnits();
}

void RouletteInfoDialog::OnCloseInternal()
{
    Report("close");
}

void RouletteInfoDialog::ShowCooldown()
{
    const EventScheduleInfo* run = Roulette().GetPromoInfo();
    if (!QX_ASSERT(run, "RouletteInfoDialog::OnLoaded: There is no active Roulette event."))
        return;
    // The run can be there while its design data is not; the header is then left as it was.
    const auto* event = PromoCalendar().FindData<RoulettePromoEventData>(run->eventId);
    if (!event)
        return;
    // Seconds become hours with one decimal: 5400 gives 1.5. The cast keeps the division from
    // dropping the fraction.
    const std::string hours = FormatDecimal(float(event->GetFreeSpinCooldown()) / 3600, 1);
    m_labelHeader->setString(tr("T_ROULETTE_SPIN_COOLDOWN", hours));
    m_layoutHeader2->UpdateLayout();
}

void RouletteInfoDialog::ShowUnits()
{
    // Looked up by name and tested for null, since a layout may have no such node.
    auto* places = dynamic_cast<RSX::StateNode*>(GetElement("m_stateNodeUnitsReward"));
    const std::vector<int32_t> units = RouletteTable().GetUnitUdsForTHLevel(Buildings().GetCastleLevel());
    if (!places || units.empty())
        return;
    // State n - 1 stands for n troops, so 3 troops take state 2, and more troops than states take
    // the last one. The check for an empty list above keeps the index from becoming -1.
    places->SetState(std::min(int(units.size()), places->GetStateCount()) - 1);
    for (size_t i = 0; i < units.size(); ++i)
    {
        // The first place has no number at its end, the second ends in 2, the third in 3. Troops
        // without a place are skipped.
        if (engine::Node* place = GetElement("m_unit1Placeholder" + (i == 0 ? "" : std::to_string(i + 1))))
            utils::image::StretchImageIntoNode(place, Units().GetPrototypeAssetIfNeeded(units[i]) + "_128x128.png");
    }
}
