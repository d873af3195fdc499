/*
 * Shows the day's prizes in a row and the round's milestones along an upright bar, and plays the
 * collecting of the reward. OnLoaded builds both sets once and then calls Update, which the
 * manager's signal repeats later; the milestones must be placed before that, because GetHeight
 * reads the bar's length from their positions. From OnCollect on, m_isCollecting holds Update
 * back, so that the timed flights alone change the picture until the window closes itself.
 */
#include "dialogs/vorlaith/daily_quest/DailyQuestDialog.h"

#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/daily_quest/DailyQuestItems.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/input/Listener.h"
#include "engine/scene/Director.h"
#include "game_logic/daily_quest/DailyQuestManager.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "schemas/dailyQuest_generated.h"
#include "utils/Localization.h"

#include <algorithm>
#include <ranges>

using namespace engine;
using motion::After;

CCB_CLASS(DailyQuestDialog);

namespace
{
// DailyQuestGUI.cpp has a constant of its own for this, so the two have to change together.
constexpr int c_fullStreak = 3;
constexpr float c_frameRate = 30;
constexpr float c_prizeStep = 112;
constexpr float c_widestPrizes = 455; // beside the question mark
constexpr float c_betweenPrizes = 0.1f;
} // namespace

DailyQuestDialog* DailyQuestDialog::Show()
{
    return Dialogs().PushDialog(Dialogs().CreateFromModelAtHome<DailyQuestDialog>(
        "Dialogs/DailyQuest/DailyQuestDialog.rsa", "BattlePass")); // its pictures of rewards
}

void DailyQuestDialog::OnLoaded()
{
    m_labelTitle->setString(tr("T_TOP_EVENT_DAILY_TITLE"));
    m_labelText->setString(tr("T_TOP_EVENT_DAILY_TEXT"));
    UpdateLabel(m_labelCollect, tr("T_COLLECT"));
    m_spriteBlink->setVisible(false);
    m_hint->setVisible(false);
    FillPrizes();
    FillMilestones();
    Update();
    LootboxButton::CreateInside(m_nodeLootbox.GetNode(), "pvpDaily", [this] { return !m_isCollecting; });

    m_connections.AddConnection(DailyQuest().GetUpdateConnection().Connect([this] { Update(); }));
    OneByOneListener& listener = m_touches.Add(*m_hint, true);
    listener.began = [this](Touch* touch, Event*) { return ShowHint(touch); };
    listener.ended = listener.cancelled = [this](Touch*, Event*) { m_hint->setVisible(false); };
}

void DailyQuestDialog::FillPrizes()
{
    std::vector<Gift> gifts = utils::gift::GiftsFromFlat(DailyQuest().GetDailyRewards());
    if (DailyQuest().HasAdditionalReward())
        std::ranges::copy(utils::gift::GiftsFromFlat(DailyQuest().GetAdditionalRewards()), std::back_inserter(gifts));

    // The day goes in ahead of the gifts, because OnCollect sends the first prize to the day
    // marker and the others off the window.
    if (DailyQuestPrize* day = DailyQuestPrize::Create())
    {
        day->SetDay();
        m_prizes.push_back(day);
    }
    for (const Gift& gift : gifts)
    {
        if (DailyQuestPrize* prize = DailyQuestPrize::Create())
        {
            prize->SetGift(gift);
            m_prizes.push_back(prize);
        }
    }
    // Centres the row on 0: three prizes stand at -112, 0 and 112. A prize that could not be
    // created leaves no gap, since only those in the list count.
    float x = -c_prizeStep * float(m_prizes.size() - 1) / 2;
    for (DailyQuestPrize* prize : m_prizes)
    {
        prize->setPosition(std::exchange(x, x + c_prizeStep), 0);
        m_nodePrizes->addChild(prize);
    }
    // Only ever shrinks: four prizes take 448 and keep scale 1, five take 560 and get 455 / 560,
    // about 0.81.
    m_nodePrizes->setScale(std::min(1.f, c_widestPrizes / (c_prizeStep * float(m_prizes.size()))));
}

void DailyQuestDialog::FillMilestones()
{
    const auto* days = DailyQuest().GetProgressRewards();
    if (!days)
        return;
    for (const Lib::DailyQuest::ProgressReward* day : *days)
    {
        const std::vector<Gift> gifts = utils::gift::GiftsFromFlat(day->rewards());
        // A day without gifts gets no milestone, and of several gifts the first stands for the
        // day.
        DailyQuestMilestone* milestone = gifts.empty() ? nullptr : DailyQuestMilestone::Create();
        if (!milestone)
            continue;
        milestone->SetGift(gifts.front(), day->progress());
        m_nodeMilestones->addChild(milestone);
        m_milestones.push_back(milestone);
    }
    const float top = m_nodeMilestones->contentSize().height;
    for (size_t i = 0; i < m_milestones.size(); ++i)
    {
        const float half = m_milestones[i]->contentSize().height / 2;
        // Spaced evenly by index, not by day, with the last one half its height below the top:
        // three milestones 40 high in a node of 320 stand at 100, 200 and 300.
        m_milestones[i]->setPosition(0, (top - half) * float(i + 1) / float(m_milestones.size()));
    }
}

