/*
 * Shows the clan's daily quest as a row of bars, one for each chest, or a stub until a status with
 * time left arrives. Opening the page asks for the status, and FillContent either builds the row
 * or lets AskAgain repeat the request at growing intervals. Once the row stands, a new status
 * rebuilds it only if the clan has more stars than the device remembers. CreateChests reads that
 * memory, writes the new count and hands the difference to AnimateStars. When the clock runs out,
 * UpdateTimer puts the page back to waiting.
 */
#include "dialogs/vorlaith/alliance/DailyMissionsDialog.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/alliance/DailyMissionRewardTooltip.h"
#include "dialogs/vorlaith/alliance/DailyMissionsRating.h"
#include "dialogs/vorlaith/alliance/DailyMissionsRules.h"
#include "dialogs/vorlaith/alliance/DailyProgress.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/files/Store.h"
#include "game_logic/alliance/ClanQuestManager.h"
#include "game_logic/controller/GameController.h"
#include "network/CredentialsManager.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

#include <algorithm>

CCB_CLASS(DailyMissionsDialog);

using std::to_string;

namespace
{
constexpr const char* c_clockTimer = "UpdateTimer";
constexpr const char* c_retryTimer = "DailyMissionsDialog::RequestQuestStatus";
constexpr float c_longestDelay = 12; // seconds
constexpr float c_largestScale = 1.25f;

// What the player has seen, on the device; the day names him
constexpr const char* c_seenStars = "prevClanDailyStars";
constexpr const char* c_seenDay = "prevClanDailyTimestamp";

void Report(const char* action)
{
    gc()->GetStatManager()->Event("DailyMissionsDialog", {{"info_action", action}});
}
} // namespace

DailyMissionsDialog* DailyMissionsDialog::CreateDialog()
{
    return Dialogs().Create<DailyMissionsDialog>("daily_missions_dialog.ccbi");
}

void DailyMissionsDialog::OnLoaded()
{
    UpdateLabel(m_labelRules, tr("T_BUTTON_RULES_QUEST"));
    UpdateLabel(m_labelRatings, tr("T_BUTTON_RATING_QUEST"));
    UpdateLabel(m_labelBattle, tr("T_BUTTON_FIGHT_QUEST"));
    m_labelRush->setString(tr("T_RUSHDAY_TEXT"));
    m_labelTimeCaption->setString(tr("T_CLAN_MISSION_TIMER"));
    m_labelCaption->setString(tr("T_CLAN_MISSION_TITLE"));
    m_labelLoading->setString(tr("T_LOADING"));
    m_rewardTooltip = DailyMissionRewardTooltip::Create();
    if (m_rewardTooltip)
    {
        m_rewardTooltip->SetBasePosition({0.5f, 1});
        addChild(m_rewardTooltip);
    }
    // A status that comes while the page is hidden is left alone; OnAdded fills the page when it
    // is next shown.
    m_newStatus = ClanQuest().GetStatusSignal().Connect([this] {
        if (isRunning()) // what nobody sees doesn't count as seen
            FillContent();
    });
    LootboxButton::CreateInside(m_nodeLootbox.GetNode(), "clanQuest");
}

void DailyMissionsDialog::OnAdded()
{
    Report("open");
    // Must be set before FillContent: without it, that method would only look for new stars and
    // neither switch between stub and content nor build the row afresh.
    m_waits = true;
    m_retryDelay = 0;
    ClanQuest().RequestQuestStatus();
    FillContent();
}

void DailyMissionsDialog::FillContent()
{
    // With exactly 0 seconds left the quest no longer counts as running here, while UpdateTimer
    // still shows the zero and ends the quest only below it.
    const bool isRunning = ClanQuest().IsLoaded() && ClanQuest().GetTimeLeft() > 0;
    if (!m_waits)
    {
        // CreateChests stores the new count, so the same status coming again doesn't rebuild the
        // row or restart its animations.
        if (isRunning && ClanQuest().GetClanStars() > engine::store::get(c_seenStars, 0))
            CreateChests(); // somebody has just won stars
        return;
    }
    m_waits = !isRunning;
    m_nodeContent->setVisible(!m_waits);
    m_nodeStub->setVisible(m_waits);
    if (m_waits)
        return AskAgain();
    unschedule(c_retryTimer);
    CreateChests();
}

/// The server may still be in the old day, or an answer may get lost.
void DailyMissionsDialog::AskAgain()
{
    // FillContent may get here with each status that has no time left; the check keeps a single
    // request pending, however many come.
    if (!m_waits || isScheduled(c_retryTimer))
        return;
    scheduleOnce(
        [this](float) {
            ClanQuest().RequestQuestStatus();
            // Goes through a timer of its own, so that AskAgain runs outside the callback of
            // c_retryTimer, the very key that it checks and schedules again.
            scheduleOnce([this](float) { AskAgain(); }, 0, "DailyMissionsDialog::AskAgain");
        },
        m_retryDelay, c_retryTimer);
    // The requests wait 0, 2, 4, 6, 8, 10 and then 12 seconds each time. OnAdded and the end of a
    // quest start the row from 0 again.
    m_retryDelay = std::min(m_retryDelay + 2, c_longestDelay);
}

