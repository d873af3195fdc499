#pragma once

#include "engine/base/Geometry.h"
#include "engine/render/Blend.h"
#include "engine/render/Vertex.h"

#include <cstddef>
#include <cstdint>
#include <functional>

namespace engine
{

class ProgramState;
class Texture;

/// Flags handed down while nodes are visited.
enum VisitFlags : uint32_t
{
    TransformDirty = 1, // the parent's matrix moved since the last visit
};

class RenderCommand
{
public:
    float globalZ() const { return m_globalZ; }

protected:
    enum class Kind : uint8_t
    {
        Quads,
        Custom,
    };
    explicit RenderCommand(Kind kind) : m_kind(kind) {}

    float m_globalZ = 0.0f;

private:
    friend class Renderer;
    Kind m_kind;
};

/// Quads of one texture. Neighbours with equal texture, shared state and blend become one draw call.
class QuadCommand final : public RenderCommand
{
public:
    QuadCommand() : RenderCommand(Kind::Quads) {}

    /// The quads are read when the command runs: the buffer must not move until then, or `setQuads` tells where it
    /// went. Without a texture they show their plain colours.
    void init(float globalZ, Texture* texture, ProgramState* state, const BlendFunc& blend, const Quad* quads,
              size_t count, const Mat4& transform, uint32_t flags = 0);
    /// As the other `init`, with the name that the graphics library knows the texture by.
    void init(float globalZ, uint32_t textureName, ProgramState* state, const BlendFunc& blend, const Quad* quads,
              size_t count, const Mat4& transform, uint32_t flags = 0);
    void setQuads(const Quad* quads, size_t count)
    {
        m_quads = quads;
        m_count = count;
    }

private:
    friend class Renderer;
    uint32_t m_texture = 0;
    BlendFunc m_blend;
    ProgramState* m_state = nullptr;
    const Quad* m_quads = nullptr;
    size_t m_count = 0;
    Mat4 m_transform;
};

/// A function that issues its own GL calls. The renderer restores what it relies on afterwards.
class CustomCommand final : public RenderCommand
{
public:
    CustomCommand() : RenderCommand(Kind::Custom) {}
    void init(float globalZ) { m_globalZ = globalZ; }
    std::function<void()> function;
    /// False for functions that leave programs, textures, blending and vertex attributes alone.
    bool changesState = true;
};

struct FrameStatistics
{
    unsigned drawCalls = 0;
    unsigned vertices = 0;
};

/// Collects commands during the visit and runs them by global z, then by order of queueing.
class Renderer
{
public:
    Renderer();
    ~Renderer();

    /// The command must live, and can't be added again, until the frame (or the surrounding render target) has been
    /// drawn.
    void add(RenderCommand* command);

    /// Queues a function that the renderer itself keeps until it has run.
    void addOnce(float globalZ, std::function<void()> function);

    /// Commands added until `endQueue` go into a queue of their own, which `endQueue` runs at once.
    void beginQueue();
    void endQueue();

    /// Drops what an unfinished frame has left and starts counting anew.
    void beginFrame();
    /// Runs what was queued.
    void endFrame();

    /// Sets the matrix that leads from the world to the target; for the director and render targets.
    void setProjection(const Mat4& projection);
    const Mat4& projection() const;
    /// The part of the world that the target shows; nodes outside it skip drawing.
    void setVisibleRect(const Rect& rect) { m_visibleRect = rect; }
    const Rect& visibleRect() const { return m_visibleRect; }
    /// Whether a rectangle from (0, 0) to `size`, transformed, touches the visible part.
    bool isVisible(const Size& size, const Mat4& transform) const;

    /// Forgets cached GL state after foreign code has changed it.
    void forgetState();
    /// The graphics context is a new one: brings textures and programs back, then posts `RendererRecreated` to those
    /// with buffers of their own.
    void contextReplaced();
    void useBlend(const BlendFunc& blend);
    void useTexture(uint32_t name, unsigned unit = 0);

    /// Of the last finished frame.
    const FrameStatistics& statistics() const;

private:
    struct State;
    State* m_state;
    Rect m_visibleRect;
};

} // namespace engine
