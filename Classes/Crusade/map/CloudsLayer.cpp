/*
 * Builds and draws the clouds over the sea map. Init makes a cover with holes cut by a mask, two
 * overlapping grids of large clouds kept as bare quads, and an animated border. The quads are
 * drawn by one command in draw, which shifts them with the time that update adds up, while OnZoom
 * sets their opacity. Groups over single islands are ordinary child nodes, stored by island until
 * one of the Clear methods takes them out. All random choices come from one generator with a fixed
 * seed, so the order of the rolls decides the picture.
 */
#include "Crusade/map/CloudsLayer.h"

#include "Crusade/map/CrusadeIsland.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "engine/action/Actions.h"
#include "engine/render/DrawNode.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayer.h"

#include <algorithm>
#include <numbers>

using engine::Node;
using engine::Rect;
using engine::Size;
using engine::Sprite;
using engine::Vec2;

namespace
{
constexpr const char* c_cover = "RC1.png";

// Scales of the map, for a resolution scale of 1: the field shows from the first on, and fully from the second.
constexpr float c_fieldFrom = 0.2f;
constexpr float c_fieldFull = 0.3f;
constexpr float c_leastChange = 0.02f;

// The field drifts to and fro.
constexpr float c_drift = 90;
constexpr float c_driftTime = 50; // seconds, there and back

/// A picture that fills a rectangle, for drawing by hand.
void Fill(Sprite& sprite, const Rect& rect)
{
    // With the anchor in the corner, position and scale alone map the picture onto the rectangle:
    // one 512 wide gets a scale of 4 to fill 2048.
    sprite.setAnchor({0, 0});
    sprite.setPosition(rect.origin());
    sprite.setScale(rect.width / sprite.contentSize().width, rect.height / sprite.contentSize().height);
}

/// Sprites of the map on white, as a picture of that size; null on failure.
engine::Texture* Draw(const std::vector<Sprite*>& sprites, const Size& size, const Size& map)
{
    auto* target = engine::RenderTarget::create(int(size.width), int(size.height));
    if (!target)
        return nullptr;
    // The sprites keep the map's coordinates; the viewport shrinks the whole map onto the picture.
    target->setVirtualViewport({}, {Vec2(), map}, {Vec2(), size});
    // White is what the mask needs where nothing is drawn: there the cover stays.
    target->beginWithClear(1, 1, 1, 1);
    for (Sprite* sprite : sprites)
        sprite->visit(engine::Director::instance().renderer(), engine::Mat4::Identity, engine::TransformDirty);
    target->end();
    return target->texture();
}

std::string Picture(const std::string& name)
{
    return "Crusade/Clouds/" + name + ".png";
}

/// The corner of a rectangle that is nearest to a point outside it.
Vec2 NearestCorner(const Rect& rect, const Vec2& point)
{
    // A rectangle right of the point offers its left edge, otherwise its right one, and the same
    // goes for up and down. Seen from (0, 0), a box from (310, -350) to (400, -250) gives (310,
    // -250).
    return {rect.x > point.x ? rect.minX() : rect.maxX(), rect.y > point.y ? rect.minY() : rect.maxY()};
}
} // namespace

/// Clouds in rows over the map and a margin around it.
struct CloudsLayer::Field
{
    Vec2 corner; // left of the map and below its top
    Vec2 step;
    int spreadX;
    int spreadY;
    int growth; // percent
};

CloudsLayer* CloudsLayer::create(const Size& map, const IslandCloudsClearRects& rects)
{
    return engine::makeWith<CloudsLayer>([&](CloudsLayer& layer) { return layer.Init(map, rects); });
}

bool CloudsLayer::Init(const Size& map, const IslandCloudsClearRects& rects)
{
    // Needed for update, which moves m_time on; without it the field would stand still.
    scheduleUpdate();
    AddCover(map, rects);
    AddField(map, rects, {{1050, 400}, {700, 500}, 500, 700, 50});
    AddField(map, rects, {{1350, 600}, {2000, 1500}, 700, 1000, 200});
    // Stages count from 0 but the animations from 1, so stage 0 plays "BorderClouds1".
    const std::string border = "BorderClouds" + std::to_string(rects.stage + 1);
    constexpr const char* c_model = "rsx/Crusade/Clouds.rsaf";
    if (RSX::FlatPlayer::IsFlatAnimationExist(c_model, border))
    {
        RSX::FlatPlayer* player = RSX::FlatPlayer::Create(c_model, border);
        addChild(player);
        player->PlayCurrentAnimation(RSX::Player::Looped, 0);
    }
    // Missing cloud pictures, or openings that leave no cloud on the map, make the field empty,
    // and create then returns null.
    return !m_field.empty();
}

