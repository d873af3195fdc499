#include "consumables/ConsumableUse.h"

#include "common/utils/SoundHelper.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/village/BuildingManager.h"

#include "schemas/consumables_generated.h"

namespace
{
void Credit(int resourceId, int64_t amount)
{
    auto* hud = dynamic_cast<GuiLayer*>(Dialogs().GetActiveGui());
    if (!hud)
        return Resources().AddResource(resourceId, amount);
    Resources().SilentAddResource(resourceId, amount);
    hud->RunResourcesIncomeAnimation(resourceId, int(amount));
}
} // namespace

int64_t Consumable::GetRoomFor(int resourceId)
{
    return Buildings().GetMaxResource(resourceId) - Resources().GetResource(resourceId);
}

bool Consumable::FillStores(int id, int targetId, int resourceId)
{
    const int64_t room = GetRoomFor(resourceId);
    if (room < 1)
        gc()->AddNotification(tr("T_STORAGE_FULL_ALREADY"));
    if (room < 1 || !Consumables().UseConsumable(id, targetId))
        return false;
    Credit(resourceId, room);
    SoundHelper::GetDension()->PlaySoundForce("sound/FarmResource" + std::to_string(resourceId) + ".mp3");
    return true;
}

void Consumable::Sell(int id)
{
    ConsumablesManager& items = Consumables();
    const Lib::Consumable::Type* type = Lib::Loc::Get<Lib::Consumables>()->GetType(items.GetConsumableInfo(id).typeId);
    items.SellConsumable(id);
    if (type)
        Credit(c_resourceStarMoney, type->sellPrice());
    SoundHelper::GetDension()->PlaySoundForce("sound/FarmStarmoney.mp3");
}
