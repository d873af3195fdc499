/*
 * Turns the signals of a storage controller into pictures on a building: particles and a label for
 * plundered resources, a state for the fill level, and faster playback with an extra animation
 * during a boost. Create decides whether an object gets the aspect, then SetContoller must come
 * before Update, since that is where the signals are connected. Plunder goes through Emit, which
 * schedules the EmitInternal calls, and those put particle systems into a batch on the effects
 * layer. Batches are found there by name, so aspects that use the same layer share them.
 */
#include "game_views/CompositeView/StorageViewAspect.h"

#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/files/Files.h"
#include "engine/render/ParticleSystem.h"
#include "engine/text/Label.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/ViewControllers/StorageViewControllers.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Isometry.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "map_layers/MapLayers.h"
#include "utils/EventBus.h"
#include "utils/NumberFormat.h"

#include "schemas/buildings_generated.h"

using namespace engine;
using Lib::Buildings::Class;

namespace
{
constexpr size_t c_maxSystems = 50; // alive at once, of one resource on one map

/// A battle emits many times a second, so each file is read once.
const ValueMap& ParticleSettings(const std::string& file)
{
    static std::map<std::string, ValueMap> known;
    ValueMap& settings = known[file];
    // A new name gets an empty map from the line above, so empty means not read yet. A file that
    // yields nothing is tried again on the next call. Entries of a std::map stay in place when
    // others are added, so the returned reference remains good.
    if (settings.empty())
        settings = files::readDictionary(file);
    return settings;
}
} // namespace

std::shared_ptr<StorageViewAspect> StorageViewAspect::Create(const GameObject& object, const MapLayers& layers,
                                                             bool isCastle)
{
    // This test must come before the cast below, which does no check of its own.
    if (object.GetType() != GameObject::Type::Building)
        return nullptr;
    const auto& building = static_cast<const GameBuilding&>(object);
    // The castle flag stands in for the class test, but a castle must still be built, like the
    // others.
    const bool holdsResources = isCastle || GameBuildingHelpers::BuildingHasOneOfClasses(
                                                building, {Class::Warehouse, Class::Farm, Class::RewardCart});
    return holdsResources && building.IsBuilt() ? ce::make_component<StorageViewAspect>(building, layers, isCastle)
                                                : nullptr;
}

StorageViewAspect::StorageViewAspect(const GameBuilding& building, const MapLayers& layers, bool isCastle)
    : m_building(building),
      m_isCastle(isCastle),
      m_effectsLayer(layers.GetLayer(MapZOrder::Effects))
{
}

StorageViewAspect::~StorageViewAspect()
{
    // The scheduled emissions capture a bare this, so none may remain once the aspect is gone.
    Scheduler::instance().unscheduleAll(this);
}

void StorageViewAspect::SetContoller(std::unique_ptr<IStorageViewController> controller)
{
    if (!QX_ASSERT(controller, "Contoller is null!"))
        return;
    QX_ASSERT(!m_storageController, "Constoller already set!");
    // The old connections go while the old controller still exists; the next line destroys it.
    m_connections.ClearConnections();
    m_storageController = std::move(controller);

    // The event bus reports buildings in general, so the server id picks out this one. A start or
    // completion matters here because it may change whether the boost is active.
    const auto onBuilding = [this](const GameBuilding* building) {
        if (building && building->GetServerId() == m_building.GetServerId())
            OnBoostChanged();
    };
    m_connections.AddConnection(
        m_storageController->GetPlunderSignal().Connect([this](const Plunder& plunder) { Emit(plunder); }));
    m_connections.AddConnection(m_storageController->GetStateChangedSignal().Connect(
        [this](int state) { ShowStateId(state, "Not a StorageView!"); }));
    m_connections.AddConnection(m_storageController->GetBoostSignal().Connect([this] { OnBoostChanged(); }));
    m_connections.AddConnection(EventBus::Instance()->m_buildingStarted.Connect(onBuilding));
    m_connections.AddConnection(EventBus::Instance()->m_buildingCompleted.Connect(onBuilding));
}

void StorageViewAspect::Update()
{
    if (!QX_ASSERT(m_storageController, "Controller is not set!"))
        return;
    // The controller refreshes itself first, so that the boost is then read from its present
    // state.
    m_storageController->UpdateState();
    OnBoostChanged();
}

