#pragma once

namespace engine
{
class Scene;
}

/// Moves the player from one scene to the next. Found with Sl::Get.
class ChangeSceneManager
{
public:
    /// Replaces the running scene.
    bool TransitToScene(engine::Scene* scene);
    /// Brings the player home, after a sync of the player's state when asked for.
    bool TransitToHome(bool instant, bool animateGui, bool syncFirst);

    /// Whatever the next scene waits for is out of date.
    void ResetWaitForNextScene() {}
};
