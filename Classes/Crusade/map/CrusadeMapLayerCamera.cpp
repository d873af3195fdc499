// How the sea map answers fingers, and where its camera flies.

#include "Crusade/CrusadeManager.h"
#include "Crusade/map/CloudsLayer.h"
#include "Crusade/map/CrusadeMapLayer.h"
#include "Crusade/map/ZoomOnPosAction.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/controller/GameController.h"

#include <cmath>

using Crusade::IslandType;
using engine::Rect;
using engine::Size;
using engine::Vec2;

namespace
{
// Marks the camera's flights, so that a new choice, a new flight or a touch can end the one under
// way without touching the layer's other actions.
constexpr int c_flightTag = 1;
constexpr float c_flightTime = 0.7f;
constexpr float c_tapReach = 20; // what moves further is no tap
constexpr float c_nearEnough = 100;
constexpr float c_diveScale = 4;
constexpr float c_menuScale = 0.8f; // from here on islands show their menus, for a resolution scale of 1

// Unsigned, from 0 to pi, and independent of the lengths, so nothing needs normalizing: (1, 0) and
// (0, 2) have cross 2 and dot 0, which makes a right angle.
float AngleBetween(const Vec2& a, const Vec2& b)
{
    return std::abs(std::atan2(a.cross(b), a.dot(b)));
}

/// How far a camera's coordinate lies outside what the map allows.
float Overshoot(float value, float scale, float start, float length, float screen)
{
    const float margin = screen * (1 - scale) / 2;
    const float upper = -start * scale - margin;
    const float lower = margin + screen - (length + start) * scale;
    // The sign leads back into the range: with an upper limit of 500, a value of 600 gives -100.
    // Adding the result to the value corrects it.
    return value > upper ? upper - value : value < lower ? lower - value : 0;
}
} // namespace

// Place and scale

void CrusadeMapLayer::setPosition(float x, float y)
{
    // The base goes first, because islands, mark and sound then read the place that the layer has
    // really taken.
    CCLayerPanZoom::setPosition(x, y);
    OnMoveOrScale();
}

void CrusadeMapLayer::setScale(float x, float y)
{
    CCLayerPanZoom::setScale(x, y);
    if (m_clouds)
        m_clouds->OnZoom(scale());
    OnMoveOrScale();
}

/// The mark keeps its size on the screen, and is hidden where the island shows its menu.
void CrusadeMapLayer::ScaleNextMark()
{
    if (!m_nextMark)
        return;
    // The map's own scale is divided out: at a map scale of 0.5 and a resolution scale of 1 the
    // mark gets 2, and so appears at 1.
    m_nextMark->setScale(utils::GetResolutionScale() / scale());
    m_nextMark->setVisible(scale() < c_menuScale * utils::GetResolutionScale());
}

// Runs after each change of place or scale, so twice for every step of a flight. Until the sound
// exists, only the islands and the mark follow.
void CrusadeMapLayer::OnMoveOrScale()
{
    for (CrusadeIsland* island : m_islands)
        island->OnMoveOrScale();
    ScaleNextMark();
    if (!m_sound)
        return;
    CrusadeMapSound::View view{scale(), minScale(), maxScale()};
    const Vec2 middle = toNode(Vec2(engine::Director::instance().winSize()) / 2);
    for (const CrusadeIsland* island : m_islands)
    {
        const Vec2 offset = island->position() - middle;
        // The first island is taken whatever its distance; a later one must be strictly nearer, so
        // in a tie the earlier one of the voyage stays.
        if (view.hasIsland && offset.length() >= view.islandOffset.length())
            continue;
        view.hasIsland = true;
        view.isCave = island->GetIslandType() == IslandType::Cave;
        view.islandId = island->GetIslandId();
        view.islandOffset = offset;
    }
    m_sound->Update(view);
}

void CrusadeMapLayer::onExit()
{
    CCLayerPanZoom::onExit();
    // Sounds aren't nodes and don't stop with the scene; the island's loop would play on over
    // whatever comes next.
    if (m_sound)
        m_sound->StopSounds();
    if (auto* crusade = Sl::TryGet<CrusadeManager>()) // gone already when the game ends
        crusade->StoreCrusadeMapState();
}

