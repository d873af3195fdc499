#pragma once

/// Keeps the alliance's calls for help on show while a home scene lives. The home scene holds one.
class HomeSceneLifeHandler
{
public:
    HomeSceneLifeHandler();
    ~HomeSceneLifeHandler();
    HomeSceneLifeHandler(const HomeSceneLifeHandler&) = delete;
    HomeSceneLifeHandler& operator=(const HomeSceneLifeHandler&) = delete;
};
