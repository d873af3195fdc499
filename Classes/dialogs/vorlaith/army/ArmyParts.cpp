/*
 * Holds small helpers shared by the army window's parts: icon names, a statistics event, tutorial
 * checks and a column of costs. The column is built by Show and can be coloured again by Recolour
 * alone, as it remembers its pairs and their normal colour.
 */
#include "dialogs/vorlaith/army/ArmyParts.h"

#include "common/utils/scene/Screen.h"
#include "engine/text/Label.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "utils/StatManager.h"

namespace army_gui
{
std::string IconId(int typeId, bool isSpell)
{
    // Type 3 gives "TwoArmies/Icons/Spell3.png" for a spell and "TwoArmies/Icons/Unit3.png" for a
    // unit.
    return std::string("TwoArmies/Icons/") + (isSpell ? "Spell" : "Unit") + std::to_string(typeId) + ".png";
}

void Report(const std::map<std::string, std::string>& parameters)
{
    gc()->GetStatManager()->Event("ReplenishDialog", parameters);
}

bool MayShow(const std::string& element)
{
    // Outside the tutorial the element is not looked up at all.
    return !tutor::Enabled() || SimpleGuiElement::IsVisible(c_window, element);
}

bool MayUse(const std::string& element)
{
    return !tutor::Enabled() || SimpleGuiElement::IsEnabled(c_window, element);
}

void CostColumn::Show(engine::Node& holder, const ResourceMap& cost, ResourceSpriteSize size, float fontSize,
                      engine::Color3B colour)
{
    constexpr int lineHeight = 28;
    m_colour = colour;
    // The list is replaced before the holder drops its old children, so it does not keep pointing
    // at removed pairs.
    m_pairs = CostGuiHelper{.m_spriteKind = CostGuiHelper::Base,
                            .m_cost = &cost,
                            .m_spriteSize = size,
                            .m_fontSize = fontSize,
                            .m_formatter = FormatGrouped,
                            .m_parentScale = utils::GetResolutionScale(),
                            .m_fixedDimension = lineHeight}
                  .CreatePairs();
    holder.removeAllChildren();
    engine::Size total;
    // Runs backwards because y grows upwards: the last pair goes to the bottom and the first ends
    // on top. Two pairs 28 high sit at 0 and 28, in a holder 56 high.
    for (auto pair = m_pairs.rbegin(); pair != m_pairs.rend(); ++pair)
    {
        (*pair)->setAnchor({0, 0});
        (*pair)->setPosition({0, total.height});
        holder.addChild(*pair);
        total = {std::max(total.width, (*pair)->contentSize().width), total.height + (*pair)->contentSize().height};
    }
    holder.setContentSize(total);
    Recolour();
}

void CostColumn::Recolour() const
{
    const engine::Color3B red{c_labelColorRed.r, c_labelColorRed.g, c_labelColorRed.b};
    for (const CostGuiHelper::CostGuiPair* pair : m_pairs)
    {
        // Holding exactly the amount is enough; red appears only below it.
        if (pair->m_label)
            pair->m_label->setColor(Resources().GetResource(pair->m_resourceId) < pair->m_amount ? red : m_colour);
    }
}
} // namespace army_gui
