/*
 * Turns ids and enum values into picture names and makes frames, sprites, button backgrounds and
 * frame animations from them. A size or colour is first looked up in a table by its position; the
 * resulting name goes either to the sprite frame cache or to the loader of single images,
 * depending on the generation of art. AddClanIcon and InstallSprite then place a sprite in a node
 * after emptying it. Nothing is kept between calls.
 */
#include "utils/ResourceSprites.h"

#include "common/utils/Assert.h"
#include "common/utils/scene/ImageUtils.h"
#include "engine/action/Actions.h"
#include "engine/render/NineSlice.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/ui/ControlButton.h"

#include <algorithm>
#include <array>
#include <cstdio>

using engine::Node;
using engine::Sprite;
using engine::SpriteFrame;

namespace
{
// Indexed by ResourceSpriteSize, so the words must stay in the order of that enum: Medium is 2 and
// gives "medium".
constexpr std::array c_sizeWords = {"tiny", "small", "medium", "big", "shape"};
// One entry fewer than the sizes: Shape, with the value 4, lies beyond the end, and
// GetResourceSpriteBase asserts on it.
constexpr std::array c_basePrefixes = {"s1_", "s2_", "s3_", "s4_"};
// In the order of ButtonColor; TabletRed is 4 and takes the first iPad frame.
constexpr std::array c_buttonFrames = {
    "red_button_standart.png", "green_button_standart.png", "blue_button_standart.png", "brown_button_standart.png",
    "iPad_button_red.png",     "iPad_button_green.png",     "iPad_button_brown.png"};

/// The entry of a table, or null beyond its end.
template <class Table, class Key>
const char* Entry(const Table& table, Key key)
{
    // The cast to an unsigned type makes a negative key huge, so the one comparison turns away
    // values on both sides of the range.
    return size_t(key) < table.size() ? table[size_t(key)] : nullptr;
}

SpriteFrame* FindFrame(const std::string& name)
{
    return engine::SpriteFrameCache::instance().require(name);
}
} // namespace

SpriteFrame* getResourceSpriteFrame(int id, ResourceSpriteSize size)
{
    const char* word = Entry(c_sizeWords, size);
    // Id 26 with Small gives "icon_resource_26_small.png". A size outside the table raises no
    // assert here; the word is just empty and the name ends in "_.png".
    return FindFrame("icon_resource_" + std::to_string(id) + "_" + (word ? word : "") + ".png");
}

Sprite* getResourceSprite(int id, ResourceSpriteSize size)
{
    SpriteFrame* frame = getResourceSpriteFrame(id, size);
    return frame ? Sprite::createWithFrame(frame) : Sprite::create();
}

Sprite* GetResourceSpriteBase(int id, ResourceSpriteSize size)
{
    const char* prefix = Entry(c_basePrefixes, size);
    if (!prefix)
        QX_ASSERT(false, "unsupported size");
    // The size stands before the id here: id 2 with Medium gives "png_base_resource_s3_2.png".
    return utils::image::CreateSpriteWithId("png_base_resource_" + std::string(prefix ? prefix : "") +
                                            std::to_string(id) + ".png");
}

Sprite* GetResourceSpriteNew(int id, ResourceSpriteSize size)
{
    const char* word = Entry(c_sizeWords, size);
    if (!word)
        QX_ASSERT(false, "unsupported size");
    // Unlike the other icon names this one has no extension, and without a word the underscore
    // goes too: "icon_resource_5_big" or "icon_resource_5".
    const std::string name = "icon_resource_" + std::to_string(id) + (word ? "_" + std::string(word) : "");
    Sprite* sprite = utils::image::CreateSpriteWithId("new/" + name);
    // Art in the "new/" folder wins; a resource that has none there falls back to the picture of
    // the same name outside it.
    return sprite ? sprite : utils::image::CreateSpriteWithId(name);
}

bool IsBasicResource(int id)
{
    return id == 1 || id == 2 || id == 26;
}

Sprite* AddClanIcon(Node* node, const std::string& iconId, bool hideWhenNone)
{
    if (!node)
        return nullptr;

    // The old icon goes before the new one is looked up, so an empty id or a missing frame leaves
    // the node empty and not with the previous clan's icon.
    node->removeAllChildren(true);
    SpriteFrame* frame = iconId.empty() ? nullptr : FindFrame(iconId + ".png");
    Sprite* sprite = frame ? Sprite::createWithFrame(frame) : nullptr;
    if (sprite)
    {
        sprite->setPosition(engine::Vec2(node->contentSize()) * 0.5f);
        node->addChild(sprite, 1);
    }
    // Without the flag the visibility is left alone, so a node hidden by an earlier call stays
    // hidden even when it now gets an icon.
    if (hideWhenNone)
        node->setVisible(sprite != nullptr);
    return sprite;
}

void SetButtonSprite(engine::ControlButton* button, ButtonColor color)
{
    const char* frameName = Entry(c_buttonFrames, color);
    if (!frameName)
        QX_ASSERT(false, "wrong button color");
    else
        SetButtonSprite(button, frameName);
}

void SetButtonSprite(engine::ControlButton* button, const std::string& frameName)
{
    if (!button)
        return;
    namespace State = engine::ControlState;
    // Each state gets a NineSlice of its own instead of sharing one.
    for (uint32_t state : {State::Normal, State::Highlighted, State::Disabled})
    {
        if (engine::NineSlice* background = engine::NineSlice::createWithFrameName(frameName))
            button->setBackgroundSpriteForState(background, state);
    }
}

void InstallSprite(Node* node, Sprite* sprite)
{
    if (!node || !sprite)
        return;

    node->removeAllChildren(true);
    node->addChild(sprite);
    sprite->setAnchor({0.5f, 0.5f});
    const engine::Size box = node->contentSize();
    const engine::Size size = sprite->contentSize();
    sprite->setPosition(engine::Vec2(box) * 0.5f);
    // Keeps the division below away from zero; such a sprite stays centred with its scale
    // unchanged.
    if (size.width <= 0 || size.height <= 0)
        return;
    // The larger ratio makes the sprite cover the whole box: a 200x200 sprite in a 100x50 box gets
    // max(0.5, 0.25) = 0.5 and becomes 100x100, overhanging in height. A ratio above 1 is ignored,
    // so small sprites aren't enlarged.
    const float cover = std::max(box.width / size.width, box.height / size.height);
    if (cover > 0 && cover <= 1)
        sprite->setScale(sprite->scale() * cover);
}

bool SpriteFrameExists(const char* name)
{
    return FindFrame(name) != nullptr;
}

bool SpriteExists(const char* name)
{
    return Sprite::create(std::string(name)) != nullptr;
}

engine::Action* CreateAnimationWithRange(const char* nameFormat, int first, int last, float delay)
{
    engine::Animation* animation = engine::Animation::create({}, delay);
    // Both ends are included; if first is greater than last, the animation has no frames.
    for (int number = first; number <= last; ++number)
    {
        char name[256];
        std::snprintf(name, sizeof(name), nameFormat, number);
        if (SpriteFrame* frame = FindFrame(name))
            animation->addFrame(frame);
    }
    return engine::Animate::create(animation);
}
