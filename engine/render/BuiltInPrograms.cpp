/*
 * Holds the GLSL sources of the built-in shaders and hands them out as one constant table that
 * pairs a vertex with a fragment text. The vertex shaders differ in the matrix they apply and in
 * the varyings they write; the fragment shaders do the colouring, masking, blurring and page
 * effects. Macros carry the declarations that several shaders share, and the compiler joins them
 * with the text that follows. The two halves of a pair meet only through varyings, so a name
 * changed in one has to change in the other.
 */
#include "engine/render/BuiltInPrograms.h"

#include "engine/render/Program.h"

namespace engine
{

namespace
{

// Neighbouring literals are joined without line breaks, so a `//` comment inside one of them would
// swallow the shader code that follows.
#define VERTEX_INPUT                                                                                                   \
    "attribute vec4 a_position;"                                                                                       \
    "attribute vec4 a_color;"                                                                                          \
    "attribute vec4 a_added;"                                                                                          \
    "attribute vec2 a_texCoord;"                                                                                       \
    "varying vec4 v_color;"                                                                                            \
    "varying vec4 v_added;"                                                                                            \
    "varying vec2 v_texCoord;"

// Belongs inside `main`, and writes every varying that `VERTEX_INPUT` declares.
#define VERTEX_OUTPUT "v_color = a_color; v_added = a_added; v_texCoord = a_texCoord;"

// One matrix does the whole way to the screen, so positions may be in a node's own space.
constexpr const char* Full =
    VERTEX_INPUT "uniform mat4 u_mvp; void main() { gl_Position = u_mvp * a_position; " VERTEX_OUTPUT "}";

// Applies no model matrix: the positions must already be in the space that the projection starts
// from.
constexpr const char* ProjectionOnly =
    VERTEX_INPUT "uniform mat4 u_projection; void main() { gl_Position = u_projection * a_position; " VERTEX_OUTPUT "}";

// Also passes on the projected position, which the fade needs. It is taken before the division by
// w, so it runs from -1 to 1 across the screen only while w is 1.
constexpr const char* ProjectionWithPosition =
    VERTEX_INPUT "uniform mat4 u_projection; varying vec2 v_place;"
                 "void main() { gl_Position = u_projection * a_position; v_place = gl_Position.xy; " VERTEX_OUTPUT "}";

#define FRAGMENT_INPUT                                                                                                 \
    "varying vec4 v_color;"                                                                                            \
    "varying vec4 v_added;"                                                                                            \
    "varying vec2 v_texCoord;"                                                                                         \
    "uniform sampler2D u_texture;"

// The masked shaders read their alpha from the red channel of this second texture, at the same
// coordinates as the picture, so both must have the same layout.
#define MASK "uniform sampler2D maskTex;"
// The weights add up to 1, so white stays white and a grey keeps its value.
#define LUMINANCE "float luminance(vec3 x) { return dot(x, vec3(0.299, 0.587, 0.114)); }"

constexpr const char* ColorOnly = "varying vec4 v_color; void main() { gl_FragColor = v_color; }";

// The added colour is left off where nothing is drawn; otherwise the empty surroundings of a
// picture would take it on too. Under an opaque vertex colour the limit of 0.001 lies below the
// smallest 8-bit alpha above zero, 1/255 or about 0.004, so just the empty texels are left out.
constexpr const char* Textured = FRAGMENT_INPUT R"(
void main()
{
    vec4 x = v_color * texture2D(u_texture, v_texCoord);
    gl_FragColor = x.a > 0.001 ? x + v_added : x;
})";

// Goes without `a_added`, so vertices that carry no such attribute can be drawn.
constexpr const char* PlainVertex = "attribute vec4 a_position; attribute vec4 a_color; attribute vec2 a_texCoord;"
                                    "uniform mat4 u_projection; varying vec4 v_color; varying vec2 v_texCoord;"
                                    "void main() { gl_Position = u_projection * a_position;"
                                    "v_color = a_color; v_texCoord = a_texCoord; }";

constexpr const char* PlainTextured = "varying vec4 v_color; varying vec2 v_texCoord; uniform sampler2D u_texture;"
                                      "void main() { gl_FragColor = v_color * texture2D(u_texture, v_texCoord); }";

// The picture's own alpha is ignored. The test looks at the mask alone, before the vertex alpha is
// multiplied in.
constexpr const char* TexturedMasked = FRAGMENT_INPUT MASK R"(
void main()
{
    float mask = texture2D(maskTex, v_texCoord).r;
    vec4 x = v_color * vec4(texture2D(u_texture, v_texCoord).rgb, mask);
    gl_FragColor = mask > 0.001 ? x + v_added : x;
})";

