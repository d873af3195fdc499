/*
 * Follows pictures from files through images, textures, sprite frames and sprites, including
 * broken files, background loading and a lost graphics context. Each test writes its own pictures
 * to a temporary folder. The caches are shared instances, so some tests empty them at the end.
 * Background loads are answered while the stage steps, so tests that wait for them have to keep it
 * running.
 */
#include "Pictures.h"
#include "engine/base/Notifications.h"
#include "engine/files/Files.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "support/Complaints.h"
#include "support/Pump.h"
#include "support/Stage.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{

void savePicture(const std::string& path, int width = 4, int height = 4)
{
    // ASSERT_TRUE returns from the function around it, which must be void. A failed save therefore
    // ends this helper, not the test that called it.
    ASSERT_TRUE(paint(width, height, [](int, int) { return Color4B(10, 20, 30, 40); })->save(path));
}

/// Frames until the condition holds; the worker decodes meanwhile.
template <class Condition>
void stepUntil(Stage& stage, Condition condition)
{
    EXPECT_TRUE(PumpUntil([&] { stage.step(); }, condition));
}

} // namespace

TEST(Pictures, KeepTheirPixels)
{
    const TemporaryFolder folder;
    savePicture(folder.path() + "a.png");
    const RefPtr<Image> image = Image::fromFile(folder.path() + "a.png");
    ASSERT_TRUE(image);
    EXPECT_EQ(image->width(), 4);
    // This is the blue of the first pixel. Multiplied by its alpha it would be 30 * 40 / 255,
    // about 5.
    EXPECT_EQ(image->pixels()[2], 30);
    EXPECT_EQ(image->pixels()[3], 40); // straight alpha: the colour isn't touched by it
}

TEST(Pictures, FaultsGiveNullAndALineWithTheName)
{
    Stage stage({32, 32});
    const TemporaryFolder folder;
    savePicture(folder.path() + "good.png", 64, 64);
    const std::string good = files::readText(folder.path() + "good.png");
    // Half of a real PNG still begins like a picture, so it gets further into decoding than the
    // plain text does.
    folder.write("cut.png", good.substr(0, good.size() / 2));
    folder.write("text.png", "no picture at all");
    folder.write("empty.png", "");
    for (const char* name : {"cut.png", "text.png", "empty.png", "missing.png"})
    {
        const std::string path = folder.path() + name;
        // Starts out as a real sprite, so the null below must come from the failed load.
        Sprite* sprite = Sprite::create();
        const std::string log = logOf([&] { sprite = Sprite::create(path); });
        EXPECT_EQ(sprite, nullptr) << name;
        EXPECT_NE(log.find(name), std::string::npos) << log;
    }
}

TEST(TextureCache, DropsWhatNobodyHolds)
{
    Stage stage({32, 32});
    const TemporaryFolder folder;
    TextureCache& cache = TextureCache::instance();
    for (const char* name : {"frame.png", "free.png"})
        savePicture(folder.path() + name);
    Texture* framed = cache.load(folder.path() + "frame.png");
    EXPECT_EQ(cache.load(folder.path() + "frame.png"), framed);
    cache.load(folder.path() + "free.png");
    // The frame holds the texture and the frame cache holds the frame, so this picture outlives
    // removeUnused although no sprite shows it.
    SpriteFrameCache::instance().add("frame", SpriteFrame::create(framed, {0, 0, 4, 4}));
    // Gives references that last just for the current frame the chance to end before unused
    // textures are looked for.
    stage.step();
    cache.removeUnused();
    EXPECT_EQ(cache.get(folder.path() + "frame.png"), framed);
    EXPECT_EQ(cache.get(folder.path() + "free.png"), nullptr);
    // Takes away the last holder, so the same call that spared the texture above now drops it.
    SpriteFrameCache::instance().removeAll();
    cache.removeUnused();
    EXPECT_EQ(cache.get(folder.path() + "frame.png"), nullptr);
}

