/*
 * Asks whether to buy the boost for the time that units take to hire, and buys it through one of
 * two buttons. Show lets Init check and fill the window before it is pushed, so without a boost
 * that has a price nothing opens and nothing is reported. Both buttons end in Buy, which takes a
 * consumable's id, or -1 to pay the price.
 */
#include "dialogs/vorlaith/army/ArmyBoostConfirm.h"

#include "common/utils/SoundHelper.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/army/ArmyParts.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/scene/Director.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "schemas/consumables_generated.h"
#include "utils/Localization.h"

using namespace army_gui;

CCB_CLASS(ArmyBoostConfirm);

ArmyBoostConfirm* ArmyBoostConfirm::Show()
{
    auto* dialog = Dialogs().CreateFromModelAtHome<ArmyBoostConfirm>("Dialogs/TwoArmies/ArmyBoostConfirm.rsa", c_sheet);
    if (!dialog || !dialog->Init() || !Dialogs().PushDialog(dialog))
        return nullptr;
    dialog->setPositionX(engine::Director::instance().visibleSize().width / 2);
    Report({{"action", "show_boost"}});
    return dialog;
}

bool ArmyBoostConfirm::Init()
{
    const Lib::Boost* boost = BoostTable().GetAnyBoostByScope(Lib::BoostScope::UnitHireTime);
    if (!boost || boost->cost < 1)
        return false;
    m_bllabelTitle->SetText(tr("T_BOOST_ARMY_TITLE"));
    m_bllabelMessage->SetText(tr("T_BOOST_ARMY_DESC"));
    m_labelCost->setString(std::to_string(boost->cost));
    m_layoutCost->UpdateLayout();

    m_consumableId = Consumables().GetConsumable(Lib::Consumable::Effect::ArmyBoost);
    if (m_consumableId < 1)
    {
        // With no consumable a single button is left, and it moves midway between the two places:
        // from 100 and 300 to 200.
        m_button_OnBuy->setPositionX((m_button_OnBuy->position().x + m_button_OnConsumable->position().x) / 2);
        m_button_OnConsumable->setVisible(false);
    }
    return true;
}

void ArmyBoostConfirm::OnBuy()
{
    Buy(-1);
}

void ArmyBoostConfirm::OnConsumable()
{
    Buy(m_consumableId);
}

void ArmyBoostConfirm::Buy(int consumableId)
{
    // The window closes whether or not the purchase went through; the sound is for success only.
    if (Armies().BuyBoost(consumableId) == ArmyManager::Status::Ok)
        SoundHelper::GetDension()->PlaySoundForce("sound/speedup.mp3");
    Close();
}

void ArmyBoostConfirm::OnCloseInternal()
{
    Report({{"action", "close_boost"}});
}
