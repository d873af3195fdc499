#pragma once

#include "battle_logic/AttackRenderCreator.h"
#include "battle_logic/BattleSpellController.h"
#include "battle_logic/LinkEffectsController.h"
#include "haxe/BattleSoundProducer.h"
#include "map_layers/MapEventsAdapter.h"
#include "map_layers/MapLayerBase.h"
#include "map_layers/battle/RubyFarmProcessor.h"

class BattleGuiLayer;
class CompositeViewFactoryBattle;
class IBattleWrapper;

namespace Battle
{
struct Region;
}

namespace engine
{
class ParticleSystem;
}

/// The map of a battle or a replay: it turns the battle's events into pictures and sounds.
class BattleMapLayerBase : public MapLayerBase
{
public:
    ~BattleMapLayerBase() override;

    const std::shared_ptr<IBattleWrapper>& GetBattle() const { return m_battle; }
    /// May be null.
    BattleGuiLayer* GetGui() const { return m_gui; }

    void update(float elapsed) override;

    // The battle's events

    void StartAttack(const GameObject& attacker) override { m_soundProducer.AttackBegin(attacker); }
    void MissileAttackLaunch(const Battle::Attack& attack) override;
    void MissileAttackArrive(const Battle::Attack& attack) override;
    void ObjectMoved(const GameObject& object) override;
    void OnObjectReplaced(const GameObject& object, const GameObject& replaced, bool hideReplaced) override;
    void ObjectHealthChanged(const GameObject& object, bool healed) override;
    void ObjectDied(const GameObject& object) override;
    void ObjectStunned(const GameObject& object, bool stunned) override;
    void ObjectVisibilityChanged(const GameObject& object, bool visible) override;
    void ObjectSkillApplied(int skillId, int) override { m_soundProducer.SkillApplied(skillId); }
    void ObjectSkillCounter(const GameObject& object, float interval, int percent, bool restarted) override;
    void ObjectEffectsStarted(const GameObject& object, int key, int effectId) override;
    void ObjectEffectsEnded(const GameObject& object, int key) override;
    void SpellLaunched(const Battle::SpellData& spell) override;
    void SpellEnded(int id, int typeId) override { m_spellController.SpellEnded(id, typeId); }
    void ClanFlagDeployed(int x, int y) override;
    void OnLoot(const Battle::LootData& loot) override;
    void BattleFinished() override;

protected:
    BattleMapLayerBase();
    /// Listens to the battle. False without one.
    bool InitWithBattle(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle);
    /// Has the battle begin to tell its events. Call it once all listen, the HUD too.
    void AttachBattle();

    /// The village stands: time for background, decor and camera.
    virtual void OnBattleInfoReady() = 0;
    /// The battle is completed, and no change of scenes is under way. Called once.
    virtual void OnBattleResultReady() = 0;
    /// The emblem on the flag of the attacker's alliance.
    virtual std::string GetClanFlagIcon() const;

    /// Adds the decor of players' villages or of the crusade's, as far as it lies in the regions.
    void AddDecor(const std::vector<Battle::Region>& regions, bool crusade);
    /// Adds all the decor of a mission's or a bastion's map. Gives the cells around those pieces that are ground.
    std::optional<engine::Rect> AddDecorOfMap(const std::string& mapType, int mapId);
    /// Steps back from what is in the middle of the screen until all that can be attacked is in view.
    void ShowWholeVillage();
    /// Lets loot of this resource jump out of the castle as rubies.
    void InitRubyFarmProcessor(int resourceId) { m_rubyResourceId = resourceId; }

    std::shared_ptr<IBattleWrapper> m_battle;
    BattleGuiLayer* m_gui = nullptr; // a sibling
    ConnectionContainer m_connections;

private:
    explicit BattleMapLayerBase(std::shared_ptr<CompositeViewFactoryBattle> viewFactory);

    void ShowUnitDeath(const GameObject& unit);
    void ProcessSmokeEffect(const GameObject& building);
    void RemoveSmoke(const GameObject& building);

    std::shared_ptr<CompositeViewFactoryBattle> m_battleViews;
    BattleSoundProducer m_soundProducer;
    Battle::AttackRenderCreator m_attackRenderer{*this};
    Battle::BattleSpellController m_spellController;
    Battle::LinkEffectsController m_linkEffects;
    std::map<const GameObject*, engine::ParticleSystem*> m_smokes;
    std::map<const GameObject*, std::multiset<int>> m_markerEffects; // the keys of effects that follow its animation
    RubyFarmProcessor m_rubyFarmProcessor{*this};
    int m_rubyResourceId = -1;
    MapEventsAdapter m_eventsAdapter;
};
