#include "game_views/OverlayView/OverlayManager.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/controller/Wiring.h"
#include "game_views/OverlayView/OverlayKinds.h"
#include "schemas/objects_generated.h"

using namespace JsonHelper;

namespace
{
enum State
{
    Normal,
    Construction,
    Dead,
    Damaged,
    Gizmo, // the player is still choosing its place
    Selected
};

constexpr int c_building = 0;
constexpr int c_unit = 8;

constexpr std::pair<const char*, int> c_kinds[] = {{"building", c_building}, {"unit", c_unit}};
constexpr const char* c_states[] = {"normal", "construction", "dead", "damaged", "gizmo", "selected"};

State StateOf(const OverlayController& controller)
{
    const GameObject& object = controller.GetObject();
    if (object.GetType() == GameObject::Type::Building)
    {
        const GameBuilding& building = BuildingOverlayHelper::GetBuilding(controller);
        if (!building.IsBuilt())
            return Gizmo;
        if (controller.IsSelected())
            return Selected;
        if (building.IsInConstruction())
            return Construction;
    }
    const bool isRuin = object.GetState() == Lib::ObjectState::Destroyed;
    return isRuin || object.GetHealth() <= 0 ? Dead : object.GetHealth() < object.GetMaxHealth() ? Damaged : Normal;
}
} // namespace

OverlayControllerConstructor::OverlayControllerConstructor(const JsonValue& scene)
{
    for (const auto& [kindName, kind] : c_kinds)
    {
        for (int state = Normal; state <= Selected; ++state)
        {
            if (const JsonValue* list = TryGetArray(GetObject(scene, kindName), c_states[state]))
                m_factories[kind + state] = ReadFactories(*list);
        }
    }
}

OverlayControllerConstructor::Factories OverlayControllerConstructor::ReadFactories(const JsonValue& list)
{
    Factories factories;
    EnumerateArr(list, [&](uint64_t, const JsonValue& entry) {
        std::string name;
        int order = 100;
        ReadString(entry, "name", name);
        ReadInt(entry, "order", order);
        if (auto factory = IOverlayFactory::Create(name, order, GetValue(entry, "params")))
            factories.push_back(std::move(factory));
    });
    std::ranges::stable_sort(factories, {}, &IOverlayFactory::GetOrder);
    return factories;
}

void OverlayControllerConstructor::FillController(OverlayController& controller) const
{
    const int kind = controller.GetObject().GetType() == GameObject::Type::Unit ? c_unit : c_building;
    auto list = m_factories.find(kind + StateOf(controller));
    if (list == m_factories.end())
        list = m_factories.find(kind + Normal);
    if (list == m_factories.end())
        return;

    if (controller.GetState() != list->first)
    {
        controller.SetState(list->first);
        controller.RemoveAllFactories();
        for (const auto& factory : list->second)
        {
            if (factory->CheckAddition(controller))
                controller.AddFactory(factory);
        }
    }
    controller.Update(0);
}

void OverlayManager::OnGotLibData(const JsonValue& root)
{
    if (!m_constructors.empty())
        return;
    using enum ConstructorKind;
    const JsonValue& overlays = GetObject(GetObject(root, "rule"), "overlays");
    for (const auto& [name, kind] : {std::pair{"edit", Edit}, {"battle", Battle}, {"home", Home}})
    {
        if (const JsonValue* scene = TryGetValue(overlays, name))
            m_constructors[kind] = std::make_shared<OverlayControllerConstructor>(*scene);
    }
}

std::shared_ptr<const OverlayControllerConstructor> OverlayManager::GetConstructor(ConstructorKind kind) const
{
    const auto found = m_constructors.find(kind);
    return found != m_constructors.end() ? found->second : nullptr;
}

GAME_MANAGER(OverlayManager);
