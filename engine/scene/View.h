#pragma once

#include "engine/base/Geometry.h"

#include <string>

namespace engine
{

/// The window, or the off-screen surface in its place. One point is one pixel.
class View
{
public:
    struct Options
    {
        std::string name = "Village";
        int width = 1280;
        int height = 720;
    };

    /// False without a usable graphics driver.
    bool open(const Options& options);
    bool isOpen() const { return m_window != nullptr; }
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

    void swap();
    void* nativeWindow() const { return m_window; }

private:
    friend class Director;
    void resized(int width, int height);

    void* m_window = nullptr;
    void* m_context = nullptr;
    std::string m_name;
    Size m_frameSize{1280, 720};
    Rect m_scissor;
    bool m_scissorEnabled = false;
};

} // namespace engine
