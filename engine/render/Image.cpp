/*
 * Turns encoded pictures into tightly packed RGBA bytes, and such bytes into a PNG. `fromFile` and
 * `fromBytes` let `Pixels` do the decoding and end in the `fromPixels` overload that checks the
 * size and makes the `Image`. A failed decoding travels as empty pixels, which that check turns
 * into null.
 */
#include "engine/render/Image.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"

#include <SDL_image.h>

#include <cstring>
#include <memory>
#include <mutex>

namespace engine
{

namespace
{

struct FreeSurface
{
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

/// Loading the decoders is not safe from several threads; using them is.
void loadDecoders()
{
    static std::once_flag once;
    std::call_once(once, [] { IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG | IMG_INIT_WEBP); });
}

Pixels copyPixels(const SDL_Surface& surface)
{
    Pixels pixels{surface.w, surface.h, {}};
    const size_t row = size_t(surface.w) * 4;
    pixels.bytes.resize(row * size_t(surface.h));
    // Rows are copied one by one because a surface may pad them: `pitch`, the distance between
    // rows, can exceed `row`.
    for (int y = 0; y < surface.h; ++y)
    {
        std::memcpy(pixels.bytes.data() + row * size_t(y),
                    static_cast<const uint8_t*>(surface.pixels) + size_t(surface.pitch) * size_t(y), row);
    }
    return pixels;
}

} // namespace

Pixels Pixels::decode(const void* data, size_t size, std::string_view nameForLog)
{
    loadDecoders();
    // The 1 lets the library close the stream, also when decoding fails.
    const Surface loaded(IMG_Load_RW(SDL_RWFromConstMem(data, int(size)), 1));
    // This format names the byte order in memory whatever the endianness, so such a surface needs
    // no conversion.
    if (loaded && loaded->format->format == SDL_PIXELFORMAT_RGBA32)
        return copyPixels(*loaded);
    const Surface converted(loaded ? SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr);
    if (converted)
        return copyPixels(*converted);

    logError("\"%.*s\" is no picture: %s", int(nameForLog.size()), nameForLog.data(), SDL_GetError());
    return {};
}

Pixels Pixels::read(const std::string& name)
{
    const Data data = files::readData(name);
    if (!data.empty())
        return decode(data.bytes(), data.size(), name);

    logError("Picture \"%s\" is missing or empty", name.c_str());
    return {};
}

Image* Image::fromFile(const std::string& name)
{
    return fromPixels(Pixels::read(name));
}

Image* Image::fromBytes(const void* data, size_t size, const std::string& nameForLog)
{
    return fromPixels(Pixels::decode(data, size, nameForLog));
}

Image* Image::fromPixels(int width, int height, std::vector<uint8_t> rgba)
{
    return fromPixels(Pixels{width, height, std::move(rgba)});
}

Image* Image::fromPixels(Pixels pixels)
{
    // Widening to `size_t` before the multiplication keeps a large picture from overflowing an
    // int.
    if (pixels.width <= 0 || pixels.height <= 0 ||
        pixels.bytes.size() != size_t(pixels.width) * size_t(pixels.height) * 4)
        return nullptr;
    auto* image = new Image();
    image->m_pixels = std::move(pixels);
    image->autorelease();
    return image;
}

bool Image::save(const std::string& path) const
{
    // The surface borrows the image's bytes and doesn't free them. Saving just reads them, hence
    // the `const_cast`.
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(pixels()), width(), height(), 32,
                                                             width() * 4, SDL_PIXELFORMAT_RGBA32));
    if (surface && IMG_SavePNG(surface.get(), path.c_str()) == 0)
        return true;
    logError("Can't write picture \"%s\": %s", path.c_str(), SDL_GetError());
    return false;
}

} // namespace engine
