#pragma once

class IGameGui;
class IGameMap;

/// What the scenes of the game have in common: a GUI above a map.
class IGameScene
{
public:
    virtual ~IGameScene() = default;
    /// Null without one, here and below.
    virtual IGameGui* GetGui() = 0;
    virtual IGameMap* GetMap() = 0;
    /// A transition passes from one scene to the next: both are told at that moment.
    virtual void TransitionSceneSwitch() {}
};