TEST(TextureCache, LoadsBesideTheGame)
{
    ExpectComplaint("missing.png");
    Stage stage({32, 32});
    const TemporaryFolder folder;
    TextureCache& cache = TextureCache::instance();
    for (const char* name : {"a.png", "b.png", "c.png"})
        savePicture(folder.path() + name);

    std::vector<std::string> done;
    const auto note = [&done](const std::string& name) {
        // The name is copied because the parameter is gone once note returns. The list is held by
        // reference and must live until the last callback has run.
        return [&done, name](Texture* texture) { done.push_back(name + (texture ? "" : " null")); };
    };
    cache.loadAsync(folder.path() + "a.png", PixelFormat::Rgba8888, note("a, first"));
    // A second request for a picture still on its way replaces the first one's callback, so "a,
    // first" never shows up in the list.
    cache.loadAsync(folder.path() + "a.png", PixelFormat::Rgba8888, note("a"));
    cache.loadAsync(folder.path() + "b.png", PixelFormat::Automatic, note("b"));
    // Cancelling silences the callback but not the load: b is missing from the answers, yet in the
    // cache at the end.
    cache.cancelAsync(folder.path() + "b.png");
    cache.loadAsync(folder.path() + "missing.png", PixelFormat::Automatic, note("missing"));
    cache.loadAsync(folder.path() + "c.png", PixelFormat::Automatic, note("c"));
    // No callback may run inside loadAsync itself, so callers can finish their own setup first.
    EXPECT_TRUE(done.empty());
    stepUntil(stage, [&] { return done.size() == 3; });
    // Answers come in the order of the requests, and a failed load keeps its place with a null
    // texture.
    EXPECT_EQ(done, (std::vector<std::string>{"a", "missing null", "c"}));
    EXPECT_TRUE(cache.get(folder.path() + "b.png"));

    // One that is there already is answered in a later frame, too.
    done.clear();
    cache.loadAsync(folder.path() + "a.png", PixelFormat::Automatic, note("a"));
    EXPECT_TRUE(done.empty());
    stage.step();
    EXPECT_EQ(done, std::vector<std::string>{"a"});
    cache.removeAll();
}

TEST(SpriteFrames, ComeFromLists)
{
    ExpectComplaint("bad.plist");
    Stage stage({32, 32});
    const TemporaryFolder folder;
    savePicture(folder.path() + "sheet.png", 32, 32);
    // The list names no picture, so the texture has to be found by the list's own name:
    // sheet.plist leads to sheet.png.
    const std::string list = folder.write("sheet.plist", R"(<plist version="1.0"><dict><key>frames</key><dict>
<key>leaf</key><dict><key>frame</key><string>{{2,3},{8,6}}</string><key>offset</key><string>{1,-2}</string>
<key>rotated</key><true/><key>sourceSize</key><string>{12,14}</string></dict></dict></dict></plist>)");
    SpriteFrameCache& cache = SpriteFrameCache::instance();
    EXPECT_EQ(cache.get("leaf"), nullptr);
    ASSERT_TRUE(cache.loadList(list));
    EXPECT_TRUE(cache.isListLoaded(list));
    const SpriteFrame* frame = cache.get("leaf");
    ASSERT_TRUE(frame && frame->texture());
    // The size stays 8 by 6 as listed. The turn is reported by isRotated and doesn't swap the
    // sides here.
    EXPECT_EQ(frame->rect(), Rect(2, 3, 8, 6));
    EXPECT_EQ(frame->offset(), Vec2(1, -2));
    EXPECT_EQ(frame->originalSize(), Size(12, 14));
    EXPECT_TRUE(frame->isRotated());
    cache.unloadList(list);
    EXPECT_EQ(cache.get("leaf"), nullptr);
    // Readable as a property list, but without any frames, which counts as a failure.
    EXPECT_FALSE(cache.loadList(folder.write("bad.plist", "<plist><dict/></plist>")));
}

TEST(Graphics, ComeBackAfterAResetAndInANewContext)
{
    Stage stage({64, 32});
    const TemporaryFolder folder;
    savePicture(folder.path() + "a.png", 32, 32);
    Sprite* sprite = Sprite::create(folder.path() + "a.png");
    // Makes the sprite's colours replace what is below. Blended by the alpha of 40 over black, 10,
    // 20, 30 would come out as about 2, 3, 5.
    sprite->setBlendFunc({1, 0});
    sprite->setPosition(16, 16);
    stage.scene().addChild(sprite);
    RenderTarget* target = RenderTarget::create(32, 32);
    target->setPosition(48, 16);
    target->setAnchor({0.5f, 0.5f});
    stage.scene().addChild(target);
    int recreated = 0;
    // The callback writes to a local variable, so the observer has to be removed before the test
    // ends.
    const int observer = notifications::observe(notifications::RendererRecreated, [&](void*) { ++recreated; });

    Director::instance().resetGraphics();
    stage.step();
    EXPECT_COLOR(stage.pixel(16, 16), 10, 20, 30, 255);

    View& view = Director::instance().view();
    view.close();
    // The same size as the stage, so the pixel positions checked below still fit.
    ASSERT_TRUE(view.open({.name = "again", .width = 64, .height = 32}));
    // Counted over the reset and the reopening together, which must announce themselves just once.
    EXPECT_EQ(recreated, 1);
    // A target's content was drawn, not loaded, so there is no file to restore it from. Painting
    // it anew shows that the target itself works in the new context.
    target->beginWithClear(0, 1, 0, 1);
    target->end();
    stage.step();
    EXPECT_COLOR(stage.pixel(16, 16), 10, 20, 30, 255);
    EXPECT_COLOR(stage.pixel(48, 16), 0, 255, 0, 255);
    notifications::remove(observer);
    TextureCache::instance().removeAll();
}
