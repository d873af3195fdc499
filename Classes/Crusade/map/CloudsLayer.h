#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <map>
#include <random>
#include <vector>

class CrusadeIsland;

/// What the clouds leave open, in the map's space.
struct IslandCloudsClearRects
{
    std::vector<engine::Rect> clearCircles;
    std::vector<engine::Rect> transCircles; // half open
    std::vector<engine::Rect> clearRects;
    uint32_t stage = 0; // how far the player has come, from 0; it has a border of its own
};

/// Clouds over the parts of the sea map that the player hasn't reached: a cover with holes, a field of large clouds
/// that shows from far away, a moving border, and groups over single islands, which blow away when those open.
class CloudsLayer final : public engine::Node
{
public:
    /// Null without the pictures, and when nothing is left to cover.
    static CloudsLayer* create(const engine::Size& map, const IslandCloudsClearRects& rects);

    // By island. One that has no clouds, or has them already, is left alone.
    void CreateCloudsOverTargert(const CrusadeIsland* island);
    void ClearCloudsAnim(const CrusadeIsland* island);
    void ClearCloudsInstant(const CrusadeIsland* island);

    /// Fades the field of large clouds in or out for the map's new scale.
    void OnZoom(float scale);
    void draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags) override;
    void update(float elapsed) override { m_time += elapsed; }

private:
    struct Group
    {
        std::vector<engine::Node*> light; // children, like the next
        std::vector<engine::Node*> dark;
    };
    struct Field;

    bool Init(const engine::Size& map, const IslandCloudsClearRects& rects);
    void AddCover(const engine::Size& map, const IslandCloudsClearRects& rects);
    void AddField(const engine::Size& map, const IslandCloudsClearRects& rects, const Field& field);
    engine::Node* AddCloud(const std::string& kind, const engine::Vec2& place, int growth);
    void BlowAway(engine::Node* cloud, const engine::Vec2& centre, float time);
    int Roll(int sides) { return int(m_random() % unsigned(sides)); }

    std::minstd_rand m_random{50}; // the same sky at every visit
    std::vector<engine::Quad> m_field;
    engine::RefPtr<engine::Texture> m_fieldTexture;
    engine::QuadCommand m_fieldCommand;
    float m_scale = 0; // as last applied to the field
    bool m_isFieldHidden = true;
    float m_time = 0; // for which the field has drifted
    std::map<const CrusadeIsland*, Group> m_groups;
};
