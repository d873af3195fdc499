#include "Bench.h"
#include "GameApplication.h"
#include "SdlPeer.h"
#include "account/GdprManager.h"
#include "common/network/Http.h"
#include "common/utils/Config.h"
#include "dialogs/vorlaith/army/ArmyAdditionalUnitsDialog.h"
#include "dialogs/vorlaith/army/ArmyBoostConfirm.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/research/ForgeDialog.h"
#include "dialogs/vorlaith/research/ResearchDialog.h"
#include "dialogs/vorlaith/shop/BuyResourceDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"
#include "engine/base/Random.h"
#include "engine/files/Files.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "map_layers/home/HomeMapLayer.h"
#include "network/CredentialsManager.h"
#include "server/GameServer.h"
#include "server/calls/Calls.h"
#include "tests/support/TemporaryFolder.h"
#include "utils/QXLoggerIniter.h"

#include "schemas/objects_generated.h"

#include <thread>

using namespace engine;

namespace
{
constexpr int c_width = 1366;
constexpr int c_height = 768;
constexpr int c_objects = 500;
constexpr int c_people = 100;
constexpr int c_meanPictureSize = 16; // pixels, with the whole village in view
constexpr float c_frame = 1.0f / 60;

/// The real game at home, as the largest player, with all of the village in view.
class Game
{
public:
    Game()
    {
        Director::instance().view().open({.name = "bench", .width = c_width, .height = c_height});
        files::setWritablePath(m_device.path());
        config::Set("server.endpoint", m_server.Endpoint());
        LoggerCreate(m_log);
        m_application = std::make_unique<GameApplication>();
        GameApplication::SetSearchPaths();
        GameController::init();
        Http::Init();
        Http::SetTrustFile(m_server.CaFile());
        CredentialsManager::Instance()->SetCredentials(m_player.userId, m_player.authKey, m_player.password);
        Sl::Get<GdprManager>()->SetConsent(true);
        Until([] {
            return Sl::Get<HomeMapController>()->GetHomeSceneState() == HomeMapController::HomeSceneState::Shown;
        });
    }

    ~Game()
    {
        Director::instance().enterBackground();
        Director::instance().close();
        GameController::destroy();
        Director::instance().view().close();
    }

    /// With copies of his buildings, anywhere; and with people who walk in circles, beside those he has.
    void Fill(size_t objects, int people)
    {
        m_server.WithPlayer(m_player.userId, [&](server::Turn& turn) {
            std::vector<server::Building>& buildings = turn.player.buildings;
            for (server::Building& building : buildings)
                building.stateTimestamp = turn.now - 24 * 3600; // the mines are full, and say so
            for (size_t i = 0; buildings.size() < objects; ++i)
            {
                server::Building copy = buildings[i];
                copy.id = 5000 + int(buildings.size());
                copy.x = int(AnyPlace());
                copy.y = int(AnyPlace());
                if (copy.typeId != BuildingTypes::c_castle && !turn.game.data.Building(copy.typeId)->IsRegion())
                    buildings.push_back(copy);
            }
        });
        gc()->RequestBuildings();
        Until([&] { return gc()->GetHomeMap()->GetBuildings().size() >= objects; });

        while (int(m_walkers.size()) < people)
        {
            const auto walker = std::make_shared<GameUnit>(500 + int(m_walkers.size() % 4), 0);
            walker->SetServerId(1'000'000 + int(m_walkers.size()));
            walker->SetIsoPos({AnyPlace(), AnyPlace()});
            walker->SetDirection(Vec2(1, 0).rotated(random::unit() * 7));
            walker->SetState(Lib::ObjectState::Moving, 0);
            gc()->GetHomeMap()->AddObject(m_walkers.emplace_back(walker));
        }

        HomeMapLayer& layer = *gc()->GetHomeMapLayer();
        layer.setScale(layer.minScale());
        layer.LookAtIso({31, 31});
        layer.HideBound();
    }

    void Frame()
    {
        GameCore::Map& map = *gc()->GetHomeMap();
        for (const auto& walker : m_walkers)
        {
            walker->SetDirection(walker->GetDirection().rotated(c_frame / 2));
            map.ModifyUnit(walker.get()).SetIsoPos(walker->GetIsoPos() + walker->GetDirection() * c_frame);
        }
        Director::instance().step(c_frame);
        glFinish();
    }

    /// Takes a level from the first building of a type, so that it has a next one.
    void Demote(int typeId)
    {
        const int id = Sl::Get<BuildingManager>()->GetBuildingServerId(typeId);
        int level = 0;
        m_server.WithPlayer(m_player.userId, [&](server::Turn& turn) {
            level = --std::ranges::find(turn.player.buildings, id, &server::Building::id)->level;
        });
        gc()->RequestBuildings();
        Until([&] { return FindHomeBuilding(id)->GetLevel() == level; });
    }

    /// This thread's CPU seconds from the call that a tap makes to the end of the first frame that shows the window.
    double Open(const std::function<CCBLayer*()>& show)
    {
        const double start = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
        const RefPtr<CCBLayer> window = show();
        for (int frames = 0; !window || !window->isRunning(); ++frames)
        {
            if (frames > 2)
                throw std::runtime_error("A window didn't open");
            Frame();
        }
        const double used = CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - start;
        Dialogs().CloseAllDialogs();
        Frame();
        return used;
    }

private:
    static float AnyPlace() { return 4 + random::unit() * 52; }

