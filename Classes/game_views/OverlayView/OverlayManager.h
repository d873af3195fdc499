#pragma once

#include "game_logic/gamelib/GameLibListener.h"

#include <map>

class IOverlayFactory;
class OverlayController;

/// The overlay factories of one kind of scene, for each kind and state of object.
class OverlayControllerConstructor
{
public:
    explicit OverlayControllerConstructor(const JsonValue& scene);

    /// Gives the controller the factories of its object's state, unless it has them, and lets it choose. A state
    /// without a list has that of the normal state.
    void FillController(OverlayController& controller) const;

private:
    using Factories = std::vector<std::shared_ptr<IOverlayFactory>>; // by their order

    static Factories ReadFactories(const JsonValue& list);

    std::map<int, Factories> m_factories; // by kind plus state
};

/// Knows from the design data what may float over the objects of each kind of scene.
class OverlayManager final : public GameLibListener
{
public:
    enum class ConstructorKind
    {
        Edit,
        Battle,
        Home
    };

    /// The first design data that names any overlays holds for good.
    void OnGotLibData(const JsonValue& root) override;
    /// Null when the design data names no overlays for this kind of scene.
    std::shared_ptr<const OverlayControllerConstructor> GetConstructor(ConstructorKind kind) const;

private:
    std::map<ConstructorKind, std::shared_ptr<const OverlayControllerConstructor>> m_constructors;
};
