#include "map_layers/battle/BattleMapLayerBase.h"

#include "battle_logic/Actor.h"
#include "battle_logic/Attack.h"
#include "common/RSX/RSXAction.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/battle/BattleGuiLayer.h"
#include "engine/action/Actions.h"
#include "engine/render/ParticleSystem.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/effects/DecorViews.h"
#include "game_views/effects/ViewEffects.h"
#include "haxe/BattleData.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "schemas/units_generated.h"

using namespace engine;

namespace
{
constexpr const char* c_smoke = "particle_smoke.plist";
constexpr int c_reactionTag = 1; // of a unit's flinch and fall

Action* BattleAction(const char* clip)
{
    return RSX::Action::create({"rsx/actions/BattleActions.rsa", clip});
}

const GameObject* AttackerOf(const Battle::Attack& attack)
{
    return attack.GetAttacker() ? attack.GetAttacker()->GetObject() : nullptr;
}

/// How large the skull is that a dead unit leaves. 0 for none.
float DeathSkullScale(int unitId)
{
    const auto* type = UnitTable().GetUnitType(Units().GetPrototypeIdIfNeeded(unitId));
    return type && type->visual() ? type->visual()->deathEffectScale() : 1;
}

MapDecorView* PlaceDecor(const MapLayers& layers, const Rect& cells, const MapEnviromentManager::EnviromentInfo& kind)
{
    MapDecorView* view = MapDecorView::create(kind);
    view->PlaceView(cells.origin(), cells.size());
    layers.GetLayer(MapZOrder::Objects)->addChild(view);
    return view;
}
} // namespace

BattleMapLayerBase::BattleMapLayerBase() : BattleMapLayerBase(std::make_shared<CompositeViewFactoryBattle>()) {}

BattleMapLayerBase::BattleMapLayerBase(std::shared_ptr<CompositeViewFactoryBattle> viewFactory)
    : MapLayerBase(viewFactory),
      m_battleViews(std::move(viewFactory))
{
}

BattleMapLayerBase::~BattleMapLayerBase()
{
    Detach(); // while the battle has their objects
}

bool BattleMapLayerBase::InitWithBattle(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle)
{
    if (!QX_ASSERT(battle, "no battle") || !MapLayerBase::init())
        return false;
    ParticleSystem::create(c_smoke); // its picture is loaded before the fight

    m_gui = battle->IsCompleted() ? nullptr : gui; // one that has failed already only leads home
    m_battle = battle;
    m_battleViews->SetBattle(battle);
    m_eventsAdapter.Adopt(battle->GetEvents(), this);
    return true;
}

void BattleMapLayerBase::AttachBattle()
{
    m_battle->Attach();
    if (!m_battle->IsReady())
        m_connections.AddConnection(m_battle->GetEvents().OnBattleInfoReady().Connect([this] { OnBattleInfoReady(); }));
    else if (!m_battle->IsCompleted())
        OnBattleInfoReady();
}

void BattleMapLayerBase::ShowWholeVillage()
{
    constexpr float c_margin = 20;
    constexpr float c_hud = 120; // above and below, which units are chosen from
    const Vec2 middle = IsoOfCurrentPos();
    Vec2 reach(1, 1);
    ForEachBuilding(m_battle->GetObjectIterator(), [&](const GameBuilding& building) {
        if (!building.CanBeHurt())
            return;
        const Vec2 way = Isometry::PositionForIsoAt(building.GetFootprint().center()) - middle;
        const float half = building.GetIsoSize().width / 2;
        reach = {std::max(reach.x, std::abs(way.x) + half * Isometry::c_tileWidth),
                 std::max(reach.y, std::abs(way.y) + half * Isometry::c_tileHeight)};
    });
    const Vec2 room = Vec2(contentSize()) / 2 - Vec2(c_margin, c_hud) * utils::GetResolutionScale();
    setScale(std::min({scale(), room.x / reach.x, room.y / reach.y}));
    setPosition((Vec2(contentSize()) / 2 - middle) * scale());
}

void BattleMapLayerBase::update(float elapsed)
{
    UpdateWheelZoom(elapsed);
    // A battle can fail while its scene is still coming in, and no other scene could be asked for yet.
    const bool isNextBattleComing = m_gui && m_gui->IgnoreFinish();
    if (m_battle->IsCompleted() && !isNextBattleComing && !Scenes().IsTransitionInProgress())
    {
        unscheduleUpdate();
        OnBattleResultReady();
    }
    for (const auto& [object, keys] : m_markerEffects)
    {
        const View view = GetCompositeObjectView(object);
        if (!QX_ASSERT(view, "No sprite for object"))
            continue;
        m_linkEffects.OnObjectMoved(*object, view->GetObjectView());
        view->ObjectViewPositionMoved();
    }
    m_soundProducer.Update(elapsed);
    if (m_gui)
        m_gui->Update(elapsed);
}

