#include "game_views/OverlayView/OverlayController.h"

#include "common/utils/Schedule.h"
#include "game_logic/village/GameObject.h"
#include "game_views/OverlayView/IOverlayFactory.h"
#include "game_views/OverlayView/OverlayManager.h"

#include <utility>

namespace
{
const std::string c_timer = "OverlayController::UpdateTime";
}

OverlayController::OverlayController(const GameObject& object,
                                     std::shared_ptr<const OverlayControllerConstructor> constructor)
    : m_object(object),
      m_constructor(std::move(constructor))
{
}

OverlayController::~OverlayController()
{
    RemoveAllFactories();
}

void OverlayController::Reset()
{
    if (m_constructor)
        m_constructor->FillController(*this);
}

void OverlayController::SetSelected(bool selected)
{
    if (std::exchange(m_selected, selected) != selected)
        Reset();
}

void OverlayController::UpdateState()
{
    if (m_object.GetType() != GameObject::Type::Unit)
        Reset();
}

void OverlayController::Update(int order)
{
    if (m_current && m_current->GetOrder() < order)
        return;
    const auto found = std::ranges::find_if(m_factories, [this](auto& factory) { return factory->IsVisible(*this); });
    if (found != m_factories.end() && *found == m_current)
        return;
    m_current = found != m_factories.end() ? *found : nullptr;
    m_updateSignal.Call();
}

engine::Node* OverlayController::CreateOverlay(const GameObjectView& view) const
{
    return m_current ? m_current->CreateOverlay(*this, view) : nullptr;
}

void OverlayController::AddFactory(const std::shared_ptr<IOverlayFactory>& factory)
{
    if (!factory)
        return;
    m_factories.push_back(factory);
    factory->OnAdded(*this);
}

void OverlayController::RemoveAllFactories()
{
    if (!m_updatableFactories.empty())
        Unschedule(c_timer, this);
    m_updatableFactories.clear();
    m_factories.clear();
    m_connections.ClearConnections();
}

void OverlayController::AddUpdatableFactory(IOverlayFactory& factory)
{
    m_updatableFactories.push_back(&factory);
    ScheduleUntil([this](float) { return UpdateTime(), false; }, this, 1, 0, c_timer);
}

void OverlayController::UpdateTime()
{
    for (IOverlayFactory* factory : m_updatableFactories)
    {
        if ((!m_current || factory->GetOrder() <= m_current->GetOrder()) && factory->UpdateTime(*this))
            return Update(factory->GetOrder());
    }
}