std::string StorageViewAspect::GetEffectNameByResourceId(int resourceId)
{
    switch (resourceId)
    {
    case c_resourceGold:
        return "coins.plist";
    case c_resourceFood:
        return "bread.plist";
    case c_resourceSand:
        return "sand.plist";
    default:
        return {};
    }
}

void StorageViewAspect::Emit(const Plunder& plunder)
{
    // The scheduler takes the number of repeats after the first call: a count of 5 with an
    // interval gives 4 repeats, thus five emissions. A count below 2, or no positive interval,
    // gives a single one.
    const bool once = plunder.count < 2 || plunder.interval <= 0;
    // The float minimum is the smallest normal positive value, not a negative one, so the castle's
    // delay is practically nothing without being 0.
    const float delay = m_isCastle ? std::numeric_limits<float>::min() : 0.01f; // 0 would mean one interval
    // The plunder is captured by copy, because the signal's reference need not outlive this call.
    Scheduler::instance().schedule([this, plunder](float) { EmitInternal(plunder.resourceId, plunder.offset); }, this,
                                   once ? 0 : plunder.interval, once ? 0 : unsigned(plunder.count - 1), delay, false,
                                   "StorageViewAspect: Emit" + std::to_string(plunder.resourceId));
    // The label shows the whole amount once, however many emissions follow.
    if (plunder.amount > 0)
        ShowAmountLabel(plunder.amount);
}

void StorageViewAspect::EmitInternal(int resourceId, float offset)
{
    const std::string file = GetEffectNameByResourceId(resourceId);
    if (file.empty())
        return;
    const std::string batchName = "StorageFxBatch_" + file;
    auto* batch = static_cast<ParticleBatchNode*>(m_effectsLayer->childByName(batchName));
    // A full batch drops the emission instead of putting it off. Finished systems remove
    // themselves, which makes room again.
    if (batch && batch->childCount() >= c_maxSystems)
        return;

    ParticleSystem* system = ParticleSystem::create(ParticleSettings(file));
    if (!system || !QX_ASSERT(system->texture(), "No texture!"))
        return;
    system->positionType = ParticleSystem::PositionType::Grouped;
    system->angle.variance *= m_isCastle ? 1.8f : 1;
    system->removeWhenFinished = true;
    system->setPosition(Isometry::PositionForIsoAt(m_building.GetIsoPos()) + Vec2(0, offset));

    if (!batch)
    {
        // The first system to arrive gives the batch its texture. Later ones must bring the same,
        // since a batch draws all its systems with one texture.
        batch = ParticleBatchNode::create(system->texture(), 500);
        m_effectsLayer->addChild(batch, 0, batchName);
    }
    if (!QX_ASSERT(batch->texture() == system->texture(), "Invalid textures!"))
        return;
    batch->addChild(system);
    system->addParticle();
}

void StorageViewAspect::ShowAmountLabel(int64_t amount)
{
    Node* overlay = GetParent()->GetOverlayView();
    if (!overlay)
        return;
    constexpr float c_time = 2;
    Label* label = Label::createWithTTF("", c_labelFont, 20);
    UpdateLabel(label, "+" + FormatGrouped(amount)); // outlined, to be read among the coins
    label->setAnchor({0.5f, 0});
    label->setPosition(0, 100);
    // Both actions run side by side for two seconds. The fade gathers pace towards the end, so the
    // number stays readable, while the rise from 100 to 200 slows down. The second sequence then
    // removes the label.
    label->runAction(easeIn(FadeOut::create(c_time), 4));
    label->runAction(Sequence::create(easeOut(MoveBy::create(c_time, {0, 100}), 3), RemoveSelf::create()));
    overlay->addChild(label);
}

void StorageViewAspect::OnBoostChanged()
{
    const bool boosted = m_storageController->IsBoostActive();
    // Stores the new value and compares the old one, so repeated calls without a change do
    // nothing. As the flag starts false, a building without a boost keeps its speed untouched.
    if (std::exchange(m_isBoosted, boosted) == boosted)
        return;
    GetParent()->SetPlaybackSpeed(boosted ? 4 : 1);
    if (m_boostEffect)
        std::exchange(m_boostEffect, nullptr)->removeFromParent();
    if (!boosted)
        return;

    if (auto* effect = RSX::FlatPlayer::Create("rsx/anims/CollectableBoostEffect.rsaf", "CollectableBoostEffect"))
    {
        m_boostEffect = effect;
        GetParent()->GetObjectView()->addChild(effect);
        effect->PlayCurrentAnimation(RSX::Player::Looped, 0);
    }
}