/// Also when another day begins.
void DailyQuestDialog::Update()
{
    // An update during the flights would show the new progress before the day has reached the
    // marker.
    if (m_isCollecting)
        return;
    const int streak = std::clamp(DailyQuest().GetCurrentWinStreak(), 0, c_fullStreak);
    // The initial -1 is outside the clamped range, so the first call always plays the stars.
    if (std::exchange(m_shownStreak, streak) != streak)
    {
        m_stateStars->SetMulti(streak);
        m_stateStars->Play(0, RSX::StateNode::c_lastState, false, c_frameRate);
    }
    EnableCollecting(streak >= c_fullStreak && !DailyQuest().IsFarmed());
    for (DailyQuestMilestone* milestone : m_milestones)
        milestone->SetReceived(milestone->GetDay() <= DailyQuest().GetCurrentProgress());
    ShowProgress();
}

void DailyQuestDialog::EnableCollecting(bool enable)
{
    m_button_OnCollect->setEnabled(enable);
    (enable ? renderNormal : renderGrey)(m_button_OnCollect.GetNode(), true);
}

// The round

float DailyQuestDialog::GetHeight(int days) const
{
    float day = 0, height = 0;
    for (const DailyQuestMilestone* next : m_milestones)
    {
        const float nextDay = float(next->GetDay());
        // Interpolates between the neighbouring milestones, starting from day 0 at height 0: with
        // day 3 at 100 and day 7 at 200, day 5 gives 100 + 100 * 2 / 4 = 150. The second condition
        // keeps equal days, or a milestone at day 0, from dividing by zero. Past the last
        // milestone the bar stays at its height.
        if (nextDay >= float(days) && nextDay > day)
            return height + (next->positionY() - height) * (float(days) - day) / (nextDay - day);
        day = nextDay;
        height = next->positionY();
    }
    return height;
}

void DailyQuestDialog::ShowProgress()
{
    const float height = GetHeight(DailyQuest().GetCurrentProgress());
    m_labelProgress->setString(std::to_string(DailyQuest().GetCurrentProgress()));
    m_spriteBar->setVisible(height > 0);
    m_spriteBar->setPreferredSize({m_spriteBar->contentSize().width, height});
    m_nodeDay->setPositionY(std::max(height, m_nodeDay->contentSize().height / 3)); // not below the bar
}

void DailyQuestDialog::GrowProgress()
{
    // Has to come first, as the blink copies the bar's new size.
    ShowProgress();
    motion::Bump(m_nodeDay, 1.5f, 0.15f, 0.3f);
    m_spriteBlink->setPreferredSize(m_spriteBar->contentSize());
    m_spriteBlink->setVisible(true);
    m_spriteBlink->setOpacity(255);
    m_spriteBlink->runAction(Sequence::create(FadeOut::create(0.6f), Hide::create()));
}

// Collecting

void DailyQuestDialog::OnCollect()
{
    if (m_isCollecting)
        return;
    // Set before the request, so that an update signalled from within it is already ignored.
    m_isCollecting = true;
    DailyQuest().FarmDailyQuest();
    if (!DailyQuest().IsFarmed())
    {
        // Cleared before Update, which would otherwise return at once and leave the old state on
        // screen.
        m_isCollecting = false;
        return Update();
    }
    EnableCollecting(false);

    // Only an exact match counts, so a day between two milestones reveals nothing and the prizes
    // leave sooner.
    const auto reached =
        std::ranges::find(m_milestones, DailyQuest().GetCurrentProgress(), &DailyQuestMilestone::GetDay);
    if (reached != m_milestones.end())
    {
        DailyQuestMilestone* milestone = *reached;
        m_connections.AddConnection(DailyQuest().GetOnFarmRewardConnection().Connect(
            [milestone](const std::vector<Gift>& gifts) { milestone->Reveal(gifts); }));
        runAction(After(1, [milestone] { milestone->SetReceived(true); }));
    }
    m_prizes.front()->FlyTo(m_nodeDay->toWorld({}), 0);
    runAction(After(0.5f, [this] { GrowProgress(); }));
    // The prizes wait longer when a milestone has something to reveal. Without one, three gifts
    // leave at 1, 1.1 and 1.2 seconds, delay ends at 1.3, and the window closes at 1.9.
    float delay = reached != m_milestones.end() ? 2.5f : 1;
    const Vec2 home{0, Director::instance().visibleSize().height};
    for (DailyQuestPrize* prize : m_prizes | std::views::drop(1))
        prize->FlyTo(home, std::exchange(delay, delay + c_betweenPrizes));
    runAction(After(delay + 0.6f, [this] { Close(); }));
}

bool DailyQuestDialog::ShowHint(const Touch* touch)
{
    const auto show = [&](const auto& rewards) {
        const auto touched =
            std::ranges::find_if(rewards, [=](const auto* reward) { return reward->IsTouched(touch); });
        // Empty both when nothing is touched and when the touched reward has no hint; either way
        // the touch is refused.
        const std::string hint = touched != rewards.end() ? (*touched)->GetHint() : "";
        if (hint.empty())
            return false;
        m_hint->SetString(hint);
        const Size& room = (*touched)->contentSize();
        m_hint->setAnchor({0, 0.5f}); // beside the reward
        // The middle of the reward's right edge goes through world coordinates, because the reward
        // and the hint may have different parents.
        m_hint->setPosition(m_hint->parent()->toNode((*touched)->toWorld({room.width, room.height / 2})));
        m_hint->setVisible(true);
        return true;
    };
    // Prizes are tried only if no milestone gave a hint.
    return show(m_milestones) || show(m_prizes);
}
