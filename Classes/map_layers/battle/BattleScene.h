#pragma once

#include "battle_logic/BattleManager.h"
#include "map_layers/GameScene.h"

class BattleGuiLayer;

/// What the scenes of battles and replays share. They build their layers when they are switched in, and drop them when
/// they are switched out.
class BattleSceneBase : public GameScene
{
public:
    ~BattleSceneBase() override;

    void TransitionSceneSwitch() override;

protected:
    BattleSceneBase(const char* name, std::shared_ptr<IBattleWrapper> battle);

    /// Builds the HUD and the map, and unless told otherwise a cover that goes when the battle is ready.
    void OnReady(bool covered = true);
    virtual void PrepareGui(BattleGuiLayer&) {}
    /// The HUD may be null.
    virtual MapLayerBase* CreateMap(BattleGuiLayer* gui) = 0;

    std::shared_ptr<IBattleWrapper> m_battle;

private:
    bool m_switched = false;
};

/// A battle that the player fights, or in which his village is defended.
class BattleScene final : public BattleSceneBase
{
public:
    /// Null without a battle. A defence has its layers at once, and stays hidden until its battle is ready.
    static BattleScene* createWithMap(const std::shared_ptr<IBattleWrapper>& battle, GameProtocol* protocol,
                                      bool defence);
    BattleScene(const std::shared_ptr<IBattleWrapper>& battle, GameProtocol* protocol, bool defence);

    /// Sets what the battle sends to the server. Call it before the scene is switched in and builds its map.
    void SetStoredPolicy(BattleManager::DataSendPolicy policy) { m_sendPolicy = policy; }
    void setVisible(bool visible) override;

private:
    MapLayerBase* CreateMap(BattleGuiLayer* gui) override;
    void AwaitDefence();
    void DefenceBattleInfoReady();

    GameProtocol* m_protocol;
    BattleManager::DataSendPolicy m_sendPolicy = BattleManager::DataSendPolicy::SendAll;
    bool m_defence;
    bool m_infoReady = false;
    bool m_requestedVisible = true;
    ConnectionContainer m_connections;
};

/// A recorded battle.
class ReplayScene final : public BattleSceneBase
{
public:
    /// Null without a battle.
    static ReplayScene* createWithMap(const std::shared_ptr<IBattleWrapper>& battle);
    explicit ReplayScene(const std::shared_ptr<IBattleWrapper>& battle) : BattleSceneBase("ReplayScene", battle) {}

private:
    void PrepareGui(BattleGuiLayer& gui) override;
    MapLayerBase* CreateMap(BattleGuiLayer* gui) override;
};
