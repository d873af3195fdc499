/*
 * Fills the body for a unit, a spell or a trap's charge, and lays out its figures. A filling
 * starts with Begin, which wipes the one before, then calls ShowBars and after it AddInfoLine for
 * each line. The last two share m_nextLineY, which runs down from 0: ShowBars sets it below the
 * bars and each line moves it on, so the bars must come first. Both end in CentreFigures, which
 * places and shrinks bars and lines together as they grow.
 */
#include "dialogs/vorlaith/info/InfoDialogObject.h"

#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectStats.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "engine/input/Listener.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using namespace engine;
using std::to_string;
using utils::image::StretchImageIntoNode;
using utils::timeFormat::formatTime;

CCB_CLASS(InfoDialogObject);

namespace
{
// Layout units.
constexpr float c_lineFontSize = 23;
constexpr float c_gapBelowBars = 10;
constexpr float c_pictureHeight = 350;

// Serves both units without a faction and factions beyond the last state of the sign.
constexpr int c_noFactionState = 3;
} // namespace

InfoDialogObject* InfoDialogObject::CreateInside(Node* parent)
{
    auto* body = Dialogs().CreateFromModel<InfoDialogObject>("Dialogs/InfoDialogObject.rsa", "InfoDialogObject");
    if (!body || !parent)
        return nullptr;
    body->setPosition(0, 0);
    parent->addChild(body);
    return body;
}

void InfoDialogObject::OnLoaded()
{
    m_labelTooltip->setAnchor({0, 0.5f});
    // Puts the fresh model into the same empty state that precedes each filling.
    Begin(Subject::Building, 0, 0);

    OneByOneListener& listener = m_touches.Add(*m_nodeTouchBlocker, true);
    listener.began = [this](Touch* touch, Event*) { return OnTouchBegan(touch); };
    // The faction's name stays in sight only as long as the touch lasts.
    listener.ended = listener.cancelled = [this](Touch*, Event*) { m_labelTooltip->setVisible(false); };
}

/// A touch puts an ability's details away, and one on the faction's sign names it.
bool InfoDialogObject::OnTouchBegan(const Touch* touch)
{
    // Has to be read before the next call, which hides that node. The result tells the listener
    // whether the touch did anything.
    const bool closesAbility = m_nodeAbilityDescription->isVisible();
    ShowAbility(nullptr);
    const bool opensHint = !m_labelTooltip->isVisible() && NodeTouches::IsInside(m_stateNodeFaction.GetNode(), touch);
    if (opensHint)
        m_labelTooltip->setVisible(true);
    return closesAbility || opensHint;
}

void InfoDialogObject::Begin(Subject subject, int id, int level)
{
    m_objectId = id;
    m_level = level;
    // Only a trap's charge turns this on, so the next subject must start without it.
    m_isGrey = false;
    m_nextLineY = 0;
    // The list holds plain pointers to children of m_nodeForAbility, which are removed just below.
    // It must be empty before ShowAbility runs at the end, as that goes through the list and would
    // touch removed signs.
    m_abilities.clear();
    for (const auto* holder : {&m_nodeProgressHolder, &m_nodeInfoLineHolder, &m_nodeForPicture, &m_nodeForAbility})
        (*holder)->removeAllChildren();
    m_stateNodePicture->SetState(int(subject));
    // CentreFigures reads this visibility to choose the room for the figures, so it must be set
    // before the bars are shown.
    m_stateNodeFaction->setVisible(subject == Subject::Unit);
    m_labelDescription->setString("");
    m_labelExpiration->setVisible(false);
    m_labelTooltip->setVisible(false);
    ShowButton(m_button_OnPlayDemo, false);
    ShowAbility(nullptr);
}

void InfoDialogObject::ShowBars(const Stats& stats, InfoProgressbar::Look look)
{
    // The first line starts below the bars with a gap, in pixels: bars of 200 at a scale of 2 give
    // -200 - 10 * 2 = -220.
    m_nextLineY =
        -StackStatBars(m_nodeProgressHolder.GetNode(), stats, look) - c_gapBelowBars * utils::GetResolutionScale();
    CentreFigures();
}

