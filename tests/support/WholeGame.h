#pragma once

#include "GameLine.h"
#include "Stage.h"

#include "account/GdprManager.h"
#include "engine/layout/Reader.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "map_layers/HomeScene.h"
#include "map_layers/SplashScene.h"

#include <cstdlib>

/// The game as it runs, with a server of its own that has all its files. Only the app around it is missing. Link the
/// game.
struct WholeGame
{
    /// The device is the folder in which the game may write, and where the server keeps its players; without one both
    /// are new. The content is what the server has. The player has agreed to the privacy policy.
    explicit WholeGame(const std::string& device = {}, const std::string& content = std::getenv("QZK_CONTENT"))
        : stage({1366, 768}),
          line(ServerOptions(device, content), device)
    {
        engine::Reader::resolutionScale = 1;
        GameController::init();
        Sl::Get<GdprManager>()->SetConsent(true);
    }
    ~WholeGame()
    {
        stage.scene().removeAllChildren();
        engine::Director::instance().replaceScene(&stage.scene());
        stage.step();
        GameController::destroy();
    }

    /// Frames until it has happened; false when it doesn't.
    template <class Done>
    bool Play(Done done)
    {
        return PumpUntil([this] { stage.step(1, 0.05); }, done);
    }

    void Wait(double seconds) { stage.step(int(seconds * 10), 0.1); }

    bool IsHome() const { return dynamic_cast<HomeScene*>(engine::Director::instance().runningScene()); }

    void Start()
    {
        engine::Director::instance().replaceScene(SplashScene::create(false));
        gc()->Start();
    }

    /// From the first frame to the village.
    bool ComeHome()
    {
        Start();
        return Play([this] { return IsHome(); });
    }

    Stage stage;
    GameLine line;

private:
    static server::GameServer::Options ServerOptions(const std::string& device, const std::string& content)
    {
        server::GameServer::Options options;
        options.content = content;
        if (!device.empty())
            options.state = device + "/players.json";
        return options;
    }
};