void BattleMapLayerBase::BattleFinished()
{
    GetLayer(MapZOrder::Effects)->removeAllChildren();
}

// Shots and spells

void BattleMapLayerBase::MissileAttackLaunch(const Battle::Attack& attack)
{
    for (Node* view : m_attackRenderer.CreateBulletViews(attack))
        GetLayer(MapZOrder::Effects)->addChild(view);
    m_soundProducer.AttackFire(AttackerOf(attack));
}

void BattleMapLayerBase::MissileAttackArrive(const Battle::Attack& attack)
{
    m_soundProducer.AttackHit(AttackerOf(attack));
}

void BattleMapLayerBase::SpellLaunched(const Battle::SpellData& spell)
{
    m_spellController.CreateSpellView(spell, *this);
    m_soundProducer.SpellBegin(spell);
}

// What befalls objects

void BattleMapLayerBase::ObjectMoved(const GameObject& object)
{
    MapLayerBase::ObjectMoved(object);
    if (const GameObjectView* view = GetObjectView(&object))
        m_linkEffects.OnObjectMoved(object, view);
}

void BattleMapLayerBase::OnObjectReplaced(const GameObject& object, const GameObject& replaced, bool hideReplaced)
{
    if (!GetObjectView(&object)) // it may enter the battle this way
        AddObjectViewAndOverlay(&object);
    MapLayerBase::OnObjectReplaced(object, replaced, hideReplaced);
}

void BattleMapLayerBase::ObjectStunned(const GameObject& object, bool stunned)
{
    if (const View view = GetCompositeObjectView(&object); QX_ASSERT(view, "No sprite for object"))
        stunned ? view->PauseView() : view->ResumeView();
}

void BattleMapLayerBase::ObjectVisibilityChanged(const GameObject& object, bool visible)
{
    if (const View view = GetCompositeObjectView(&object))
        view->SetVisible(visible);
}

void BattleMapLayerBase::ObjectSkillCounter(const GameObject& object, float interval, int percent, bool restarted)
{
    if (const View view = GetCompositeObjectView(&object))
        view->SkillCounter(interval, percent, restarted);
}

void BattleMapLayerBase::ObjectEffectsStarted(const GameObject& object, int key, int effectId)
{
    const View view = GetCompositeObjectView(&object);
    if (!view)
        return;
    const Lib::BattleEffectLib& effects = BattleEffectTable();
    GameObjectView* picture = view->GetObjectView();
    if (effects.HasLinkEffect(effectId))
        m_linkEffects.OnEffectAdded(key, effectId, object, picture, *this);
    view->ObjectEffectsStarted(key, effectId, *this);
    if (effects.NeedPositionMarkerForEffect(effectId) && picture && picture->InitPositionMarker())
        m_markerEffects[&object].insert(key);
}

void BattleMapLayerBase::ObjectEffectsEnded(const GameObject& object, int key)
{
    m_linkEffects.OnEffectRemoved(object, key);
    if (const View view = GetCompositeObjectView(&object))
        view->ObjectEffectsEnded(key);

    const auto marked = m_markerEffects.find(&object);
    if (marked != m_markerEffects.end() && marked->second.extract(key) && marked->second.empty())
        m_markerEffects.erase(marked);
}

// Damage and death

void BattleMapLayerBase::ObjectHealthChanged(const GameObject& object, bool healed)
{
    if (healed)
        return;
    if (const GameBuilding* building = AsBuilding(object))
    {
        if (!building->IsWall())
            ProcessSmokeEffect(object);
        if (object.GetTypeId() == BuildingTypes::c_castle)
            m_rubyFarmProcessor.AddBuilding(object);
        return;
    }
    Node* overlay = object.GetHealth() > 0 ? GetObjectOverlay(&object) : nullptr;
    if (Action* flinch = overlay ? BattleAction("DamageRecived") : nullptr)
    {
        overlay->stopActionsByTag(c_reactionTag);
        flinch->tag = c_reactionTag;
        overlay->runAction(flinch);
    }
}

void BattleMapLayerBase::ObjectDied(const GameObject& object)
{
    m_soundProducer.Death(&object);
    if (object.GetType() == GameObject::Type::Building)
        RemoveSmoke(object);
    else if (!Units().IsHero(object.GetTypeId())) // who stay where they fell
        ShowUnitDeath(object);
    m_linkEffects.OnObjectDied(object);
    m_markerEffects.erase(&object);
}