/// Puts the figures beside the picture's middle, smaller when they are too many. For a unit they may take the room
/// below, where other objects have their description.
void InfoDialogObject::CentreFigures()
{
    // Turns the pixels used so far into layout units, as a positive height.
    const float height = -m_nextLineY / utils::GetResolutionScale();
    const float room = m_stateNodeFaction->isVisible() ? contentSize().height : c_pictureHeight;
    // Never enlarges, and the lower limit of 1 avoids a division by zero while there are no
    // figures. A spell with a height of 400 gets 350 / 400 = 0.875.
    const float scale = std::min(1.0f, room / std::max(height, 1.0f));
    // Figures lower than the picture are centred beside it: a height of 250 leaves 100, so they
    // start 50 below the top. Taller ones, which a unit may have, start right at the top.
    const float top = contentSize().height - std::max(0.0f, (c_pictureHeight - height * scale) / 2);
    // Both holders get the same place and scale, since the lines are positioned below the bars.
    // Their children are measured in pixels, so the scale is divided by that of the resolution.
    for (Node* holder : {m_nodeProgressHolder.GetNode(), m_nodeInfoLineHolder.GetNode()})
    {
        holder->setPositionY(top);
        holder->setScale(scale / utils::GetResolutionScale());
    }
}

void InfoDialogObject::AddInfoLine(const std::string& title, const std::string& value)
{
    LabelConfig plain;
    plain.outline = false;
    const float scale = utils::GetResolutionScale();
    // The font size is multiplied by the resolution's scale because the holder divides by it; the
    // width below is treated alike.
    auto* line = label::BLLabel::create(c_labelFont, c_lineFontSize * scale,
                                        m_isGrey ? Color3B{81, 81, 81} : Color3B(c_termsColor), &plain);
    if (!line)
        return;
    // With the anchor at the upper left, m_nextLineY is the line's top edge.
    line->setAnchor({0, 1});
    line->SetAlignment(HAlign::Left);
    line->SetDimensions({m_nodeInfoLineHolder->contentSize().width * scale, 0}, label::ResizeMode::FixedWidth);
    line->SetText(std::string("<s color='") + (m_isGrey ? "777777" : "A06E2D") + "'>" + title + "</s> " + value);
    line->setPositionY(m_nextLineY);
    m_nodeInfoLineHolder->addChild(line);
    // Uses the height after the text has been set, so a line that wraps pushes the next one down
    // by all its rows.
    m_nextLineY -= line->contentSize().height;
    CentreFigures();
}

void InfoDialogObject::SetUnitUpgrade(int unitId, CCBLayer* host)
{
    SetUnit(unitId, Units().GetLevel(unitId), true, host);
}

void InfoDialogObject::SetUnit(int unitId, int level, bool showNext, CCBLayer* host)
{
    // Kept for DescribeAbility, which needs it whenever an ability is touched later, so the host
    // must live as long as the signs can be touched.
    m_host = host;
    Begin(Subject::Unit, unitId, level);
    const Lib::Units::Info* info = UnitTable().GetUnitInfo(unitId);
    // When a check fails, the body stays empty as Begin left it.
    if (!QX_ASSERT(info && info->type(), "InfoDialogObject::SetUnit: unit type(%d) not found", unitId))
        return;
    const Lib::Units::Level* shown = Lib::AtLevel(info->levels(), level);
    if (!QX_ASSERT(shown, "InfoDialogObject::SetUnit: lib unit not found type(%d), level(%d)", unitId, level))
        return;

    const UnitManager& units = Units();
    StretchImageIntoNode(m_nodeForPicture.GetNode(), units.GetPrototypeAssetIfNeeded(unitId) + "_278x350");
    ShowBars(UnitStats(unitId, level, showNext));
    AddUnitAbilities();

    const Lib::Units::Type& type = *info->type();
    const Lib::Units::Stats* stats = type.stats();
    // A hero counts as having no faction, whatever its stats say; its sign is explained by the
    // word for a hero instead.
    const Lib::Faction faction = stats && !type.hero() ? stats->faction() : Lib::Faction::None;
    // States start at 0 and factions at 1: faction 1 takes state 0 and faction 3 takes state 2,
    // while 4 and above share state 3 with None.
    m_stateNodeFaction->SetState(faction == Lib::Faction::None ? c_noFactionState
                                                               : std::min(int(faction) - 1, c_noFactionState));
    m_labelTooltip->SetString(type.hero() ? tr("T_HERO") : tr("T_FACTION_" + UnitManager::FactionToString(faction)));
    if (!stats)
        return;

    AddInfoLine(tr("T_ATTACK_PARAM_TYPE"),
                tr(stats->airUnit() ? "T_BATTLE_OBJECT_AIRUNIT" : "T_BATTLE_OBJECT_GROUNDUNIT"));
    AddInfoLine(tr("T_ATTACK_PARAM_FAVOR_GOAL"), DescribePriority(stats->priority()));
    AddInfoLine(tr("T_ATTACK_PARAM_ATTACK_TYPE"), DescribeAttackType(shown->splash() > 0));
    AddInfoLine(tr("T_ATTACK_PARAM_RANGE"), to_string(stats->range()));
    AddInfoLine(tr("T_ATTACK_PARAM_SPEED"), FormatDecimal(stats->speed()));
    // A hero has a recovery time in place of slots and hire time, and it is shown even when army
    // details are hidden.
    if (type.hero())
    {
        AddInfoLine(tr("T_HEALTH"), formatTime(type.hero()->recoverTime()));
    }
    else if (m_showsArmyInfo)
    {
        AddInfoLine(tr("T_ATTACK_PARAM_ARMY_SLOTS"), to_string(type.slots()));
        AddInfoLine(tr("T_ATTACK_PARAM_HIRE_TIME"), formatTime(units.GetHireTime(unitId, false)));
    }
}