// Taps

void CrusadeMapLayer::ListenToTaps()
{
    auto* listener = engine::OneByOneListener::create();
    listener->began = [this](engine::Touch* touch, engine::Event*) {
        // The island under the finger is kept from here to the end of the touch. The touch is
        // followed even when it hits none, unless the map is locked.
        m_tapped = IsLocked() ? nullptr : FindTouched(*touch);
        return !IsLocked();
    };
    listener->moved = [this](engine::Touch* touch, engine::Event*) {
        const float way = touch->startLocation().distance(touch->location());
        // Once dropped, the island isn't picked up again, even if the finger returns to it before
        // it lifts.
        if (m_tapped && (way > c_tapReach * utils::GetResolutionScale() || !IsOn(*m_tapped, *touch)))
            m_tapped = nullptr;
    };
    listener->ended = [this](engine::Touch* touch, engine::Event*) {
        if (CrusadeIsland* island = std::exchange(m_tapped, nullptr))
            OnTap(*island, *touch);
    };
    engine::TouchDispatcher::instance().addWithNode(listener, GetLayer(Layer::Islands));
}

bool CrusadeMapLayer::IsOn(const CrusadeIsland& island, const engine::Touch& touch)
{
    // The bubble answers on any island, the picture only on one that can be selected.
    return island.IsTouchInBubble(&touch) || (island.IsSelectable() && IsTouched(island.GetIslandAnim(), &touch));
}

/// The one on top.
CrusadeIsland* CrusadeMapLayer::FindTouched(const engine::Touch& touch) const
{
    const auto island =
        std::find_if(m_islands.rbegin(), m_islands.rend(), [&](const auto* each) { return IsOn(*each, touch); });
    return island == m_islands.rend() ? nullptr : *island;
}

void CrusadeMapLayer::OnTap(CrusadeIsland& island, const engine::Touch& touch)
{
    // OnBubble is called only for a tap inside the bubble, and its answer then decides with
    // IsSelectable whether the island is also chosen. A tap on the picture chooses directly.
    if (!island.IsTouchInBubble(&touch) || (island.OnBubble() && island.IsSelectable()))
        SelectIsland(&island);
}

void CrusadeMapLayer::onTouchesBegan(const std::vector<engine::Touch*>& touches, engine::Event* event)
{
    if (!IsLocked())
        CCLayerPanZoom::onTouchesBegan(touches, event);
}

bool CrusadeMapLayer::IsWheelEnabled() const
{
    return !IsLocked() && !Dialogs().GetCurrentDialog();
}

// Choosing an island

void CrusadeMapLayer::SelectIsland(CrusadeIsland* island)
{
    stopActionsByTag(c_flightTag);
    const Vec2 target = CameraAt(island->position(), maxScale());
    // Places are in scaled units, hence the factor: with a greatest scale of 2 the camera is far
    // when it is more than 200 away, or zoomed out below 1.7.
    const bool isFar = target.distance(position()) > c_nearEnough * maxScale() || scale() < 0.85f * maxScale();
    if (isFar)
        FlyTo(target, maxScale());
    if (island == m_selected)
    {
        // From afar, a tap on the chosen island only brings the camera back; the message comes
        // when the camera is already there. The ship doesn't sail again in either case.
        if (!isFar)
            TellNothingIsLeft(*island);
        return;
    }
    Voyage().SaveCrusadeMapState(island->GetIslandType(), island->GetIslandId());
    m_selected = island;
    if (m_ship)
        Sail(*island);
}

void CrusadeMapLayer::TellNothingIsLeft(const CrusadeIsland& island) const
{
    const CrusadeManager& crusade = Voyage();
    const IslandType type = island.GetIslandType();
    // Only a map with all three stars, a totem without energy and an emptied skelet have a
    // message; any other state or type stays silent.
    if (type == IslandType::Map && island.GetStarsAmount() == 3)
        gc()->AddNotification(tr("T_CRUSADE_STARS_FARMED"));
    else if (type == IslandType::Totem && crusade.IsEnergyCollected(island.GetIslandId()))
        gc()->AddNotification(tr("T_CRUSADE_ENERGY_FARMED"));
    else if (type == IslandType::Skelet && crusade.IsRewardCollected(island.GetIslandId()))
        gc()->AddNotification(tr("T_CRUSADE_REWARD_FARMED"));
}

