/*
 * Checks how remote images are fetched, decoded, cached and reported. A local server hands out
 * pictures by path, the images manager requests them through the shared HTTP client, and a signal
 * reports each name with its frame, or with null on failure. Nothing arrives unless the test pumps
 * the client's Process, so every expectation about a loaded image comes after a pump.
 */
#include "CannedServer.h"

#include "common/network/Http.h"
#include "common/utils/scene/RemoteImagesManager.h"
#include "engine/render/Image.h"
#include "engine/render/SpriteFrame.h"
#include "support/LogCapture.h"
#include "support/Pump.h"
#include "support/Stage.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{
// Gives the bytes of an opaque white PNG by saving the image and reading the file back. The
// returned text is built before the stream and the temporary folder are destroyed.
std::string Picture(int width, int height)
{
    const TemporaryFolder folder;
    engine::Image::fromPixels(width, height, std::vector<uint8_t>(size_t(width * height) * 4, 255))
        ->save(folder.path() + "a.png");
    std::ifstream file(folder.path() + "a.png", std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

using namespace std::string_literals;
// The s suffix keeps the length of the literal. Without it the text would end at the first zero
// byte.
const std::string c_gif = "GIF89a\1\0\1\0\x80\0\0\xFF\xFF\xFF\0\0\0!\xF9\4\0\0\0\0\0,\0\0\0\0\1\0\1\0\0\2\2D\1\0;"s;
const std::string c_lossyWebP =
    "RIFF\x22\0\0\0WEBPVP8 \x16\0\0\0\x30\1\0\x9D\1*\1\0\1\0\x0E\xC0\xFE%\xA4\0\3p\0\0\0\0"s;
const std::string c_plainWebP = "RIFF\x1A\0\0\0WEBPVP8L\r\0\0\0/\0\0\0\x10\7\x10\x11\x11\x88\x88\xFE\7\0"s;
} // namespace

TEST(RemoteImages, ComeInAnyFormatOfTheWeb)
{
    LogCapture log;
    Stage stage;
    const std::string* pictures[] = {&c_gif, &c_lossyWebP, &c_plainWebP};
    CannedServer server([&](const std::string& request) {
        // The digit after the first slash is the index: "GET /1 HTTP/1.1" picks the second
        // picture.
        const std::string& picture = *pictures[request.at(request.find("/") + 1) - '0'];
        return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(picture.size()) + "\r\n\r\n" + picture;
    });
    Http::Init();
    RemoteImagesManager images;
    std::map<std::string, bool> heard;
    const ScopedConnection connection = images.GetImageLoadedConnection().Connect(
        [&](const std::string& name, engine::SpriteFrame* frame) { heard[name] = frame != nullptr; });
    for (const char* name : {"/0", "/1", "/2"})
        images.GetOrRequestSprite(server.Url(name));
    int running = 0, messages = 0;
    // The map is keyed by address, so three entries mean that each picture has been reported,
    // whether it loaded or not.
    EXPECT_TRUE(
        PumpUntil([&] { Http::sharedInstance()->Process(&running, &messages); }, [&] { return heard.size() == 3; }));
    for (const auto& [name, came] : heard)
        EXPECT_TRUE(came) << name;
    images.ClearAllDataInCache();
}

TEST(RemoteImages, ComeOnceAndGoWithTheirWindow)
{
    LogCapture log;
    Stage stage;
    std::atomic<int> requests = 0;
    // Both pictures are made once, before the server starts, and the connection threads only read
    // them. The tall one arrives whole with status 200 and is still expected to be reported as
    // failed.
    CannedServer server([&, small = Picture(3, 2), huge = Picture(4, 2049)](const std::string& request) -> std::string {
        ++requests;
        const std::string& picture = request.find("/huge.png") == std::string::npos ? small : huge;
        if (request.find("/b.png") != std::string::npos)
            return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\nnone";
        return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(picture.size()) + "\r\n\r\n" + picture;
    });
    Http::Init();
    const std::string url = server.Url("/a.png");
    const std::string missing = server.Url("/b.png");

    RemoteImagesManager images;
    std::vector<std::pair<std::string, bool>> heard;
    const ScopedConnection connection = images.GetImageLoadedConnection().Connect(
        [&](const std::string& name, engine::SpriteFrame* frame) { heard.emplace_back(name, frame != nullptr); });
    // Takes the total number of reports since the start, not the number of new ones.
    const auto pump = [&](size_t count) {
        int running = 0, messages = 0;
        return PumpUntil([&] { Http::sharedInstance()->Process(&running, &messages); },
                         [&] { return heard.size() >= count; });
    };

    // The empty name is reported as a failure. The two requests for the same address share one
    // download, as the counter shows, but are reported separately, which makes three entries in
    // all.
    EXPECT_EQ(images.GetOrRequestSprite(""), nullptr);
    EXPECT_EQ(images.GetOrRequestSprite(url), nullptr);
    EXPECT_EQ(images.GetOrRequestSprite(url), nullptr);
    EXPECT_TRUE(pump(2));
    EXPECT_EQ(requests, 1);
    // The image is cached now, so the frame comes back directly, without a further report.
    engine::SpriteFrame* frame = images.GetOrRequestSprite(url);
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->rect(), engine::Rect(0, 0, 3, 2));
    images.GetOrRequestSprite(missing);
    EXPECT_TRUE(pump(4));
    const std::string huge = server.Url("/huge.png");
    images.GetOrRequestSprite(huge);
    EXPECT_TRUE(pump(5));
    using Heard = std::pair<std::string, bool>;
    // Exact order: three entries from the first round, then the 404 and the picture that is too
    // tall.
    EXPECT_EQ(heard, (std::vector<Heard>{{"", false}, {url, true}, {url, true}, {missing, false}, {huge, false}}));

    images.ClearAllDataInCache();
    EXPECT_EQ(images.GetSpriteFrameByName(url), nullptr);
    // With the cache emptied the image has to be requested again. Stopping that request must not
    // add a sixth report.
    images.GetOrRequestSprite(url);
    images.StopAllRequests();
    EXPECT_EQ(heard.size(), 5u);
}
