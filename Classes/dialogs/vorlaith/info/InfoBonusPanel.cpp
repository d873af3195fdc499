/*
 * Lists what strengthens a building, a unit or a spell as a row of cells with a hint for each. A
 * Set call on the panel clears the row through Begin, queues what is known locally, and ends in
 * Await; SetBoosts then adds the boosts, reloads the table and shows the row. Queued cells are
 * functions, which tableCellAtIndex runs on the item it is given. An item keeps its kind and
 * figures after filling, because ShowHint reads them back from the cell.
 */
#include "dialogs/vorlaith/info/InfoBonusPanel.h"

#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "consumables/ConsumablesLib.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "schemas/buildings_generated.h"
#include "schemas/consumables_generated.h"
#include "schemas/diamonds_generated.h"
#include "schemas/units_generated.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace engine;
using Consumable::Effect;
using utils::string::replace;

CCB_CLASS(InfoBonusPanelItem);
CCB_CLASS(InfoBonusPanel);

namespace
{
using Item = InfoBonusPanelItem;
using Cell = ScrollItemCell<Item>;
using BoostType = ActiveBoostInfo::Type;

// May be null, so both callers check the result before using it.
const Lib::Boost* TrainingBoost()
{
    return BoostTable().GetAnyBoostByScope(Lib::BoostScope::UnitHireTime);
}

/// Pictures and hints go by templates. The server may name one of those, or one of its boosts.
int TemplateOf(const ActiveBoostInfo& active)
{
    // The template lookup comes first, so an id known as both stays as it is. An id known as
    // neither is also returned unchanged; SetInfo then finds no template and uses an empty picture
    // name.
    const Lib::BoostLib& lib = BoostTable();
    const Lib::Boost* boost = lib.GetBoostTemplate(active.id) ? nullptr : lib.GetBoost(active.id);
    return boost ? boost->templateId : active.id;
}

/// "health", "attack" or "heal", then "_unit" or "_building".
std::string NameEffect(const Lib::Diamond::Type& diamond, bool heals)
{
    // Healing matters only for the attack effect: an attack diamond of a healing unit gives
    // "heal_unit", while its health diamond still gives "health_unit".
    const std::string effect = diamond.effect() != Lib::Diamond::Effect::Attack ? "health" : heals ? "heal" : "attack";
    return effect + (diamond.isUnit() ? "_unit" : "_building");
}

/// The text of a gain in hit points or damage. Only small ones need their fraction.
std::string FormatGain(float value)
{
    // The limit ignores the sign, so both 9.5 and -9.5 keep one decimal, while 10 has none.
    return FormatSigned(value, std::abs(value) < 10 ? 1 : 0);
}
} // namespace

void InfoBonusPanelItem::ShowPicture(const std::string& id)
{
    m_nodeForIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), id);
}

void InfoBonusPanelItem::SetText(const std::string& text)
{
    UpdateLabel(m_labelBonus, text, c_objectTitleConfig);
}

void InfoBonusPanelItem::SetInfo(const ActiveBoostInfo& boost, int typeId, int level, bool heals, int trapCharge)
{
    m_boost = boost;
    m_kind = Kind::Boost;
    const Lib::BoostTemplate* form = BoostTable().GetBoostTemplate(TemplateOf(boost));
    const std::string asset = form ? form->asset : "";
    // The suffix is added only to a real name, since a missing asset would otherwise turn into a
    // picture called "_heal".
    ShowPicture(!asset.empty() && heals && boost.type == BoostType::Attack ? asset + "_heal" : asset);
    // These two types are labelled in percent; the others show points of health or damage, worked
    // out for this object and level.
    const bool inPercent = boost.type == BoostType::Resistance || boost.type == BoostType::Other;
    const float value = BoostManager::GetBoostValue(boost, typeId, level, trapCharge);
    SetText(inPercent ? FormatSigned(value) + "%" : FormatGain(value));
}

void InfoBonusPanelItem::SetDiamondInfo(int diamondId, int level, bool heals, int trapCharge)
{
    m_nodeForIcon->removeAllChildren();
    m_kind = Kind::Diamond;
    m_boost.id = diamondId;
    const Lib::DiamondLib& lib = DiamondTable();
    const int owned = Diamonds().GetDiamondLevel(diamondId);
    const Lib::Diamond::Type* type = lib.GetDiamondType(diamondId);
    // Level 0 means that the player has no such diamond. A step is looked up only for a known
    // type, so the single null check below covers both pointers.
    const Lib::Diamond::Level* step = type && owned > 0 ? lib.GetDiamondLevel(diamondId, owned) : nullptr;
    if (!step)
        return;

    const bool attacks = type->effect() == Lib::Diamond::Effect::Attack;
    // The share itself is kept for the percentage in the hint, while the label shows the points
    // that it brings to this object.
    const float share = m_boost.value = step->effectValue();
    m_boost.type = attacks ? BoostType::Attack : BoostType::Health;
    m_boost.targetType = type->isUnit() ? ActiveBoostInfo::TargetType::Unit : ActiveBoostInfo::TargetType::Building;
    ShowPicture("bonus_" + NameEffect(*type, heals) + ".png");
    SetText(FormatGain(
        attacks ? BoostManager::GetBoostAttackValue(share, type->isUnit(), type->targetId(), level, trapCharge)
                : BoostManager::GetBoostHealthValue(share, type->isUnit(), type->targetId(), level)));
}