void InfoDialogObject::SetSpellUpgrade(int spellId)
{
    SetSpell(spellId, Spells().GetSpellLevel(spellId), true);
}

void InfoDialogObject::SetSpell(int spellId, int level, bool showNext)
{
    Begin(Subject::Spell, spellId, level);
    const Lib::Spell::Info* info = SpellTable().GetSpellInfo(spellId);
    if (!info || !info->type())
        return;
    // Comes before the level is checked, so a known spell has its picture even when there are no
    // figures for the level.
    StretchImageIntoNode(m_nodeForPicture.GetNode(), Spells().GetPrototypeAssetIfNeeded(spellId) + "_278x350");
    const Lib::Spell::Level* shown = Lib::AtLevel(info->levels(), level);
    if (!shown)
        return;

    ShowBars(SpellStats(spellId, level, showNext));
    // A radius of 0 stands for no area, so the type of attack changes and the range has no line.
    AddInfoLine(tr("T_ATTACK_PARAM_ATTACK_TYPE"), DescribeAttackType(shown->radius() > 0));
    if (shown->radius() > 0)
        AddInfoLine(tr("T_EFFECT_PARAM_RANGE"), to_string(shown->radius()));
    if (m_showsArmyInfo && info->type()->capacity() > 0)
        AddInfoLine(tr("T_ATTACK_PARAM_SPELL_SLOTS"), to_string(info->type()->capacity()));
    if (m_showsArmyInfo && shown->craftingTime() > 0)
        AddInfoLine(tr("T_ATTACK_PARAM_CRAFT_TIME"), formatTime(shown->craftingTime()));
    m_labelDescription->setString(TextFor("T_SPELL_DESCRIPTION_", spellId));
}

void InfoDialogObject::SetTrapCharge(int chargeId)
{
    Begin(Subject::Charge, chargeId, 1);
    if (Sprite* picture = utils::image::CreateSpriteWithId("Trap/ipad_icon_charge_" + to_string(chargeId)))
    {
        picture->setPosition(m_nodeForPicture->anchorInPoints());
        m_nodeForPicture->addChild(picture);
    }
    const Lib::TrapLib& traps = *Lib::Loc::Get<Lib::TrapLib>();
    const Lib::TrapLib::Data* charge = traps.GetChargeType(chargeId);
    const Lib::TrapLib::Charges* all = charge ? traps.GetChargesForBuilding(charge->buildingId) : nullptr;
    if (!all)
        return;

    // The best range and attack among all charges of the same trap are the full length of the
    // bars, so charges can be compared by eye.
    int bestRange = 0;
    float bestAttack = 0;
    for (const auto& other : *all)
    {
        bestRange = std::max(bestRange, other->range);
        bestAttack = std::max(bestAttack, other->attack);
    }
    // Turns a factor into whole percent of gain, rounded by adding a half before the cut: 1.256
    // gives 25.6 + 0.5 = 26.1, so 26.
    const auto percent = [](float factor) { return int64_t((factor - 1) * 100 + 0.5f); };
    ShowBars({{InfoProgressbar::Type::RangeBonus, bestRange, charge->range},
              {InfoProgressbar::Type::AttackBonus, percent(bestAttack), percent(charge->attack)}});
    // Must stand between Begin, which clears it, and AddInfoLine, which picks the colours when it
    // creates the line.
    m_isGrey = true;
    AddInfoLine(tr("T_ATTACK_PARAM_CRAFT_TIME"), formatTime(charge->createTime));
}
