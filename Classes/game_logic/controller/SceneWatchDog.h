#pragma once

#include <string>

/// Leaves the life of a scene in the crash log. Every scene holds one, named after its class.
class SceneWatchDog
{
public:
    explicit SceneWatchDog(const std::string& name);
    ~SceneWatchDog();
    SceneWatchDog(const SceneWatchDog&) = delete;
    SceneWatchDog& operator=(const SceneWatchDog&) = delete;

    /// The scene is on screen.
    void OnTransitionDidFinish();

private:
    const std::string m_name;
};
