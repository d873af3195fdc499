#pragma once

#include <memory>

class GameBuilding;
class GameObject;
class GameObjectView;
class GameUnit;
class ObjectViewAspect;

namespace Lib
{
namespace Buildings
{
struct Type;
}
namespace Units
{
struct Type;
}
} // namespace Lib

// Load the pictures of a type, which may be null.
void LoadAtlasForBuilding(const Lib::Buildings::Type* type);
void LoadAtlasForUnit(const Lib::Units::Type* type);

/// Decides which kind of view draws an object. Each kind of scene has its own exceptions.
class ObjectViewFactory
{
public:
    virtual ~ObjectViewFactory() = default;

    /// Empty for an object that this scene doesn't show.
    std::shared_ptr<ObjectViewAspect> CreateView(const GameObject& object) const;

protected:
    // Make the view of an object, once its type is known and the type's pictures are loaded.
    virtual GameObjectView* CreateBuildingView(const GameBuilding& building, const Lib::Buildings::Type& type) const;
    virtual GameObjectView* CreateUnitView(const GameUnit& unit, const Lib::Units::Type& type) const;
};

class ObjectViewFactoryHome final : public ObjectViewFactory
{
    GameObjectView* CreateBuildingView(const GameBuilding& building, const Lib::Buildings::Type& type) const override;
    GameObjectView* CreateUnitView(const GameUnit& unit, const Lib::Units::Type& type) const override;
};

class ObjectViewFactoryTownEdit final : public ObjectViewFactory
{
    GameObjectView* CreateUnitView(const GameUnit&, const Lib::Units::Type&) const override { return nullptr; }
};

/// Chooses the views in battles, replays and visits.
class ObjectViewFactoryBattle final : public ObjectViewFactory
{
    GameObjectView* CreateBuildingView(const GameBuilding& building, const Lib::Buildings::Type& type) const override;
    GameObjectView* CreateUnitView(const GameUnit& unit, const Lib::Units::Type& type) const override;
};
