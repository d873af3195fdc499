#include "dialogs/vorlaith/army/ArmyTrainItem.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

using namespace army_gui;

namespace
{
constexpr float c_holdInterval = 0.2f;
constexpr int c_anchorZ = 999;
} // namespace

void ArmyTrainItem::OnStarted()
{
    ArmyCard::OnStarted();
    m_labelLavel->setVisible(false);
    m_button_OnInfo->setVisible(MayShow("ItemInfo"));
}

void ArmyTrainItem::SetInfo(int typeId, bool isSpell, const ResourceMap& cost, CurrentArmy army)
{
    const std::string element = (isSpell ? "ItemSpell" : "ItemUnit") + std::to_string(typeId);
    if (!MayUse(element))
        return SetLockedInfo(typeId, isSpell, 0, 0);

    Reset(typeId, isSpell, false);
    m_army = std::move(army);
    m_labelLocked->SetText("");
    ShowCost(cost);
    if (!tutor::Enabled())
        return;
    m_anchor = GuiCustomElementAnchor::create(c_window, element);
    m_anchor->SetRef(this);
    addChild(m_anchor, c_anchorZ);
}

void ArmyTrainItem::SetLockedInfo(int typeId, bool isSpell, int buildingType, int buildingLevel)
{
    Reset(typeId, isSpell, true);
    const std::string building = tr("T_BUILDING_" + std::to_string(buildingType));
    m_labelLocked->SetText(buildingType > 0 ? tr("T_NEED_BUILDING_SHORT", building, buildingLevel) : "");
    m_labelLocked->setVisible(MayShow("ItemText"));
    ShowCost({});
    m_hold.Stop();
}

void ArmyTrainItem::SetEmpty()
{
    setVisible(false);
    m_hold.Stop();
}

void ArmyTrainItem::Reset(int typeId, bool isSpell, bool locked)
{
    if (m_anchor)
        std::exchange(m_anchor, nullptr)->removeFromParent();
    m_typeId = typeId;
    m_isSpell = isSpell;
    m_locked = locked;
    setVisible(true);
    ShowPicture(typeId, isSpell, locked);
}

bool ArmyTrainItem::OnTouchBegan(const engine::Touch* touch)
{
    const bool isOnInfo = m_button_OnInfo->isVisible() && IsTouched(m_button_OnInfo.GetNode(), touch);
    if (!IsTouchable() || isOnInfo || !IncreaceAmount())
        return false;

    utils::sound::PlayClickSound();
    m_hold.Start(c_holdInterval, [this] {
        if (!IncreaceAmount())
            ButtonUp();
    });
    m_pressed = true;
    ShowPressed(true);
    return true;
}

bool ArmyTrainItem::OnTouchMoved(const engine::Touch* touch)
{
    if (IsTouched(m_nodeForIcon.GetNode(), touch))
        return true;
    ButtonUp();
    return false;
}

bool ArmyTrainItem::IncreaceAmount()
{
    using enum ArmyManager::Status;
    if (m_locked || !m_army)
        return false;
    const ArmyManager::Status status = Armies().Enqueue(*m_army, m_typeId, m_isSpell, true);
    if (status == NoCapacity)
        gc()->GetNotificationSignal().Call(tr(m_isSpell ? "T_SPELL_FULL" : "T_ARMY_FULL"));
    else if (status == TypeLimit)
        gc()->GetNotificationSignal().Call(tr(m_isSpell ? "T_NO_MORE_SPELL_TYPES" : "T_NO_MORE_UNIT_TYPES"));
    return status == Ok;
}

void ArmyTrainItem::ButtonUp()
{
    m_hold.Stop();
    if (!std::exchange(m_pressed, false))
        return;
    utils::sound::PlayClickSound();
    Armies().Flush();
    ShowPressed(false);
}

void ArmyTrainItem::OnInfo()
{
    if (m_isSpell)
        InfoGameObjectDialog::ShowSpellInfo(m_typeId, Spells().GetSpellLevel(m_typeId), true, true, false);
    else
        InfoGameObjectDialog::ShowUnitInfo(m_typeId, Units().GetLevel(m_typeId), true, true, false);
}
