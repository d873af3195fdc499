/*
 * Checks the helpers that find sprites by name and put them on nodes and buttons, including what
 * they do when a picture is missing. Tests register plain frames in the shared SpriteFrameCache
 * under the names the helpers are expected to build, then compare textures to see which frame was
 * used. Lookups that are meant to fail are announced with ExpectComplaint beforehand.
 */
#include "utils/ResourceSprites.h"

#include "engine/action/Actions.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/ui/ControlButton.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/Stage.h"
#include "tests/engine/render/Pictures.h"

#include <gtest/gtest.h>

using namespace engine;
using Size5 = ResourceSpriteSize;

namespace
{
class ResourceSprites : public testing::Test
{
protected:
    static SpriteFrame* AddFrame(const std::string& name, int width = 8, int height = 8)
    {
        SpriteFrame* frame = SpriteFrame::create(plainTexture(width, height), {0, 0, float(width), float(height)});
        SpriteFrameCache::instance().add(name, frame);
        return frame;
    }

    static Node* Box(float width, float height)
    {
        Node* node = Node::create();
        node->setContentSize({width, height});
        return node;
    }

    Stage stage{{64, 64}};
    LogCapture log;
};
} // namespace

TEST_F(ResourceSprites, IconsByIdAndSize)
{
    ExpectComplaint("No sprite frame");
    ExpectComplaint("Asset not found");
    // Functions rather than sprites, because a case is made twice: before its frame is registered
    // and after. An unknown size such as 9 leaves the suffix empty, and the Shape variant of the
    // new icons asks for a jpg outside the "new" folder.
    const std::pair<const char*, std::function<Sprite*()>> cases[] = {
        {"icon_resource_26_small.png", [] { return getResourceSprite(26, Size5::Small); }},
        {"icon_resource_-1_tiny.png", [] { return getResourceSprite(-1, Size5::Tiny); }},
        {"icon_resource_5_.png", [] { return getResourceSprite(5, Size5(9)); }},
        {"png_base_resource_s2_26.png", [] { return GetResourceSpriteBase(26, Size5::Small); }},
        {"png_base_resource_1.png", [] { return GetResourceSpriteBase(1, Size5::Shape); }},
        {"new/icon_resource_2_big.png", [] { return GetResourceSpriteNew(2, Size5::Big); }},
        {"icon_resource_3_shape.jpg", [] { return GetResourceSpriteNew(3, Size5::Shape); }},
    };
    for (const auto& [name, make] : cases)
    {
        const Sprite* missing = make();
        // Null and a sprite without a texture both count as missing.
        EXPECT_TRUE(!missing || !missing->texture());
        const SpriteFrame* frame = AddFrame(name);
        const Sprite* sprite = make();
        ASSERT_TRUE(sprite) << name;
        EXPECT_EQ(sprite->texture(), frame->texture());
    }
    // One unsupported size gives two messages, as its case is made twice.
    EXPECT_EQ(log.Count("unsupported size"), 2);
    EXPECT_TRUE(IsBasicResource(26) && !IsBasicResource(3));
}

TEST_F(ResourceSprites, ClanIconIsTheOnlyChild)
{
    ExpectComplaint("none.png");
    AddFrame("wolf.png");
    Node* node = Box(40, 20);
    // An earlier child, which the icon has to replace.
    node->addChild(Node::create());
    const Sprite* icon = AddClanIcon(node, "wolf", true);
    ASSERT_TRUE(icon && node->isVisible());
    EXPECT_EQ(icon->position(), Vec2(20, 10));
    EXPECT_EQ(node->childCount(), 1u);

    // An empty name clears the node but leaves it visible, whereas a name without a frame, as
    // below, hides it.
    EXPECT_EQ(AddClanIcon(node, "", false), nullptr);
    EXPECT_TRUE(node->isVisible() && node->childCount() == 0);
    AddClanIcon(node, "none", true);
    EXPECT_FALSE(node->isVisible());
    EXPECT_EQ(AddClanIcon(nullptr, "wolf", true), nullptr);
}

TEST_F(ResourceSprites, ButtonsKeepTheirSkinWhenThereIsNoOther)
{
    ExpectComplaint("green_button_standart.png");
    ControlButton* button = ControlButton::create();
    const SpriteFrame* red = AddFrame("red_button_standart.png", 30, 30);
    SetButtonSprite(button, ButtonColor::Red);
    SetButtonSprite(button, ButtonColor::Green); // no such frame here
    SetButtonSprite(button, ButtonColor(7));
    EXPECT_EQ(log.Count("wrong button color"), 1);
    // One call has to dress all three states, and neither the missing green frame nor the unknown
    // colour may disturb the red skin.
    for (uint32_t state : {ControlState::Normal, ControlState::Highlighted, ControlState::Disabled})
    {
        const NineSlice* background = button->backgroundForState(state);
        ASSERT_TRUE(background && background->frame());
        EXPECT_EQ(background->frame()->texture(), red->texture());
    }
}

TEST_F(ResourceSprites, InstalledSpriteCoversTheNodeAndNeverGrows)
{
    // The larger ratio is used, so that both sides are covered: 200 by 100 in a node of 100 by 80
    // gives 0.5 and 0.8, hence 0.8. For 50 by 50 the ratios are 2 and 1.6, and the scale is held
    // at 1.
    const struct
    {
        int width;
        int height;
        float scale;
    } cases[] = {{200, 100, 0.8f}, {50, 50, 1}};
    for (const auto& test : cases)
    {
        Node* node = Box(100, 80);
        Sprite* sprite = Sprite::create(plainTexture(test.width, test.height));
        InstallSprite(node, sprite);
        EXPECT_EQ(sprite->scale(), test.scale);
        EXPECT_EQ(sprite->boundingBox().center(), Vec2(50, 40));
    }
    Node* node = Box(100, 80);
    // Without a picture there is no size to divide by, and the scale must stay 1.
    InstallSprite(node, Sprite::create()); // nothing to cover it with
    EXPECT_EQ(node->children()[0]->scale(), 1);
}

TEST_F(ResourceSprites, AnimationsLeaveOutMissingFrames)
{
    ExpectComplaint("Open_000");
    ExpectComplaint("none.png");
    for (int number : {0, 1, 3})
        AddFrame("Open_000" + std::to_string(number) + ".png");
    // Frames 0, 1 and 3 exist, so the range 0 to 4 lasts three times 0.1 seconds. A reversed range
    // gives an action of no length rather than null.
    const struct
    {
        int first;
        int last;
        float seconds;
    } cases[] = {{0, 4, 0.3f}, {3, 3, 0.1f}, {1, 0, 0}, {9, 2, 0}};
    for (const auto& test : cases)
    {
        const auto* action =
            dynamic_cast<IntervalAction*>(CreateAnimationWithRange("Open_%.4d.png", test.first, test.last, 0.1f));
        ASSERT_TRUE(action);
        EXPECT_NEAR(action->duration(), test.seconds, 1e-5f);
    }
    EXPECT_TRUE(SpriteFrameExists("Open_0003.png") && !SpriteFrameExists("Open_0002.png"));
    EXPECT_FALSE(SpriteExists("none.png"));
}
