/*
 * Shows who is attacking and the time left, with a watch that beats as the time is refreshed.
 * OnLoaded measures the time row, and SetInfo fills in the attacker and starts the update once a
 * second; until then there is just the one beat from loading. OnAdded unfolds the background
 * before the two rows, and RemoveAnimated goes the other way round and then detaches the node.
 */
#include "dialogs/vorlaith/battle/OnlineAssaultInfoNode.h"

#include "common/ccb/Layout.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "utils/Localization.h"
#include "utils/TimeFormat.h"

using namespace engine;
using motion::After;

CCB_CLASS(OnlineAssaultInfoNode);

namespace
{
constexpr float c_step = 0.2f; // seconds of each movement
}

OnlineAssaultInfoNode* OnlineAssaultInfoNode::Create()
{
    return Dialogs().Create<OnlineAssaultInfoNode>("online_assault_info.ccbi");
}

void OnlineAssaultInfoNode::OnLoaded()
{
    m_labelBeingAttacked->setString(tr("T_BATTLE_MODE_DEFENSE") + " " + tr("T_TIMELEFT_TOTAL"));
    // The text has to be set before the row is measured; later times change it without a new
    // layout.
    ShowTimeLeft();
    const float width = m_labelBeingAttacked->boundingBox().width + m_spriteWatch->boundingBox().width +
                        m_labelTimeLeft->boundingBox().width + 30 * utils::GetResolutionScale();
    m_nodeHolderTime->setContentSize({width, m_nodeHolderTime->contentSize().height});
    Layout::LayoutChildrenEvenly(m_nodeHolderTime.GetNode());
    Update();
}

void OnlineAssaultInfoNode::SetInfo(const OnlineAssaultInfo* info)
{
    if (!info)
        return;
    m_labelAttacker->setString(info->villageCaption);
    m_labelAttackerClan->setString(info->allianceTitle);
    m_playerLevelStar->SetLevel(info->level);
    Layout::LinearLayoutChildrenInParentArea(m_nodeHolderInfo.GetNode(), 12 * utils::GetResolutionScale(), true);
    schedule([this](float) { Update(); }, "OnlineAssaultInfoNode.update", 1);
}

/// The watch beats, and the time changes with it.
void OnlineAssaultInfoNode::Update()
{
    if (m_spriteWatch->runningActionCount() > 0) // after a long frame; it would keep the size that it has now
        return ShowTimeLeft();
    // Read at rest, this is the size the beat returns to: from 1.0 to 1.1 and back in 0.4 seconds,
    // well within the second between updates.
    const float scale = m_spriteWatch->scale();
    m_spriteWatch->runAction(Sequence::create(ScaleTo::create(c_step, scale * 1.1f),
                                              Call::create([this] { ShowTimeLeft(); }),
                                              ScaleTo::create(c_step, scale)));
}

void OnlineAssaultInfoNode::ShowTimeLeft()
{
    // The time is asked for anew instead of counted down here, so a skipped beat causes no drift.
    m_labelTimeLeft->setString(
        utils::timeFormat::formatTime(Sl::Get<OnlineAssaultManager>()->GetOnlineAssaultTimeLeft()));
}

void OnlineAssaultInfoNode::OnAdded()
{
    // The target is read before the height is set to zero, or the background would unfold to
    // nothing.
    Action* unfold = ScaleTo::create(c_step, m_spriteBg->scaleX(), m_spriteBg->scaleY());
    m_spriteBg->setScaleY(0);
    m_spriteBg->runAction(unfold);
    const auto stamp = [](motion::Target line, float delay) {
        line->setVisible(false);
        line->runAction(After(delay, Sequence::create(Show::create(), motion::ScaleBack(line, 5, c_step))));
    };
    stamp(m_nodeHolderTime, c_step);
    stamp(m_nodeHolderInfo, 2 * c_step);
}

// The rows shrink from 0 and 0.2 seconds, the background folds from 0.4, and the node goes at 0.6,
// when the last movement is over.
void OnlineAssaultInfoNode::RemoveAnimated()
{
    const auto vanish = [] { return Sequence::create(ScaleTo::create(c_step, 0), Hide::create()); };
    motion::Restart(m_nodeHolderInfo, vanish());
    motion::Restart(m_nodeHolderTime, After(c_step, vanish()));
    motion::Restart(m_spriteBg, After(2 * c_step, ScaleTo::create(c_step, m_spriteBg->scaleX(), 0)));
    runAction(After(3 * c_step, RemoveSelf::create()));
}
