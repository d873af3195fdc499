/*
 * Builds small decorative nodes for the village and battle views. Each factory returns a node for
 * the caller to add to the scene, or null if there is nothing to show. The loot popup and the
 * skull carry their own actions and leave their parent when these end, while the lightning redraws
 * itself on a schedule for as long as it lives. Places and delays are scattered with random
 * numbers, so no two runs look alike.
 */
#include "game_views/effects/ViewEffects.h"

#include "common/utils/Assert.h"
#include "common/utils/Random.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/action/Actions.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Sprite.h"
#include "engine/text/Label.h"
#include "flat/RSXFlatPlayer.h"
#include "flat/RSXFlatSequencePlayer.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

#include <array>
#include <numbers>

using namespace engine;

namespace
{
float Degrees(float radians)
{
    return radians * 180 / std::numbers::pi_v<float>;
}

/// A random number from the range's first value to its second, both included.
float Scatter(const std::vector<int>& range, int withoutRange)
{
    if (range.empty())
        return float(withoutRange);
    // The difference is taken in 64 bits so that distant bounds can't overflow. The range {-5, 5}
    // has a span of 11, so the remainder adds 0 to 10. A single value or a reversed pair gives a
    // span of 1 or less and yields the first value, which also keeps the remainder from dividing
    // by zero.
    const int64_t span = range.size() > 1 ? int64_t(range[1]) - range[0] + 1 : 1;
    return float(range[0] + (span > 1 ? std::rand() % span : 0));
}
} // namespace

Node* CreateEmitter(const EmitterViewEffect& effect)
{
    if (effect.source.empty())
        return nullptr;
    if (!effect.isParticle)
    {
        RSX::FlatPlayer* clip = RSX::FlatPlayer::Create(effect.source, effect.clip);
        // A clip that isn't looped removes itself after one run, so a caller must not count on its
        // pointer after that.
        if (clip)
            clip->PlayCurrentAnimation(effect.looped ? RSX::Player::Looped : RSX::Player::OnceThenRemove, 0);
        return clip;
    }

    ParticleSystem* particleSystem = ParticleSystem::create(effect.source);
    if (!particleSystem)
        return nullptr;
    QX_ASSERT(particleSystem->texture(), "No texture!");
    particleSystem->positionType = ParticleSystem::PositionType::Grouped;
    return particleSystem;
}

Node* CreateLootPopup(int resourceId, int64_t amount)
{
    if (amount < 1)
        return nullptr;
    constexpr float c_time = 1;
    Node* popup = Node::create();
    // The fade runs on each part, for the same second in which the popup rises. The icon stands on
    // the popup's origin with its lower edge, and the text hangs below it.
    const auto addFading = [popup](Node* part, float anchorY) {
        part->setAnchor({0.5f, anchorY});
        part->runAction(FadeOut::create(c_time));
        popup->addChild(part);
    };
    addFading(getResourceSprite(resourceId, ResourceSpriteSize::Medium), 0);
    // A single piece shows the icon alone, without "+1".
    if (amount > 1)
        addFading(Label::createWithTTF("+" + FormatGrouped(amount), c_labelFont, 20), 1);

    popup->setPosition(0, 100);
    // The removal waits for the move, so the popup goes when its parts have just faded out.
    popup->runAction(
        Sequence::create(MoveBy::create(c_time, {0, 100 * utils::GetResolutionScale()}), RemoveSelf::create()));
    return popup;
}

Node* UnitDeathEffect::Create(float scale)
{
    auto* skull = RSX::FlatSequencePlayer::Create("rsx/anims/DeathSkullEffect.rsaf");
    if (!skull)
        return nullptr;
    const Lib::UnitLib::SkullScatter& scatter = UnitTable().GetSkullScatter();
    // The remainder is 0 to 20, so the delay takes one of 21 even steps from nothing to the full
    // value: with 0.4 and a remainder of 5 it is 0.1.
    const float delay = scatter.delay * float(std::rand() % 21) / 20;
    const float x = Scatter(scatter.x, 0);
    const float y = Scatter(scatter.y, 40);

    skull->setScale(scale);
    // Node rotation runs clockwise and atan2 counterclockwise, hence the minus: a flight to (40,
    // 40) turns the skull by -45 degrees. Both turns take no time; the second sets it upright
    // again before "End".
    skull->AddToPlaylist("Fly", Sequence::create(RotateTo::create(0, -Degrees(std::atan2(y, x))),
                                                 MoveBy::create(0.167f, {x, y}), RotateTo::create(0, 0)));
    skull->AddToPlaylist("End", nullptr);
    skull->PlaySequence(RSX::Player::OnceThenRemove, delay);
    return skull;
}

