#pragma once

#include "engine/base/Geometry.h"

#include <array>
#include <span>

/// What the crusade shows and plays, and the names by which its models know their places.
namespace Crusade
{
/// What the daily quest and the tournament pay in.
inline constexpr int c_pearls = 333;

// Resources by id, in the order in which they are shown.

inline constexpr std::array c_preBattleResources = {330, 331, 328};
/// The resources that a player is shown. Members of an alliance have one more.
std::span<const int> GetShownResources(bool isInAlliance);

// Pictures and sounds

inline constexpr std::array c_backgroundAtlases = {"CrusadeBG0", "CrusadeBG1", "CrusadeBG2"};
inline constexpr std::array c_mapAtlases = {"CrusadeMap0", "CrusadeMap1", "CrusadeGui", "CrusadePng.sfli"};
inline constexpr const char* c_seaPicture = "CSeaBG.png";
inline constexpr const char* c_music = "music/sea_theme.mp3";

struct OceanSound
{
    const char* file;
    int length; // seconds
};
/// The map plays one of them after another, at random.
inline constexpr OceanSound c_oceanSounds[] = {
    {"sound/crusade/ocean1.mp3", 17}, {"sound/crusade/ocean2.mp3", 20}, {"sound/crusade/ocean3.mp3", 9},
    {"sound/crusade/ocean4.mp3", 21}, {"sound/crusade/ocean5.mp3", 20},
};

// The map's model

inline constexpr engine::Vec2 c_port{34, 65}; // on the home map, in cells
inline constexpr const char* c_eventClip = "Event";
inline constexpr const char* c_clearCloudsClip = "CloudsClear";
// Shapes that are cut out of the clouds.
inline constexpr const char* c_clearCircleMarker = "marker_clearCircle";
inline constexpr const char* c_clearRectMarker = "marker_clearRect";
inline constexpr const char* c_transitionCircleMarker = "marker_transCircle";
} // namespace Crusade
