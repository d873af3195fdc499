#pragma once

#include "engine/base/Geometry.h"
#include "engine/render/Blend.h"
#include "engine/render/Vertex.h"

#include <cstdint>
#include <functional>
#include <vector>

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
    virtual ~RenderCommand() = default;
    float globalZ() const { return m_globalZ; }

protected:
    float m_globalZ = 0.0f;

private:
    friend class Renderer;
    enum class Kind : uint8_t { Quads, Custom } m_kind = Kind::Custom;
    friend class QuadCommand;
};

/// Quads of one texture. Neighbours with equal texture, shared state and blend become one draw call.
class QuadCommand final : public RenderCommand
{
public:
    QuadCommand() { m_kind = Kind::Quads; }
    /// The quads are read when the command runs: the buffer must not move until then.
    void init(float globalZ, Texture* texture, ProgramState* state, const BlendFunc& blend, const Quad* quads,
              size_t count, const Mat4& transform, uint32_t flags = 0);

private:
    friend class Renderer;
    Texture* m_texture = nullptr;
    ProgramState* m_state = nullptr;
    BlendFunc m_blend;
    const Quad* m_quads = nullptr;
    size_t m_count = 0;
    Mat4 m_transform;
};

/// A function that issues its own GL calls. The renderer restores what it relies on afterwards.
class CustomCommand final : public RenderCommand
{
public:
    void init(float globalZ) { m_globalZ = globalZ; }
    std::function<void()> function;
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

    /// The command must live until the frame (or the surrounding render target) has been drawn.
    void add(RenderCommand* command);

    /// Queues a function that the renderer itself keeps until it has run.
    void addOnce(float globalZ, std::function<void()> function);

    /// Commands added until `endQueue` go into a queue of their own, which `endQueue` runs at once.
    void beginQueue();
    void endQueue();

    void beginFrame();
    void endFrame();

    /// Space in which `Director::view` projects: set by the director and by render targets.
    void setProjection(const Mat4& projection);
    const Mat4& projection() const;
    /// What nodes are tested against when they skip drawing outside the view.
    void setVisibleRect(const Rect& rect);
    const Rect& visibleRect() const;

    /// Forgets cached GL state after foreign code has changed it.
    void forgetState();
    void useBlend(const BlendFunc& blend);
    void useTexture(uint32_t name, unsigned unit = 0);

    /// Of the last finished frame.
    const FrameStatistics& statistics() const;
    /// For custom drawing.
    void addDrawCall(unsigned vertices);

private:
    struct State;
    State* m_state;
};

} // namespace engine
