#include "Crusade/map/CrusadeMapLayer.h"

#include "Crusade/CrusadeConstants.h"
#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/map/CloudsLayer.h"
#include "Crusade/map/ZoomOnPosAction.h"
#include "Crusade/widgets/CrusadeAdviserDialog.h"
#include "common/RSX/RSXAnimationCache.h"
#include "common/RSX/RSXModelCache.h"
#include "common/engine_extras/WaterShaderSprite.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "engine/action/Actions.h"
#include "engine/input/Touch.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayer.h"
#include "utils/Localization.h"

#include <algorithm>

using Crusade::IslandType;
using engine::Rect;
using engine::Size;
using engine::Vec2;
using Fort = CrusadeIsland::MapFortType;

namespace
{
constexpr int c_hazeZ = 5;
constexpr float c_markHeight = 260; // over an island's middle
constexpr const char* c_revealTimer = "unlockAnimKey";

Fort FortOf(const std::string& marker)
{
    return marker.ends_with("Low") ? Fort::Low : marker.ends_with("High") ? Fort::High : Fort::Middle;
}

/// A marker that stands for an area is as large as it is scaled.
Rect AreaOf(const RSX::Particle& marker)
{
    const engine::AffineTransform& place = marker.transform.matrix;
    return {place.tx - place.a / 2, place.ty - place.d / 2, place.a, place.d};
}
} // namespace

/// How far the voyage has been laid out.
struct CrusadeMapLayer::Route
{
    const Lib::CrusadeLib::Event& rules;
    int newStars; // since the player was here
    size_t maps = 0;
    size_t shops = 0;
    size_t chests = 0;
    size_t totems = 0;
    bool isLocked = false;    // by an island before
    bool isNear = true;       // before the next island that can bar the way; further ones of that kind stay unseen
    bool isRevealing = false; // what the new stars have opened
};

CrusadeMapLayer::CrusadeMapLayer()
{
    for (int i = 0; i < 4; ++i)
    {
        m_layers[i] = engine::Node::create();
        addChild(m_layers[i], i + 1);
    }
}

CrusadeMapLayer::~CrusadeMapLayer() = default;

bool CrusadeMapLayer::init()
{
    const int eventId = Voyage().GetCurrentEventId();
    const auto model = RSX::ModelCache::Instance().GetModel("rsx/Crusade/CrusadeMap.rsa", false, true);
    if (!CCLayerPanZoom::init() || eventId < 0 || !model)
        return false;
    const std::string own = Crusade::c_eventClip + std::to_string(eventId);
    const std::string clip = model->HasClip(own) ? own : Crusade::c_eventClip;
    const auto places = model->GetAnimation(clip);
    if (!places || places->frames.empty())
        return false;

    const Size map = places->clip->size;
    const Size screen = engine::Director::instance().visibleSize();
    setBoundsRect({Vec2(), map});
    setMaxScale(utils::GetResolutionScale());
    setMinScale(std::max(screen.width / map.width, screen.height / map.height));
    AddHaze();
    AddSea();
    ListenToTaps();
    const uint32_t stage = AddIslands(*places);
    AddDecor(Layer::BelowIslands, "EventTop");
    if (!Crusade::IsTutorStepCompleted(Crusade::MapIntro) && m_islands.size() > 1)
    {
        m_selected = m_islands[0];
        if (m_islands[1]->GetIslandType() == IslandType::Map)
        {
            m_nextLocked.push_back(m_islands[1]);
            AwaitTutor();
        }
    }
    AddClouds(model->GetAnimation(Crusade::c_clearCloudsClip).get(), stage);

    if (!m_selected)
        LoggerDoLog(ILogger::Error, "CrusadeMapLayer", "No island selected");
    if (!QX_ASSERT(!m_islands.empty(), "No islands created."))
        return true;
    if (!m_selected)
        m_selected = m_islands.front();
    setScale(maxScale());
    setPosition(CameraAt(m_selected->position(), maxScale()));
    AddShip();
    return true;
}

// Building

