/*
 * Turns queued commands into as few draw calls as their order on the screen allows. `add` only
 * stores pointers; `endFrame` or `endQueue` sorts a queue by global z where needed and walks
 * through it. Quads are moved to world coordinates on the CPU and gathered in one open batch,
 * while a second batch of another look may wait behind it. `flush` uploads and draws the open
 * batch, and custom functions run only after both batches are drawn. Queues form a stack so that
 * render targets can nest, but all share the same batch, which is empty again when a run ends.
 */
#include "engine/render/Renderer.h"

#include "engine/base/Notifications.h"
#include "engine/render/GlState.h"
#include "engine/render/Program.h"
#include "engine/render/Texture.h"
#include "engine/render/TextureCache.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <deque>
#include <span>
#include <utility>
#include <vector>

namespace engine
{

namespace
{

/// What 16-bit indices reach.
constexpr size_t QuadsPerDraw = 65536 / 4;

struct Queue
{
    std::vector<RenderCommand*> commands;
    // A deque, because `commands` points to its elements and growth at the end must not move them.
    std::deque<CustomCommand> kept; // of `addOnce`
    size_t keptInUse = 0;
    bool needsOrder = false;

    void clear()
    {
        commands.clear();
        // Releases what the functions captured, while the command objects stay for reuse in later
        // frames.
        for (size_t i = 0; i < keptInUse; ++i)
            kept[i].function = nullptr;
        keptInUse = 0;
        needsOrder = false;
    }
};

using Float4 = float __attribute__((vector_size(16)));

// Multiplies by a matrix given as columns, taking w as 1; four floats are computed at a time.
Float4 transformed(const Vec3& p, const Float4 (&columns)[4])
{
    return columns[0] * p.x + columns[1] * p.y + columns[2] * p.z + columns[3];
}

/// Writes a vertex in two overlapping halves of 16 bytes: the place, then colours and texture coordinates over its end.
/// Gives the added colour.
uint32_t transformVertex(const Vertex& from, const Float4 (&columns)[4], Vertex& to)
{
    static_assert(offsetof(Vertex, color) == 12);
    const Float4 place = transformed(from.position, columns);
    auto* target = reinterpret_cast<unsigned char*>(&to);
    std::memcpy(target, &place, 16);
    // Has to be the second copy: the first one leaves w in bytes 12 to 15, where `color` belongs.
    // The two fill bytes 0 to 27.
    std::memcpy(target + 12, reinterpret_cast<const unsigned char*>(&from) + 12, 16);
    uint32_t added;
    std::memcpy(&added, &from.added, 4);
    return added;
}

/// More commands than this don't wait for others to pass: each has to be asked.
constexpr size_t MostWaiting = 48;

/// The extent of vertices in the world.
struct Box
{
    // Starts inside out, so the first vertex sets both ends and a box of no quads overlaps
    // nothing.
    Float4 low = Float4{} + INFINITY;
    Float4 high = Float4{} - INFINITY;

    Box(const Quad* quads, size_t count, const Mat4& transform)
    {
        Float4 columns[4];
        std::memcpy(columns, transform.m, sizeof(columns));
        for (const Vertex& vertex : std::span(reinterpret_cast<const Vertex*>(quads), count * 4))
        {
            const Float4 place = transformed(vertex.position, columns);
            low = place < low ? place : low;
            high = place > high ? place : high;
        }
    }

    bool overlaps(const Box& other) const
    {
        // Strict comparisons: pictures that merely share an edge don't block each other. Depth
        // plays no part.
        return low[0] < other.high[0] && other.low[0] < high[0] && low[1] < other.high[1] && other.low[1] < high[1];
    }
};

} // namespace

// A null texture becomes name 0, for which `flush` binds the white one.
void QuadCommand::init(float globalZ, Texture* texture, ProgramState* state, const BlendFunc& blend, const Quad* quads,
                       size_t count, const Mat4& transform, uint32_t flags)
{
    init(globalZ, texture ? texture->name() : 0u, state, blend, quads, count, transform, flags);
}

void QuadCommand::init(float globalZ, uint32_t textureName, ProgramState* state, const BlendFunc& blend,
                       const Quad* quads, size_t count, const Mat4& transform, uint32_t)
{
    m_globalZ = globalZ;
    m_texture = textureName;
    // State and quads are kept by pointer and must still exist when the queue runs; the matrix is
    // copied.
    m_state = state;
    m_blend = blend;
    m_quads = quads;
    m_count = count;
    m_transform = transform;
}

struct Renderer::State
{
    std::deque<Queue> queues{1}; // those of render targets above the frame's own
    size_t depth = 0;