void InfoBonusPanelItem::SetConsumableInfo(Effect effect)
{
    m_nodeForIcon->removeAllChildren();
    // Clears the figures of an earlier filling, so that the value is 0 when no boost or running
    // effect is found below.
    m_boost = {};
    if (effect == Effect::ArmyBoost)
    {
        m_kind = Kind::Army;
        ShowPicture("bonus_consubamle_army.png");
        // The modifier is a factor on time, turned here into a gain in speed: 0.8 gives 1 / 0.8 -
        // 1 = 0.25, shown as 25%. The check for a positive value prevents a division by zero.
        if (const Lib::Boost* boost = TrainingBoost(); boost && boost->modifierValue > 0)
            m_boost.value = 1 / boost->modifierValue - 1;
    }
    else if (effect == Effect::MinesBoost)
    {
        m_kind = Kind::Mines;
        ShowPicture("bonus_consubamle_mines.png");
        const auto running = Consumables().GetActiveEffects(effect);
        // The factor becomes a share: 1.5 is stored as 0.5, which is shown as 50%.
        if (const auto* type = running ? Lib::Loc::Get<Lib::Consumables>()->GetType(running->front().typeId) : nullptr)
            m_boost.value = type->factor() - 1;
    }
    SetText(GetValuePercent());
}

std::string InfoBonusPanelItem::GetValuePercent() const
{
    // Diamonds and items store a share already, but a boost stores a factor. A resistance of 0.8
    // means 1 - 0.8, so 20%; a factor of 1.15 of another type means 1.15 - 1, so 15%.
    const float share = m_kind != Kind::Boost                   ? m_boost.value
                        : m_boost.type == BoostType::Resistance ? 1 - m_boost.value
                                                                : m_boost.value - 1;
    return FormatSigned(share * 100) + "%";
}

void InfoBonusPanel::OnLoaded()
{
    HintStrip::OnLoaded();
    UpdateLabel(m_labelTitle, tr("T_ACTIVE_BOOSTS"), c_objectTitleConfig);
    setVisible(false);
}

void InfoBonusPanel::SetBuilding(int serverId, int typeId, int level)
{
    // Begin has to come first, because it empties the row and sets the type that the two Add
    // methods look up. Await has to come last: when the boosts are known already, it reloads and
    // shows the table at once, and cells queued after that would be missing from it.
    Begin(typeId);
    // A level below 1 counts as 1 when the gains are worked out.
    m_level = std::max(level, 1);
    m_trapCharge = Traps().GetTrapCharge(serverId);
    AddConsumableBoost();
    AddDiamonds(false);
    BoostManager& boosts = Boosts();
    Await(boosts.GetBuildingBoostsConnectable(), serverId, boosts.RequestBuildingBoosts(serverId));
}

void InfoBonusPanel::SetUnit(int unitId)
{
    Begin(unitId);
    const Lib::Units::Type* type = UnitTable().GetUnitType(unitId);
    m_isHealer = type && type->stats() && type->stats()->healer();
    AddDiamonds(true);
    BoostManager& boosts = Boosts();
    Await(boosts.GetUnitBoostsConnectable(), unitId, boosts.RequestUnitBoosts(unitId));
}

void InfoBonusPanel::SetSpell(int spellId)
{
    // Spells get neither diamonds nor an item's effect, so their row holds boosts alone.
    Begin(spellId);
    BoostManager& boosts = Boosts();
    Await(boosts.GetSpellBoostsConnectable(), spellId, boosts.RequestSpellBoosts(spellId));
}

void InfoBonusPanel::Begin(int typeId)
{
    m_typeId = typeId;
    // Clearing m_hasBoosts lets SetBoosts accept a list for the new object.
    m_isHealer = m_hasBoosts = false;
    m_cells.clear();
    // The table asks for its cells by index into m_cells, so it must learn at once that the list
    // is now empty.
    Reload();
    setVisible(false);
}

