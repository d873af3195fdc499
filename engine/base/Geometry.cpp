/*
 * Works out the longer calculations of the geometry types: turning, boxes around transformed
 * corners, projection, products, inverses and rounding to bytes. Both inverses compute a
 * determinant in double, ask the same check whether it can be divided by, and scale the cofactors
 * with its reciprocal. When it can't, the linear part of the result is zero, so that all points
 * land on one far but finite spot.
 */
#include "engine/base/Geometry.h"

namespace engine
{

namespace
{

// Products of scales below this come from nodes that are shrunk to nothing; their inverse would overflow.
constexpr double SmallestDeterminant = 1e-30;

bool isSingular(double determinant)
{
    // Not-a-number fails the comparison and so counts as singular; an infinite determinant passes
    // it and is caught by the second test.
    return !(std::abs(determinant) > SmallestDeterminant) || !std::isfinite(determinant);
}

uint8_t toByte(float part)
{
    // Not-a-number fails the comparison and gives 0, so the cast only sees 0.5 to 255.5. The added
    // half rounds: 0.5 gives 127.5 + 0.5 = 128.
    return part > 0 ? uint8_t(std::min(part, 1.0f) * 255 + 0.5f) : 0;
}

} // namespace

Vec2 Vec2::rotated(float radians) const
{
    const float c = std::cos(radians);
    const float s = std::sin(radians);
    return {x * c - y * s, x * s + y * c};
}

Vec2 Vec2::normalized() const
{
    const float l = length();
    // A vector so short that its squares underflow also has length 0 and comes back as it is.
    return l > 0 ? *this / l : *this;
}

Rect AffineTransform::apply(const Rect& rect) const
{
    // All four are needed: after a turn or a negative scale, any corner can be the outermost.
    const Vec2 corners[] = {apply(Vec2(rect.minX(), rect.minY())), apply(Vec2(rect.maxX(), rect.minY())),
                            apply(Vec2(rect.minX(), rect.maxY())), apply(Vec2(rect.maxX(), rect.maxY()))};
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [bottom, top] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return {left, bottom, right - left, top - bottom};
}

AffineTransform AffineTransform::inverse() const
{
    // The product of two floats is exact in double, so only the subtraction rounds.
    const double determinant = double(a) * d - double(b) * c;
    if (isSingular(determinant))
        return {0, 0, 0, 0, FarAway, FarAway};

    const double f = 1 / determinant;
    // Scale 2 with tx 10 has determinant 4: a becomes 2 * 0.25 = 0.5 and tx (0 - 2 * 10) * 0.25 =
    // -5, which takes 30 back to 10.
    return {float(d * f),
            float(-b * f),
            float(-c * f),
            float(a * f),
            float((double(c) * ty - double(d) * tx) * f),
            float((double(b) * tx - double(a) * ty) * f)};
}

Mat4 Mat4::orthographic(float left, float right, float bottom, float top, float near, float far)
{
    const float w = right - left;
    const float h = top - bottom;
    const float d = far - near;
    // From 0 to 800 the factor is 0.0025 and the offset -1, so 0 lands on -1 and 800 on 1. Depth
    // runs along negative z: -near lands on -1, -far on 1. Opposite edges must differ, since their
    // distance is a divisor.
    return {{2 / w, 0, 0, 0, 0, 2 / h, 0, 0, 0, 0, -2 / d, 0, -(right + left) / w, -(top + bottom) / h,
             -(far + near) / d, 1}};
}

Mat4 Mat4::operator*(const Mat4& inner) const
{
    Mat4 result;
    // `column` is the index of a column's first number, hence the steps of 4.
    for (int column = 0; column < 16; column += 4)
        for (int row = 0; row < 4; ++row)
            result.m[column + row] = m[row] * inner.m[column] + m[4 + row] * inner.m[column + 1] +
                                     m[8 + row] * inner.m[column + 2] + m[12 + row] * inner.m[column + 3];
    return result;
}

Mat4 Mat4::inverse() const
{
    // Cofactors from the 2x2 determinants of the upper and the lower pair of rows.
    const auto minor = [this](int i, int j, int k, int l) { return double(m[i]) * m[l] - double(m[j]) * m[k]; };
    const double a0 = minor(0, 1, 4, 5), a1 = minor(0, 1, 8, 9), a2 = minor(0, 1, 12, 13);
    const double a3 = minor(4, 5, 8, 9), a4 = minor(4, 5, 12, 13), a5 = minor(8, 9, 12, 13);
    const double b0 = minor(2, 3, 6, 7), b1 = minor(2, 3, 10, 11), b2 = minor(2, 3, 14, 15);
    const double b3 = minor(6, 7, 10, 11), b4 = minor(6, 7, 14, 15), b5 = minor(10, 11, 14, 15);

    // Each product joins the upper rows of two columns with the lower rows of the other two: a1
    // from columns 0 and 2 goes with b4 from 1 and 3.
    const double determinant = a0 * b5 - a1 * b4 + a2 * b3 + a3 * b2 - a4 * b1 + a5 * b0;
    if (isSingular(determinant))
        return {{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, FarAway, FarAway, 0, 1}};

    const double f = 1 / determinant;
    return {{
        float((m[5] * b5 - m[9] * b4 + m[13] * b3) * f),
        float((-m[1] * b5 + m[9] * b2 - m[13] * b1) * f),
        float((m[1] * b4 - m[5] * b2 + m[13] * b0) * f),
        float((-m[1] * b3 + m[5] * b1 - m[9] * b0) * f),
        float((-m[4] * b5 + m[8] * b4 - m[12] * b3) * f),
        float((m[0] * b5 - m[8] * b2 + m[12] * b1) * f),
        float((-m[0] * b4 + m[4] * b2 - m[12] * b0) * f),
        float((m[0] * b3 - m[4] * b1 + m[8] * b0) * f),
        float((m[7] * a5 - m[11] * a4 + m[15] * a3) * f),
        float((-m[3] * a5 + m[11] * a2 - m[15] * a1) * f),
        float((m[3] * a4 - m[7] * a2 + m[15] * a0) * f),
        float((-m[3] * a3 + m[7] * a1 - m[11] * a0) * f),
        float((-m[6] * a5 + m[10] * a4 - m[14] * a3) * f),
        float((m[2] * a5 - m[10] * a2 + m[14] * a1) * f),
        float((-m[2] * a4 + m[6] * a2 - m[14] * a0) * f),
        float((m[2] * a3 - m[6] * a1 + m[10] * a0) * f),
    }};
}

Color4F::operator Color4B() const
{
    return {toByte(r), toByte(g), toByte(b), toByte(a)};
}

} // namespace engine
