/*
 * Writes small binary frame lists and pictures into a temporary folder, loads them and looks the
 * frames up in the shared cache. Helper functions build the bytes of a list, and the fixture adds
 * the leading mark and the texture's name. The cache and the search paths outlive a test, so the
 * fixture clears them at its end. Loading is tried both at once and in the background, where
 * frames appear only after the stage has stepped.
 */
#include "common/engine_extras/SFLILoader.h"

#include "engine/files/Files.h"
#include "engine/render/Image.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/Pump.h"
#include "support/Stage.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
// Numbers take two bytes, the high one first: 300 becomes 1 and 44. Bits above the lower sixteen
// are lost.
std::string Short(int value)
{
    return {char(value >> 8), char(value)};
}

// A text is its length in two bytes and then its letters, with no zero at the end: "one" takes
// five bytes.
std::string Text(const std::string& text)
{
    return Short(int(text.size())) + text;
}

/// A frame of 4 x 2 points at (1, 2), trimmed from 6 x 8, half a point right of its middle.
std::string Record(const std::string& name, char rotated = 0)
{
    // These are the bytes of 0.5f, highest first. The order of a record is name, position, size,
    // rotation, offset and original size; the four zero bytes are the vertical offset.
    const std::string half{0x3F, 0, 0, 0};
    return Text(name) + Short(1) + Short(2) + Short(4) + Short(2) + rotated + half + std::string(4, '\0') + Short(6) +
           Short(8);
}

class SpriteFrameLists : public testing::Test
{
protected:
    SpriteFrameLists()
    {
        files::addSearchPath(folder.path(), true);
        // 256 bytes are 8 x 8 pixels of four channels.
        EXPECT_TRUE(Image::fromPixels(8, 8, std::vector<uint8_t>(256, 255))->save(folder.path() + "sheet.png"));
        EXPECT_TRUE(Image::fromPixels(8, 8, std::vector<uint8_t>(256, 255))->save(folder.path() + "plain.png"));
    }
    ~SpriteFrameLists() override
    {
        // The loader forgets its lists before the frames go, and both happen while the stage still
        // exists.
        loader.Reset();
        SpriteFrameCache::instance().removeAll();
        files::setSearchPaths({});
    }

    void Write(const std::string& name, const std::string& texture, const std::string& records)
    {
        folder.write(name, "sfli" + Text(texture) + records);
        // Without this a name looked up before the file was written could still be taken as
        // missing.
        files::purgeLookups();
    }
    static SpriteFrame* Frame(const std::string& name) { return SpriteFrameCache::instance().get(name); }

    TemporaryFolder folder;
    LogCapture log;
    Stage stage;
    SFLI::FrameLoader loader;
};

TEST_F(SpriteFrameLists, BringFramesOnce)
{
    Write("a.sfli", "sheet.png", Record("one") + Record("turned", 1) + Record("odd", 2));
    loader.LoadFile("a.sfli");
    ASSERT_TRUE(Frame("one"));
    EXPECT_EQ(Frame("one")->rect(), Rect(1, 2, 4, 2));
    EXPECT_EQ(Frame("one")->offset(), Vec2(0.5f, 0));
    EXPECT_EQ(Frame("one")->originalSize(), Size(6, 8));
    EXPECT_TRUE(Frame("turned")->isRotated());
    EXPECT_FALSE(Frame("odd")->isRotated());

    // Frames that are there stay, and go with either list.
    const SpriteFrame* first = Frame("one");
    Write("b.sfli", "sheet.png", Record("one") + Record("two"));
    loader.LoadFile("b.sfli");
    EXPECT_EQ(Frame("one"), first);
    // List b only repeated "one", which list a had brought, yet removing b takes the frame away.
    loader.RemoveSpriteFrames("b.sfli");
    EXPECT_FALSE(Frame("one"));
    EXPECT_FALSE(loader.isSpriteFramesWithFileLoaded("b.sfli"));

    // List a wasn't removed itself, so loading it again does nothing until Reset makes the loader
    // forget it.
    loader.LoadFile("a.sfli"); // still counts as loaded
    EXPECT_FALSE(Frame("one"));
    loader.Reset();
    loader.LoadFile("a.sfli");
    EXPECT_TRUE(Frame("one"));
}

TEST_F(SpriteFrameLists, ReportWhatIsWrong)
{
    AllowComplaints();
    loader.LoadFile("none.sfli");
    EXPECT_EQ(log.Count("File \"none.sfli\" does not exist!"), 1);
    // Written directly, because Write would put the full mark of four letters in front.
    folder.write("bad.sfli", "sfl");
    loader.LoadFile("bad.sfli");
    EXPECT_EQ(log.Count("Incorrect header in SFLI file bad.sfli."), 1);
    Write("lost.sfli", "lost.png", Record("x"));
    loader.LoadFile("lost.sfli");
    EXPECT_EQ(log.Count("Cant load texture lost.sfli"), 1);
    EXPECT_FALSE(loader.isSpriteFramesWithFileLoaded("lost.sfli"));

    // The second record ends after nine bytes: five for its name and four for its position, so the
    // size is lacking. The complete record before it must still count.
    Write("plain.sfli", "", Record("whole") + Record("cut").substr(0, 9));
    loader.LoadFile("plain.sfli");
    EXPECT_EQ(log.Count("Trying to use file plain.png as texture"), 1);
    EXPECT_TRUE(Frame("whole"));
    EXPECT_FALSE(Frame("cut"));
}

TEST_F(SpriteFrameLists, ComeInTheBackground)
{
    ExpectComplaint("lost.png");
    std::vector<std::string> loaded;
    const ScopedConnection heard = loader.GetLoadedSignal().Connect(
        [&](const std::string& path, Texture* texture) { loaded.push_back(path + (texture ? "" : " lost")); });
    Write("lost.sfli", "lost.png", "");
    // The failure is told before the call returns, so no step of the stage is needed here.
    loader.ReloadSpriteFramesAsync("lost.sfli");
    EXPECT_EQ(loaded, std::vector<std::string>{"lost.sfli lost"});

    loaded.clear();
    Write("a.sfli", "sheet.png", Record("one"));
    Write("b.sfli", "sheet.png", Record("two"));
    loader.ReloadSpriteFramesAsync("a.sfli");
    loader.ReloadSpriteFramesAsync("b.sfli"); // takes the place of the first: they share a texture
    EXPECT_FALSE(Frame("two"));
    // The picture arrives while the stage steps, so the test pumps until the signal is heard. Only
    // list b may then be told and bring its frame.
    EXPECT_TRUE(PumpUntil([this] { stage.step(); }, [&] { return !loaded.empty(); }));
    EXPECT_EQ(loaded, std::vector<std::string>{"b.sfli"});
    EXPECT_TRUE(Frame("two"));
    EXPECT_FALSE(Frame("one"));
}
} // namespace
