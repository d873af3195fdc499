/*
 * Reads a sheet's binary list, loads the texture named at its start and caches a frame for each
 * entry that follows.
 */
#include "Frames.h"

#include "engine/files/Files.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/TextureCache.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{

/// Numbers stand with their high byte first.
struct Bytes
{
    const uint8_t* at;
    const uint8_t* end;

    int number()
    {
        // Moves first and then looks back: the bytes 0x01 0x2C give 300, and 0xFF 0xFF give -1
        // through the signed cast.
        at += 2;
        return int16_t(at[-2] << 8 | at[-1]);
    }
    std::string text()
    {
        const int length = number();
        at += length;
        return {reinterpret_cast<const char*>(at) - length, size_t(length)};
    }
};

} // namespace

void loadFrames(const std::string& sheet)
{
    const Data data = files::readData(sheet + ".sfli");
    ASSERT_FALSE(data.empty()) << sheet;
    Bytes bytes{data.bytes() + 4, data.bytes() + data.size()};
    Texture* texture = TextureCache::instance().load(bytes.text());
    ASSERT_TRUE(texture);
    // An entry is a text, four numbers and 13 skipped bytes: with a name of five letters 2 + 5 + 8
    // + 13 = 28 bytes.
    while (bytes.at < bytes.end)
    {
        const std::string name = bytes.text();
        const int x = bytes.number();
        const int y = bytes.number();
        const int width = bytes.number();
        const int height = bytes.number();
        bytes.at += 13; // never turned, never trimmed
        const Rect rect{float(x), float(y), float(width), float(height)};
        SpriteFrameCache::instance().add(name, SpriteFrame::create(texture, rect));
    }
}