// The vertex colour tints first and the result is then made grey, so a tint changes the brightness
// but leaves no hue.
constexpr const char* Gray = FRAGMENT_INPUT LUMINANCE R"(
void main()
{
    vec4 x = v_color * texture2D(u_texture, v_texCoord);
    gl_FragColor = vec4(vec3(luminance(x.rgb)), x.a);
})";

// The alpha of `x` isn't used: the mask, scaled by the vertex alpha, takes its place.
constexpr const char* GrayMasked = FRAGMENT_INPUT MASK LUMINANCE R"(
void main()
{
    vec4 x = v_color * texture2D(u_texture, v_texCoord);
    gl_FragColor = vec4(vec3(luminance(x.rgb)), v_color.a * texture2D(maskTex, v_texCoord).r);
})";

#define DESATURATE                                                                                                     \
    "uniform vec4 u_color;"                                                                                            \
    "uniform float u_saturation;"                                                                                      \
    "vec4 desaturate(vec4 x) { return mix(u_color * vec4(vec3(luminance(x.rgb)), x.a), x, u_saturation); }"

// The added colour comes after the desaturation and so keeps its full hue.
constexpr const char* Desaturate = FRAGMENT_INPUT LUMINANCE DESATURATE R"(
void main()
{
    vec4 x = desaturate(v_color * texture2D(u_texture, v_texCoord));
    gl_FragColor = x.a > 0.001 ? x + v_added : x;
})";

// The mask goes in as alpha before the mixing, so `u_color` acts on it as it does on a picture
// with alpha of its own.
constexpr const char* DesaturateMasked = FRAGMENT_INPUT MASK LUMINANCE DESATURATE R"(
void main()
{
    float mask = texture2D(maskTex, v_texCoord).r;
    vec4 x = desaturate(v_color * vec4(texture2D(u_texture, v_texCoord).rgb, mask));
    gl_FragColor = mask > 0.001 ? x + v_added : x;
})";

// Beyond the band the alpha falls to nothing within a thirtieth of half the screen.
#define FADE_OUT                                                                                                       \
    "varying vec2 v_place;"                                                                                            \
    "uniform float y_min;"                                                                                             \
    "uniform float y_max;"                                                                                             \
    "float fade(float alpha)"                                                                                          \
    "{"                                                                                                                \
    "    if (v_place.y > y_max)"                                                                                       \
    "        return clamp(1.0 - 30.0 * (v_place.y - y_max), 0.0, alpha);"                                              \
    "    if (v_place.y < y_min)"                                                                                       \
    "        return clamp(1.0 - 30.0 * (y_min - v_place.y), 0.0, alpha);"                                              \
    "    return alpha;"                                                                                                \
    "}"

// The fade is an upper limit on the alpha, not a factor. At 0.02 beyond the band it is 1 - 30 *
// 0.02 = 0.4: an opaque pixel drops to 0.4, while one of alpha 0.3 keeps it until the limit falls
// lower.
constexpr const char* Fadeout = FRAGMENT_INPUT FADE_OUT R"(
void main()
{
    vec4 x = v_color * texture2D(u_texture, v_texCoord);
    gl_FragColor = vec4(x.rgb, fade(x.a));
})";

// Here the limit acts on the mask and the vertex alpha is multiplied in afterwards, so a half
// transparent sprite fades in proportion from the band's edge.
constexpr const char* FadeoutMasked = FRAGMENT_INPUT FADE_OUT MASK R"(
void main()
{
    float mask = fade(texture2D(maskTex, v_texCoord).r);
    gl_FragColor = vec4(texture2D(u_texture, v_texCoord).rgb, mask * v_color.a);
})";

