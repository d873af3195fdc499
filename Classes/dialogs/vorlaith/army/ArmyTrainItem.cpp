#include "dialogs/vorlaith/army/ArmyTrainItem.h"

#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "common/utils/ImageUtils.h"
#include "common/utils/NodeUtils.h"
#include "common/utils/ShaderUtils.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "schemas/spells_generated.h"
#include "utils/Localization.h"

using namespace army_gui;
using utils::string::replace;

namespace
{
constexpr float c_holdInterval = 0.2f;
constexpr float c_pressedScale = 1.07f;
constexpr float c_pressTime = 0.07f;
constexpr float c_costFontSize = 20;
constexpr float c_plateAboveCost = 6;
constexpr uint8_t c_lockedOpacity = 127;
constexpr int c_anchorZ = 999;

ResourceMap CostOf(int typeId, bool isSpell)
{
    if (!isSpell)
        return utils::gift::ResourceMapFromFlat(gc()->GetUnitManager().GetHireCost(typeId));
    const Lib::Spell::Level* level = Sl::Get<SpellManager>()->GetSpellLevelInfo(typeId);
    return utils::gift::ResourceMapFromFlat(level ? level->cost() : nullptr);
}
} // namespace

ArmyTrainItem* ArmyTrainItem::CreateItem()
{
    auto* item = Dialogs().CreateFromModel<ArmyTrainItem>("Dialogs/TwoArmies/ArmyItem.rsa", "ArmyItem", c_sheet);
    if (item)
        item->setScale(1); // the window has the screen's scale already
    return item;
}

void ArmyTrainItem::OnStarted()
{
    m_labelLavel->setVisible(false);
    m_button_OnInfo->setVisible(MayShow("ItemInfo"));
    m_resourceConnection =
        Sl::Get<ResourceManager>()->GetResourceChangedConnection().Connect([this](int) { m_cost.Recolour(); });
}

void ArmyTrainItem::SetInfo(int typeId, bool isSpell, CurrentArmy army)
{
    const std::string element = (isSpell ? "ItemSpell" : "ItemUnit") + std::to_string(typeId);
    if (!MayUse(element))
        return SetLockedInfo(typeId, isSpell, 0, 0);

    Reset(typeId, isSpell, false);
    m_army = std::move(army);
    m_labelLocked->SetText("");
    ShowCost(CostOf(typeId, isSpell));
    if (!tutor::Enabled())
        return;
    m_anchor = GuiCustomElementAnchor::create(c_window, element);
    m_anchor->SetRef(this);
    addChild(m_anchor, c_anchorZ);
}

void ArmyTrainItem::SetLockedInfo(int typeId, bool isSpell, int buildingType, int buildingLevel)
{
    Reset(typeId, isSpell, true);
    std::string text;
    if (buildingType > 0)
    {
        text = replace(tr("T_NEED_BUILDING_SHORT"), "%param1%", tr("T_BUILDING_" + std::to_string(buildingType)));
        text = replace(text, "%param2%", std::to_string(buildingLevel));
    }
    m_labelLocked->SetText(text);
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
    CreateImage();
}

void ArmyTrainItem::CreateImage()
{
    m_spriteLocked->setVisible(m_locked);
    m_spriteLongLight->setVisible(!m_locked);
    m_spriteLongShadow->setVisible(!m_locked);
    m_nodeForIcon->removeAllChildren();
    engine::Sprite* icon = utils::image::CreateSpriteWithId(IconId(m_typeId, m_isSpell));
    if (!icon)
        return;
    icon->setAnchor({0, 0});
    m_nodeForIcon->addChild(icon);
    if (m_locked)
    {
        renderGrey(icon, false);
        icon->setOpacity(c_lockedOpacity);
    }
}

void ArmyTrainItem::ShowCost(const ResourceMap& cost)
{
    m_cost.Show(*m_nodeCostHolder, cost, ResourceSpriteSize::Small, c_costFontSize, engine::Color3B::White);
    m_spriteCostShade->setVisible(!cost.empty());
    const engine::Size size = m_nodeCostHolder->contentSize();
    const engine::Vec2 plate = m_spriteCostShade->position();
    const float plateWidth = m_spriteCostShade->contentSize().width;
    m_nodeCostHolder->setPositionX(plate.x + std::min(0.0f, (plateWidth - size.width) / 2));
    m_spriteCostShade->setPreferredSize(
        {plateWidth, m_nodeCostHolder->position().y - plate.y + size.height + c_plateAboveCost});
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
    m_nodeParent->stopAllActions();
    m_nodeParent->runAction(engine::ScaleTo::create(c_pressTime, c_pressedScale));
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

    // However short the tap, the item grows fully before it shrinks.
    const float toGrow = std::max(0.0f, (c_pressedScale - m_nodeParent->scaleX()) / (c_pressedScale - 1));
    m_nodeParent->stopAllActions();
    m_nodeParent->runAction(engine::Sequence::create(engine::ScaleTo::create(c_pressTime * toGrow, c_pressedScale),
                                                     engine::ScaleTo::create(c_pressTime, 1)));
}

void ArmyTrainItem::OnInfo()
{
    if (m_isSpell)
        InfoGameObjectDialog::ShowSpellInfo(m_typeId, Sl::Get<SpellManager>()->GetSpellLevel(m_typeId), true, true, false);
    else
        InfoGameObjectDialog::ShowUnitInfo(m_typeId, Sl::Get<UnitManager>()->GetLevel(m_typeId), true, true, false);
}