void DailyMissionsDialog::CreateChests()
{
    m_nodeScroll->removeAllChildren();
    m_nodeRush->setVisible(ClanQuest().IsStarsRush());
    const std::vector<Lib::ClanChestStars> chests = ClanQuest().GetChestStars();
    std::vector<DailyProgress*> bars;
    std::vector<int> widths;
    std::vector<int> chestIds;
    Layout::StackLayoutFree row;
    row.SetRegularOffset(15 * utils::GetResolutionScale(), 0);
    row.SetAlign(Layout::VAlign::Bottom);
    for (size_t i = 0; i < chests.size(); ++i)
    {
        auto* bar = Dialogs().Create<DailyProgress>("daily_progress.ccbi");
        // A bar that can't be made is left out of all three lists, which keeps them in step: the
        // same index means the same chest in `bars`, `widths` and `chestIds`.
        if (!bar)
            continue;
        m_nodeScroll->addChild(bar);
        row.AddItem(bar);
        // The maximum goes first, as SetReward already writes it on the bar.
        bar->SetMax(chests[i].stars);
        bar->SetReward(int(i) + 1, ClanQuest().IsEpicRush() && i + 1 == chests.size());
        bars.push_back(bar);
        widths.push_back(chests[i].stars);
        chestIds.push_back(chests[i].chestId);
    }
    row.DoLayout();
    m_nodeScroll->setContentSize(row.GetSize());
    // Fits the row to the width of its container but doesn't blow it up beyond the limit: in a
    // container of 1000, a row of 1250 is scaled by 0.8, and one of 500 by 1.25, not 2.
    m_nodeScroll->setScale(std::min(c_largestScale, m_nodeScrollContainer->contentSize().width / row.GetSize().width));

    const int stars = ClanQuest().GetClanStars();
    // User and end of the quest together make the key, so another account on the device, or the
    // next quest, starts from 0 seen stars.
    const std::string day =
        CredentialsManager::Instance()->GetUserId() + " " + to_string(ClanQuest().GetTimestampEnd());
    const int seen = engine::store::get(c_seenDay, "") == day ? engine::store::get(c_seenStars, 0) : 0;
    engine::store::set(c_seenDay, day);
    engine::store::set(c_seenStars, stars);
    // With 10 seen and 25 now, 10 stand at once and 15 are animated. With 50 seen and 30 now, 30
    // stand and nothing moves.
    AnimateStars(std::min(seen, stars), std::max(stars - seen, 0), bars, widths); // he may have seen another clan's

    if (m_rewardTooltip)
    {
        const engine::Vec2 corner(m_nodeScrollContainer->contentSize());
        m_rewardTooltip->SetBoundaries(m_nodeScrollContainer->toWorld({}), m_nodeScrollContainer->toWorld(corner));
        // The bars of the former row are gone, so their listeners must go before the new ones are
        // added.
        m_rewardTooltip->ClearListeners();
        for (size_t i = 0; i < bars.size(); ++i)
            m_rewardTooltip->AddTooptipNode(chestIds[i], bars[i], true);
    }
    UpdateTimer();
    schedule([this](float) { UpdateTimer(); }, c_clockTimer, 0.2f);
}

/// What the player has seen is there at once; the new stars fill one bar after another.
void DailyMissionsDialog::AnimateStars(int seen, int added, const std::vector<DailyProgress*>& bars,
                                       const std::vector<int>& widths)
{
    float delay = 0;
    int before = 0; // in the bars passed
    for (size_t i = 0; i < bars.size(); ++i)
    {
        DailyProgress* bar = bars[i];
        // The stars that are left for this bar. With widths 10, 20 and 30, 5 seen and 20 added, it
        // is 25, 15 and -5: the first bar goes from 5 to 10, the second from 0 to 15, and the
        // third stays empty.
        const int total = seen + added - before;
        const bool isLast = i + 1 == bars.size();
        // Active are the last bar and the furthest one that is full: with those 25 stars the
        // first, with 30 the second. The test for the last bar comes first and keeps `widths[i +
        // 1]` within the list.
        bar->SetActive(isLast || (total >= widths[i] && total - widths[i] < widths[i + 1]));
        const int shown = std::clamp(seen - before, 0, widths[i]);
        const int target = std::clamp(total, 0, widths[i]);
        if (shown > 0)
            bar->SetProgressInstant(shown);
        if (target > shown)
        {
            // Each bar starts when the one before it has finished. Bars with nothing to add don't
            // lengthen the delay.
            bar->runAction(motion::After(delay, [bar, target] { bar->SetProgress(target); }));
            delay += bar->GetFillTime();
        }
        before += widths[i];
    }
}

void DailyMissionsDialog::UpdateTimer()
{
    const int64_t left = ClanQuest().GetTimeLeft();
    if (left >= 0)
        return m_labelTimer->setString(utils::timeFormat::formatTimeHMS(left));
    // The clock stops first, so that the message below comes once and not at each tick. Then the
    // page waits again, which makes FillContent show the stub and ask for the next quest.
    unschedule(c_clockTimer);
    m_waits = true;
    m_retryDelay = 0;
    FillContent();
    Tell(tr("T_ERROR_WINDOW"), tr("T_POPUP_DAILYQUEST_FORCE_END"), tr("T_OK_GOOD"));
}

void DailyMissionsDialog::OnRules()
{
    DailyMissionsRules::ShowDialog();
    Report("rules");
}

void DailyMissionsDialog::OnRatings()
{
    DailyMissionsRating::ShowDialog();
    Report("ratings");
}

void DailyMissionsDialog::OnBattle()
{
    PvpPveDialog::ShowDialog("DailyMissionsDialog");
    Report("battle");
}
