#pragma once

#include "engine/base/Geometry.h"

#include <string>

namespace engine
{

/// The window, or the off-screen surface in its place. One point is one pixel, until the window gets another size, as
/// it often does at the start: the frame keeps its size, and fills as much of the window as its shape allows.
class View
{
public:
    struct Options
    {
        std::string name = "Village";
        int width = 1280;
        int height = 720;
        /// False for runs that only visit nodes and draw nothing.
        bool surface = true;
    };

    /// False without a usable graphics driver; the view then stands without a surface. Does nothing while one is open.
    bool open(const Options& options);
    bool isOpen() const { return m_isOpen; }
    bool hasSurface() const { return m_context != nullptr; }
    void close();

    const std::string& name() const { return m_name; }
    void setName(const std::string& name);
    Size frameSize() const { return m_frameSize; }
    float scaleX() const { return 1.0f; }
    float scaleY() const { return 1.0f; }
    float contentScaleFactor() const { return 1.0f; }
    /// Never 0.
    float dotsPerInch() const;

    bool isScissorEnabled() const { return m_scissorEnabled; }
    void setScissorEnabled(bool enabled);
    /// In points, origin lower left.
    const Rect& scissorRect() const { return m_scissor; }
    void setScissorRect(const Rect& rect);

    /// "GL_VENDOR", "GL_RENDERER", "GL_VERSION", "GL_EXTENSIONS"; never empty.
    std::string graphicsText(const std::string& name) const;

    /// Another size for the same surface; scenes made before keep theirs.
    void resize(int width, int height);
    void swap();

    // What the player does with the window

    void onWindowResized();
    void toggleFullScreen();
    /// Shows the window before all others, also when it was minimized.
    void bringToFront();
    /// Where the frame lies in the window, in pixels, origin lower left.
    const Rect& picture() const { return m_picture; }
    /// Converts a point of the window, whose y points down, to one of the frame.
    Vec2 toFrame(float x, float y) const;

private:
    bool openSurface(const Options& options);
    float pictureScale() const { return m_picture.width / m_frameSize.width; }

    bool m_isOpen = false;
    void* m_window = nullptr;
    void* m_context = nullptr;
    std::string m_name;
    Size m_frameSize{1280, 720};
    Rect m_picture{0, 0, 1280, 720};
    Rect m_scissor;
    bool m_scissorEnabled = false;
};

} // namespace engine
