#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

#include <cstdint>
#include <string>

namespace engine
{

class Image;
class ProgramState;

/// Pixel formats by the numbers that game data uses.
enum class PixelFormat
{
    Automatic = 0,
    Rgba8888 = 2,
};

struct Sampling
{
    bool linear = true;
    bool repeat = false; // in both directions, at any size
};

/// A picture in the graphics memory.
class Texture : public Ref
{
public:
    /// Null when it is larger than the device allows.
    static Texture* fromImage(const Image& image, PixelFormat format = PixelFormat::Automatic);
    /// A texture of RGBA bytes, top row first; without any it is filled later, by `update` or by drawing into it. Opens
    /// the view when there is none yet; in a view without a surface textures have sizes and names, but no pixels.
    static Texture* fromPixels(int width, int height, const uint8_t* rgba, bool premultiplied = false);
    /// Adopts an existing GL texture, e.g. of a render target.
    static Texture* fromName(uint32_t glName, int width, int height, bool premultiplied);
    ~Texture() override;

    /// 0 = none.
    uint32_t name() const { return m_name; }
    int pixelWidth() const { return m_width; }
    int pixelHeight() const { return m_height; }
    Size size() const { return {float(m_width), float(m_height)}; }
    const std::string& fileName() const { return m_fileName; }
    void setFileName(std::string name) { m_fileName = std::move(name); }
    /// False for files, whose alpha is straight; true for render targets.
    bool isPremultiplied() const { return m_premultiplied; }

    /// Replaces a part, as glyph atlases do; y down.
    void update(int x, int y, int width, int height, const uint8_t* rgba);

    /// False once the context it was made in has been lost; `restore` brings it back with the same size.
    bool isAlive() const;
    void restore(const uint8_t* rgba);

    void setSampling(Sampling sampling);
    Sampling sampling() const { return m_sampling; }

    /// A second picture whose red channel is this one's alpha; null for ordinary pictures.
    void setAlphaTexture(Texture* texture);
    Texture* alphaTexture() const { return m_alphaTexture.get(); }

    /// A program state kept with the texture, so that all who draw it with an alpha texture share one.
    void setCachedState(ProgramState* state);
    ProgramState* cachedState() const { return m_cachedState.get(); }

    /// Format of textures made without one; affects later loads only.
    static PixelFormat defaultFormat();
    static void setDefaultFormat(PixelFormat format);

private:
    Texture();

    uint32_t m_name = 0;
    unsigned m_context = 0; // to which the name belongs
    int m_width = 0;
    int m_height = 0;
    bool m_premultiplied = false;
    Sampling m_sampling;
    std::string m_fileName;
    RefPtr<Texture> m_alphaTexture;
    RefPtr<ProgramState> m_cachedState;
};

} // namespace engine