    void Until(const std::function<bool()>& holds)
    {
        for (int frames = 0; !holds(); ++frames)
        {
            if (frames > 5000)
                throw std::runtime_error("The village didn't come");
            Director::instance().step(c_frame);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }

    TemporaryFolder m_device;
    server::GameServer m_server{{.content = files::packagePath()}};
    const server::Credentials m_player = m_server.AddPlayer("largest");
    QXLoggerIniter m_log;
    std::unique_ptr<GameApplication> m_application;
    std::vector<std::shared_ptr<GameUnit>> m_walkers;
};

struct Figures
{
    double frame = 0;
    double frameOfFourTimes = 0;
    double frameOfPeer = 0;
    FrameStatistics drawn;
};

Figures Measure()
{
    Figures figures;
    random::seed(15);
    {
        Game game;
        game.Fill(c_objects, c_people);
        figures.frame = CostOfFrame([&] { game.Frame(); });
        figures.drawn = Director::instance().renderer().statistics();
        game.Fill(4 * c_objects, 4 * c_people);
        figures.frameOfFourTimes = CostOfFrame([&] { game.Frame(); });
    }

    figures.frameOfPeer = SdlPeer(c_width, c_height, c_meanPictureSize).CostOfDrawing(figures.drawn.vertices / 4);
    return figures;
}

/// In frames of the village.
struct WindowFigures
{
    double slowest = 0;
    double slowestFirstTime = 0; // with the files and glyphs that it is the first to need
};

WindowFigures MeasureWindows()
{
    random::seed(15);
    Game game;
    game.Fill(c_objects, c_people);
    const auto first = [](int typeId) {
        return FindHomeBuilding(Sl::Get<BuildingManager>()->GetBuildingServerId(typeId));
    };
    const auto upgrade = [&](int typeId) {
        return [&, typeId] { return UpgradeDialog::ShowUpgradeDialog(first(typeId), DialogAction::None); };
    };
    const auto shop = [](ShopTab tab) { return [=] { return Shop2Dialog::ShowShopDialog("bench", tab); }; };
    game.Demote(BuildingTypes::c_wall);
    game.Demote(BuildingTypes::c_castle);

    // Without those that sell for money: they need the store of the Java side.
    const std::pair<const char*, std::function<CCBLayer*()>> windows[] = {
        {"shop", shop(ShopTab::Main)},
        {"resources", shop(ShopTab::Resources)},
        {"economy", shop(ShopTab::Economy)},
        {"decor", shop(ShopTab::Decor)},
        {"army buildings", shop(ShopTab::Army)},
        {"defence", shop(ShopTab::Defence)},
        {"shields", shop(ShopTab::Shields)},
        {"shortfall",
         [] {
             return BuyResourceDialog::ShowDialog([] {}, {{c_resourceGold, 5000}},
                                                  WantedContentPacker::Create(WantedActionType::ResearchUnit, 1, 1));
         }},
        {"army", [] { return ArmyControlDialog::Show("bench"); }},
        {"extra units", ArmyAdditionalUnitsDialog::Show},
        {"army boost", ArmyBoostConfirm::Show},
        {"castle upgrade", upgrade(BuildingTypes::c_castle)},
        {"wall upgrade", upgrade(BuildingTypes::c_wall)},
        {"castle info", [&] { return InfoGameObjectDialog::ShowBuildingInfo(first(BuildingTypes::c_castle), true); }},
        {"unit info", [] { return InfoGameObjectDialog::ShowUnitInfo(2, 1, false, true, false); }},
        {"forge", [&] { return ForgeDialog::ShowDialog(first(BuildingTypes::c_forge)); }},
        {"research", [&] { return ResearchDialog::ShowDialog(first(BuildingTypes::c_forge), 2, ResearchType::Unit); }},
    };

    WindowFigures figures;
    const double frame = CostOfFrame([&] { game.Frame(); });
    for (const auto& [name, show] : windows)
    {
        const double firstTime = game.Open(show) / frame;
        double best = firstTime;
        for (int round = 0; round < 5; ++round)
            best = std::min(best, game.Open(show) / frame);
        std::fprintf(stderr, "window %s: %.1f frames, %.1f the first time\n", name, best, firstTime);
        figures = {std::max(figures.slowest, best), std::max(figures.slowestFirstTime, firstTime)};
    }
    return figures;
}

const WindowFigures& Windows()
{
    static const WindowFigures figures = MeasureWindows();
    return figures;
}

const Figures& Home()
{
    static const Figures figures = Measure();
    return figures;
}
} // namespace

int main(int argc, char** argv)
{
    setenv("LP_NUM_THREADS", "2", 1); // the software driver's pixels are not this thread's work
    return BenchMain(argc, argv,
                     {{"home_frame", "x_sdl", [] { return Home().frame / Home().frameOfPeer; }},
                      {"home_frame_time", "ms", [] { return Home().frame * 1000; }},
                      {"home_pictures", "quads", [] { return Home().drawn.vertices / 4.0; }},
                      {"home_draws", "calls", [] { return double(Home().drawn.drawCalls); }},
                      {"home_growth", "x", [] { return Home().frameOfFourTimes / Home().frame; }},
                      {"window_slowest", "x_frame", [] { return Windows().slowest; }},
                      {"window_first_time", "x_frame", [] { return Windows().slowestFirstTime; }}});
}
