/*
 * Builds the row of ability signs for a unit and the details that open when one is tapped.
 * AddUnitAbilities takes the unit's own abilities first and then those of its diamond, and
 * AddAbility makes a sign for each. A tap runs OnAbilityTouched, which writes the texts and lets
 * ShowAbility put them in place of the figures. Level 0 means locked throughout, and it decides
 * which texts appear.
 */
#include "common/utils/MasterSLocator.h"
#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/info/AbilityItem.h"
#include "dialogs/vorlaith/info/InfoDialogObject.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/village/BuildingManager.h"
#include "schemas/diamonds_generated.h"
#include "schemas/units_generated.h"
#include "script/ScriptHandlers.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>

using std::to_string;

namespace
{
constexpr int c_jeweler = 136; // the building in which diamonds are set

std::string DescribeLevel(int level, bool fromDiamond)
{
    // A locked ability has no level to show. A natural one gets a number only from level 2 on,
    // while one from a diamond has it from level 1.
    if (level < 1)
        return "";
    if (fromDiamond)
        return FormatLevel(level);
    return level > 1 ? WithLevel(tr("T_NATURAL_ABILITY"), level) : tr("T_NATURAL_ABILITY");
}

std::string DescribeDiamondLock()
{
    // Without a jeweler the player is told to build one first; with one, that a diamond is what
    // unlocks the ability.
    return Buildings().GetBuildingsCountOfType(c_jeweler) > 0
               ? tr("T_DIAMOND_UNLOCK_ABILITY")
               : DescribeNeed("T_CONDITION_BUILDING_FIRST", c_jeweler, 1);
}
} // namespace

void InfoDialogObject::AddUnitAbilities()
{
    const Lib::Units::Level* level = UnitTable().GetUnitLevel(m_objectId, m_level);
    for (const Lib::Units::LevelAbility* own : Lib::Each(level ? level->abilities() : nullptr))
        AddAbility({own->id(), own->level(), false});

    const DiamondManager& diamonds = Diamonds();
    const int diamondId = diamonds.GetDiamondId(true, m_objectId, Lib::Diamond::Effect::Ability);
    // SetArmyInfoHidden acts here only if it was called before the filling.
    if (m_showsArmyInfo && diamondId > 0)
    {
        const int owned = diamonds.GetDiamondLevel(diamondId);
        // Without the diamond, the abilities of its first level are listed, and each is added
        // below with level 0, so as locked.
        const auto* diamond = DiamondTable().GetDiamondLevel(diamondId, std::max(owned, 1));
        for (const Lib::Diamond::Ability* given : Lib::Each(diamond ? diamond->abilities() : nullptr))
            AddAbility({given->abilityId(), owned > 0 ? given->abilityLevel() : 0, true});
    }

    // Their node is one cell, in the middle below the picture.
    const engine::Size cell = m_nodeForAbility->contentSize();
    // Centres the row on the cell: with a width of 100, one sign stands at 50, two at 0 and 100,
    // three at -50, 50 and 150.
    float x = cell.width * (1 - float(m_abilities.size()) / 2);
    for (AbilityItem* item : m_abilities)
    {
        item->setPosition(x, cell.height / 2);
        x += cell.width;
    }
}

void InfoDialogObject::AddAbility(const Ability& ability)
{
    AbilityItem* item = AbilityItem::CreateItem();
    if (!item)
        return;
    item->SetData("icon_skill_" + to_string(ability.id) + ".png", ability.level < 1, !ability.fromDiamond);
    // The function keeps its own copy of the ability, as the caller's is a temporary. The pointer
    // is good because the item itself holds the function.
    item->SetItemCallback([=, this] { OnAbilityTouched(ability, *item); });
    m_nodeForAbility->addChild(item);
    m_abilities.push_back(item);
}

void InfoDialogObject::OnAbilityTouched(const Ability& ability, AbilityItem& item)
{
    // A second tap on the same sign closes its details.
    if (item.IsSelected())
        return ShowAbility(nullptr);
    m_labelAbilName->SetText(TextFor("T_ABILITY_TITLE_", ability.id));
    m_labelAbilityLvl->SetText(DescribeLevel(ability.level, ability.fromDiamond));
    m_labelAbilDescription->SetText(DescribeAbility(ability));
    m_labelLockReason->SetText(ability.level < 1 && ability.fromDiamond ? DescribeDiamondLock() : "");
    ShowAbility(&item);
}

/// Its text and, once it is unlocked, its figures. Both may hold expressions that ask for the two levels.
std::string InfoDialogObject::DescribeAbility(const Ability& ability) const
{
    // A diamond's texts go by the unit and natural ones by the ability:
    // "T_DIAMOND_ABILITY_DESC_UNIT_7" is for unit 7, "T_ABILITY_DESC_7" for ability 7.
    const auto textOf = [&](const std::string& part) {
        return ability.fromDiamond ? tr("T_DIAMOND_ABILITY_" + part + "_UNIT_" + to_string(m_objectId))
                                   : tr("T_ABILITY_" + part + "_" + to_string(ability.id));
    };
    std::string text = textOf("DESC");
    IScriptManager* scripts = m_host ? Sl::TryGet<IScriptManager>() : nullptr;
    const auto context = scripts ? scripts->GetContext(m_host->GetElementId()) : nullptr;
    // Without a host or its script context the description is returned as it stands, without
    // figures.
    if (!context)
        return text;
    // Both levels must be set before anything is parsed. A locked ability is described as at level
    // 1.
    context->SetInt("alvl", std::max(ability.level, 1));
    context->SetInt("ulvl", m_level);
    scripts->ParseString(text);
    if (ability.level < 1)
        return text;

    const std::vector<std::string> names = utils::string::split(textOf("STATS"), '|');
    std::vector<std::string> values = utils::string::split(textOf("STATS_VALUE"), '|');
    // Names and values are paired by position. This gives a name without a value an empty one and
    // drops surplus values, so the loop can index both lists.
    values.resize(names.size());
    text += "<br/>";
    for (size_t i = 0; i < names.size(); ++i)
    {
        scripts->ParseString(values[i]);
        text += "<br/>" + names[i] + " <s color='FFE410' asize='26'>" + values[i] + "</s>";
    }
    return text;
}

/// The details of the selected one stand in place of bars and lines.
void InfoDialogObject::ShowAbility(const AbilityItem* selected)
{
    // Null matches no sign, so it deselects them all and brings bars and lines back.
    for (AbilityItem* item : m_abilities)
        item->SetSelected(item == selected);
    m_nodeAbilityDescription->setVisible(selected);
    m_nodeInfoLineHolder->setVisible(!selected);
    m_nodeProgressHolder->setVisible(!selected);
}
