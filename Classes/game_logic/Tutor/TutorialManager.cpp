/*
 * Walks the player through the chain of tutorial steps. The server's progress comes in by
 * OnGotGameInfo, which starts the first step not yet done; its scenario runs in m_player, and when
 * that ends OnStepFinished sends the step's id and starts the next, until Complete sends the final
 * progress. Conditions are checked only once the game is ready, and a failed check gives the
 * tutorial up. m_progress and m_paused decide together whether a step may start.
 */
#include "game_logic/Tutor/TutorialManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "dialogs/vorlaith/tutorial/AdviserDialog.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/TutorialArrow.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/TutorialLib.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"
#include "utils/StatManager.h"

#include <set>

namespace tutor
{
namespace
{
constexpr const char* c_category = "TUTOR";
constexpr const char* c_setTutor = "setTutor";
} // namespace

bool Enabled()
{
    const auto* tutorial = Sl::TryGet<TutorialManager>();
    return tutorial && !tutorial->IsFinished();
}

void Pause()
{
    if (Enabled())
        Tutorial().PauseTutorial();
}

void Resume()
{
    if (Enabled())
        Tutorial().ResumeTutorial();
}

TutorialManager::TutorialManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    // m_player is a member, so these two connections need no holder; those to signals outside the
    // manager are kept in m_connections.
    m_player.GetFinishedSignal().Connect([this] { OnStepFinished(); });
    m_player.GetEventCompletedSignal().Connect([this](const EventBase& event) {
        gc()->GetStatManager()->Event("tutorial", {{"cmd", "eventDone"},
                                                   {"eventId", std::to_string(event.GetId())},
                                                   {"stepId", m_stepKey},
                                                   {"key", event.GetKey()}});
    });

    m_connections.AddConnection(gc()->GetGotGameInfoSignal().Connect([this] { OnGotGameInfo(); }));
    m_connections.AddConnection(EventBus::Instance()->m_gameReady.Connect([this] { OnGameReady(); }));
    m_subscriptions.Add(c_setTutor,
                        [](const JsonValue&) { LoggerDoLog(ILogger::Debug, c_category, "OnSent Progress"); });
}

TutorialManager::~TutorialManager()
{
    HideAdviser();
    HideArrow();
}

// Steps

void TutorialManager::OnGotGameInfo()
{
    const int told = int(std::min<int64_t>(gc()->GetGameInfo().GetTutorProgress(), c_lastStep));
    if (m_hasGivenUp && told < c_lastStep) // the reload came before the server knew
        return Complete();
    const bool advanced = told > m_progress;
    // Progress doesn't go back here: with 5 done and 3 told it stays 5, and a step that is playing
    // is left alone.
    m_progress = std::max(m_progress, told);
    if (advanced || m_player.IsFinished())
        Start();
    // Start does nothing at the final progress, so the table is told here.
    if (advanced && IsFinished())
        TutorialTable().SetTutorialIsFinished();
}

void TutorialManager::OnGameReady()
{
    // A step that began before the game was ready skipped its conditions, so they are checked now.
    if (!std::exchange(m_gameReady, true) && IsRunning())
        CheckConditions();
}

void TutorialManager::Start()
{
    if (!IsRunning())
        return;
    const Lib::TutorialStep* step = FindNextStep();
    if (!step)
        return Complete();

    m_stepKey = step->key;
    if (m_gameReady && !CheckConditions())
        return;
    Report("stepStart");
    m_player.PlayScenario(Scenario::FromJson(step->params));
}

const Lib::TutorialStep* TutorialManager::FindNextStep() const
{
    std::set<const Lib::TutorialStep*> seen; // the chain may run in a circle
    for (const Lib::TutorialStep* step = &TutorialTable().GetStep(""); seen.insert(step).second;
         step = &TutorialTable().GetStep(step->next))
    {
        // Goes by id, not by place in the chain: with ids 10, 30, 20 and a progress of 30, the
        // last step isn't played.
        if (step->id > m_progress)
            return step;
        if (step->next.empty())
            break;
    }
    return nullptr;
}

bool TutorialManager::CheckConditions()
{
    if (TutorialTable().GetStep(m_stepKey).conditions.MeetsRequirements())
        return true;
    Report("stepConditionFail");
    FinishTutorial();
    return false;
}

void TutorialManager::OnStepFinished()
{
    const int stepId = TutorialTable().GetStep(m_stepKey).id;
    if (!QX_ASSERT(!m_stepKey.empty(), "Invalid tutorial key!") || !QX_ASSERT(stepId > 0, "Invalid tutorial step!"))
        return;
    Report("stepDone");
    // The new progress has to be in place before Start, or FindNextStep would return the same step
    // again.
    SetTutorialProgress(stepId);
    Start();
}

void TutorialManager::SetTutorialProgress(int progress)
{
    LoggerDoLog(ILogger::Debug, c_category, "Send Progress = %d", progress);
    m_protocol->AddRequestToBatch(Args{{"progress", std::to_string(progress)}}, c_setTutor, c_setTutor, false);
    m_progress = progress;
}

void TutorialManager::Complete()
{
    SetTutorialProgress(c_lastStep);
    TutorialTable().SetTutorialIsFinished();
    EventBus::Instance()->m_tutorialFinished.Call();
}

void TutorialManager::FinishTutorial()
{
    m_player.StopPlayer();
    HideAdviser();
    HideArrow();
    Sl::Get<GuiAccessibilityManager>()->Reset();
    // Set before the reload, so that OnGotGameInfo answers an old progress by completing again.
    m_hasGivenUp = true;
    Complete();
    gc()->Recover(true);
}

void TutorialManager::Report(const char* command) const
{
    gc()->GetStatManager()->Event("tutorial", {{"cmd", command}, {"stepId", m_stepKey}});
}

// Pauses

void TutorialManager::PauseTutorial()
{
    if (IsFinished())
        return;
    m_paused = true;
    HideAdviser();
    HideArrow();
    // Fires no finished signal, so the step isn't counted as done and Start finds it again on
    // resuming.
    m_player.StopPlayer();
}

void TutorialManager::ResumeTutorial()
{
    if (IsFinished())
        return;
    m_paused = false;
    Start();
}

void TutorialManager::StopTutorial()
{
    PauseTutorial();
    m_helperPlayer.StopPlayer();
    // Back to unknown, so that no step starts until the server tells a progress, and even a lower
    // one than before is taken.
    m_progress = -1;
    m_gameReady = false;
}
} // namespace tutor

GAME_MANAGER(tutor::TutorialManager);