void BattleMapLayerBase::ShowUnitDeath(const GameObject& unit)
{
    GameObjectView* view = GetObjectView(&unit);
    if (!view)
        return;
    view->stopActionsByTag(c_reactionTag);
    const float scale = DeathSkullScale(unit.GetTypeId());
    if (scale <= std::numeric_limits<float>::epsilon() || unit.GetStateId() != 0)
        return ObjectRemoving(unit);

    view->runAction(Sequence::create(BattleAction("UnitDeath"), Call::create([this, &unit] { ObjectRemoving(unit); })));
    if (Node* skull = UnitDeathEffect::Create(scale))
    {
        Node* effects = GetLayer(MapZOrder::Effects);
        skull->setPosition(effects->toNode(view->toWorldFromAnchor(view->GetTargetOffset(nullptr, nullptr))));
        effects->addChild(skull, view->z());
    }
}

void BattleMapLayerBase::ProcessSmokeEffect(const GameObject& building)
{
    if (building.GetHealth() <= 0)
        return RemoveSmoke(building);
    if (building.GetHealth() >= building.GetMaxHealth() / 2 || m_smokes.contains(&building))
        return;
    ParticleSystem* smoke = ParticleSystem::create(c_smoke);
    if (!smoke)
        return;
    smoke->positionType = ParticleSystem::PositionType::Grouped;
    GetLayer(MapZOrder::Objects)->addChild(smoke);
    PlaceObject_v2(smoke, building.GetIsoPos(), building.GetIsoSize(), ViewNode::MapLayerOrder::Objects);
    m_smokes[&building] = smoke;
}

/// Lets a building's smoke die down, then removes it.
void BattleMapLayerBase::RemoveSmoke(const GameObject& building)
{
    const auto found = m_smokes.find(&building);
    if (found == m_smokes.end() || !found->second->isActive())
        return;
    ParticleSystem* smoke = found->second;
    smoke->stop();
    smoke->runAction(Sequence::create(Delay::create(smoke->life.value + smoke->life.variance),
                                      Call::create([this, found] { m_smokes.erase(found); }), RemoveSelf::create()));
}

void BattleMapLayerBase::OnLoot(const Battle::LootData& loot)
{
    if (loot.resourceType == m_rubyResourceId && loot.amount > 0)
        m_rubyFarmProcessor.OnFarm(loot.objectId, uint64_t(loot.amount));
    if (const GameObjectView* view = GetObjectView(loot.objectId); view && m_gui && loot.amount > 0)
        m_gui->FlyLoot(loot.resourceType, view->toWorldFromAnchor({}));
}

// The alliance's flag

std::string BattleMapLayerBase::GetClanFlagIcon() const
{
    const GameInfo& player = gc()->GetGameInfo();
    return player.IsInClan() ? player.GetClanInfo()->icon : std::string();
}

void BattleMapLayerBase::ClanFlagDeployed(int x, int y)
{
    if (ClanFlagView* flag = ClanFlagView::create(GetClanFlagIcon()))
    {
        flag->PlaceView({float(x), float(y)}, {1, 1});
        GetLayer(MapZOrder::Objects)->addChild(flag);
    }
}

// Decor

void BattleMapLayerBase::AddDecor(const std::vector<Battle::Region>& regions, bool crusade)
{
    if (regions.empty())
        return;
    const auto isWild = [&](float x, float y) {
        return std::ranges::any_of(regions, [=](const Battle::Region& region) { return region.Contains(x, y); });
    };
    const auto liesInRegions = [&](float x, float y, int width, int height) {
        const Vec2 end(x + float(width), y + float(height));
        return isWild(x, y) &&
               (width < 1 || height < 1 || (isWild(end.x, y) && isWild(x, end.y) && isWild(end.x, end.y)));
    };
    const auto place = [this](float x, float y, const MapEnviromentManager::EnviromentInfo& kind) {
        PlaceDecor(*this, {x, y, float(kind.width), float(kind.height)}, kind);
    };
    Sl::Get<MapEnviromentManager>()->EnumerateDecorsForMap(crusade ? MapEnviromentManager::GetCrusadeMapId()
                                                                   : MapEnviromentManager::GetPvpMapId(),
                                                           0, place, liesInRegions);
}

std::optional<Rect> BattleMapLayerBase::AddDecorOfMap(const std::string& mapType, int mapId)
{
    std::optional<Rect> ground;
    const auto place = [&](float x, float y, const MapEnviromentManager::EnviromentInfo& kind) {
        const Rect cells(x, y, float(kind.width), float(kind.height));
        if (PlaceDecor(*this, cells, kind)->IsFoundation())
            ground = ground.value_or(cells).unite(cells);
    };
    Sl::Get<MapEnviromentManager>()->EnumerateDecorsForMap(mapType, uint64_t(mapId), place);
    return ground;
}
