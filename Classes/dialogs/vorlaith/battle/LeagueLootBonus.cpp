/*
 * Fills a badge with the league's icon, division and loot bonus, and later lets these parts spring
 * into view in turn while the amounts count up. OnLoaded builds the loot lines under
 * m_nodeForLoot, and AnimateWithCallback walks whatever children it finds there. Without a bonus
 * there are no such lines, and the callback comes sooner.
 */
#include "dialogs/vorlaith/battle/LeagueLootBonus.h"

#include "common/ccb/CCBClass.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/leagues/LeaguesManager.h"

#include <numbers>

using namespace engine;
using motion::After;

CCB_CLASS(LeagueLootBonus);

namespace
{
constexpr float c_pi = std::numbers::pi_v<float>;

// Formats the first layout as well as the running count, so the text keeps its form.
std::string FormatBonus(int64_t amount)
{
    return "+" + FormatGrouped(amount);
}

void Pop(motion::Target node, float delay, float duration, float period)
{
    node->runAction(After(delay, easeElasticOut(motion::ScaleBack(node, 0, duration), period)));
}
} // namespace

void LeagueLootBonus::OnLoaded()
{
    const LeaguesManager& leagues = Leagues();
    const int typeId = leagues.GetLeagueInfo().leagueTypeId;
    if (Sprite* icon = leagues.GetLeagueSmallIcon(typeId))
        utils::image::StretchIntoNode(m_nodeForLeague.GetNode(), icon);
    m_labelDivision->setColor(leagues.GetDivisionColor(typeId));
    m_labelDivision->setString(leagues.GetLeagueDivision(typeId));

    const auto league = leagues.GetLeaguesParameters().find(typeId);
    if (league == leagues.GetLeaguesParameters().end() || league->second.bonus.empty())
        return;
    // In a column that is aligned to the left, all amounts begin where their equal icons end.
    CostGuiHelper{.m_node = m_nodeForLoot.GetNode(),
                  .m_cost = &league->second.bonus,
                  .m_textColor = {255, 238, 189},
                  .m_fontSize = 24,
                  .m_formatter = FormatBonus,
                  .m_align = {Layout::HAlign::Left, Layout::VAlign::Top},
                  .m_horizontal = false}
        .CreateAndLayoutCostData();
}

// Call it after the badge has been added, because OnAdded hides it.
void LeagueLootBonus::AnimateWithCallback(int destruction, std::function<void()> callback)
{
    setVisible(true);
    Pop(this, 0, 0.8f, c_pi / 4);
    float delay = 0.2f;
    // Without an icon the division gets no movement, and the bonus label starts at 0.2 instead of
    // 0.8 seconds.
    if (m_nodeForLeague->childCount() > 0)
    {
        Pop(m_nodeForLeague->children().front().get(), 0.2f, 0.6f, c_pi / 4);
        Pop(m_labelDivision, 0.6f, 0.6f, c_pi / 3);
        delay = 0.8f;
    }
    Pop(m_labelBonus, delay, 0.6f, c_pi / 3);
    delay += 0.4f;

    const float share = Leagues().GetRewardMultiplier(destruction);
    for (const RefPtr<Node>& line : m_nodeForLoot->children())
    {
        Pop(line.get(), delay, 0.84f, c_pi / 5);
        line->runAction(
            After(delay, easeElasticOut(motion::MoveBack(line.get(), {line->positionX(), 0}, 0.7f), c_pi / 4)));
        if (const auto* pair = dynamic_cast<CostGuiHelper::CostGuiPair*>(line.get()))
        {
            const auto show = [label = pair->m_label](int64_t amount) { label->setString(FormatBonus(amount)); };
            // The product is cut to a whole number: a share of 0.5 of 1001 counts up to 500.
            line->runAction(
                After(delay, ProgressAnimation::create(show, 0, int64_t(share * float(pair->m_amount)), 1.4f)));
        }
        delay += 0.5f;
    }
    // With an icon and two lines, the lines start at 1.2 and 1.7 seconds and this runs at 2.2,
    // while the second line counts on until 3.1.
    if (callback)
        runAction(After(delay, std::move(callback)));
}
