#pragma once

#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/CompositeView/CompositeViewBaseAspects.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/RSXObjectView.h"
#include "map_layers/MapLayers.h"
#include "tests/support/driver/Driver.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

#include <deque>

using engine::Vec2;
using Lib::ObjectState;
using Lib::Buildings::Class;

/// A map of its own in front of the running game.
class Views : public testing::Test
{
protected:
    using View = std::shared_ptr<CompositeGameObjectView>;

    Views()
    {
        engine::Node* scene = engine::Director::instance().runningScene();
        scene->addChild(engine::ColorLayer::create({150, 180, 100, 255}), 100);
        scene->addChild(map, 101);
        layers.AddAllToParent(map);
        map->setPosition(683 - 1984, 700 - 1984); // cell (0, 0) at the top of the screen
    }

    static int TypeOf(Class kind) { return BuildingTable().BuildingTypeIdsFromClass(kind).at(0); }

    static int UnitType(bool hero)
    {
        for (const Lib::Units::Info* unit : *UnitTable().GetAllUnits())
        {
            if (bool(unit->type()->hero()) == hero)
                return unit->type()->id();
        }
        return 0;
    }

    GameBuilding& Building(int typeId, Vec2 cell = {5, 5}, int level = 1)
    {
        const Lib::Buildings::Type* type = BuildingTable().GetBuildingType(typeId);
        GameBuilding& building = buildings.emplace_back(typeId);
        building.SetServerId(900'000 + int(buildings.size()));
        building.SetBuildingInfo({building.GetServerId(), typeId, level, cell, true, 0, 100});
        building.SetIsoPos(cell);
        building.SetIsoSize(engine::Size(type->width(), type->height()));
        building.SetIsBuilt(true);
        return building;
    }

    View Show(CompositeViewFactory& factory, const GameObject& object)
    {
        const View view = factory.Create(object, layers);
        if (ISpecialViewAspect* aspect = view ? view->GetComponent<ISpecialViewAspect>() : nullptr)
            aspect->Update();
        return view;
    }

    static RSX::FlatPlayer& PlayerOf(const View& view)
    {
        return *dynamic_cast<RSXObjectView&>(*view->GetObjectView()).GetPlayer();
    }

    static void Become(GameObject& object, const View& view, ObjectState state)
    {
        object.SetState(state, 0);
        view->UpdateState(object);
    }

    Driver game{"grown"};
    engine::Node* map = engine::Node::create();
    MapLayers layers;
    std::deque<GameBuilding> buildings;
    CompositeViewFactoryHome home;
    CompositeViewFactoryBattle battle;
};
