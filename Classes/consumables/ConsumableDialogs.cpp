/*
 * Runs the windows that show one held item and let the player use or sell it. Show creates a
 * dialog, fills it through SetItem and pushes it; from then on the dialog closes itself when an
 * update finds its item gone. Using an item passes from OnUse, which looks for obstacles, through
 * a question to OnUseCallback, which spends it. Selling takes a second window on top. Code that
 * spends the item here first drops the update connection, so that it decides itself when to close.
 */
#include "consumables/ConsumableDialogs.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "consumables/ConsumableUse.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/treasures/RouletteDialog.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/treasures/RouletteManager.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include "schemas/consumables_generated.h"

using Consumable::Effect;

namespace
{
template <class Dialog>
Dialog* CreateDialog()
{
    return Dialogs().CreateFromModel<Dialog>(Consumable::c_dialogsModel, CCBClass<Dialog>::Name());
}

/// These are spent in the windows of what they finish or pay for.
bool IsUsedElsewhere(Effect effect)
{
    // Relies on the order of the enum: from SkipBuilding on, effects belong to other windows. The
    // fortune wheel lies in that range but is started from here.
    return effect >= Effect::SkipBuilding && effect != Effect::FreeFortuneWheel;
}
} // namespace

CCB_CLASS(ConsumableInfoDialog);
CCB_CLASS(ConsumableSellDialog);

const Lib::Consumable::Type* Consumable::ShowPicture(engine::Node* place, int typeId)
{
    // Cleared before the lookup, so a repeated call replaces the picture and an unknown type
    // leaves the place empty.
    place->removeAllChildren();
    const Lib::Consumable::Type* type = Lib::Loc::Get<Lib::Consumables>()->GetType(typeId);
    if (type)
        utils::image::StretchImageIntoNode(place, GetIconNameByEffect(type->effect(), Big));
    return type;
}

const Lib::Consumable::Type* ConsumableDialog::SetItem(int id)
{
    m_consumableId = id;
    // The handler ignores the signal's argument and checks its own item at each update. It
    // captures this, so the connection must not outlive the dialog.
    m_updateConnection = Consumables().GetUpdateConnectable().Connect([this](int) {
        if (!Consumables().CheckConsumable(m_consumableId))
            Close();
    });
    m_labelTitle->SetText(tr(GetNameKey()));
    m_labelSellTitle->SetText(tr("T_SELL"));
    return Consumable::ShowPicture(m_nodeForIcon.GetNode(), Consumables().GetConsumableInfo(id).typeId);
}

std::string ConsumableDialog::GetNameKey() const
{
    // Type 12 gives "T_CONSUMABLE_12", to which the info window adds "_DESC" for the description.
    return "T_CONSUMABLE_" + std::to_string(Consumables().GetConsumableInfo(m_consumableId).typeId);
}

// Selling

ConsumableSellDialog* ConsumableSellDialog::Show(int id)
{
    auto* dialog = CreateDialog<ConsumableSellDialog>();
    if (!dialog)
        return nullptr;
    if (const Lib::Consumable::Type* type = dialog->SetItem(id))
        dialog->m_labelAmount->SetText(FormatGrouped(type->sellPrice()));
    return Dialogs().PushDialog(dialog);
}

void ConsumableSellDialog::OnSell()
{
    // The macro hands back its condition, so a missing item is reported and also stops the sale.
    if (!QX_ASSERT(Consumables().CheckConsumable(m_consumableId), "You are selling non existing consumable id(%i)",
                   m_consumableId))
        return Close();
    // Were the connection still live, an update fired by the sale would find the item gone and
    // call Close in the middle of this method.
    m_updateConnection.Disconnect();
    Consumable::Sell(m_consumableId);
    Dialogs().CloseAllDialogs();
}

// What it is

ConsumableInfoDialog* ConsumableInfoDialog::Show(int id)
{
    auto* dialog = CreateDialog<ConsumableInfoDialog>();
    if (dialog)
        dialog->SetData(id);
    return Dialogs().PushDialog(dialog);
}

void ConsumableInfoDialog::SetData(int id)
{
    const Lib::Consumable::Type* type = SetItem(id);
    m_effect = type ? type->effect() : Effect::None;
    m_labelDescription->SetText(tr(GetNameKey() + "_DESC"));
    m_labelUseTitle->SetText(tr("T_USE_CONSUMABLE"));
    Countdown{.end = Consumables().GetConsumableInfo(id).expire,
              .text = tr("T_WILL_EXPIRE_IN", "<font color='734726'>%param%</font>"),
              .format = Countdown::ClockUpToADay}
        .Run(m_labelExpire);

    // Without a use button there is no obstacle to watch, so the sell button moves to the middle
    // and resource changes are not followed.
    if (IsUsedElsewhere(m_effect))
    {
        m_button_OnUse->setVisible(false);
        m_button_OnSell->setPositionX(m_nodeButtons->contentSize().width / 2);
        return;
    }
    UpdateButtons();
    // Room in the stores changes with the resources, and with it whether a filling item can be
    // used.
    m_resourceConnection = Resources().GetResourceChangedConnection().Connect([this](int) { UpdateButtons(); });
}

