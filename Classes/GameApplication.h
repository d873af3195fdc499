#pragma once

#include "engine/scene/Director.h"

/// The application object: brings the game up, and takes it to the background and back. Holds no game state.
class GameApplication final : public engine::Application
{
public:
    GameApplication();

    /// Tells the engine in which folders layouts, models and particles lie. Call it before anything is loaded.
    static void SetSearchPaths();

    bool onLaunched() override;
    void onEnteredBackground() override;
    void onWillEnterForeground() override;

private:
    void RunLogic();
    void Start();

    bool m_started = false; // the splash scene was shown
};

/// Opens the window and sets the scale of the interface by its height.
void InitDirector();