/// One picture over the whole map, with holes. It is a copy: others show the same picture without.
void CloudsLayer::AddCover(const Size& map, const IslandCloudsClearRects& rects)
{
    Sprite* cover = Sprite::create(c_cover);
    if (!cover)
        return;
    Fill(*cover, {Vec2(), map});
    std::vector<Sprite*> holes;
    const auto open = [&](const char* frame, const std::vector<Rect>& openings) {
        for (const Rect& opening : openings)
            if (Sprite* hole = Sprite::createWithFrameName(frame))
            {
                Fill(*hole, opening);
                // The frames serve as stencils: drawn black on the white mask, they give the
                // cover's holes and keep the soft edges of their pictures.
                hole->setColor(engine::Color3B::Black);
                holes.push_back(hole);
            }
    };
    open("white.png", rects.clearRects);
    open("Crusade/Clouds/CloudsCC.png", rects.clearCircles);
    open("Crusade/Clouds/CloudsTC.png", rects.transCircles);

    // Both pictures get the same size and the same view of the map, so that each hole lands on its
    // place in the cover.
    engine::Texture* picture = Draw({cover}, cover->texture()->size(), map);
    engine::Texture* mask = Draw(holes, cover->texture()->size(), map);
    // If either picture fails, the plain cover stays, without holes.
    if (picture && mask)
    {
        picture->setAlphaTexture(mask);
        cover = Sprite::create(picture);
        // A rendered picture comes out upside down.
        cover->setFlippedY(true);
        cover->setBlendFunc(engine::BlendFunc::Alpha);
        Fill(*cover, {Vec2(), map});
    }
    addChild(cover, -1);
}

// Lays one grid of clouds, row by row from the top. On a map of 4000 by 3000 the first field
// starts at x -1050 and y 2600; steps of 700 and 500 give six columns, up to 2450, and seven rows,
// down to -400. Each cloud is then moved off its grid point at random.
void CloudsLayer::AddField(const Size& map, const IslandCloudsClearRects& rects, const Field& field)
{
    std::array<Sprite*, 3> kinds;
    for (int i = 0; i < 3; ++i)
    {
        kinds[i] = Sprite::createWithFrameName(Picture("wcloud" + std::to_string(i + 1)));
        if (!QX_ASSERT(kinds[i], "Sprite frame for cloud %d not found in SF cache", i + 1))
            return;
    }
    // One texture serves the quads of all three kinds in a single command, so their frames must
    // lie on the same sheet.
    m_fieldTexture = kinds[0]->texture();
    setProgramState(kinds[0]->programState()); // drawn with the sprites around it
    // Circles are tested by their rectangles too, and a cloud that touches any opening is left out
    // whole.
    const auto isOpen = [&](const Rect& cloud) {
        const auto meets = [&](const Rect& opening) { return opening.intersects(cloud); };
        return std::ranges::any_of(rects.clearRects, meets) || std::ranges::any_of(rects.clearCircles, meets) ||
               std::ranges::any_of(rects.transCircles, meets);
    };
    for (float y = map.height - field.corner.y; y >= -field.corner.y; y -= field.step.y)
        for (float x = -field.corner.x; x < map.width - field.corner.x; x += field.step.x)
        {
            // All four rolls come before the test that may skip the cloud. So a new opening takes
            // away only the clouds that it touches, and the others keep their looks and places.
            const Sprite& kind = *kinds[size_t(Roll(3))];
            const float across = float(Roll(field.spreadX));
            const float up = float(Roll(field.spreadY) - field.spreadY / 2);
            // A growth of 50 gives scales from 2 to 2.49, one of 200 up to 3.99.
            const float scale = 2 + float(Roll(field.growth)) / 100;
            const Vec2 place(x + across, y + up);
            const Rect cloud(place, kind.contentSize() * scale);
            if (isOpen(cloud) || !cloud.intersects({Vec2(), map}))
                continue;
            engine::Quad quad = kind.quad();
            // Only the corners change; the quad keeps the texture coordinates and colour of its
            // kind. The sprites themselves are never added to the layer.
            for (engine::Vertex* vertex : {&quad.topLeft, &quad.bottomLeft, &quad.topRight, &quad.bottomRight})
                vertex->position = {place.x + vertex->position.x * scale, place.y + vertex->position.y * scale, 0};
            m_field.push_back(quad);
        }
}

void CloudsLayer::OnZoom(float mapScale)
{
    const float scale = mapScale / utils::GetResolutionScale();
    // Nothing is rewritten while the field stays fully hidden or fully shown, or for a change
    // below 0.02. The comparison is with the scale applied last, so small steps add up: after
    // 0.22, a scale of 0.23 is ignored but 0.25 is applied.
    const bool isSettled = (scale < c_fieldFrom && m_scale < c_fieldFrom) ||
                           (scale > c_fieldFull && m_scale > c_fieldFull) || std::abs(m_scale - scale) < c_leastChange;
    if (isSettled)
        return;
    m_scale = scale;
    m_isFieldHidden = scale < c_fieldFrom;
    // The field grows denser as the map is zoomed in: 0.25 gives a share of a half and an alpha of
    // 127, and from 0.3 on it is opaque.
    const float share = std::clamp((scale - c_fieldFrom) / (c_fieldFull - c_fieldFrom), 0.0f, 1.0f);
    for (engine::Quad& quad : m_field)
        for (engine::Vertex* vertex : {&quad.topLeft, &quad.bottomLeft, &quad.topRight, &quad.bottomRight})
            vertex->color.a = uint8_t(share * 255);
}