// Grey is only a look here: a press still reaches OnUse, which then tells the player the reason.
void ConsumableInfoDialog::UpdateButtons()
{
    (FindObstacle() ? renderGrey : renderNormal)(m_button_OnUse.GetNode(), true);
}

// Gives the text key of what stands against using the item right now, or null. Both the look of
// the button and OnUse rest on it, so they agree.
const char* ConsumableInfoDialog::FindObstacle() const
{
    // An effect that fills nothing yields 0 and goes on to the checks below.
    if (const int resource = Consumable::GetTargetResourceIdByEffect(m_effect))
        return Consumable::GetRoomFor(resource) < 1 ? "T_STORAGE_FULL_ALREADY" : nullptr;
    if (m_effect == Effect::ArmyBoost && Armies().GetBoostTimeLeft() > 0)
        return "T_ARMY_BOOSTED_ALREADY";
    if (m_effect == Effect::MinesBoost && Consumables().IsConsumableEffectActive(m_effect))
        return "T_FARM_BOOSTED_ALREADY";
    if (m_effect == Effect::FreeFortuneWheel && !Roulette().IsActive())
        return "T_WAIT_FOR_ROULETTE_EVENT";
    return nullptr;
}

std::string ConsumableInfoDialog::GetQuestion() const
{
    if (m_effect == Effect::ArmyBoost)
        return tr("T_BOOST_ARMY_DESC");
    if (m_effect == Effect::MinesBoost)
        return tr("T_CONFIRM_BOOST_PRODUCTION");
    // OnUse has sent the wheel elsewhere by now, so filling a store is what remains. The text gets
    // the free room and the resource's id.
    const int resource = Consumable::GetTargetResourceIdByEffect(m_effect);
    const std::string room = FormatGrouped(Consumable::GetRoomFor(resource));
    return tr("T_CONFIRM_REFILL_RESOURCE", "%param1%", room, std::to_string(resource));
}

void ConsumableInfoDialog::OnUse()
{
    if (!QX_ASSERT(!IsUsedElsewhere(m_effect), "can not use wrong consumable"))
        return;
    // Asked afresh at the press, as a boost may have begun or ended since the button was last
    // drawn. It comes before the wheel, so that an inactive roulette gives a notice and no window.
    if (const char* obstacle = FindObstacle())
        return gc()->AddNotification(tr(obstacle));
    if (m_effect == Effect::FreeFortuneWheel)
        return RouletteDialog::Show("ConsumableInfoDialog"); // the item is spent there

    // Nothing is spent until the answer is yes. The callback captures this, so the dialog must
    // still exist then.
    Question{.title = tr("T_USE_CONSUMABLE"),
             .message = GetQuestion(),
             .yes = tr("T_USE_CONSUMABLE"),
             .consumableId = m_consumableId,
             .onYes = [this] { OnUseCallback(); },
             .host = this}
        .Ask();
}

void ConsumableInfoDialog::OnUseCallback()
{
    // Spending may remove the item, and the update handler would then close the dialog while the
    // lines below still use its members.
    m_updateConnection.Disconnect();
    bool used = false;
    if (m_effect == Effect::ArmyBoost)
    {
        used = Armies().BuyBoost(m_consumableId) == ArmyManager::Status::Ok;
        if (used)
            SoundHelper::GetDension()->PlaySound("sound/Dialog/TavernDialog/soldout.mp3");
    }
    else if (m_effect == Effect::MinesBoost)
        used = Consumables().UseConsumable(m_consumableId, 0);
    else
        used = Consumable::FillStores(m_consumableId, 0, Consumable::GetTargetResourceIdByEffect(m_effect));
    // Closes after a failure too, but only success takes the other dialogs along. The outcome is
    // in a local variable, so no member is needed after Close.
    Close();
    if (used)
        Dialogs().CloseAllDialogs();
}

void ConsumableInfoDialog::OnSell()
{
    // Only the dialog on top reacts, so a second press can't open another sell window over the
    // first.
    if (Dialogs().GetCurrentDialog() != this)
        return;
    if (ConsumableSellDialog* dialog = ConsumableSellDialog::Show(m_consumableId))
        dialog->BelongTo(*this);
}
