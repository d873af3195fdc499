/*
 * Shows the ability part of the diamond window for the selected unit: either the puzzle whose
 * pieces unlock it, or its figures for this level and the next. ShowAbility looks up the diamond,
 * decides between the two and hands over to ShowPuzzle or ShowAbilityStats. The level, price and
 * button go through the same UpdateEffect as the other diamonds. Descriptions and figures are
 * templates, worked out by the script manager in a context where the variable alvl has been set to
 * the level wanted.
 */
#include "dialogs/vorlaith/diamonds/DiamondDialog.h"

#include "common/utils/MasterSLocator.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/treasures/DiamondUpdatesController.h"
#include "schemas/diamonds_generated.h"
#include "script/ScriptHandlers.h"
#include "utils/Localization.h"

#include <algorithm>

using std::to_string;

void DiamondDialog::ShowAbility(bool animate)
{
    const Lib::DiamondLib& rules = DiamondTable();
    DiamondManager& diamonds = Diamonds();
    // The target is fixed to units, since buildings have no ability part.
    const int id = diamonds.GetDiamondId(true, m_selected.id, Effect::Ability);
    const Lib::Diamond::Info* diamond = id > 0 ? rules.GetDiamondInfo(id) : nullptr;
    m_nodeAbilityContent->setVisible(diamond);
    m_labelNotReady->setVisible(!diamond);
    if (!diamond)
        return;

    UpdateEffect(Effect::Ability, animate);
    const Lib::Diamond::Type& type = *diamond->type();
    const int level = diamonds.GetDiamondLevel(id);
    const int mark = diamonds.GetDiamondUpdatesController()->GetLockResource(type.unlockResId());
    // A raised diamond is open in any case. At level 0 it takes both the unlocked mark and the
    // resource being held.
    const bool isUnlocked =
        level > 0 || (mark == DiamondUpdatesController::c_unlocked && diamonds.HasUnlockResource(type));
    m_nodeAbilityLocked->setVisible(!isUnlocked);
    m_nodeAbilityUnlocked->setVisible(isUnlocked);

    m_nodeForSkillImage->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForSkillImage.GetNode(),
                                       "icon_skill_" + to_string(rules.GetAbilityId(id)) + ".png");
    m_labelAbilityName->setString(tr("T_DIAMOND_ABILITY_TITLE_UNIT_" + to_string(m_selected.id)));
    if (const auto context = GetScripts()) // else the text stays
    {
        std::string description = tr("T_DIAMOND_ABILITY_DESC_UNIT_" + to_string(m_selected.id));
        // Must be set before the text is parsed in place. An ability at level 0 is described as it
        // would be at level 1.
        context->SetInt("alvl", std::max(level, 1));
        Sl::Get<IScriptManager>()->ParseString(description);
        m_labelAbilityDesc->setString(description);
    }
    // At level 0 the figures are already those of level 1, so a next value would only repeat them;
    // hence the demand for a level above 0.
    if (isUnlocked)
        ShowAbilityStats(level, Lib::AtLevel(diamond->levels(), level + 1) && level > 0, animate);
    else
        ShowPuzzle(*diamond);
}

/// Pieces that have come since the player last looked are counted up.
void DiamondDialog::ShowPuzzle(const Lib::Diamond::Info& diamond)
{
    const Lib::Diamond::Type& type = *diamond.type();
    const auto marks = Diamonds().GetDiamondUpdatesController();
    const int64_t held = Resources().GetResource(type.unlockResId());
    const int have = NeedsUnlock(type) ? int(std::min<int64_t>(held, type.unlockAmount())) : 0;
    // Forces the mark into the range of pieces held, since it can also be a special value and not
    // a count. With 7 held, 5 needed and a mark of 3, have is 5 and seen is 3.
    const int seen = std::clamp(marks->GetLockResource(type.unlockResId()), 0, have);
    // Noted before the animation starts, so that the next redraw does not count the same pieces
    // again.
    if (NeedsUnlock(type) && seen < have)
        marks->LockResourceShown(type.unlockResId());

    m_nodePuzzleIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodePuzzleIcon.GetNode(),
                                       "icon_resource_" + to_string(type.unlockResId()) + "_big.png");
    m_labelSkillBookAmount->setString(to_string(have) + " / " + to_string(type.unlockAmount()));
    // A growth still running from an earlier call would otherwise go on changing the scale after
    // the bar gets its new size.
    m_spriteProgressFull->stopAllActions();
    m_spriteProgressFull->setScale(1);
    // The lower bound of 1 avoids dividing by zero when no pieces are asked for.
    ShowShare(*m_spriteProgressFull, m_fullPuzzleBar, float(have) / float(std::max(type.unlockAmount(), 1)));
    if (seen < have)
    {
        // The bar already has its new size, so it is first squeezed to the old share: with 3 of 5
        // seen it grows from 0.6 to 1. Since seen is below have, the divisor is at least 1.
        m_spriteProgressFull->setScaleX(float(seen) / float(have));
        m_spriteProgressFull->runAction(engine::ScaleTo::create(0.5f, 1));
        motion::Bump(m_labelSkillBookAmount, 1.1f, 0.2f, 0.2f);
    }
    const bool isWhole = NeedsUnlock(type) && have >= type.unlockAmount();
    // OnUnlock reads this setting to decide whether a tap may unlock.
    m_button_OnUnlock->setZoomOnTouchDown(isWhole);
    if (isWhole)
        renderNormal(m_button_OnUnlock.GetNode(), true);
    else
        renderGrey(m_button_OnUnlock.GetNode(), true);
}

std::shared_ptr<ScriptContext> DiamondDialog::GetScripts() const
{
    IScriptManager* scripts = Sl::TryGet<IScriptManager>();
    return scripts ? scripts->GetContext(GetElementId()) : nullptr;
}

/// Shows the ability's figures. Their texts are templates, which are worked out for this level and the next.
void DiamondDialog::ShowAbilityStats(int level, bool hasNext, bool animate)
{
    // One text holds the parts for all lines, parted by a bar; names and values belong together by
    // position.
    const auto textOf = [this](const char* part) {
        return utils::string::split(tr(part + to_string(m_selected.id)), '|');
    };
    const std::vector<std::string> names = textOf("T_DIAMOND_ABILITY_STATS_UNIT_");
    std::vector<std::string> values = textOf("T_DIAMOND_ABILITY_STATS_VALUE_UNIT_");
    // Gives each name a value, an empty one if the text has too few, so the index below stays in
    // range.
    values.resize(names.size());
    const auto context = GetScripts();
    // Takes the template by value, because parsing overwrites it and it is needed again for the
    // next level. May only be called with a context.
    const auto valueAt = [&](std::string value, int at) {
        context->SetInt("alvl", at);
        Sl::Get<IScriptManager>()->ParseString(value);
        return value;
    };
    // There are three lines; further names are not shown, and lines without a name are hidden.
    for (size_t i = 0; const auto* line : {&m_abilityStatLine1, &m_abilityStatLine2, &m_abilityStatLine3})
    {
        (*line)->setVisible(context && i < names.size());
        if (context && i < names.size())
        {
            // At level 3 this is worked out for 3 and the next value for 4. If both texts are
            // equal, the next one is left out, as nothing would change.
            const std::string now = valueAt(values[i], std::max(level, 1));
            const std::string next = hasNext ? valueAt(values[i], level + 1) : "";
            (*line)->SetName(names[i]);
            (*line)->SetText(now, next == now ? "" : next, animate);
        }
        ++i;
    }
}
