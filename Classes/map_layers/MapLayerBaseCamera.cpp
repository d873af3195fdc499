/*
 * The camera half of the layer: it turns cells into layer positions, jumps or glides there, and
 * sets the limits from the background. Moving the camera means moving and scaling the layer
 * itself, so looking further right gives it a smaller x. Jumps and glides both begin with
 * `StopKineticScroll`, so that no earlier movement pulls against the new one.
 */
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "map_layers/CompositeBackground.h"
#include "map_layers/MapLayerBase.h"

using namespace engine;

namespace
{
constexpr int c_cameraTag = 1;
constexpr float c_cameraSpeed = 2000; // points a second
constexpr float c_cameraEase = 1.8f;
constexpr float c_greatestScale = 1.5f;
} // namespace

// Taken relative to the middle of the content, then scaled: with a width of 1000 and a scale of 2,
// a cell at x 700 gives (500 - 700) * 2 = -400.
Vec2 MapLayerBase::PositionOfIso(const Vec2& iso) const
{
    return (Vec2(contentSize()) / 2 - Isometry::PositionForIsoAt(iso)) * scale();
}

Vec2 MapLayerBase::IsoOfCurrentPos() const
{
    // The reverse of `PositionOfIso`, short of the step to cells: 500 - (-400 / 2) = 700.
    return Vec2(contentSize()) / 2 - position() / scale();
}

void MapLayerBase::LookAtIso(const Vec2& iso)
{
    StopKineticScroll();
    setPosition(PositionOfIso(iso));
}

void MapLayerBase::LookAtCastle(IGameObjectIterator* objects)
{
    std::optional<Vec2> castle;
    if (objects)
        ForEachBuilding(*objects, [&](const GameBuilding& building) {
            // The first castle found counts; later ones are ignored.
            if (!castle && building.GetTypeId() == BuildingTypes::c_castle)
                castle = building.GetIsoPos();
        });
    LookAtIso(castle.value_or(c_usualCastleCell));
}

void MapLayerBase::LookAtBuildingType(const std::shared_ptr<GameCore::Map>& map, int typeId, bool animate)
{
    // Without a map or such a building the camera stays where it is.
    const GameBuilding* building = map ? map->GetBuilding(typeId) : nullptr;
    if (building && animate)
        LookAtIsoAction(building->GetIsoPos(), 0);
    else if (building)
        LookAtIso(building->GetIsoPos());
}

void MapLayerBase::LookAtIsoAction(const Vec2& iso, float duration)
{
    Glide(PositionOfIso(iso), std::nullopt, duration);
}

void MapLayerBase::LookAtIsoAndZoomAction(const Vec2& iso, float newScale, float duration)
{
    LookAtPosAndZoomAction(Isometry::PositionForIsoAt(iso), newScale, duration);
}

void MapLayerBase::LookAtPosAndZoomAction(const Vec2& point, float newScale, float duration)
{
    // Limited first, because the target position is multiplied by the scale. Unlike `std::clamp`,
    // this order is also defined if the minimum exceeds the maximum; the maximum then wins.
    newScale = std::min(std::max(newScale, minScale()), maxScale());
    Glide((Vec2(contentSize()) / 2 - point) * newScale, newScale, duration);
}

/// One action for both: the position is kept within bounds that depend on the scale.
void MapLayerBase::Glide(const Vec2& to, std::optional<float> toScale, float duration)
{
    StopKineticScroll();
    const auto step = [=, this, from = position(), fromScale = scale()](float progress) {
        const float eased = ease::inOut(progress, c_cameraEase);
        // The scale goes first, so that the position is held to the bounds of this step's scale
        // and not the last one's.
        if (toScale)
            setScale(std::lerp(fromScale, *toScale, eased));
        setPosition(from.lerp(to, eased));
    };
    // Without a duration the speed is constant on average: 3000 points take 1.5 seconds.
    Action* glide = FuncAnimation::create(step, duration > 0 ? duration : position().distance(to) / c_cameraSpeed);
    glide->tag = c_cameraTag;
    runAction(glide);
}

void MapLayerBase::StopKineticScroll()
{
    CCLayerPanZoom::StopKineticScroll();
    // Glides are found by their tag, so other actions on the layer go on.
    stopActionsByTag(c_cameraTag);
}

// An open dialog keeps the wheel from zooming the map behind it.
bool MapLayerBase::IsWheelEnabled() const
{
    return !Dialogs().GetCurrentDialog();
}

bool MapLayerBase::SetUserBackground()
{
    return InitBackground(CompositeBackground::CreateBG());
}

bool MapLayerBase::SetFitBackground(IGameObjectIterator* objects)
{
    return InitBackground(CompositeBackground::CreateFitBG(objects));
}

bool MapLayerBase::SetCrusadeBackground()
{
    return InitBackground(CompositeBackground::CreateCrusadeBG());
}

bool MapLayerBase::InitBackground(CompositeBackground* background)
{
    if (!background)
        return false;
    SetBackground(background);
    addChild(background, int(MapZOrder::Background));

    const Rect& land = background->GetRect();
    // Without pictures the land has no size to divide by, so the map's own bound and a smallest
    // scale of 1 are used.
    const bool hasPictures = land.width > 0 && land.height > 0;
    setBoundsRect(hasPictures ? land : Rect({}, Size(Isometry::GetBound())));
    setMaxScale(c_greatestScale * std::max(utils::GetResolutionScale(), 1.0f));
    // The larger ratio keeps the land covering the view both ways: 0.25 across and 0.3 down give
    // 0.3.
    setMinScale(hasPictures ? std::max(contentSize().width / land.width, contentSize().height / land.height) : 1);
    return true;
}

Rect MapLayerBase::GetBackgroundIsoRect() const
{
    return GetBackground() ? GetBackground()->GetIsoRect() : Rect(0, 0, Isometry::c_cells, Isometry::c_cells);
}
