#include "map_layers/battle/BattleScene.h"

#include "common/utils/Logger.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/battle/BattleGuiLayer.h"
#include "dialogs/vorlaith/battle/WaitForBattleDialog.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/BattleInfo.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "map_layers/battle/BattleMapLayer.h"
#include "map_layers/battle/ReplayLayer.h"

namespace
{
constexpr const char* c_music = "music/battle.mp3";

/// It goes on from one opponent to the next.
void StartBattleMusic()
{
    const SoundHelper::Handle sound = SoundHelper::GetDension();
    if (sound->GetMusicFilename() == c_music)
        return;
    sound->SetMusic(c_music);
    sound->PlaySound("sound/BattleStart.mp3", false, sound->GetMusicVolume() > 0 ? 1 : 0.6f);
}
} // namespace

BattleSceneBase::BattleSceneBase(const char* name, std::shared_ptr<IBattleWrapper> battle)
    : GameScene(name),
      m_battle(std::move(battle))
{
}

BattleSceneBase::~BattleSceneBase()
{
    if (gc()) // a scene may outlive the game
        m_battle->Attach();
}

void BattleSceneBase::OnReady(bool covered)
{
    BattleGuiLayer* gui = BattleGuiLayer::Create();
    if (gui)
        PrepareGui(*gui);
    AddGui(gui);
    if (WaitForBattleDialog* cover = covered ? WaitForBattleDialog::CreateForBattle(m_battle) : nullptr)
        addChild(cover, 2);
    SetMap(CreateMap(gui));
}

void BattleSceneBase::TransitionSceneSwitch()
{
    if (std::exchange(m_switched, true))
    {
        AddGui(nullptr); // first: the tutorial then notes what the map shows
        SetMap(nullptr);
        return removeAllChildren();
    }
    if (!GetMap())
        OnReady();
    AnnounceGui(); // last: the tutorial then looks for the map
}

// A battle

BattleScene* BattleScene::createWithMap(const std::shared_ptr<IBattleWrapper>& battle, GameProtocol* protocol,
                                        bool defence)
{
    if (!battle)
        return nullptr;
    LoggerDoLog(ILogger::Debug, "BattleScene", "creating battle with id %s, defender id %s",
                battle->GetInfo().battleId.c_str(), battle->GetInfo().defender.id.c_str());
    auto* scene = MakeView<BattleScene>(battle, protocol, defence);
    if (!scene->init())
        return nullptr;
    if (defence)
        scene->AwaitDefence();
    StartBattleMusic();
    return scene;
}

BattleScene::BattleScene(const std::shared_ptr<IBattleWrapper>& battle, GameProtocol* protocol, bool defence)
    : BattleSceneBase("BattleScene", battle),
      m_protocol(protocol),
      m_defence(defence)
{
}

MapLayerBase* BattleScene::CreateMap(BattleGuiLayer* gui)
{
    BattleMapLayer* layer = BattleMapLayer::createWithMap(gui, m_battle, m_protocol, m_defence);
    if (layer)
        layer->SetSendMode(m_sendPolicy);
    return layer;
}

void BattleScene::AwaitDefence()
{
    OnReady(false);
    setVisible(true);
    if (m_battle->IsReady())
        return DefenceBattleInfoReady();
    // One that fails is never ready, and the way home leads through this scene.
    Battle::IEvents& events = m_battle->GetEvents();
    for (Connectable<>* signal : {&events.OnBattleInfoReady(), &events.OnBattleCompleted()})
        m_connections.AddConnection(signal->Connect([this] { DefenceBattleInfoReady(); }));
}

void BattleScene::DefenceBattleInfoReady()
{
    if (std::exchange(m_infoReady, true))
        return;
    setVisible(m_requestedVisible);
    Scenes().WaitDialogDone();
}

void BattleScene::setVisible(bool visible)
{
    m_requestedVisible = visible;
    BattleSceneBase::setVisible(visible && (m_infoReady || !m_defence));
}

// A replay

ReplayScene* ReplayScene::createWithMap(const std::shared_ptr<IBattleWrapper>& battle)
{
    auto* scene = battle ? MakeView<ReplayScene>(battle) : nullptr;
    if (!scene || !scene->init())
        return nullptr;
    SoundHelper::GetDension()->SetMusic(c_music);
    return scene;
}

void ReplayScene::PrepareGui(BattleGuiLayer& gui)
{
    gui.SetReplayMode();
}

MapLayerBase* ReplayScene::CreateMap(BattleGuiLayer* gui)
{
    return ReplayLayer::createWithMap(gui, m_battle);
}
