#pragma once

#include <memory>
#include <string>
#include <unordered_set>

class CompositeGameObjectView;
class GameBuilding;
class GameObject;
class GameObjectView;
class GuiBuildingView;
class IBattleWrapper;
class MapLayers;
class ObjectOverlayAspect;
class ObjectViewFactory;

namespace engine
{
class Node;
}

/// Builds all that one kind of scene draws for an object. Each map layer keeps the factory of its kind.
class CompositeViewFactory
{
public:
    virtual ~CompositeViewFactory();

    /// The view stands on the layers at the object's place, and must go before the object does. Empty for an object
    /// that the scene doesn't show.
    std::shared_ptr<CompositeGameObjectView> Create(const GameObject& object, const MapLayers& layers);

    /// A building's picture for a window, placed in the node if there is one. Limited, it is no larger than on the map.
    static GuiBuildingView* CreateForGUI(int typeId, int level, engine::Node* parent, bool limitScale = true);

protected:
    explicit CompositeViewFactory(std::unique_ptr<ObjectViewFactory> objectViews);

    virtual std::shared_ptr<ObjectOverlayAspect> CreateOverlayView(const GameObject&, GameObjectView*)
    {
        return nullptr;
    }
    /// Adds the parts that drive the pictures in this kind of scene.
    virtual void AddComponents(CompositeGameObjectView& view, const GameObject& object, const MapLayers& layers) = 0;

private:
    std::unique_ptr<ObjectViewFactory> m_objectViews;
};

class CompositeViewFactoryHome final : public CompositeViewFactory
{
public:
    CompositeViewFactoryHome();

private:
    std::shared_ptr<ObjectOverlayAspect> CreateOverlayView(const GameObject& object, GameObjectView* view) override;
    void AddComponents(CompositeGameObjectView& view, const GameObject& object, const MapLayers& layers) override;
};

class CompositeViewFactoryTownEdit final : public CompositeViewFactory
{
public:
    CompositeViewFactoryTownEdit();

private:
    void AddComponents(CompositeGameObjectView& view, const GameObject& object, const MapLayers& layers) override;
};

/// Builds the views in battles, replays and visits.
class CompositeViewFactoryBattle final : public CompositeViewFactory
{
public:
    CompositeViewFactoryBattle();

    // These count for the views that are made afterwards.
    /// Sets the battle that the views follow. The clan house shows its defender's alliance.
    void SetBattle(const std::shared_ptr<IBattleWrapper>& battle);
    void SetClanInfo(const std::string& title, const std::string& icon);

private:
    std::shared_ptr<ObjectOverlayAspect> CreateOverlayView(const GameObject& object, GameObjectView* view) override;
    void AddComponents(CompositeGameObjectView& view, const GameObject& object, const MapLayers& layers) override;
    void AddSpecialAspect(CompositeGameObjectView& view, const GameBuilding& building, const MapLayers& layers);

    std::string m_clanTitle;
    std::string m_clanIcon;
    std::shared_ptr<IBattleWrapper> m_battle; // none on a visit
    std::shared_ptr<std::unordered_set<int>> m_walls = std::make_shared<std::unordered_set<int>>();
};
