#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace engine
{

class Texture;
class ProgramState;

/// Keys of the built-in programs.
namespace programs
{
inline constexpr const char* TextureColor = "ShaderPositionTextureColor";             // full matrix
inline constexpr const char* TextureColorNoMvp = "ShaderPositionTextureColor_noMVP";  // positions already transformed
inline constexpr const char* AlphaTextureNoMv = "ShaderTextureWithAlphaTex_NoMV";
inline constexpr const char* Grayscale = "ShaderGrayscale";
inline constexpr const char* GrayscaleNoMv = "ShaderGrayscale_NoMV";
inline constexpr const char* GrayscaleAlphaTextureNoMv = "ShaderGrayscaleWithAlphaTex_NoMV";
inline constexpr const char* DesaturateNoMv = "ShaderDesaturateToColor_NoMV";
inline constexpr const char* DesaturateAlphaTextureNoMv = "ShaderDesaturateToColorWithAlphaTex_NoMV";
inline constexpr const char* PositionColor = "ShaderPositionColor"; // vertex colour alone; grids and draw nodes
} // namespace programs

/// A compiled pair of shaders. Attributes "a_position", "a_texCoord", "a_color", "a_added" sit on the slots below.
class Program : public Ref
{
public:
    enum Attribute : uint32_t
    {
        Position = 0,
        Color = 1,
        TexCoord = 2,
        Added = 3,
    };

    /// Null when a text doesn't compile; the log holds the compiler's words. The vertex text may use the uniforms
    /// "u_mvp" and "u_projection" (matrices), the fragment text "u_texture".
    static Program* create(const std::string& vertexText, const std::string& fragmentText);
    ~Program() override;

    uint32_t name() const { return m_name; }
    /// -1 = no such uniform.
    int uniform(const std::string& name) const;

    void use() const;
    /// Sets the built-in matrices from a node's transform.
    void setTransform(const Mat4& transform) const;

    /// The one state that nodes without values of their own share.
    ProgramState* sharedState();

    /// Compiles again after the context was lost or the cache was reset.
    bool rebuild();

private:
    std::string m_vertexText;
    std::string m_fragmentText;
    uint32_t m_name = 0;
    mutable std::map<std::string, int> m_uniforms;
    RefPtr<ProgramState> m_sharedState;
};

/// Uniform values for one program.
class ProgramState : public Ref
{
public:
    using Value = std::variant<int, float, Vec2, Vec3, Vec4, std::vector<float>, RefPtr<Texture>>;

    static ProgramState* create(Program* program);

    Program* program() const { return m_program; }
    /// True for the program's one shared state; only shared states are joined into one draw call.
    bool isShared() const;

    void set(const std::string& uniform, Value value);
    const Value* get(const std::string& uniform) const;

    /// Hands the values to the program in use. Textures take the units from 1 on.
    void apply() const;

private:
    friend class Program;
    Program* m_program = nullptr;   // the shared state's program owns it
    RefPtr<Program> m_keptProgram;  // empty in the shared state
    std::map<std::string, Value> m_values;
};

/// Programs by key; the built-in ones and those the game registered come back after a loss of the context.
class ProgramCache
{
public:
    static ProgramCache& instance();

    /// Null when unknown.
    Program* get(const std::string& key) const;
    void add(const std::string& key, Program* program);
    void reload();

private:
    ProgramCache();
    struct State;
    State* m_state; // never destroyed
};

} // namespace engine