    // The open batch.
    std::vector<Vertex> vertices{QuadsPerDraw * 4};
    size_t quadCount = 0;
    uint32_t texture = 0;
    ProgramState* state = nullptr;
    BlendFunc blend;
    uint32_t added = 0; // not 0 when any of its vertices has an added colour

    // The batch after it. Later commands that touch none of these may still join the open one: so the captions of a
    // screen take one call and the pictures beneath them another, instead of two for each caption.
    struct Waiting
    {
        const QuadCommand* command;
        Box box;
    };
    std::vector<Waiting> waiting;

    uint32_t vertexBuffer = 0;
    uint32_t indexBuffer = 0;
    uint32_t white = 0;   // stands in where there is no texture
    unsigned context = 0; // in which these were made
    bool buffersBound = false;

    FrameStatistics counting;
    FrameStatistics finished;

    // The queue on top of the stack, which receives new commands. A deque holds the queues, so a
    // reference to a running one survives when a nested `beginQueue` adds another.
    Queue& queue() { return queues[depth]; }
    void run(Queue& queue);
    static bool areDrawnAlike(const QuadCommand& a, const QuadCommand& b);
    bool joinsOpenBatch(const QuadCommand& command) const;
    void take(const QuadCommand& command);
    void appendWaiting();
    void append(const QuadCommand& command);
    void flush();
    void useProgram();
    void runCustom(const CustomCommand& command);
    void makeBuffers();
    void bindBuffers();
};

Renderer::Renderer() : m_state(new State()) {}

Renderer::~Renderer()
{
    delete m_state;
}

void Renderer::add(RenderCommand* command)
{
    Queue& queue = m_state->queue();
    // While every z is 0 the order of queueing is already right and `run` skips the sort.
    queue.needsOrder |= command->m_globalZ != 0.0f;
    queue.commands.push_back(command);
}

void Renderer::addOnce(float globalZ, std::function<void()> function)
{
    Queue& queue = m_state->queue();
    if (queue.keptInUse == queue.kept.size())
        queue.kept.emplace_back();
    CustomCommand& command = queue.kept[queue.keptInUse++];
    command.init(globalZ);
    command.function = std::move(function);
    add(&command);
}

void Renderer::beginQueue()
{
    if (++m_state->depth == m_state->queues.size())
        m_state->queues.emplace_back();
}

void Renderer::endQueue()
{
    if (m_state->depth == 0)
        return;
    // Run before the depth goes down, so that commands added by custom functions land in this same
    // queue and are still reached.
    m_state->run(m_state->queue());
    --m_state->depth;
}

void Renderer::beginFrame()
{
    // A frame may have been left between `beginQueue` and `endQueue`.
    m_state->depth = 0;
    for (Queue& queue : m_state->queues)
        queue.clear();
    m_state->counting = {};
    forgetState();
}

void Renderer::endFrame()
{
    m_state->run(m_state->queue());
    m_state->finished = m_state->counting;
}

void Renderer::setProjection(const Mat4& projection)
{
    gl::setProjection(projection);
}

const Mat4& Renderer::projection() const
{
    return gl::projection();
}

// Compares the upright box around the transformed rectangle with the visible part; touching edges
// count as visible. The centre is transformed and the half sides add up to the reach: 100 x 50
// turned by 90 degrees has a reach of 25 in x and 50 in y. The box can be larger than the
// rectangle, so a turned one near a corner may pass without being seen.
bool Renderer::isVisible(const Size& size, const Mat4& transform) const
{
    const float* m = transform.m;
    const float halfWidth = size.width * 0.5f;
    const float halfHeight = size.height * 0.5f;
    const float x = m[0] * halfWidth + m[4] * halfHeight + m[12];
    const float y = m[1] * halfWidth + m[5] * halfHeight + m[13];
    const float reachX = std::fabs(m[0] * halfWidth) + std::fabs(m[4] * halfHeight);
    const float reachY = std::fabs(m[1] * halfWidth) + std::fabs(m[5] * halfHeight);
    return x + reachX >= m_visibleRect.x && x - reachX <= m_visibleRect.maxX() && y + reachY >= m_visibleRect.y &&
           y - reachY <= m_visibleRect.maxY();
}

void Renderer::forgetState()
{
    gl::forget();
    m_state->buffersBound = false;
}

void Renderer::contextReplaced()
{
    // Comes first, so that textures are restored and listeners called with the cached state of the
    // old context gone. The renderer's own buffers follow at the next `flush`, where `bindBuffers`
    // compares context numbers.
    gl::contextReplaced();
    m_state->buffersBound = false;
    TextureCache::instance().restore();
    notifications::post(notifications::RendererRecreated);
}

void Renderer::useBlend(const BlendFunc& blend)
{
    gl::useBlend(blend);
}

void Renderer::useTexture(uint32_t name, unsigned unit)
{
    gl::useTexture(name, unit);
}

const FrameStatistics& Renderer::statistics() const
{
    return m_state->finished;
}

void Renderer::State::run(Queue& queue)
{
    if (queue.needsOrder)
    {
        // Stable, so equal z keeps the order of queueing: z of 0, 1, 0, -1 runs as fourth, first,
        // third, second.
        std::stable_sort(queue.commands.begin(), queue.commands.end(),
                         [](const RenderCommand* a, const RenderCommand* b) { return a->m_globalZ < b->m_globalZ; });
    }
    // By index, since adding may move the vector's storage. Commands added now run last, whatever
    // their z, as the sort is over.
    for (size_t i = 0; i < queue.commands.size(); ++i) // custom functions may add more
    {
        const RenderCommand* command = queue.commands[i];
        if (command->m_kind == RenderCommand::Kind::Quads)
            take(static_cast<const QuadCommand&>(*command));
        else
            runCustom(static_cast<const CustomCommand&>(*command));
    }
    appendWaiting();
    flush();
    queue.clear();
}

bool Renderer::State::areDrawnAlike(const QuadCommand& a, const QuadCommand& b)
{
    return a.m_texture == b.m_texture && a.m_state == b.m_state && a.m_blend == b.m_blend;
}

// A state that isn't shared never joins, not even with itself, so each command that has one gets a
// batch of its own.
bool Renderer::State::joinsOpenBatch(const QuadCommand& command) const
{
    return command.m_texture == texture && command.m_state == state && command.m_blend == blend &&
           (!state || state->isShared());
}

// Decides whether a command joins the open batch, waits, or first pushes the waiting ones on. For
// picture A, caption A, picture B, caption B, the first picture opens the batch and its caption
// waits. Picture B joins the open batch if it doesn't touch caption A, and caption B waits beside
// the first: two draw calls instead of four. If picture B did touch caption A, drawing it earlier
// would put it underneath, so caption A becomes the open batch and picture B waits.
void Renderer::State::take(const QuadCommand& command)
{
    if (waiting.empty() && (quadCount == 0 || joinsOpenBatch(command)))
        return append(command);
    if (command.m_state && !command.m_state->isShared()) // its program may draw anywhere
    {
        appendWaiting();
        return append(command);
    }

    const Box box(command.m_quads, command.m_count, command.m_transform);
    const auto isInTheWay = [&box](const Waiting& each) { return each.box.overlaps(box); };
    if (joinsOpenBatch(command) && std::ranges::none_of(waiting, isInTheWay))
        return append(command);

    // Waiting commands must all look alike, so comparing with the first is enough.
    if (!waiting.empty() && !areDrawnAlike(command, *waiting.front().command))
        appendWaiting();
    waiting.push_back({&command, box});
    if (waiting.size() == MostWaiting)
        appendWaiting();
}

void Renderer::State::appendWaiting()
{
    // The first of these differs from the open batch and flushes it; the others then join.
    for (const Waiting& each : waiting)
        append(*each.command);
    waiting.clear();
}

void Renderer::State::append(const QuadCommand& command)
{
    if (!joinsOpenBatch(command))
    {
        // Before the three members change, because `flush` draws with them.
        flush();
        texture = command.m_texture;
        state = command.m_state;
        blend = command.m_blend;
    }

    Float4 columns[4];
    std::memcpy(columns, command.m_transform.m, sizeof(columns));
    const auto* from = reinterpret_cast<const Vertex*>(command.m_quads);
    for (size_t left = command.m_count; left > 0;)
    {
        // A command may span several draws: with 16380 quads in the batch and 10 to come, 4 fill
        // it up, and the other 6 start the next one after the flush.
        if (quadCount == QuadsPerDraw)
            flush();
        const size_t now = std::min(left, QuadsPerDraw - quadCount);
        Vertex* to = vertices.data() + quadCount * 4;
        for (size_t i = 0; i < now * 4; ++i)
            added |= transformVertex(from[i], columns, to[i]);
        from += now * 4;
        quadCount += now;
        left -= now;
    }
}

void Renderer::State::flush()
{
    if (quadCount == 0)
        return;
    const size_t count = std::exchange(quadCount, 0);

    // Must come first: it may create `white` and bind it, and `glBufferData` fills whichever
    // buffer is bound.
    bindBuffers();
    useProgram();
    gl::useTexture(texture ? texture : white);
    gl::useBlend(blend);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(count * sizeof(Quad)), vertices.data(), GL_STREAM_DRAW);
    glDrawElements(GL_TRIANGLES, GLsizei(count * 6), GL_UNSIGNED_SHORT, nullptr);
    ++counting.drawCalls;
    counting.vertices += unsigned(count * 4);
}