RemainsView* RemainsView::create(const GameCore::Map::Remains& remains)
{
    auto* view = MakeView<RemainsView>();
    const char* kind = remains.type == GameCore::Map::Remains::Type::DailyGift ? "daily_gift_" : "remains_";
    // The cell picks one of three pictures, so the same remains look the same each time: x 4 and y
    // 6 give 10 % 3 + 1, picture 2. If the picture is missing, the view is still returned, but
    // empty.
    if (Sprite* picture =
            utils::image::CreateSpriteWithId(kind + std::to_string(int(remains.x + remains.y) % 3 + 1) + ".png"))
    {
        view->setCascadeOpacity(true);
        view->addChild(picture);
    }
    return view;
}

// Lightning

Lightning* Lightning::create(float scale, float length, float rate, const Color3B& color)
{
    return make<Lightning>(scale, length, rate, color);
}

bool Lightning::init(float scale, float length, float rate, const Color3B& color)
{
    // The bolts are drawn inside a scaled node, so the length is divided by the scale first: 300
    // points at scale 0.5 become 600 inside and 300 again on the screen. Neither the scale nor the
    // rate may be 0.
    m_end = {1, length / scale};
    m_boltColor = color;
    m_bolts = Node::create();
    m_bolts->setScale(scale);
    addChild(m_bolts);
    setContentSize(Size(m_end * scale));

    schedule([this](float) { Redraw(); }, "Lightning::Redraw", 1 / rate);
    // The schedule first fires after a whole interval, so the first bolts are drawn here.
    Redraw();
    return true;
}

void Lightning::Redraw()
{
    m_bolts->removeAllChildren();
    for (int bolt = 0; bolt < 5; ++bolt)
    {
        // Each of the five bolts appears with a chance of one half. This makes the flicker, and
        // about one redraw in 32 shows none.
        if (std::rand() & 1)
            DrawLighning(Vec2::Zero, m_end);
    }
}

void Lightning::DrawLighning(const Vec2& from, const Vec2& to)
{
    const Vec2 way = to - from;
    const Vec2 sideways = Vec2(way.y, -way.x).normalized();
    std::array<float, 10> kinks; // as shares of the way
    std::ranges::generate(kinks, [] { return RandF(); });
    // Sorted shares keep the bolt going forward; unsorted ones would make it double back.
    std::ranges::sort(kinks);

    Vec2 last = from;
    float aside = 0;
    for (size_t i = 0; i < kinks.size(); ++i)
    {
        // A kink takes nine tenths of a new offset and one tenth of the last one: 50 after 20
        // gives 47. The first has no predecessor and takes the new offset whole.
        aside = std::lerp(RandF(80), aside, i == 0 ? 0 : 0.1f);
        const Vec2 point = from + way * kinks[i] + sideways * aside;
        AddLine(last, point, i == 0, false);
        last = point;
    }
    AddLine(last, to, false, true);
}

void Lightning::AddLine(const Vec2& from, const Vec2& to, bool startCap, bool endCap)
{
    // The pieces lie along the x axis, so a line to the right needs no turn, and one straight up
    // gives 0 - 90, a quarter turn counterclockwise.
    const float rotation = Degrees(std::atan2(to.x - from.x, to.y - from.y)) - 90;
    if (startCap)
        AddPiece("glow_1-1.png", from, 1, rotation);
    // The end uses the same picture as the start, turned half round to point outwards.
    if (endCap)
        AddPiece("glow_1-1.png", to, 1, rotation + 180);
    if (Node* line = AddPiece("glow_2-1.png", from, 0, rotation)) // one point wide
        line->setScaleX((to - from).length());
}

Node* Lightning::AddPiece(const char* frame, const Vec2& position, float anchorX, float rotation)
{
    Sprite* piece = utils::image::CreateSpriteWithId(frame);
    if (!piece)
        return nullptr;
    piece->setColor(m_boltColor);
    piece->setAnchor({anchorX, 0.5f});
    piece->setRotation(rotation);
    piece->setPosition(position);
    m_bolts->addChild(piece);
    return piece;
}