// Keeps a slanted strip between two parallel lines. `q` runs from 0 to 1 over the picture's part
// of the texture, hence the division by its size, which must not be zero. With a slope of 0.5 and
// offsets of 0.5 and 1, the left edge keeps `q.y` from 0.5 to 1 and the right edge 0 to 0.5.
constexpr const char* CuttingEdge = FRAGMENT_INPUT R"(
uniform float u_tg;
uniform float u_offset_top;
uniform float u_offset_bot;
uniform float u_total_width;
uniform float u_total_height;
uniform vec2 u_coords;
void main()
{
    vec2 q = (v_texCoord - u_coords) / vec2(u_total_width, u_total_height);
    if (u_offset_top - u_tg * q.x > q.y || u_offset_bot - u_tg * q.x < q.y)
        discard;
    gl_FragColor = v_color * texture2D(u_texture, v_texCoord);
})";

// One pass blurs along one direction. `radius` counts the centre: 3 reads the middle and two
// texels on either side, five in all. The brightness holds only if the first weight plus twice the
// others used is 1. The loop has a constant bound with a `break` because GLSL ES 1.00 need not
// accept a uniform as bound; a radius above 64 therefore acts like 64. The result is opaque.
constexpr const char* BlurAlong = FRAGMENT_INPUT R"(
uniform int radius;
uniform vec2 pixelSize;
uniform vec2 direction;
uniform float weights[64];
void main()
{
    vec2 step = pixelSize * direction;
    vec4 sum = texture2D(u_texture, v_texCoord) * weights[0];
    for (int i = 1; i < 64; ++i)
    {
        if (i >= radius)
            break;
        vec2 offset = float(i) * step;
        sum += (texture2D(u_texture, v_texCoord + offset) + texture2D(u_texture, v_texCoord - offset)) * weights[i];
    }
    gl_FragColor = vec4(sum.rgb, 1.0);
})";

// The ellipses colour themselves from a gradient, by the distance from their middle.
constexpr const char* OuterEllipse = FRAGMENT_INPUT R"(
uniform vec2 u_resolution;
void main()
{
    float d = length(2.0 * v_texCoord - 1.0);
    float fade = 5.0 / u_resolution.x;
    float r = 1.0 - fade;
    float a = d > r ? smoothstep(r, r + fade, d) : 1.0 - smoothstep(r - 64.0 / u_resolution.x, r, d);
    gl_FragColor = texture2D(u_texture, vec2(a, 1.0));
})";

// `a` is 0 on the ring `r` and rises to 1 on both sides, steeply inside and slowly outside. At 512
// by 512 the ring lies at (512 - 128) / 512 = 0.75, and `a` is 1 again about 0.01 further in and
// 0.125 further out. In the outer ellipse the slow side is the inner one.
constexpr const char* InnerEllipse = FRAGMENT_INPUT R"(
uniform vec2 u_resolution;
void main()
{
    float d = length(2.0 * v_texCoord - 1.0);
    float fade = 5.0 / u_resolution.x;
    float r = (u_resolution.x - 128.0) / u_resolution.x;
    float a = d < r ? smoothstep(0.0, fade, r - d) : smoothstep(r, r + 64.0 / u_resolution.y, d);
    gl_FragColor = texture2D(u_texture, vec2(a, 1.0));
})";

// Averages `cnt` samples, turning the vector from the centre by one fixed step after each; the
// first is the pixel itself. `cnt` has to be from 1 to 64: the sum stops at 64 samples but is
// divided by `cnt`. `sina` and `cosa` must belong to the same angle, or the samples drift inwards
// or outwards.
constexpr const char* BlurAround = FRAGMENT_INPUT R"(
uniform float texelWidthOffset;
uniform float texelHeightOffset;
uniform int cnt;
uniform float sina;
uniform float cosa;
void main()
{
    vec2 centre = vec2(0.5, 0.5);
    vec2 r = v_texCoord - centre;
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 64; ++i)
    {
        if (i >= cnt)
            break;
        sum += texture2D(u_texture, centre + r);
        r = vec2(r.x * cosa + r.y * sina, -r.x * sina + r.y * cosa);
    }
    gl_FragColor = sum / float(cnt);
})";

// A cover that swings around its left edge: that edge keeps its height, the free one grows by `scale`.
constexpr const char* HardPage = FRAGMENT_INPUT R"(
uniform float scale;
uniform vec2 origin;
uniform vec2 pageSize;
void main()
{
    float shade = 1.0 - 1.5 * (scale - 1.0);
    float middle = origin.y + 0.5 * pageSize.y;
    float stretch = 1.0 + (scale - 1.0) * (origin.x + pageSize.x - v_texCoord.x) / pageSize.x;
    float t = (v_texCoord.y - middle) * stretch + middle;
    float alpha = t > origin.y + pageSize.y || t < origin.y ? 0.0 : 1.0;
    gl_FragColor = vec4(vec3(shade), alpha) * texture2D(u_texture, vec2(v_texCoord.x, t));
})";

