/*
 * Chooses and makes the picture for a building or unit. CreateView looks up the object's type,
 * loads the atlas it names, and leaves the choice of view to CreateBuildingView or CreateUnitView.
 * The home and battle factories treat their special cases first and pass the rest to the basic
 * factory. A null view from either step means that the object gets no picture aspect.
 */
#include "game_views/ObjectView/ObjectViewFactory.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Logger.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/GameUnit.h"
#include "game_views/CompositeView/CompositeViewBaseAspects.h"
#include "game_views/ObjectView/RegionView.h"
#include "game_views/ObjectView/RubyChestView.h"
#include "game_views/ObjectView/SpecialBuildingViews.h"
#include "game_views/ObjectView/UnitViews.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

using Lib::Buildings::Class;

namespace
{
constexpr const char* c_category = "GameViewHelper";

void LoadAtlas(const flatbuffers::String* name, const char* logFormat, int typeId)
{
    // A type need not name an atlas; then there is nothing to load.
    if (!name || name->size() == 0)
        return;
    LoggerDoLog(ILogger::Debug, c_category, logFormat, name->c_str(), typeId);
    // A full file name is taken as it stands, and a bare one gets the usual ending: "castle"
    // becomes "castle_pkm.sfli".
    SFLI::FrameLoader::Instance().LoadFile(name->string_view().ends_with(".sfli") ? name->str()
                                                                                  : name->str() + "_pkm.sfli");
}
} // namespace

void LoadAtlasForBuilding(const Lib::Buildings::Type* type)
{
    if (type)
        LoadAtlas(type->atlas(), "LoadAtlasForBuilding %s id %d", type->id());
}

void LoadAtlasForUnit(const Lib::Units::Type* type)
{
    if (!type)
        return;
    // A unit may be shown with another unit's picture, and then that one's atlas is needed. The
    // log still names the unit's own id. If the picture's type is unknown or has no visual,
    // nothing is loaded.
    const int pictureId = Lib::GetPlayerView().GetPictureUnit(type->id());
    const Lib::Units::Type* source = pictureId == type->id() ? type : UnitTable().GetUnitType(pictureId);
    if (source && source->visual())
        LoadAtlas(source->visual()->atlas(), "LoadAtlasForUnit %s id %d ", type->id());
}

std::shared_ptr<ObjectViewAspect> ObjectViewFactory::CreateView(const GameObject& object) const
{
    GameObjectView* view = nullptr;
    if (object.GetType() == GameObject::Type::Building)
    {
        const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(object.GetTypeId());
        // The atlas is loaded before the view is made, so that its frames are there when the view
        // wants them. An unknown type loads nothing and gives no view.
        LoadAtlasForBuilding(type);
        view = type ? CreateBuildingView(static_cast<const GameBuilding&>(object), *type) : nullptr;
    }
    else
    {
        // Whatever is not a building is taken for a unit, here and in the cast below.
        const Lib::Units::Type* type = UnitTable().GetUnitType(object.GetTypeId());
        LoadAtlasForUnit(type);
        view = type ? CreateUnitView(static_cast<const GameUnit&>(object), *type) : nullptr;
    }
    return view ? ce::make_component<ObjectViewAspect>(view) : nullptr;
}

GameObjectView* ObjectViewFactory::CreateBuildingView(const GameBuilding& building,
                                                      const Lib::Buildings::Type& type) const
{
    switch (type.buildingClass())
    {
    case Class::Region:
    case Class::RubyChest:
    case Class::RewardCart:
        // These classes have no picture in the basic factory. The home factory makes views for
        // them before it falls back to this one, whereas in battle they end here and CreateView
        // returns null.
        return nullptr;
    case Class::Warehouse:
    case Class::Farm:
    case Class::Trap:
    case Class::Arsenal:
        return RSXAspectControlledView::Create(building);
    case Class::Clanhouse:
        return ClanHouseView::Create(building);
    case Class::Staff:
        return StaffView::Create(building);
    case Class::TopEvent:
        return TopEventBuildingView::Create(building);
    case Class::CrusadePort:
        return CrusadePortView::Create(building);
    default:
        // A class without a case of its own gets the plain building view, so a new class needs an
        // entry here only if it must look or behave differently.
        return RSXBuildingView::Create(building);
    }
}

GameObjectView* ObjectViewFactory::CreateUnitView(const GameUnit& unit, const Lib::Units::Type& type) const
{
    return type.hero() ? RSXHeroView::Create(unit) : RSXUnitView::Create(unit);
}

GameObjectView* ObjectViewFactoryHome::CreateBuildingView(const GameBuilding& building,
                                                          const Lib::Buildings::Type& type) const
{
    switch (type.buildingClass())
    {
    case Class::Region:
        return RegionView::create(building);
    case Class::RewardCart:
        return RewardCartView::Create(building);
    case Class::RubyChest:
        return RubyChestView::Create(building);
    // Gifts have a view of their own at home; elsewhere they get the plain building view.
    case Class::Gift:
        return GiftBuildingView::Create(building);
    default:
        return ObjectViewFactory::CreateBuildingView(building, type);
    }
}

GameObjectView* ObjectViewFactoryHome::CreateUnitView(const GameUnit& unit, const Lib::Units::Type& type) const
{
    // Heroes look the same from all three factories, so sheep, skins and random offsets concern
    // ordinary units.
    if (type.hero())
        return ObjectViewFactory::CreateUnitView(unit, type);
    // Sheep are known by their asset name, which may be absent, and they return before a skin is
    // set.
    if (type.asset() && type.asset()->string_view() == "Sheep")
        return SheepUnitView::Create(unit);
    RSXUnitView* view = RSXUnitView::Create(unit);
    view->SetSkin(HeroSkillTable().GetUnitSkin(unit.GetTypeId()));
    return view;
}

GameObjectView* ObjectViewFactoryBattle::CreateBuildingView(const GameBuilding& building,
                                                            const Lib::Buildings::Type& type) const
{
    // Walls are tested before the class, so a wall gets this view whatever its class is.
    if (building.IsWall())
        return RSXAspectControlledView::Create(building);
    // The basic factory would give a trap the view that an aspect controls; in battle it gets the
    // plain one instead.
    if (type.buildingClass() == Class::Trap)
        return RSXBuildingView::Create(building);
    return ObjectViewFactory::CreateBuildingView(building, type);
}

GameObjectView* ObjectViewFactoryBattle::CreateUnitView(const GameUnit& unit, const Lib::Units::Type& type) const
{
    if (type.hero())
        return ObjectViewFactory::CreateUnitView(unit, type);
    RSXUnitView* view = RSXUnitView::Create(unit);
    // The unit is passed along with the request for a random offset, which the basic and home
    // factories do not make.
    view->EnableRandomOffset(unit);
    return view;
}
