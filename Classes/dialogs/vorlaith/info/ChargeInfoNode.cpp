/*
 * Turns a charge's id into two texts: the trap it belongs to, and a hint when its cost holds
 * something outside the plain resource group. An unknown id empties both labels.
 */
#include "dialogs/vorlaith/info/ChargeInfoNode.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

#include <algorithm>

CCB_CLASS(ChargeInfoNode);

namespace
{
// Goes by the cost at the player's present castle level, so the answer for one charge can change
// with the castle. A single entry outside the group is enough.
bool NeedsRareParts(const Lib::TrapLib::Data& charge)
{
    const ResourceMap& cost = charge.GetCostForTHLevel(Buildings().GetCastleLevel());
    return std::ranges::any_of(cost, [](const auto& entry) {
        return Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(entry.first).group != Lib::RewardSubtype::Resource;
    });
}
} // namespace

void ChargeInfoNode::SetChargeId(int chargeId)
{
    const Lib::TrapLib::Data* charge = Lib::Loc::Get<Lib::TrapLib>()->GetChargeType(chargeId);
    m_labelCharge->setString(charge ? tr("T_TRAPS_CHARGE_DESC", TextFor("T_BUILDING_", charge->buildingId)) : "");
    m_labelHint->setString(charge && NeedsRareParts(*charge) ? tr("T_TRAPS_CHARGE_CRAFTING_HINT") : "");
}