// A page that curls from its free edge (s = 1) to the spine (s = 0); the picture fills the middle half of the height.
constexpr const char* SoftPage = FRAGMENT_INPUT R"(
uniform float bend;
uniform float hardBend;
void main()
{
    float s = v_texCoord.x;
    float t = v_texCoord.y;
    float delta = 1.0 - bend;
    float shadeDelta = 0.3 * delta;
    float flat_t = (t - 0.5) * 2.0 + 0.5;
    bool onPage = flat_t >= 0.0 && flat_t <= 1.0;
    vec4 color = vec4(0.0, 0.0, 0.0, 0.0);
    if (s < hardBend)
    {
    }
    else if (s > bend)
    {
        shadeDelta = shadeDelta < 0.0003 ? 0.0 : shadeDelta;
        if (onPage && s < bend + shadeDelta)
            color.a = 0.3 * (bend + shadeDelta - s) / shadeDelta;
    }
    else if (s >= bend - delta && delta > 0.0)
    {
        shadeDelta = shadeDelta < 0.0003 ? 0.0 : shadeDelta;
        float along = 1.0 - (bend - s) / delta;
        float flap_t = (t - 0.5) * (2.0 - delta - delta * sqrt(1.0 - along * along)) + 0.5;
        float flap_s = 2.0 * bend - s;
        color = texture2D(u_texture, vec2(flap_s, flap_t));
        float shade = flap_s < bend + shadeDelta ? color.a * (bend + shadeDelta - flap_s) / shadeDelta : 0.0;
        if (flap_t > 1.0 || flap_t < 0.0)
            color.a = 0.0;
        color.rgb *= color.a * (1.0 - 0.3 * shade);
    }
    else
    {
        shadeDelta = shadeDelta < 0.003 ? 0.0 : shadeDelta;
        if (onPage && s > bend - delta - 1.5 * shadeDelta && shadeDelta > 0.0)
            color.a = 0.45 * (s - bend + delta + 1.5 * shadeDelta) / shadeDelta;
    }
    gl_FragColor = color;
})";

// A fragment shader may read only varyings that its vertex shader writes: the fades need
// `ProjectionWithPosition` for `v_place`, and `PlainVertex` suits only shaders without `v_added`.
// Varyings that are written but not read do no harm, as with `ColorOnly`. The vertex shader also
// settles whether `u_mvp` or `u_projection` has to be set.
constexpr BuiltInProgram Programs[] = {
    {programs::TextureColor, Full, Textured},
    {programs::TextureColorNoMvp, ProjectionOnly, Textured},
    {programs::WithoutAddedColor, PlainVertex, PlainTextured},
    {programs::AlphaTextureNoMv, ProjectionOnly, TexturedMasked},
    {programs::Grayscale, Full, Gray},
    {programs::GrayscaleNoMv, ProjectionOnly, Gray},
    {programs::GrayscaleAlphaTextureNoMv, ProjectionOnly, GrayMasked},
    {programs::DesaturateNoMv, ProjectionOnly, Desaturate},
    {programs::DesaturateAlphaTextureNoMv, ProjectionOnly, DesaturateMasked},
    {programs::FadeoutNoMv, ProjectionWithPosition, Fadeout},
    {programs::FadeoutAlphaTextureNoMv, ProjectionWithPosition, FadeoutMasked},
    {programs::CuttingEdgeNoMv, ProjectionOnly, CuttingEdge},
    {programs::Blur, Full, BlurAlong},
    {programs::EllipseOuter, ProjectionOnly, OuterEllipse},
    {programs::EllipseInner, ProjectionOnly, InnerEllipse},
    {programs::RadialBlur, ProjectionOnly, BlurAround},
    {programs::PageHard, ProjectionOnly, HardPage},
    {programs::PageSoft, ProjectionOnly, SoftPage},
    {programs::PositionColor, Full, ColorOnly},
};

} // namespace

// The span points into a constant array that lives as long as the program, so it may be kept.
std::span<const BuiltInProgram> builtInPrograms()
{
    return Programs;
}

} // namespace engine
