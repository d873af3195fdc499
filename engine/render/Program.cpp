/*
 * Compiles shader texts into GL programs at first use and feeds them their uniform values. Code
 * that needs the GL name gets it through `Program::name`, which compiles again when the context
 * number has changed. Each program remembers its matrices and uniform locations, so that
 * `setTransform` uploads only what differs. A `ProgramState` keeps values by uniform name, and its
 * `apply` writes them to the program in use. The cache keeps programs and their shared states
 * alive by key.
 */
#include "engine/render/Program.h"

#include "engine/base/Log.h"
#include "engine/render/BuiltInPrograms.h"
#include "engine/render/GlState.h"
#include "engine/render/Texture.h"

#include <GLES2/gl2.h>

#include <utility>

namespace engine
{

namespace
{

// GLSL ES gives fragment shaders no default float precision, so one has to stand before the first
// float. `#line` restarts the numbering, so that lines in the compiler's messages fit the shader's
// own text rather than this prefix.
constexpr const char* FragmentPrecision = "#ifdef GL_FRAGMENT_PRECISION_HIGH\n"
                                          "precision highp float;\n"
                                          "#else\n"
                                          "precision mediump float;\n"
                                          "#endif\n"
                                          "#line 1\n";

// The length that GL reports includes the closing zero. At least one byte is allocated, so an
// empty log still gives a valid buffer, and returning through `c_str` drops the zeros at the end.
template <class GetLength, class GetText>
std::string infoLog(uint32_t name, GetLength getLength, GetText getText)
{
    GLint length = 0;
    getLength(name, GL_INFO_LOG_LENGTH, &length);
    std::string text(size_t(length > 0 ? length : 1), '\0');
    getText(name, GLsizei(text.size()), nullptr, text.data());
    return text.c_str();
}

uint32_t compileShader(GLenum type, const std::string& text)
{
    const char* parts[] = {type == GL_FRAGMENT_SHADER ? FragmentPrecision : "", text.c_str()};
    const uint32_t shader = glCreateShader(type);
    glShaderSource(shader, 2, parts, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled)
        return shader;

    logError("Shader doesn't compile: %s", infoLog(shader, glGetShaderiv, glGetShaderInfoLog).c_str());
    glDeleteShader(shader);
    return 0;
}

// Attribute locations take effect only at linking, so they are bound before it. With the same four
// slots in each program, vertex data can be laid out without asking the program; a name that the
// shader lacks does no harm.
uint32_t linkProgram(uint32_t vertex, uint32_t fragment)
{
    const uint32_t program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glBindAttribLocation(program, Program::Position, "a_position");
    glBindAttribLocation(program, Program::Color, "a_color");
    glBindAttribLocation(program, Program::TexCoord, "a_texCoord");
    glBindAttribLocation(program, Program::Added, "a_added");
    glLinkProgram(program);
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (linked)
        return program;

    logError("Program doesn't link: %s", infoLog(program, glGetProgramiv, glGetProgramInfoLog).c_str());
    glDeleteProgram(program);
    return 0;
}

struct SetUniform
{
    int location;
    // A reference to the counter in `apply`, as a new visitor is made for each value and the count
    // must go on between them.
    unsigned& textureUnit;

