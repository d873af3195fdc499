/*
 * Keeps the choice of what to deploy in step with the amounts left, and tells which units count. A
 * deployment takes one from the item, fires its signal and passes on to SelectInfo, which keeps,
 * moves or clears the choice.
 */
#include "dialogs/vorlaith/battle/BattlePanes.h"

#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/GameObject.h"
#include "haxe/IBattleWrapper.h"

#include "schemas/units_generated.h"

void DeployItemsPaneBase::OnSelectedDeployed()
{
    if (m_battle && m_battle->IsActive())
        DecreaseItem(m_selected);
}

void DeployItemsPaneBase::SelectInfo(const DeployItemPtr& item)
{
    if (item == m_selected)
        return;
    const auto mark = [this](bool selected) {
        if (!m_selected)
            return;
        m_selected->selected = selected;
        m_selected->changed.Call();
    };
    // The lambda reads m_selected when it runs, so the first call unmarks the old item and the
    // second marks the new one.
    mark(false);
    m_selected = item;
    mark(true);
    AnnounceSelection();
}

DeployMode DeployItemsPaneBase::GetDeployMode() const
{
    return m_selected && m_selected->amount > 0 ? m_selected->mode : DeployMode::None;
}

void DeployItemsPaneBase::DecreaseItem(DeployItemPtr item)
{
    if (!item || item->amount < 1)
        return;
    --item->amount;
    // From 3 left with 1 bought, one call leaves 2 and 0.
    if (item->bought > 0) // what was bought goes first
        --item->bought;
    item->changed.Call();
    SelectInfo(item->amount > 0 ? item : nullptr);
}

bool GuiBottomRightBase::IsCountedUnit(const GameObject& object)
{
    const auto* type =
        object.GetType() == GameObject::Type::Unit ? UnitTable().GetUnitType(object.GetTypeId()) : nullptr;
    // A unit type without a visual counts.
    return type && !(type->visual() && type->visual()->notCounted());
}
