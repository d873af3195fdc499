/*
 * Holds the plain values for positions, sizes, boxes, transforms and colours, which own nothing
 * and are copied freely. A product of transforms applies its right side first, and
 * `AffineTransform` and `Mat4` both multiply column vectors, so that converting between them only
 * moves numbers to other places. Conversions that change the meaning or lose something are
 * explicit. Nothing checks its input: negative sizes, zero divisors and colour parts beyond 1 pass
 * through until a method deals with them.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine
{

/// Where points land that have no image, as those converted into a node of scale 0: far away from everything.
inline constexpr float FarAway = -1e30f;

struct Vec2
{
    float x = 0;
    float y = 0;

    constexpr Vec2() = default;
    constexpr Vec2(float xx, float yy) : x(xx), y(yy) {}

    // Exact, without a tolerance: results of different calculations may differ in the last bit and
    // then count as unequal. A vector with a part that is not a number doesn't even equal itself.
    constexpr bool operator==(const Vec2&) const = default;
    /// A strict order by x, then y, for sets and maps.
    constexpr bool operator<(const Vec2& other) const { return x < other.x || (x == other.x && y < other.y); }

    constexpr Vec2 operator+(const Vec2& o) const { return {x + o.x, y + o.y}; }
    constexpr Vec2 operator-(const Vec2& o) const { return {x - o.x, y - o.y}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator*(float s) const { return {x * s, y * s}; }
    // Dividing by 0 gives infinities or not-a-number; `normalized` tests the length first for that
    // reason.
    constexpr Vec2 operator/(float s) const { return {x / s, y / s}; }
    constexpr Vec2& operator+=(const Vec2& o) { return *this = *this + o; }
    constexpr Vec2& operator-=(const Vec2& o) { return *this = *this - o; }
    constexpr Vec2& operator*=(float s) { return *this = *this * s; }
    constexpr Vec2& operator/=(float s) { return *this = *this / s; }

    // 0 when the two are perpendicular, positive when the angle between them is below 90 degrees.
    constexpr float dot(const Vec2& o) const { return x * o.x + y * o.y; }
    // Positive when `o` lies counter-clockwise from this: (1, 0) and (0, 1) give 1 * 1 - 0 * 0 =
    // 1. Swapping the two turns the sign.
    constexpr float cross(const Vec2& o) const { return x * o.y - y * o.x; }
    // Enough for comparing lengths, without the square root. Parts above about 1.8e19 overflow to
    // infinity here, and so in `length` too.
    constexpr float lengthSquared() const { return x * x + y * y; }
    float length() const { return std::sqrt(lengthSquared()); }
    float distance(const Vec2& o) const { return (*this - o).length(); }
    /// Radians, counter-clockwise from the x axis.
    float angle() const { return std::atan2(y, x); }

    /// Turned about the origin, radians, counter-clockwise.
    Vec2 rotated(float radians) const;
    /// Of length 1; a zero vector stays zero.
    Vec2 normalized() const;
    // t isn't clamped; beyond 0 to 1 the result goes on along the line. From 10 to 20, t = 1.5
    // gives 10 * -0.5 + 20 * 1.5 = 25.
    constexpr Vec2 lerp(const Vec2& to, float t) const { return *this * (1 - t) + to * t; }

    static const Vec2 Zero;
};

constexpr Vec2 operator*(float s, const Vec2& v)
{
    return v * s;
}

// Has no arithmetic of its own; `Mat4::apply` takes and returns it.
struct Vec3
{
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr Vec3() = default;
    constexpr Vec3(float xx, float yy, float zz) : x(xx), y(yy), z(zz) {}
    constexpr bool operator==(const Vec3&) const = default;
};

struct Vec4
{
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 0;

    constexpr Vec4() = default;
    constexpr Vec4(float xx, float yy, float zz, float ww) : x(xx), y(yy), z(zz), w(ww) {}
    constexpr bool operator==(const Vec4&) const = default;
};

struct Size
{
    float width = 0;
    float height = 0;

    constexpr Size() = default;
    constexpr Size(float w, float h) : width(w), height(h) {}
    // Explicit in both directions: a position passed where a size is expected doesn't compile.
    constexpr explicit Size(const Vec2& v) : width(v.x), height(v.y) {}
    constexpr explicit operator Vec2() const { return {width, height}; }

    constexpr bool operator==(const Size&) const = default;
    constexpr Size operator+(const Size& o) const { return {width + o.width, height + o.height}; }
    // Can go below 0, as nothing clamps; a rectangle with such a size contains no point.
    constexpr Size operator-(const Size& o) const { return {width - o.width, height - o.height}; }
    constexpr Size operator*(float s) const { return {width * s, height * s}; }
    constexpr Size operator/(float s) const { return {width / s, height / s}; }

    static const Size Zero;
};

struct Rect
{
    // The lower left corner with y pointing up, as long as the size isn't negative: `minX` and
    // `maxX` don't sort the edges.
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    constexpr Rect() = default;
    constexpr Rect(float xx, float yy, float w, float h) : x(xx), y(yy), width(w), height(h) {}
    constexpr Rect(const Vec2& origin, const Size& size) : Rect(origin.x, origin.y, size.width, size.height) {}

    constexpr bool operator==(const Rect&) const = default;

    constexpr Vec2 origin() const { return {x, y}; }
    constexpr Size size() const { return {width, height}; }
    constexpr Vec2 center() const { return {midX(), midY()}; }
    constexpr float minX() const { return x; }
    constexpr float midX() const { return x + width * 0.5f; }
    constexpr float maxX() const { return x + width; }
    constexpr float minY() const { return y; }
    constexpr float midY() const { return y + height * 0.5f; }
    constexpr float maxY() const { return y + height; }

    /// The four edges belong to it. A coordinate that is no number is outside, a negative size contains nothing.
    constexpr bool contains(const Vec2& p) const
    {
        // With x 10 and width 5, both 10 and 15 are inside. Two rectangles side by side therefore
        // both contain a point on their common edge.
        return p.x >= minX() && p.x <= maxX() && p.y >= minY() && p.y <= maxY();
    }

    /// Whether they share at least a point; touching edges do.
    constexpr bool intersects(const Rect& o) const
    {
        // Being apart on one axis is enough to fail. A rectangle of size 0 still intersects one
        // that covers its point.
        return maxX() >= o.minX() && o.maxX() >= minX() && maxY() >= o.minY() && o.maxY() >= minY();
    }

    /// The smallest rectangle around both. An empty one counts as its point.
    constexpr Rect unite(const Rect& o) const
    {
        // Gathering from `Rect::Zero` therefore pulls in the origin: with {10, 10, 5, 5} the
        // result is {0, 0, 15, 15}. Start from the first rectangle instead.
        const float left = std::min(minX(), o.minX());
        const float bottom = std::min(minY(), o.minY());
        return {left, bottom, std::max(maxX(), o.maxX()) - left, std::max(maxY(), o.maxY()) - bottom};
    }

    /// The common part; of size 0 when there is none.
    constexpr Rect intersection(const Rect& o) const
    {
        // x from 0 to 10 and from 5 to 20 give left 5 and width 10 - 5 = 5. Each axis is clamped
        // by itself, so rectangles apart only in x get width 0 but keep their common height.
        // Touching ones get a 0 as well; `intersects` tells the two cases apart.
        const float left = std::max(minX(), o.minX());
        const float bottom = std::max(minY(), o.minY());
        return {left, bottom, std::max(std::min(maxX(), o.maxX()) - left, 0.0f),
                std::max(std::min(maxY(), o.maxY()) - bottom, 0.0f)};
    }

    static const Rect Zero;
};

/// x' = a x + c y + tx, y' = b x + d y + ty
struct AffineTransform
{
    // (a, b) is where the unit vector along x goes, (c, d) the one along y, and (tx, ty) where the
    // origin goes. A quarter turn counter-clockwise has a = 0, b = 1, c = -1, d = 0.
    float a = 1;
    float b = 0;
    float c = 0;
    float d = 1;
    float tx = 0;
    float ty = 0;

    constexpr AffineTransform() = default;
    constexpr AffineTransform(float aa, float bb, float cc, float dd, float x, float y)
        : a(aa),
          b(bb),
          c(cc),
          d(dd),
          tx(x),
          ty(y)
    {
    }

    constexpr bool operator==(const AffineTransform&) const = default;

    static constexpr AffineTransform translation(float x, float y) { return {1, 0, 0, 1, x, y}; }
    static constexpr AffineTransform scaling(float x, float y) { return {x, 0, 0, y, 0, 0}; }

    // The offset is always added. For a direction, subtract the transformed origin from the
    // result.
    constexpr Vec2 apply(const Vec2& p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    /// The box around the four transformed corners.
    Rect apply(const Rect& rect) const;

    /// First `inner`, then this: `parentToWorld * nodeToParent`.
    constexpr AffineTransform operator*(const AffineTransform& inner) const
    {
        // The inner offset passes through this transform's axes, so order matters: scaling(2, 2) *
        // translation(3, 0) has tx 2 * 3 = 6, the other way round it stays 3.
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
    }

    /// A transform that can't be undone gets an inverse that puts every point to `FarAway`.
    AffineTransform inverse() const;

    static const AffineTransform Identity;
};

/// Column by column, as the graphics library takes it; the identity when new.
struct Mat4
{
    // The number at a row and column is m[column * 4 + row]. The offset sits in m[12] to m[14],
    // the bottom row in m[3], m[7], m[11] and m[15].
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    constexpr bool operator==(const Mat4&) const = default;

    static constexpr Mat4 fromAffine(const AffineTransform& t)
    {
        // z passes through unchanged, and `toAffine` reads the same six places back without loss.
        return {{t.a, t.b, 0, 0, t.c, t.d, 0, 0, 0, 0, 1, 0, t.tx, t.ty, 0, 1}};
    }
    static constexpr Mat4 translation(float x, float y, float z = 0)
    {
        return {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, 1}};
    }
    // The bottom row stays 0, 0, 0, 1, so `apply` gives the complete result for this projection.
    static Mat4 orthographic(float left, float right, float bottom, float top, float near, float far);

    /// The plane part: what the matrix does to points with z = 0.
    constexpr AffineTransform toAffine() const { return {m[0], m[1], m[4], m[5], m[12], m[13]}; }

    /// First `inner`, then this.
    Mat4 operator*(const Mat4& inner) const;
    /// A matrix that can't be undone gets an inverse that puts every point to `FarAway`.
    Mat4 inverse() const;

    constexpr Vec2 apply(const Vec2& p) const
    {
        // Takes z as 0 and leaves the bottom row out. Nothing is divided by w, so a matrix with
        // perspective doesn't give the projected point here, nor in the version for `Vec3`.
        return {m[0] * p.x + m[4] * p.y + m[12], m[1] * p.x + m[5] * p.y + m[13]};
    }
    constexpr Vec3 apply(const Vec3& p) const
    {
        return {m[0] * p.x + m[4] * p.y + m[8] * p.z + m[12], m[1] * p.x + m[5] * p.y + m[9] * p.z + m[13],
                m[2] * p.x + m[6] * p.y + m[10] * p.z + m[14]};
    }

    static const Mat4 Identity;
};

struct Color3B
{
    uint8_t r = 0;
    uint8_t g = 0;
    uint8_t b = 0;

    constexpr Color3B() = default;
    constexpr Color3B(uint8_t rr, uint8_t gg, uint8_t bb) : r(rr), g(gg), b(bb) {}
    constexpr bool operator==(const Color3B&) const = default;

    static const Color3B White, Black, Red, Green, Blue, Yellow, Orange, Gray;
};

struct Color4B
{
    uint8_t r = 0;
    uint8_t g = 0;
    uint8_t b = 0;
    // 0 when new, so a default colour is transparent, while one made from a `Color3B` is opaque
    // unless told otherwise.
    uint8_t a = 0;

    constexpr Color4B() = default;
    constexpr Color4B(uint8_t rr, uint8_t gg, uint8_t bb, uint8_t aa) : r(rr), g(gg), b(bb), a(aa) {}
    constexpr explicit Color4B(const Color3B& c, uint8_t aa = 255) : r(c.r), g(c.g), b(c.b), a(aa) {}
    // Drops the alpha without multiplying the other parts by it.
    constexpr explicit operator Color3B() const { return {r, g, b}; }
    constexpr bool operator==(const Color4B&) const = default;

    static const Color4B White, Black, Red, Green, Blue, Yellow, Orange, Gray, Transparent;
};

/// Parts from 0 to 1.
struct Color4F
{
    float r = 0;
    float g = 0;
    float b = 0;
    float a = 0;

    constexpr Color4F() = default;
    // Keeps parts outside 0 to 1 as they are; only the conversion to `Color4B` clamps them.
    constexpr Color4F(float rr, float gg, float bb, float aa) : r(rr), g(gg), b(bb), a(aa) {}
    // Converting back restores each byte, thanks to the rounding there: 128 / 255 * 255 + 0.5 is
    // about 128.5, cut to 128.
    constexpr explicit Color4F(const Color4B& c) : r(c.r / 255.0f), g(c.g / 255.0f), b(c.b / 255.0f), a(c.a / 255.0f) {}
    // Goes through `Color4B` for its default alpha of 255, which becomes 1.
    constexpr explicit Color4F(const Color3B& c) : Color4F(Color4B(c)) {}
    /// Rounded, and clamped to what a byte holds.
    explicit operator Color4B() const;
    constexpr bool operator==(const Color4F&) const = default;

    static const Color4F White, Black, Red, Green, Blue, Transparent;
};

// Defined out here because a type is incomplete inside its own braces and can't have a constexpr
// member of itself there.
inline constexpr Vec2 Vec2::Zero{};
inline constexpr Size Size::Zero{};
inline constexpr Rect Rect::Zero{};
inline constexpr AffineTransform AffineTransform::Identity{};
inline constexpr Mat4 Mat4::Identity{};

inline constexpr Color3B Color3B::White{255, 255, 255};
inline constexpr Color3B Color3B::Black{0, 0, 0};
inline constexpr Color3B Color3B::Red{255, 0, 0};
inline constexpr Color3B Color3B::Green{0, 255, 0};
inline constexpr Color3B Color3B::Blue{0, 0, 255};
inline constexpr Color3B Color3B::Yellow{255, 255, 0};
inline constexpr Color3B Color3B::Orange{255, 127, 0};
inline constexpr Color3B Color3B::Gray{166, 166, 166};

// Made from the `Color3B` constants, with alpha 255. Those must stay above, as a constexpr value
// can only be built from ones already defined.
inline constexpr Color4B Color4B::White{Color3B::White};
inline constexpr Color4B Color4B::Black{Color3B::Black};
inline constexpr Color4B Color4B::Red{Color3B::Red};
inline constexpr Color4B Color4B::Green{Color3B::Green};
inline constexpr Color4B Color4B::Blue{Color3B::Blue};
inline constexpr Color4B Color4B::Yellow{Color3B::Yellow};
inline constexpr Color4B Color4B::Orange{Color3B::Orange};
inline constexpr Color4B Color4B::Gray{Color3B::Gray};
inline constexpr Color4B Color4B::Transparent{};

// Equal to the converted byte colours of the same names, since 0 / 255 and 255 / 255 are exact.
inline constexpr Color4F Color4F::White{1, 1, 1, 1};
inline constexpr Color4F Color4F::Black{0, 0, 0, 1};
inline constexpr Color4F Color4F::Red{1, 0, 0, 1};
inline constexpr Color4F Color4F::Green{0, 1, 0, 1};
inline constexpr Color4F Color4F::Blue{0, 0, 1, 1};
inline constexpr Color4F Color4F::Transparent{};

} // namespace engine