    void operator()(int value) const { glUniform1i(location, value); }
    void operator()(float value) const { glUniform1f(location, value); }
    void operator()(const Vec2& value) const { glUniform2f(location, value.x, value.y); }
    void operator()(const Vec3& value) const { glUniform3f(location, value.x, value.y, value.z); }
    void operator()(const Vec4& value) const { glUniform4f(location, value.x, value.y, value.z, value.w); }
    void operator()(const std::vector<float>& values) const
    {
        glUniform1fv(location, GLsizei(values.size()), values.data());
    }
    void operator()(const RefPtr<Texture>& texture) const
    {
        // A null texture uses up a unit too. With two textures in a state, the first by name gets
        // unit 1 and the second unit 2.
        const unsigned unit = textureUnit++;
        gl::useTexture(texture ? texture->name() : 0, unit);
        glUniform1i(location, int(unit));
    }
};

} // namespace

Program::Program(std::string vertexText, std::string fragmentText)
    : m_vertexText(std::move(vertexText)),
      m_fragmentText(std::move(fragmentText))
{
}

Program::~Program()
{
    gl::deleteProgram(m_name, m_context);
}

// The program keeps only a plain pointer, since the state holds a counted reference to the program
// and a second one back would keep both alive forever. Whoever wants the state and its values to
// last must retain it; after its end the next call makes an empty one.
ProgramState* Program::sharedState()
{
    if (!m_sharedState)
    {
        m_sharedState = new ProgramState(this, true);
        m_sharedState->autorelease();
    }
    return m_sharedState;
}

Program* Program::create(const std::string& vertexText, const std::string& fragmentText)
{
    Program* program = createLater(vertexText, fragmentText);
    // Asking for the name compiles at once, so this needs a current context: without one the name
    // stays 0 and the result is null.
    return program->name() ? program : nullptr;
}

Program* Program::createLater(std::string vertexText, std::string fragmentText)
{
    auto* program = new Program(std::move(vertexText), std::move(fragmentText));
    program->autorelease();
    return program;
}

uint32_t Program::name() const
{
    if (m_context == gl::contextNumber() || !gl::hasContext())
        return m_name;
    // Set before compiling, because `compile` calls `uniform`, which calls `name` again and would
    // otherwise recurse without end. It also means that a text that fails is not tried again in
    // the same context until `rebuild`.
    m_context = gl::contextNumber();
    compile();
    return m_name;
}

void Program::compile() const
{
    // Locations belong to one linked program and may differ after the next link.
    m_uniforms.clear();
    const uint32_t vertex = compileShader(GL_VERTEX_SHADER, m_vertexText);
    const uint32_t fragment = vertex ? compileShader(GL_FRAGMENT_SHADER, m_fragmentText) : 0;
    m_name = fragment ? linkProgram(vertex, fragment) : 0;
    // A shader attached to a program is only marked here and goes when the program does. GL
    // ignores the name 0, so the failed cases need no check.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    if (!m_name)
        return;

    m_mvpUniform = uniform("u_mvp");
    m_projectionUniform = uniform("u_projection");
    // Uniforms of a freshly linked program are zero, so zero matrices are what the program really
    // holds, and the first real ones count as changed.
    m_mvp = m_projection = Mat4{{}};
}

int Program::uniform(const std::string& name) const
{
    // Comes before the lookup, as it may compile anew and empty the map.
    const uint32_t program = this->name();
    if (!program)
        return -1;
    const auto known = m_uniforms.find(name);
    if (known != m_uniforms.end())
        return known->second;
    // A missing uniform is remembered as -1 too, so GL is asked once for each name.
    return m_uniforms[name] = glGetUniformLocation(program, name.c_str());
}

void Program::use() const
{
    gl::useProgram(name());
}

void Program::setTransform(const Mat4& transform) const
{
    // Has to come first: it may compile, which sets the locations and resets the remembered
    // matrices, and `glUniform` calls act on the program in use. GL stores uniforms in the
    // program, so the remembered values hold even when others were used in between.
    use();
    if (m_projectionUniform >= 0 && !(m_projection == gl::projection()))
    {
        m_projection = gl::projection();
        glUniformMatrix4fv(m_projectionUniform, 1, GL_FALSE, m_projection.m);
    }
    if (m_mvpUniform < 0)
        return;
    const Mat4 mvp = gl::projection() * transform;
    if (mvp == m_mvp)
        return;
    m_mvp = mvp;
    glUniformMatrix4fv(m_mvpUniform, 1, GL_FALSE, m_mvp.m);
}

void Program::rebuild()
{
    // Both fields return to their initial values, as in a program that was never compiled. The
    // context number goes along because a GL name has meaning only in the context that made it.
    gl::deleteProgram(std::exchange(m_name, 0), std::exchange(m_context, 0));
}

ProgramState* ProgramState::create(Program* program)
{
    if (!program)
        return nullptr;
    auto* state = new ProgramState(program, false);
    state->autorelease();
    return state;
}

ProgramState::~ProgramState()
{
    // The body runs before the members are released, so the program is still there to be told.
    if (m_shared)
        m_program->m_sharedState = nullptr;
}

void ProgramState::set(const std::string& uniform, Value value)
{
    m_values[uniform] = std::move(value);
}

const ProgramState::Value* ProgramState::get(const std::string& uniform) const
{
    const auto found = m_values.find(uniform);
    return found == m_values.end() ? nullptr : &found->second;
}

void ProgramState::apply() const
{
    // Counting starts over on each call and follows the map's order by name. Uniforms that the
    // program lacks are skipped and take no unit.
    unsigned textureUnit = 1;
    for (const auto& [name, value] : m_values)
    {
        const int location = m_program->uniform(name);
        if (location >= 0)
            std::visit(SetUniform{location, textureUnit}, value);
    }
}

struct ProgramCache::State
{
    struct Entry
    {
        RefPtr<Program> program;
        RefPtr<ProgramState> sharedState; // kept, so that its values last
    };
    std::map<std::string, Entry, std::less<>> entries;
    RefPtr<ProgramState> spriteState;
};

ProgramCache& ProgramCache::instance()
{
    static auto* cache = new ProgramCache();
    return *cache;
}

ProgramCache::ProgramCache() : m_state(new State())
{
    // Only the texts are registered here; nothing compiles until a program is used.
    for (const BuiltInProgram& program : builtInPrograms())
        add(program.key, Program::createLater(program.vertexText, program.fragmentText));
    // Must follow the loop, since the result of `get` is used at once. The state is held apart
    // from the entries, so a later `add` under the same key doesn't change what sprites start
    // with.
    m_state->spriteState = get(programs::TextureColorNoMvp)->sharedState();
}

ProgramState* ProgramCache::spriteState() const
{
    return m_state->spriteState.get();
}

Program* ProgramCache::get(const std::string& key) const
{
    const auto found = m_state->entries.find(key);
    return found == m_state->entries.end() ? nullptr : found->second.program.get();
}

// A null program removes the key, and a known key is replaced. States that are still held
// elsewhere keep their old program alive.
void ProgramCache::add(const std::string& key, Program* program)
{
    if (program)
        m_state->entries[key] = {program, program->sharedState()};
    else
        m_state->entries.erase(key);
}

void ProgramCache::reload()
{
    // The program objects stay and only their GL names go, so states held by nodes remain valid
    // and keep their values.
    for (auto& [key, entry] : m_state->entries)
        entry.program->rebuild();
}

} // namespace engine
