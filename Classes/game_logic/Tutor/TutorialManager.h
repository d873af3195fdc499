#pragma once

#include "common/utils/MasterSLocator.h"
#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "game_logic/Tutor/Scenario.h"
#include "game_logic/Tutor/ScenarioWords.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "network/Subscriptions.h"

namespace engine
{
class Node;
}

namespace Lib
{
struct TutorialStep;
}

namespace tutor
{
class AdviserDialog;
class TutorialArrow;

/// A point by the screen's edges or middle.
struct ScreenPlace
{
    AnchorVertical vertical = AnchorVertical::Center;
    AnchorHorizontal horizontal = AnchorHorizontal::Center;
    engine::Vec2 offset; // in layout units
};

/// Leads a new player through the steps of the design data's tutorial, each a scenario, and tells the server of every
/// step that is done. It owns the arrow and the adviser that scenarios speak through.
class TutorialManager
{
public:
    explicit TutorialManager(GameProtocol* protocol);
    ~TutorialManager();

    bool IsFinished() const { return m_progress >= c_lastStep; }
    bool IsPaused() const { return m_paused; }

    /// Takes the progress from the player's record.
    void OnGotGameInfo();

    /// Pauses the tutorial while a window of the system is up. On resuming, the step begins anew.
    void PauseTutorial();
    void ResumeTutorial();
    /// Pauses the tutorial before the game loads anew. It goes on when the server has told the progress again.
    void StopTutorial();

    /// Plays the scenarios that are no part of the tutorial.
    SMHPlayer& GetHelperPlayer() { return m_helperPlayer; }

    // The arrow stays until it is hidden or shown elsewhere.

    void ShowArrow(const ScreenPlace& place, ArrowDirection direction);
    /// Shows the arrow at an element, which it follows; the offset is from the element's origin. Does nothing while
    /// paused.
    void ShowArrow(const std::string& window, const std::string& element, const engine::Vec2& offset,
                   ArrowDirection direction);
    void HideArrow();

    /// Shows the adviser, with a button if there is a caption. A lock keeps touches from the game; without a button,
    /// any touch answers. Does nothing while paused.
    void ShowAdviser(const ScreenPlace& place, AdviserType type, const std::string& text, const std::string& caption,
                     bool lockScreen);
    void HideAdviser();
    /// Fired when the player has answered the adviser, who is gone by then.
    Connectable<>& GetAdviserClickedSignal() { return m_adviserClicked; }

    // Placing things

    enum class AdjustType
    {
        None,
        ScaleAndPosition,
        Position,
        Scale
    };

    /// The root of the GUI in the scene that is about to come, else in the active one; or null.
    static engine::Node* FindGuiRoot();
    static engine::Vec2 AlignToPos(const ScreenPlace& place);
    /// Makes up for the scales of all above the node, unless it stands on a map.
    static void AdjustNode(engine::Node& node, AdjustType type);
    /// Tells the player that a button is disabled. Called when he taps a grayed one.
    static void ShowDisabledMessage();

private:
    bool IsRunning() const { return m_progress >= 0 && !IsFinished() && !m_paused; }
    /// Plays the first step that isn't done.
    void Start();
    const Lib::TutorialStep* FindNextStep() const;
    /// False, after giving the tutorial up, when the village isn't as the step needs it.
    bool CheckConditions();
    void OnStepFinished();
    void OnGameReady();
    void SetTutorialProgress(int progress);
    void Complete();
    void FinishTutorial();
    void Report(const char* command) const;

    void PutArrow(engine::Node* parent, const engine::Vec2& position, ArrowDirection direction, AdjustType adjust);
    void OnAdviserClicked();

    GameProtocol* m_protocol;
    SMHPlayer m_player;
    SMHPlayer m_helperPlayer;
    std::string m_stepKey;
    int m_progress = -1; // the id of the last step done; negative while unknown
    bool m_paused = false;
    bool m_gameReady = false;
    bool m_hasGivenUp = false; // in this session
    engine::RefPtr<TutorialArrow> m_arrow;
    engine::RefPtr<AdviserDialog> m_adviser;
    SafeSignal<> m_adviserClicked;
    ConnectionContainer m_connections;
    Subscriptions m_subscriptions;
};
} // namespace tutor

inline tutor::TutorialManager& Tutorial()
{
    return *Sl::Get<tutor::TutorialManager>();
}
