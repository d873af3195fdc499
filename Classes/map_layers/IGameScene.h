#pragma once

class IGameGui;
class IGameMap;

/// What the scenes of the game have in common: a GUI above a map.
class IGameScene
{
public:
    virtual ~IGameScene() = default;
    // Null when the scene has none.
    virtual IGameGui* GetGui() = 0;
    virtual IGameMap* GetMap() = 0;
    /// Called on both scenes at the moment when a transition passes from one to the next.
    virtual void TransitionSceneSwitch() {}
};