void CloudsLayer::draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags)
{
    if (m_isFieldHidden || m_field.empty())
        return;
    // One full swing takes 50 seconds: 90 to the right at 12.5, back in the middle at 25, 90 to
    // the left at 37.5.
    const float turn = m_time / c_driftTime * 2 * std::numbers::pi_v<float>;
    // The shift goes into this command's transform and not into the node's position, so the cover,
    // the border and the island groups stay where they are.
    const engine::Mat4 place = transform * engine::Mat4::translation(c_drift * std::sin(turn), 0);
    m_fieldCommand.init(globalZ(), m_fieldTexture.get(), programState(), {}, m_field.data(), m_field.size(), place,
                        flags);
    // The renderer gets a pointer, which is why the command is a member and no local variable.
    renderer.add(&m_fieldCommand);
}

// Over single islands

void CloudsLayer::CreateCloudsOverTargert(const CrusadeIsland* island)
{
    Group& group = m_groups[island];
    if (!group.light.empty())
        return;
    const bool isBattle = island->GetIslandType() == Crusade::IslandType::Map;
    for (int up = 200; up >= -200; up -= 100)
    {
        // The places form a flat diamond: rows of 1, 4, 7, 4 and 1, so 17 in all. For the middle
        // row half is 301, which runs from -301 to 299.
        const int half = (200 - std::abs(up)) * 3 / 2 + 1;
        for (int across = -half; across <= half; across += 100)
        {
            const Vec2 place = island->position() + Vec2(float(across), float(up));
            // The dark cloud is added before the light one at each place, so it lies beneath it.
            // Only battle islands have dark ones.
            if (isBattle)
                group.dark.push_back(AddCloud("dcloud", place, 100));
            group.light.push_back(AddCloud("wcloud", place, 50));
        }
    }
    // The Clear methods use every entry without a check, so pictures that failed must go. If no
    // light cloud is left, a later call tries again.
    for (std::vector<Node*>* clouds : {&group.dark, &group.light})
        std::erase(*clouds, nullptr);
}

/// Null without the picture.
Node* CloudsLayer::AddCloud(const std::string& kind, const Vec2& place, int growth)
{
    Node* cloud = utils::image::CreateSpriteWithId(Picture(kind + std::to_string(1 + Roll(3))));
    if (!cloud)
        return nullptr;
    // A growth of 100 gives scales from 1 to 1.99, one of 50 up to 1.49.
    cloud->setScale(1 + float(Roll(growth)) / 100);
    cloud->setPosition(place + Vec2(float(Roll(200) - 100), float(Roll(100) - 50)));
    addChild(cloud);
    return cloud;
}

void CloudsLayer::ClearCloudsAnim(const CrusadeIsland* island)
{
    // Taking the group out first keeps a second call from touching clouds that are already flying
    // and will remove themselves.
    const auto group = m_groups.extract(island);
    if (group.empty())
        return;
    for (Node* cloud : group.mapped().light)
        BlowAway(cloud, island->position(), 1.5f);
    for (Node* cloud : group.mapped().dark)
        BlowAway(cloud, island->position(), 1);
}

/// Lets a cloud drift away from an island's centre. Clouds in the middle have the longest way.
void CloudsLayer::BlowAway(Node* cloud, const Vec2& centre, float time)
{
    constexpr float c_radius = 300;
    const Vec2 place = cloud->position();
    float distance = place.distance(centre);
    // The middle of a large cloud may lie outside the circle while its edge still reaches in, so
    // from there on the nearest corner counts.
    if (distance > c_radius)
        distance = centre.distance(NearestCorner(cloud->boundingBox(), centre));
    // Each cloud goes just as far as it takes to leave the circle. At a distance of 100 the way is
    // 200, and 1.5 seconds become 1; beyond 300 the cloud fades at once where it is.
    const float way = std::max(c_radius - distance, 0.0f);
    time *= way / c_radius;
    // A random wait of up to a fifth of a second keeps the clouds from starting together.
    cloud->runAction(engine::Sequence::create(
        engine::Delay::create(float(Roll(100)) / 500),
        engine::Spawn::create(engine::FadeOut::create(time),
                              engine::MoveTo::create(time, place + (place - centre).normalized() * way)),
        engine::RemoveSelf::create()));
}

void CloudsLayer::ClearCloudsInstant(const CrusadeIsland* island)
{
    const auto group = m_groups.extract(island);
    if (group.empty())
        return;
    for (const std::vector<Node*>* clouds : {&group.mapped().light, &group.mapped().dark})
        for (Node* cloud : *clouds)
            cloud->removeFromParent();
}