/// From the HUD's texture, with which it is drawn.
void CrusadeMapLayer::AddHaze()
{
    const Rect& map = GetBoundsRect();
    m_haze = engine::Sprite::createWithFrameName("white.png");
    if (!m_haze)
        m_haze = engine::ColorLayer::create({255, 255, 255, 255}, {1, 1});
    m_haze->setAnchor({0, 0});
    m_haze->setScale(map.width / m_haze->contentSize().width, map.height / m_haze->contentSize().height);
    m_haze->setVisible(false);
    addChild(m_haze, c_hazeZ);
}

void CrusadeMapLayer::AddSea()
{
    engine::Node* sea = GetLayer(Layer::Sea);
    const Rect& map = GetBoundsRect();
    if (engine::Sprite* picture = utils::image::CreateSpriteWithId(Crusade::c_seaPicture))
    {
        picture->setAnchor({0, 0});
        picture->setScale(map.width / picture->contentSize().width, map.height / picture->contentSize().height);
        sea->addChild(picture);
        if (WaterShaderSprite* water = WaterShaderSprite::Create(sea, map))
            addChild(water, 1);
    }
    AddDecor(Layer::Sea, "DecorBg");
}

void CrusadeMapLayer::AddDecor(Layer layer, const char* clip)
{
    if (RSX::FlatPlayer* decor = RSX::FlatPlayer::Create("rsx/Crusade/CrusadeMapDecor.rsaf", clip))
    {
        GetLayer(layer)->addChild(decor);
        decor->PlayCurrentAnimation(RSX::Player::Looped, 0);
    }
}

/// Gives how many battles lie open or next.
uint32_t CrusadeMapLayer::AddIslands(const RSX::CachedAnimation& places)
{
    const CrusadeMapState& remembered = Voyage().GetCrusadeMapState();
    Route route{CrusadeTable().GetEvent(Voyage().GetCurrentEventId()), Voyage().GetAllStars() - remembered.starsAtSave};
    for (const auto& frame : places.frames)
        for (const RSX::Particle& place : frame)
        {
            CrusadeIsland* island = MakeIsland(place.name, route);
            if (!island)
                continue;
            m_islands.push_back(island);
            island->setPosition(place.transform.matrix.tx, place.transform.matrix.ty);
            GetLayer(Layer::Islands)->addChild(island);
            FollowRoute(*island, route);
            if (island->GetIslandType() == IslandType::Skelet)
                island->ShowScrollBubble(*GetLayer(Layer::AboveIslands));
        }
    return uint32_t(route.maps);
}

/// Null for markers of other things, and for more of a kind than the event has.
CrusadeIsland* CrusadeMapLayer::MakeIsland(const std::string& marker, Route& route)
{
    const auto next = [](const auto& all, size_t& count) { return count < all.size() ? &all[count++] : nullptr; };
    const auto make = [](auto&& set) {
        CrusadeIsland* island = CrusadeIsland::CreateIsland();
        if (island)
            set(*island);
        return island;
    };
    const bool locked = route.isLocked;
    if (marker.starts_with("marker_Map"))
    {
        const int* map = route.isNear ? next(route.rules.missionMaps, route.maps) : nullptr;
        const int index = int(route.maps) - 1;
        return map ? make([&](CrusadeIsland& i) { i.SetMap(locked, *map, index, FortOf(marker), *this); }) : nullptr;
    }
    if (marker == "marker_Shop")
    {
        const auto* offer = next(route.rules.shop, route.shops);
        return offer ? make([&](CrusadeIsland& i) { i.SetShop(locked, *offer, int(route.shops) - 1, *this); })
                     : nullptr;
    }
    if (marker == "marker_Skelet")
    {
        const auto* chest = next(route.rules.rewardChests, route.chests);
        return chest ? make([&](CrusadeIsland& i) { i.SetSkelet(locked, *chest, int(route.chests) - 1, *this); })
                     : nullptr;
    }
    if (marker == "marker_Totem")
    {
        const auto* point = next(route.rules.energyPoints, route.totems);
        return point ? make([&](CrusadeIsland& i) { i.SetTotem(locked, *point, int(route.totems) - 1, *this); })
                     : nullptr;
    }
    if (marker == "marker_Cave")
    {
        route.maps += locked ? 0 : 1;
        return make([&](CrusadeIsland& i) { i.SetCave(locked, *this); });
    }
    if (marker == "marker_Tavern")
        return make([&](CrusadeIsland& i) { i.SetTavern(locked, *this); });
    if (marker == "marker_LightHouse")
        return make([&](CrusadeIsland& i) { i.SetLightHouse(*this); });
    return nullptr;
}

