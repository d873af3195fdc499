#pragma once

#include "battle_logic/BattleManager.h"
#include "battle_logic/DeployMode.h"
#include "map_layers/battle/BattleMapLayerBase.h"

class SpellAim;

/// The map of a battle that the player fights. A tap drops what is chosen in the HUD; a finger that rests sends in
/// units faster and faster, or aims a spell.
class BattleMapLayer final : public BattleMapLayerBase
{
public:
    /// Null without a battle. A defence is seen from where SetDefenceMapPos says.
    static BattleMapLayer* createWithMap(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle,
                                         GameProtocol* protocol, bool defence);
    bool init(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle, GameProtocol* protocol, bool defence);

    BattleManager& GetBattleManager() const { return *m_battleManager; }
    void SetSendMode(BattleManager::DataSendPolicy policy) { m_battleManager->SetSendPolicy(policy); }
    /// Sets what a tap drops, until the player chooses anew in the HUD.
    void SetDeployMode(DeployMode mode) { m_deployMode = mode; }
    void SetDefenceMapPos(const engine::Vec2& position, float scale);

    /// Whether the map's rules let a unit enter there.
    bool IsOpenForUnits(const engine::Vec2& cell) const;
    /// Drops a unit of this type, or for a type below 1 what the HUD has chosen, on the cell or the nearest free one.
    /// False when it can't; on closed ground the player is told why.
    bool DoDeployUnit(const engine::Vec2& cell, int typeId, int army);
    bool DeployUnit(const engine::Vec2& cell) { return DoDeployUnit(cell, -1, -1); }
    /// Casts the spell that is chosen in the HUD.
    void DeployMagic(const engine::Vec2& cell);
    void CancelSpellAim();
    /// A resource's icon and the amount, rising from an object.
    void ShowReward(const GameObject& object, int resourceId, int amount);

    const GameObject* GetBuildingObject(int typeId, int level) const override;
    void ObjectAdded(const GameObject& object) override;

    void update(float elapsed) override;
    void draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags) override;
    void onTouchesBegan(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesMoved(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesEnded(const std::vector<engine::Touch*>& touches, engine::Event* event) override;
    void onTouchesCancelled(const std::vector<engine::Touch*>& touches, engine::Event* event) override;

private:
    /// What a resting finger does.
    enum class HoldAction
    {
        None,
        Aim,
        Repeat
    };
    static HoldAction HoldActionOf(DeployMode mode);

    void OnBattleInfoReady() override;
    void OnBattleResultReady() override;
    const std::set<int>& GetOccupiedForUnitCells() const override;
    void ListenToGui();
    void SetupGround();
    void SetupCamera();

    void OnDeployModeChanged(DeployMode mode, int typeId, int army);
    std::optional<engine::Vec2> FindFreeCellNear(const engine::Vec2& cell) const;
    void SpawnUnit(const engine::Vec2& cell, int typeId, int army);
    void RefuseDeploy();

    void UpdateHold(float elapsed);
    void DeployRepeatedly(float elapsed);
    void OnReleased(const engine::Vec2& point);
    bool HasSavedTouch(const std::vector<engine::Touch*>& touches) const;
    void ForgetTouch();

    std::shared_ptr<BattleManager> m_battleManager;
    std::optional<engine::Rect> m_deployArea; // in cells; none: the whole map
    bool m_isCrusade = false;
    bool m_isDefence = false;
    engine::Vec2 m_defencePosition;
    float m_defenceScale = 0;

    // What the HUD has chosen.
    DeployMode m_deployMode = DeployMode::None;
    int m_deployId = 0;
    int m_deployArmy = 0;

    engine::RefPtr<engine::Touch> m_savedTouch; // the finger that may deploy
    float m_holdTime = 0;                       // seconds
    HoldAction m_holdAction = HoldAction::None;
    bool m_mayShowError = false;    // a finger that goes on deploying is told once
    SpellAim* m_spellAim = nullptr; // a descendant, from the first aim on
};
