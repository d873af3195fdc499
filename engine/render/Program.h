#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "engine/render/Texture.h"

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace engine
{

class ProgramState;

/// Keys of the built-in programs. Those with "NoMv" in their names take positions that are transformed already.
namespace programs
{
inline constexpr const char* TextureColor = "ShaderPositionTextureColor";
inline constexpr const char* TextureColorNoMvp = "ShaderPositionTextureColor_noMVP";
inline constexpr const char* AlphaTextureNoMv = "ShaderTextureWithAlphaTex_NoMV";
inline constexpr const char* Grayscale = "ShaderGrayscale";
inline constexpr const char* GrayscaleNoMv = "ShaderGrayscale_NoMV";
inline constexpr const char* GrayscaleAlphaTextureNoMv = "ShaderGrayscaleWithAlphaTex_NoMV";
inline constexpr const char* DesaturateNoMv = "ShaderDesaturateToColor_NoMV";
inline constexpr const char* DesaturateAlphaTextureNoMv = "ShaderDesaturateToColorWithAlphaTex_NoMV";
inline constexpr const char* FadeoutNoMv = "ShaderFadeout_NoMV";
inline constexpr const char* FadeoutAlphaTextureNoMv = "ShaderFadeoutWithAlphaTex_NoMV";
inline constexpr const char* CuttingEdgeNoMv = "ShaderCuttingEdge_NoMV";
inline constexpr const char* Blur = "ShaderBlur";
inline constexpr const char* EllipseOuter = "ShaderEllipseOuter";
inline constexpr const char* EllipseInner = "ShaderEllipseInner";
inline constexpr const char* RadialBlur = "RadialBlur";
inline constexpr const char* PageHard = "ShaderPageHard";
inline constexpr const char* PageSoft = "ShaderPageSoft";
inline constexpr const char* PositionColor = "ShaderPositionColor"; // vertex colour alone; grids
/// What the renderer takes for sprites without added colour: the same result at less cost.
inline constexpr const char* WithoutAddedColor = "ShaderPositionTextureColor_noMVP_noAdded";
} // namespace programs

/// A compiled pair of shaders. The vertex text reads the attributes "a_position" (vec4), "a_color", "a_added" (vec4)
/// and "a_texCoord" (vec2), and may use the matrices "u_mvp" and "u_projection"; the fragment text finds the node's
/// picture under "u_texture".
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

    /// Null when a text doesn't compile; the log holds the compiler's words.
    static Program* create(const std::string& vertexText, const std::string& fragmentText);
    /// Compiles on first use, so it can be made before there is a context.
    static Program* createLater(std::string vertexText, std::string fragmentText);
    ~Program() override;

    /// 0 = not compiled.
    uint32_t name() const;
    /// -1 = no such uniform.
    int uniform(const std::string& name) const;

    void use() const;
    /// Uses the program and sets the built-in matrices from a node's transform.
    void setTransform(const Mat4& transform) const;

    /// The one state that nodes without values of their own share.
    ProgramState* sharedState();

    /// Forgets what was compiled; the next use compiles anew, as it does by itself in a new context.
    void rebuild();

private:
    friend class ProgramState;
    Program(std::string vertexText, std::string fragmentText);
    void compile() const;

    std::string m_vertexText;
    std::string m_fragmentText;
    ProgramState* m_sharedState = nullptr; // lives as long as someone uses it, and keeps the program

    mutable uint32_t m_name = 0;
    mutable unsigned m_context = 0; // in which it was compiled
    mutable std::map<std::string, int, std::less<>> m_uniforms;
    mutable int m_mvpUniform = -1;
    mutable int m_projectionUniform = -1;
    mutable Mat4 m_mvp; // as last handed over
    mutable Mat4 m_projection;
};

/// Uniform values for one program.
class ProgramState : public Ref
{
public:
    using Value = std::variant<int, float, Vec2, Vec3, Vec4, std::vector<float>, RefPtr<Texture>>;

    /// A state of a node's own; null without a program.
    static ProgramState* create(Program* program);
    ~ProgramState() override;

    Program* program() const { return m_program.get(); }
    /// True for the program's one shared state; only shared states are joined into one draw call.
    bool isShared() const { return m_shared; }

    void set(const std::string& uniform, Value value);
    /// Null when it was never set.
    const Value* get(const std::string& uniform) const;

    /// Hands the values to the program, which must be in use. Textures take the units from 1 on.
    void apply() const;

private:
    friend class Program;
    ProgramState(Program* program, bool shared) : m_program(program), m_shared(shared) {}

    RefPtr<Program> m_program;
    bool m_shared;
    std::map<std::string, Value, std::less<>> m_values;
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

    /// What sprites start with: the shared state of `programs::TextureColorNoMvp`.
    ProgramState* spriteState() const;

private:
    ProgramCache();
    struct State;
    State* m_state; // never destroyed
};

} // namespace engine