void CrusadeMapLayer::FollowRoute(CrusadeIsland& island, Route& route)
{
    if (route.isLocked)
    {
        if (!route.isNear)
            return;
        m_nextLocked.push_back(&island);
        route.isNear = !island.IsLocker();
        return;
    }

    const CrusadeMapState& remembered = Voyage().GetCrusadeMapState();
    if (m_selected)
    {
        if (route.isRevealing)
            m_newIslands.push_back(&island);
        route.isRevealing &= !island.IsLocker();
    }
    else if (island.Is(remembered))
    {
        m_selected = &island;
        if (route.newStars > 0 && island.GetIslandType() == IslandType::Map)
        {
            route.isRevealing = island.GetStarsAmount() <= route.newStars;
            island.TemporarlyRemoveStars(route.newStars);
        }
    }
    else if (!remembered.IsInited() && island.IsLocker())
        m_selected = &island;

    route.isLocked = island.IsNextLocked();
    route.isNear = !route.isLocked || island.GetIslandType() == IslandType::Totem;
}

void CrusadeMapLayer::AddClouds(const RSX::CachedAnimation* openings, uint32_t stage)
{
    IslandCloudsClearRects open{.stage = stage};
    if (openings && stage < openings->frames.size())
        for (const RSX::Particle& opening : openings->frames[stage])
        {
            if (opening.name == Crusade::c_clearRectMarker)
                open.clearRects.push_back(AreaOf(opening));
            else if (opening.name == Crusade::c_clearCircleMarker)
                open.clearCircles.push_back(AreaOf(opening));
            else if (opening.name == Crusade::c_transitionCircleMarker)
                open.transCircles.push_back(AreaOf(opening));
        }
    m_clouds = CloudsLayer::create(GetBoundsRect().size(), open);
    if (!m_clouds)
        return;
    GetLayer(Layer::AboveIslands)->addChild(m_clouds);
    for (const CrusadeIsland* island : m_newIslands)
        m_clouds->CreateCloudsOverTargert(island);
    for (const CrusadeIsland* island : m_nextLocked)
        if (island->GetIslandType() == IslandType::Map)
            m_clouds->CreateCloudsOverTargert(island);
}

void CrusadeMapLayer::AddShip()
{
    m_ship = RSX::FlatPlayer::Create("rsx/Crusade/CrusadeShip.rsaf", "Idle_RT");
    if (!m_ship)
        return;
    m_ship->setPosition(m_selected->GetAnchorage());
    GetLayer(Layer::BelowIslands)->addChild(m_ship);
    const auto rest = [this] { m_ship->PlayAnimation("Idle_RT", RSX::Player::Looped, 0); };
    m_shipConnection = m_ship->GetFinishAnimationSignal().Connect(rest);
    rest();
}

// Arriving

void CrusadeMapLayer::SceneTransitionFinished()
{
    if (!Crusade::IsTutorStepCompleted(Crusade::MapIntro))
        scheduleOnce([](float) { Voyage().CallCrusadeTutor(CrusadeTutorAction::ZoomToRewards); }, 0.5f, "CCT");
    else if (m_selected)
    {
        ShowNewStars();
        AnimateIslandsUnlock(4, std::exchange(m_newIslands, {}));
        Voyage().SaveCrusadeMapState(m_selected->GetIslandType(), m_selected->GetIslandId());
        PointToNext();
    }
    m_sound.emplace(*this, *m_haze);
    m_sound->Start();
    OnMoveOrScale();
    ShowAdviserOnStart();
}