void InfoBonusPanel::AddConsumableBoost()
{
    using enum Lib::Buildings::Class;
    const Lib::Boost* training = TrainingBoost();
    // At most one cell comes of this. The active effect is part of the first condition, so a farm
    // without it still goes on to the second.
    if (GameBuildingHelpers::BuildingTypeHasClass(m_typeId, Farm) &&
        Consumables().IsConsumableEffectActive(Effect::MinesBoost))
        m_cells.push_back([](Item& item) { item.SetConsumableInfo(Effect::MinesBoost); });
    else if (GameBuildingHelpers::BuildingTypeHasOneOfClasses(m_typeId, {Barracks, Alchemist}) && training &&
             gc()->GetTimeLeft(Boosts().GetBoostFinish(training->id)) > 0)
        m_cells.push_back([](Item& item) { item.SetConsumableInfo(Effect::ArmyBoost); });
}

void InfoBonusPanel::AddDiamonds(bool isUnit)
{
    const DiamondManager& diamonds = Diamonds();
    // Health is queued before attack, and only diamonds that the player owns. The function copies
    // the id but reads level, healing and charge from the panel when the cell is filled, not when
    // it is queued.
    for (const auto effect : {Lib::Diamond::Effect::Health, Lib::Diamond::Effect::Attack})
        if (const int id = diamonds.GetDiamondId(isUnit, m_typeId, effect); id > 0 && diamonds.GetDiamondLevel(id) > 0)
            m_cells.push_back([=, this](Item& item) { item.SetDiamondInfo(id, m_level, m_isHealer, m_trapCharge); });
}

void InfoBonusPanel::Await(BoostManager::BoostsConnectable& answers, int targetId, const BoostManager::BoostList& known)
{
    // The signal reports answers for other objects too, so the id is compared with the target
    // copied into the function.
    m_boostsConnection = answers.Connect([=, this](int id, const BoostManager::BoostList& boosts) {
        if (id == targetId)
            SetBoosts(boosts);
    });
    // A list that is already at hand is used without waiting. If the signal brings another one
    // later, SetBoosts ignores it.
    if (known)
        SetBoosts(known);
}

/// The first list counts.
void InfoBonusPanel::SetBoosts(const BoostManager::BoostList& boosts)
{
    // Marks the answer as received and leaves if there was one before. Otherwise a known list
    // followed by an answer would add the boosts twice.
    if (std::exchange(m_hasBoosts, true))
        return;
    // A null list counts as an empty one, so diamonds and items still come into sight. Each
    // function holds its own copy of the boost, because it runs after this loop has ended.
    for (const ActiveBoostInfo& boost : boosts ? *boosts : std::vector<ActiveBoostInfo>())
        m_cells.push_back([=, this](Item& item) { item.SetInfo(boost, m_typeId, m_level, m_isHealer, m_trapCharge); });
    Reload();
    setVisible(!m_cells.empty());
}

TableCell* InfoBonusPanel::tableCellAtIndex(TableView* table, int index)
{
    Cell* cell = Cell::Take(table, m_itemLayout);
    if (cell)
        m_cells.at(size_t(index))(*cell->GetItem());
    return cell;
}

std::string InfoBonusPanel::Explain(const Item& item) const
{
    const ActiveBoostInfo& boost = item.GetBoostInfo();
    switch (item.GetType())
    {
    case Item::Kind::Army:
        return tr("T_BOOST_HINT_ARMY");
    case Item::Kind::Mines:
        return tr("T_BOOST_HINT_CONSUMABLE_MINES");
    case Item::Kind::Boost:
        // The key is built from the template's id, so all boosts made from one template share a
        // hint: template 12 gives "T_BOOST_HINT_12", or "T_BOOST_HINT_12_HEAL" for the attack
        // boost of a healer.
        return tr("T_BOOST_HINT_" + std::to_string(TemplateOf(boost)) +
                  (m_isHealer && boost.type == BoostType::Attack ? "_HEAL" : ""));
    case Item::Kind::Diamond:
        break;
    }
    const Lib::Diamond::Type* diamond = DiamondTable().GetDiamondType(boost.id);
    if (!diamond)
        return "";
    // Its "%param%" is the gain, like that of the others.
    return replace(tr("T_BOOST_HINT_DIAMOND_" + utils::string::ToUpper(NameEffect(*diamond, m_isHealer))), "%param1%",
                   TextFor(diamond->isUnit() ? "T_UNIT_" : "T_BUILDING_", diamond->targetId()));
}

void InfoBonusPanel::ShowHint(const TableCell& cell, float x)
{
    const Item& item = *static_cast<const Cell&>(cell).GetItem();
    // This placeholder is filled for every kind of item. It cannot clash with "%param1%", which
    // does not contain "%param%".
    m_labelTooltip->SetString(replace(Explain(item), "%param%", item.GetValuePercent()));
    m_labelTooltip->setPositionX(x);
    m_labelTooltip->setVisible(true);
}