void Renderer::State::useProgram()
{
    static const RefPtr<Program> withoutAdded = ProgramCache::instance().get(programs::WithoutAddedColor);
    ProgramState* const common = ProgramCache::instance().spriteState();
    // Resets the mark for the next batch. With no added colour and no state but the common one,
    // the program without that colour gives the same picture.
    const bool isPlain = std::exchange(added, 0) == 0;
    if (isPlain && (!state || state == common))
    {
        // The vertices are in world coordinates already, so no node's matrix is left to apply.
        withoutAdded->setTransform(Mat4::Identity);
        return;
    }
    const ProgramState& used = state ? *state : *common;
    used.program()->setTransform(Mat4::Identity);
    used.apply();
}

void Renderer::State::runCustom(const CustomCommand& command)
{
    // Even an empty function ends the batch. What was queued earlier must be drawn before foreign
    // GL calls.
    appendWaiting();
    flush();
    if (!command.function)
        return;
    command.function();
    if (!command.changesState)
        return;
    gl::forget();
    buffersBound = false;
}

void Renderer::State::makeBuffers()
{
    context = gl::contextNumber();
    std::vector<uint16_t> indices;
    indices.reserve(QuadsPerDraw * 6);
    for (unsigned first = 0; first < QuadsPerDraw * 4; first += 4)
    {
        // Two triangles that share corners 1 and 2; the second quad gets 4, 5, 6, 6, 5, 7. The
        // last quad ends at index 65535, the highest that 16 bits hold.
        for (const unsigned corner : {0, 1, 2, 2, 1, 3})
            indices.push_back(uint16_t(first + corner));
    }
    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint16_t)), indices.data(),
                 GL_STATIC_DRAW);

    const uint32_t pixel = 0xffffffff;
    glGenTextures(1, &white);
    gl::useTexture(white);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
    // Sampled like the pictures, or a driver may build its program a second time.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

void Renderer::State::bindBuffers()
{
    if (buffersBound)
        return;
    if (context != gl::contextNumber())
        makeBuffers();
    // Before the attributes are set, as each pointer refers to the array buffer bound at that
    // moment.
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);

    struct Attribute
    {
        Program::Attribute slot;
        GLint parts;
        GLenum type;
        size_t offset;
    };
    constexpr Attribute Attributes[] = {
        {Program::Position, 3, GL_FLOAT, offsetof(Vertex, position)},
        {Program::Color, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)},
        {Program::Added, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, added)},
        {Program::TexCoord, 2, GL_FLOAT, offsetof(Vertex, uv)},
    };
    for (const Attribute& attribute : Attributes)
    {
        // Byte colours are normalised, 255 becoming 1.0; floats pass unchanged.
        glEnableVertexAttribArray(attribute.slot);
        glVertexAttribPointer(attribute.slot, attribute.parts, attribute.type, attribute.type == GL_UNSIGNED_BYTE,
                              sizeof(Vertex), reinterpret_cast<const void*>(attribute.offset));
    }
    buffersBound = true;
}

} // namespace engine
