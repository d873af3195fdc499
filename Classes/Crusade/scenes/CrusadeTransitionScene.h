#pragma once

#include "common/utils/Signals.h"
#include "engine/scene/Scene.h"

#include <functional>
#include <random>
#include <string>
#include <vector>

namespace GameControllerType
{
enum class DisconnectedReason : int;
}

/// The way between the village, the crusade's map and an island: clouds close in, the next scene is made behind them,
/// and they part. Meanwhile no touch reaches anything. Made by ChangeSceneManager only.
class CrusadeTransitionScene final : public engine::TransitionScene
{
public:
    // Without clouds the screen turns black. With the entry animation the player flies down to the target.
    static CrusadeTransitionScene* CreateToPreBattle(int islandId, bool withClouds, bool animateEntry);
    static CrusadeTransitionScene* CreateToCrusade(bool withClouds, bool animateEntry);
    static CrusadeTransitionScene* CreateToHome();

    CrusadeTransitionScene();
    ~CrusadeTransitionScene() override;

    void onEnter() override;
    void onExit() override;

private:
    enum class Type
    {
        ToPreBattle,
        ToCrusade,
        ToHome
    };
    struct CloudKind
    {
        const char* picture;
        uint8_t opacity;
        float time; // in, and out
        float rest; // longer than others before it leaves
    };
    struct Cloud
    {
        engine::Node* node; // a child
        const CloudKind* kind;
    };

    static CrusadeTransitionScene* Make(Type type, int islandId, bool withClouds, bool animateEntry);

    // What it waits for: the cover, the pictures, and the state of the crusade at the first visit.
    void LoadAtlasses();
    void OnAtlasLoaded(const std::string& file);
    void AwaitCrusadeInfo();
    void OnReady();

    void CreateClouds();
    void CreateCloud(const CloudKind& kind, const engine::Vec2& place);
    void ClearClouds();
    int Roll(int sides) { return int(m_random() % unsigned(sides)); }

    void CreateNextScene();
    engine::Scene* CreateTarget() const;
    void TakeOldSceneOff();

    void OnDisconnect(GameControllerType::DisconnectedReason reason, const std::function<void()>& then);
    void OnError();
    void DropTransition();

    Type m_type = Type::ToHome;
    int m_islandId = 0;
    bool m_withClouds = true;
    bool m_animateEntry = true;

    std::vector<std::string> m_atlases; // still to come
    bool m_isCovered = false;
    bool m_awaitsCrusadeInfo = false;
    bool m_isOver = false; // the next scene was made, or won't be

    std::minstd_rand m_random{1};    // the same clouds each time
    engine::Node* m_cover = nullptr; // a child
    std::vector<Cloud> m_clouds;

    ScopedConnection m_atlasConnection;
    ScopedConnection m_disconnectConnection;
    ConnectionContainer m_infoConnections;
};