void CrusadeMapLayer::ShowNewStars()
{
    const CrusadeMapState& remembered = Voyage().GetCrusadeMapState();
    const int newStars = Voyage().GetAllStars() - remembered.starsAtSave;
    if (m_selected->Is(remembered) && newStars > 0)
    {
        if (m_ship)
            m_ship->PlayAnimation("Attack_" + std::to_string(std::min(newStars, 3)) + "_RT", RSX::Player::Once, 0);
        if (m_selected->GetIslandType() == IslandType::Cave)
            scheduleOnce([=, this](float) { m_selected->PlayFarmCaveAnim(newStars); }, 0.5f, "CFA");
        else if (m_selected->GetIslandType() == IslandType::Map)
            m_selected->PlayNewStarAnim(std::max(m_selected->GetStarsAmount() - newStars, 0));
        return;
    }
    CrusadeIsland* chest = FindIsland(IslandType::Skelet);
    if (Crusade::IsTutorStepCompleted(Crusade::ToSkelet) || !chest || !chest->IsButtonEnabled())
        return;
    scheduleOnce([](float) { Voyage().CallCrusadeTutor(CrusadeTutorAction::SkeletonAdviser); }, 0.5f, "CCT");
    AwaitTutor();
}

/// The island that bars the way calls for the player, from near with its button and from afar with a mark.
void CrusadeMapLayer::PointToNext()
{
    if (m_nextMark)
        m_nextMark->removeFromParent();
    m_nextMark = nullptr;
    const auto next = std::ranges::find_if(
        m_islands, [](const CrusadeIsland* island) { return island->IsSelectable() && island->IsNextLocked(); });
    if (next == m_islands.end())
        return;
    (*next)->StartButtonBlink();
    m_nextMark = RSX::FlatPlayer::Create("rsx/Crusade/TutorAnim.rsaf",
                                         (*next)->GetIslandType() == IslandType::Totem ? "NextTotem" : "NextBattle");
    if (!m_nextMark)
        return;
    m_nextMark->setPosition((*next)->position() + Vec2(0, c_markHeight));
    GetLayer(Layer::AboveIslands)->addChild(m_nextMark, 1);
    m_nextMark->PlayCurrentAnimation(RSX::Player::Looped, 0);
    ScaleNextMark();
}

/// After lost battles: there are more places in the army.
void CrusadeMapLayer::ShowAdviserOnStart()
{
    struct Hint
    {
        Crusade::TutorStep step;
        const char* setting;
        const char* text;
    };
    for (const Hint& hint : {Hint{Crusade::UnitSlot, "tutor_silver_slot", "T_CRUSADE_TUTOR_UNLOCK_UNIT_SLOT"},
                             Hint{Crusade::HeroSlot, "tutor_gold_slot", "T_CRUSADE_TUTOR_UNLOCK_HERO_SLOT"}})
    {
        bool isDue = false;
        if (Crusade::IsTutorStepCompleted(hint.step) || !Crusade::GetBoolUserSetting(hint.setting, isDue) || !isDue)
            continue;
        const auto done = [step = hint.step] { Crusade::SetTutorStepCompleted(step, true); };
        if (auto* adviser = CrusadeAdviserDialog::Show(tr(hint.text), tr("T_UNDERSTAND"), done, false))
            adviser->SetOffset({0, -100});
        return;
    }
}

CrusadeIsland* CrusadeMapLayer::FindIsland(IslandType type) const
{
    const auto island = std::ranges::find(m_islands, type, &CrusadeIsland::GetIslandType);
    return island == m_islands.end() ? nullptr : *island;
}

// What opens

void CrusadeMapLayer::OnIslandButton(CrusadeIsland* island)
{
    SelectIsland(island);
    switch (island->GetIslandType())
    {
    case IslandType::Totem:
        for (CrusadeIsland* next : m_nextLocked)
            next->Unlock();
        if (m_nextMark)
            m_nextMark->setOpacity(0); // until the next one shows
        AnimateIslandsUnlock(3, std::exchange(m_nextLocked, {}));
        break;
    case IslandType::Map:
    case IslandType::Cave:
    case IslandType::LightHouse:
        ZoomOnSelectedIsland();
        break;
    default:
        break;
    }
}

