/*
 * Turns the quest's state into one number, -1 once the reward is taken and otherwise the streak
 * from 0 to 3, and touches the animations only when that number changes. The manager's signal
 * leads to Update, while the general interface signal only sets the caption again.
 */
#include "dialogs/vorlaith/daily_quest/DailyQuestGUI.h"

#include "dialogs/vorlaith/daily_quest/DailyQuestDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/daily_quest/DailyQuestManager.h"

CCB_CLASS(DailyQuestGUI);

namespace
{
constexpr int c_fullStreak = 3;
constexpr float c_frameRate = 30;

// Sets of states.
enum Container : int
{
    // The values go to SetMulti as indices, so their order has to match the model's sets.
    Appearing,
    Leaving
};
enum Swords : int
{
    Counted,
    Full
};

void Play(RSX::MultiStateNode& node, int set, bool loop = false)
{
    node.SetMulti(set);
    node.Play(0, RSX::StateNode::c_lastState, loop, c_frameRate);
}
} // namespace

DailyQuestGUI* DailyQuestGUI::Create()
{
    return Dialogs().CreatePart<DailyQuestGUI>("Dialogs/DailyQuest/DailyQuestGUI.rsa", "DailyQuestGUI");
}

void DailyQuestGUI::OnStarted()
{
    m_connections.AddConnection(DailyQuest().GetUpdateConnection().Connect([this] { Update(); }));
    const auto translate = [this] { m_labelCaption->setString(tr("T_DAILY_QUEST_HOME")); };
    m_connections.AddConnection(gc()->GetGuiUpdateSignal().Connect(translate));
    Update();
}

void DailyQuestGUI::Update()
{
    const DailyQuestManager& quest = DailyQuest();
    const int streak = quest.IsFarmed() ? -1 : std::clamp(quest.GetCurrentWinStreak(), 0, c_fullStreak);
    const int before = std::exchange(m_shownStreak, streak);
    // A quest already farmed at the start equals the initial -1, so no leaving is played.
    if (before == streak)
        return;
    if (streak < 0)
        return Play(*m_stateContainer, Leaving);
    // Goes on without returning, since the swords still need their state.
    if (before < 0)
        Play(*m_stateContainer, Appearing);
    if (streak == c_fullStreak)
        return Play(*m_stateSwords, Full, true);
    m_stateSwords->SetMulti(Counted);
    // A still state, not an animation: streak 2 selects state 2.
    m_stateSwords->SetState(streak);
}

void DailyQuestGUI::OnButton()
{
    DailyQuestDialog::Show();
}
