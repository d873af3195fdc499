#pragma once

#include "common/utils/Json.h"
#include "game_views/OverlayView/OverlayController.h"

#include <string_view>

/// One kind of thing that floats over objects: where it applies, when it shows, and its node. One factory serves all
/// objects of a scene.
class IOverlayFactory
{
public:
    /// Makes the factory that has this name in the design data. Null for an unknown name.
    static std::shared_ptr<IOverlayFactory> Create(std::string_view name, int order, const JsonValue& params);
    virtual ~IOverlayFactory() = default;

    /// Lower is more important.
    int GetOrder() const { return m_order; }

    /// Whether it applies to the controller's object at all.
    virtual bool CheckAddition(const OverlayController&) const { return false; }
    virtual bool IsVisible(const OverlayController&) const { return false; }
    /// Makes the node that floats over the object. It stands on the origin, and may be null.
    virtual engine::Node* CreateOverlay(const OverlayController& controller, const GameObjectView& view) = 0;
    /// Called when a controller takes this factory: connect here whatever changes the answer of IsVisible.
    virtual void OnAdded(OverlayController&) {}
    /// Called once a second after AddUpdatableFactory. True has the controller choose its overlay anew.
    virtual bool UpdateTime(OverlayController&) { return false; }

protected:
    /// The controller chooses again whenever one of the signals fires, for as long as it holds this factory.
    void UpdateOn(OverlayController& controller, auto&... signals) const
    {
        const auto update = [&controller, order = m_order](const auto&...) { controller.Update(order); };
        (controller.AddUpdateConnection(signals.Connect(update)), ...);
    }

private:
    int m_order = 0;
};
