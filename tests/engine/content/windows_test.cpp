/*
 * Reads the layouts of the content folder one after another and fails on whatever gets logged
 * about them. The sprite frames are loaded first, from their binary list. Each layout is then read
 * with plain layers registered for unknown classes, put on the stage, run for two steps, captured
 * with shot and taken off again. The folder comes from the environment variable QZK_CONTENT, which
 * has to be set.
 */
#include "engine/files/Files.h"
#include "engine/layout/Reader.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

using namespace engine;

namespace
{

/// Big-endian numbers and texts of a frame list.
struct Bytes
{
    const unsigned char* at;
    const unsigned char* end;

    int number()
    {
        at += 2;
        // The cast makes the number signed: FF FE is 65534 before it and -2 after it.
        return int16_t(at[-2] << 8 | at[-1]);
    }
    std::string text()
    {
        const int length = number();
        at += length;
        return {at - length, at};
    }
};

void loadFrames(const std::string& list)
{
    const Data data = files::readData(list);
    Bytes bytes{data.bytes() + 4, data.bytes() + data.size()};
    Texture* texture = TextureCache::instance().load(bytes.text());
    while (bytes.at < bytes.end)
    {
        const std::string name = bytes.text();
        Rect rect;
        // A loop, since the numbers must be read in this order and function arguments have no
        // fixed order of evaluation.
        for (float* part : {&rect.x, &rect.y, &rect.width, &rect.height})
            *part = float(bytes.number());
        bytes.at += 13; // upright, untrimmed
        SpriteFrameCache::instance().add(name, SpriteFrame::create(texture, rect));
    }
}

std::set<std::string> layoutsOfThePackage()
{
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(std::getenv("QZK_CONTENT")))
        if (entry.path().extension() == ".ccbi")
            names.insert(entry.path().stem());
    return names;
}

/// Reads a layout with a plain layer in the place of each class that the game would bring.
RefPtr<Node> readWithStandIns(const std::string& name, std::string& log)
{
    const std::string complaint = "unknown class \"";
    while (true)
    {
        RefPtr<Node> node;
        log = logOf([&] { node = Reader().read(name); });
        const size_t found = log.find(complaint);
        if (node || found == std::string::npos)
            return node;
        const size_t start = found + complaint.size();
        // Stays in the default library, so an unknown name costs one more reading once and later
        // layouts find it there.
        LoaderLibrary::defaultLibrary()->add<Layer>(log.substr(start, log.find('"', start) - start));
    }
}

} // namespace

TEST(Windows, AllReadWithoutComplaint)
{
    Stage stage({1366, 768});
    loadFrames("InterfaceBig0_pkm.sfli");
    for (const std::string& name : layoutsOfThePackage())
    {
        std::string log;
        const RefPtr<Node> window = readWithStandIns(name, log);
        ASSERT_TRUE(window) << name << ": " << log;
        EXPECT_EQ(log, "") << name;
        stage.scene().addChild(window.get());
        EXPECT_EQ(logOf([&] { stage.step(2); }), "") << name;
        stage.shot(name);
        window->removeFromParent();
    }
}
