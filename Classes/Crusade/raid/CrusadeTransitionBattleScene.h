#pragma once

#include "engine/scene/Scene.h"

class GameProtocol;

namespace engine
{
class ColorLayer;
}

/// The way out of a crusade's battle: the screen turns black until the server has booked the result, and clear again.
/// When the line is lost, or nothing comes for too long, the game starts anew.
class CrusadeTransitionBattleScene final : public engine::TransitionScene
{
public:
    static CrusadeTransitionBattleScene* create(float duration, engine::Scene* next, const GameProtocol* protocol);
    CrusadeTransitionBattleScene();
    ~CrusadeTransitionBattleScene() override;
    using TransitionScene::init;
    bool init(float duration, engine::Scene* next, const GameProtocol* protocol);

    void onEnter() override;
    void onExit() override;
    void update(float elapsed) override;

private:
    enum class State
    {
        Leaving, // the battle fades
        Waiting, // on a black screen
        Arriving,
        Disconnected // for good
    };

    bool HasNetworkError() const;
    void HideOut();
    bool TryShow();
    void Finish();
    void ShowDisconnect();

    State m_state = State::Leaving;
    const GameProtocol* m_protocol = nullptr;
    engine::ColorLayer* m_cover = nullptr; // a child
    float m_timeLeft = 0;                  // to wait for the server, in seconds
};
