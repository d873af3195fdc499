#pragma once

#include "Crusade/CrusadeState.h"
#include "Crusade/map/CrusadeIsland.h"
#include "Crusade/map/CrusadeMapSound.h"
#include "common/engine_extras/CCLayerPanZoom.h"
#include "common/utils/Signals.h"

#include <optional>
#include <vector>

class CloudsLayer;

namespace RSX
{
struct CachedAnimation;
class FlatPlayer;
} // namespace RSX

/// The crusade's sea. A model tells where its islands lie, in the order of the voyage; who has no star on one doesn't
/// get past it, and clouds hide what lies far behind. The player's ship lies at the island that he chose last.
class CrusadeMapLayer final : public CCLayerPanZoom
{
public:
    /// From the ground up.
    enum class Layer
    {
        Sea, // moves with the water
        BelowIslands,
        Islands,
        AboveIslands
    };

    /// Null without a running crusade, and without its map.
    static CrusadeMapLayer* Create() { return engine::make<CrusadeMapLayer>(); }
    CrusadeMapLayer();
    ~CrusadeMapLayer() override;
    bool init() override;

    engine::Node* GetLayer(Layer layer) const { return m_layers[size_t(layer)]; }
    const engine::Rect& GetBoundsRect() const { return boundsRect(); }

    /// The player has arrived and can see what has changed.
    void SceneTransitionFinished();
    /// Takes the ship there.
    void SelectIsland(CrusadeIsland* island);
    /// An island's button, before the island does what it says.
    void OnIslandButton(CrusadeIsland* island);

    using CCLayerPanZoom::setPosition;
    void setPosition(float x, float y) override;
    using CCLayerPanZoom::setScale;
    void setScale(float x, float y) override;
    void onExit() override;
    void onTouchesBegan(const std::vector<engine::Touch*>& touches, engine::Event* event) override;

protected:
    bool IsWheelEnabled() const override;
    void StopKineticScroll() override;
    void RunKineticScroll() override;
    void UpdateKineticScroll(float elapsed) override;

private:
    struct Route;

    // Building
    void AddHaze();
    void AddSea();
    uint32_t AddIslands(const RSX::CachedAnimation& places);
    CrusadeIsland* MakeIsland(const std::string& marker, Route& route);
    void FollowRoute(CrusadeIsland& island, Route& route);
    void AddClouds(const RSX::CachedAnimation* openings, uint32_t stage);
    void AddShip();
    void AddDecor(Layer layer, const char* clip);
    void ShowAdviserOnStart();

    // Revealing what new stars and totems have opened
    void AnimateIslandsUnlock(float delay, std::vector<CrusadeIsland*> islands);
    void Reveal(const std::vector<CrusadeIsland*>& islands);
    void ShowNewStars();
    void PointToNext();
    void ScaleNextMark();
    CrusadeIsland* FindIsland(Crusade::IslandType type) const;

    // The tutorial
    void AwaitTutor();
    void OnTutor(CrusadeTutorAction action);
    void ShowAllChests();

    // Touches and camera (CrusadeMapLayerCamera.cpp)
    void ListenToTaps();
    bool IsLocked() const;
    CrusadeIsland* FindTouched(const engine::Touch& touch) const;
    static bool IsOn(const CrusadeIsland& island, const engine::Touch& touch);
    void OnTap(CrusadeIsland& island, const engine::Touch& touch);
    void TellNothingIsLeft(const CrusadeIsland& island) const;
    void Sail(const CrusadeIsland& island);
    void ZoomOnSelectedIsland();
    engine::Vec2 CameraAt(const engine::Vec2& place, float scale) const;
    void FlyTo(const engine::Vec2& position, float scale);
    void LookAt(const CrusadeIsland& island);
    void LookAtRect(const engine::Rect& rect);
    void SnapToIsland();
    void OnMoveOrScale();

    engine::Node* m_layers[4] = {}; // children, like all below
    engine::Node* m_haze = nullptr;
    CloudsLayer* m_clouds = nullptr;
    RSX::FlatPlayer* m_ship = nullptr;
    RSX::FlatPlayer* m_nextMark = nullptr; // over the island that bars the way
    ScopedConnection m_shipConnection;

    std::vector<CrusadeIsland*> m_islands;    // in the order of the voyage
    std::vector<CrusadeIsland*> m_newIslands; // opened by the stars won since the last visit
    std::vector<CrusadeIsland*> m_nextLocked; // the first that are closed
    CrusadeIsland* m_selected = nullptr;
    CrusadeIsland* m_tapped = nullptr;

    engine::Vec2 m_kineticDeceleration; // points per second, each second
    std::optional<CrusadeMapSound> m_sound;

    int m_tutorWaitCount = 0; // for so many steps of the tutorial
    ScopedConnection m_tutorConnection;
    bool m_isTouring = false; // the tutorial shows the map; no touch counts
};