void CrusadeMapLayer::AnimateIslandsUnlock(float delay, std::vector<CrusadeIsland*> islands)
{
    if (!islands.empty())
        scheduleOnce([this, islands = std::move(islands)](float) { Reveal(islands); }, delay, c_revealTimer);
}

void CrusadeMapLayer::Reveal(const std::vector<CrusadeIsland*>& islands)
{
    Rect area = islands.front()->boundingBox();
    for (CrusadeIsland* island : islands)
    {
        area = area.unite(island->boundingBox());
        const IslandType type = island->GetIslandType();
        const auto introduce = [&](Crusade::TutorStep step, const char* timer) {
            if (Crusade::IsTutorStepCompleted(step))
                return;
            Crusade::SetTutorStepCompleted(step, true);
            scheduleOnce([=, this](float) { LookAt(*island); }, 1.5f, timer);
            island->StartButtonBlink();
        };
        if (type == IslandType::Cave)
            island->PlayUnlockCaveAnim();
        else if (type == IslandType::Shop)
            introduce(Crusade::ShopIsland, "TutorSI");
        else if (type == IslandType::Tavern)
            introduce(Crusade::TavernIsland, "TutorTI");
        if (m_clouds)
            m_clouds->ClearCloudsAnim(island);
    }
    // With their menus, and beside the HUD.
    LookAtRect({area.x - 100, area.y - 140, area.width + 200, area.height + 280});
    PointToNext();
}

bool CrusadeMapLayer::IsLocked() const
{
    return m_isTouring || isScheduled(c_revealTimer);
}

// The tutorial

void CrusadeMapLayer::AwaitTutor()
{
    if (m_tutorWaitCount++ <= 0)
        m_tutorConnection =
            Voyage().GetCrusadeTutorConnection().Connect(std::bind_front(&CrusadeMapLayer::OnTutor, this));
}

void CrusadeMapLayer::OnTutor(CrusadeTutorAction action)
{
    switch (action)
    {
    case CrusadeTutorAction::ZoomToRewards:
        ShowAllChests();
        return;
    case CrusadeTutorAction::SelectSkeleton:
        if (CrusadeIsland* chest = FindIsland(IslandType::Skelet))
            SelectIsland(chest);
        break;
    case CrusadeTutorAction::RewardsAdviserDone:
        m_isTouring = false;
        if (!m_nextLocked.empty())
        {
            SelectIsland(m_nextLocked.front());
            AnimateIslandsUnlock(0, std::exchange(m_nextLocked, {}));
        }
        break;
    default:
        return;
    }
    if (--m_tutorWaitCount <= 0)
        m_tutorConnection.Disconnect();
}

/// Flies over them from above, from one end to the other.
void CrusadeMapLayer::ShowAllChests()
{
    int count = 0;
    float height = 0;
    float left = m_selected->positionX();
    float right = left;
    for (const CrusadeIsland* island : m_islands)
    {
        if (island->GetIslandType() != IslandType::Skelet || Voyage().IsRewardCollected(island->GetIslandId()))
            continue;
        ++count;
        height += island->positionY();
        left = std::min(left, island->positionX());
        right = std::max(right, island->positionX());
    }
    if (count == 0)
        return;

    const float scale = minPossibleScale();
    const auto fly = [&](float x, float time) {
        Vec2 position = CameraAt({x, height / float(count)}, scale);
        Crusade::ClampPosForRectAndScale(position, GetBoundsRect(), scale);
        return ZoomOnPosAction::Create(time, position, scale);
    };
    m_isTouring = true;
    runAction(engine::Sequence::create(
        engine::Delay::create(1.5f), engine::easeCircleOut(fly(left, 1.4f)), fly(right, 2.1f),
        engine::Delay::create(std::min(0.3f * float(count) - 1.1f, 0.3f)), engine::Call::create([this] {
            m_isTouring = false;
            Voyage().CallCrusadeTutor(CrusadeTutorAction::RewardsAdviser);
        })));
}