/// The ship comes from the lower left corner of the screen that the camera flies to.
void CrusadeMapLayer::Sail(const CrusadeIsland& island)
{
    const float scale = maxScale();
    const Size screen = engine::Director::instance().visibleSize();
    const Rect& map = GetBoundsRect();
    // Reckoned for the end of the flight and not for the current view, since the camera may still
    // be on its way. CameraAt ignores the edges of the map, so the overshoot is worked out here.
    const Vec2 target = CameraAt(island.position(), scale);
    const Vec2 outside(Overshoot(target.x, scale, map.x, map.width, screen.width),
                       Overshoot(target.y, scale, map.y, map.height, screen.height));
    const Vec2 destination = island.GetAnchorage();

    // An earlier voyage must end first, or its movement would pull against the new one and its
    // bells would ring in the middle of the sea.
    m_ship->stopAllActions();
    m_ship->PlayAnimation("Move_RT", RSX::Player::Looped, 0);
    // Divided by the scale, because the ship lives in map units. At scale 2, a screen 1000 wide
    // puts the start 250 to the left of the anchorage, if the map's edge doesn't hold the camera
    // back.
    m_ship->setPosition(destination - (outside + Vec2(screen) / 2) / scale);
    m_ship->setOpacity(0);
    const auto ring = [] { SoundHelper::GetDension()->PlaySoundForce("sound/crusade/bell.mp3"); };
    // The fade and the movement run together and the sequence waits for the longer: the ship rests
    // and the bell rings after 2 seconds, and once more 0.3 seconds later.
    m_ship->runAction(
        engine::Sequence::create(engine::Spawn::create(engine::FadeIn::create(c_flightTime),
                                                       engine::easeInOut(engine::MoveTo::create(2, destination), 1.8f)),
                                 engine::Call::create([=, this] {
                                     m_ship->PlayAnimation("Idle_RT", RSX::Player::Looped, 0);
                                     ring();
                                 }),
                                 engine::Delay::create(0.3f), engine::Call::create(ring)));
}

// Needs a selected island. The sound is shut off from the camera first, so that the dive doesn't
// change it, and the limit is raised before CameraAt and FlyTo read it.
void CrusadeMapLayer::ZoomOnSelectedIsland()
{
    if (m_sound)
        m_sound->RestoreSoundLevels();
    setMaxScale(c_diveScale * utils::GetResolutionScale());
    FlyTo(CameraAt(m_selected->position(), maxScale()), maxScale());
}

// The camera

/// The position that brings a point of the map to the middle of the screen.
Vec2 CrusadeMapLayer::CameraAt(const Vec2& place, float scale) const
{
    // Scaling is about the middle of the screen. With a screen 1000 wide, a place at 700 lies 200
    // to the right of it, which scale 2 makes 400, so the layer moves by -400.
    return (Vec2(engine::Director::instance().visibleSize()) / 2 - place) * scale;
}

void CrusadeMapLayer::FlyTo(const Vec2& position, float scale)
{
    // Ends a glide and also an earlier flight, so that just one thing moves the camera. It must
    // come before the new action runs, which would otherwise be stopped by its own tag.
    StopKineticScroll();
    engine::Action* flight = engine::easeCircleOut(ZoomOnPosAction::Create(c_flightTime, position, scale));
    flight->tag = c_flightTag;
    runAction(flight);
}

void CrusadeMapLayer::LookAt(const CrusadeIsland& island)
{
    FlyTo(CameraAt(island.position(), maxScale()), maxScale());
}

