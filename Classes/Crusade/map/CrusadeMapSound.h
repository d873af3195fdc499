#pragma once

#include "engine/base/Geometry.h"

#include <string>

namespace engine
{
class Node;
}

/// What the sea map sounds like from where its camera is: music and waves; wind from far above, which a white haze goes
/// with; and close to an island that island alone. Its timers run on the map's node, which must live longer.
class CrusadeMapSound
{
public:
    /// Where the camera is.
    struct View
    {
        float scale;
        float minScale;
        float maxScale;
        bool hasIsland = false; // the nearest one
        bool isCave = false;
        int islandId = 0;
        engine::Vec2 islandOffset; // from the middle of the screen, in map units
    };

    CrusadeMapSound(engine::Node& map, engine::Node& haze) : m_map(map), m_haze(haze) {}
    ~CrusadeMapSound() { StopSounds(); }

    /// The music and the waves. They start only once the player has arrived.
    void Start();
    void Update(const View& view);
    /// Everything but the music falls silent, for good.
    void RestoreSoundLevels();
    /// Everything but the music.
    void StopSounds();

private:
    void UpdateWindSound(const View& view);
    void UpdateIslandSound(const View& view);
    void RunOceanSound();
    void UpdateSoundVolumes();
    void PlaySound(int& id, const std::string& file, bool loop, float volume);
    static void StopSound(int& id);

    engine::Node& m_map;
    engine::Node& m_haze;

    // -1 while nothing plays.
    int m_musicId = -1;
    int m_oceanId = -1;
    int m_windId = -1;
    int m_islandId = -1;

    int m_islandSound = -1;  // which one plays
    float m_islandLevel = 0; // 0 to 1, like the next
    float m_windLevel = 0;
    bool m_isFaded = false;
};