void CrusadeMapLayer::LookAtRect(const Rect& rect)
{
    const Size screen = engine::Director::instance().visibleSize();
    // The smaller ratio lets the whole rectangle fit: 500 by 400 on a screen of 1000 by 600 gives
    // 1.5, not 2. The clamp wins, so a very large one may still be cut off.
    const float scale =
        std::clamp(std::min(screen.width / rect.width, screen.height / rect.height), minScale(), maxScale());
    FlyTo(CameraAt(rect.center(), scale), scale);
}

// Gliding

void CrusadeMapLayer::StopKineticScroll()
{
    CCLayerPanZoom::StopKineticScroll();
    stopActionsByTag(c_flightTag);
}

/// Called at the end of a touch. The touch may have sent the camera to an island, and that flight goes on.
void CrusadeMapLayer::RunKineticScroll()
{
    // The base's version on purpose: the override would stop the flight too.
    CCLayerPanZoom::StopKineticScroll();
    if (m_samples.size() < 2)
        return;
    const auto speedOf = [](const TouchSample& sample) {
        return sample.duration > 0 ? sample.distance / sample.duration : 0;
    };
    const TouchSample& last = m_samples.back();
    const Vec2 direction = last.location - m_samples[m_samples.size() - 2].location;
    float speed = speedOf(last);
    float weights = 1;
    float weight = 1;
    Vec2 next = last.location;
    // Going back in time, older samples count less: weights are 1 for the last, then 1, 0.3, 0.09.
    // Speeds of 1000, 500 and 200 give 1560 / 2.3, about 678.
    for (auto sample = m_samples.rbegin() + 1; sample != m_samples.rend(); ++sample)
    {
        if (sample->duration <= 0)
            continue;
        // Where the finger turned by more than 45 degrees, an earlier movement ends, and it must
        // not add to this one.
        if (AngleBetween(next - sample->location, direction) > float(M_PI_4))
            break;
        speed += weight * speedOf(*sample);
        weights += weight;
        weight *= 0.3f;
        next = sample->location;
    }
    speed = std::min(scale() * 4000, speed / weights);
    m_kineticVelocity = direction.normalized() * speed * 0.7f;
    m_kineticTime = 1;
    if (scale() > 0.8f * maxScale() && speed > scale() * 100)
        SnapToIsland();
    // Comes after the snap, which may change both values. The speed falls evenly to 0, so the
    // glide covers half of velocity times time: 1400 for 1 second goes 700.
    m_kineticDeceleration = m_kineticVelocity / m_kineticTime;
}

/// A glide that would end near an island ends at it.
void CrusadeMapLayer::SnapToIsland()
{
    constexpr float c_mostTurn = 0.349f; // 20 degrees
    // Relies on the glide time of 1 second that the caller has set. A speed of 1400 would go 700,
    // so islands between 490 and 910 away qualify, and the one closest to 700 wins.
    const float way = m_kineticVelocity.length() / 2;
    float smallest = 0.3f * way;
    Vec2 best;
    for (const CrusadeIsland* island : m_islands)
    {
        const Vec2 offset = CameraAt(island->position(), scale()) - position();
        const float difference = std::abs(offset.length() - way);
        if (difference >= smallest || AngleBetween(m_kineticVelocity, offset) >= c_mostTurn)
            continue;
        smallest = difference;
        best = offset;
    }
    // Zero can only mean that none was found: an island right here misses by the whole way and is
    // never taken.
    if (best == Vec2())
        return;
    // Keeps the speed and changes direction and time. For an island 560 away instead of 700 the
    // time is 0.8 and the speed still 1400, and 1400 * 0.8 / 2 is 560.
    m_kineticTime = best.length() / way;
    m_kineticVelocity = best * 2 / m_kineticTime;
}

void CrusadeMapLayer::UpdateKineticScroll(float elapsed)
{
    // Without this limit a long frame would run past the end, and the deceleration would drive the
    // camera backwards.
    elapsed = std::min(elapsed, m_kineticTime);
    m_kineticTime -= elapsed;
    // Uses the velocity from the start of the step, so it must come before the next line. The path
    // is then the same at any frame rate.
    setPosition(position() + m_kineticVelocity * elapsed - m_kineticDeceleration * (elapsed * elapsed / 2));
    m_kineticVelocity -= m_kineticDeceleration * elapsed;
}
