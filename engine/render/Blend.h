#pragma once

#include <cstdint>

namespace engine
{

/// Source and destination factors, as OpenGL numbers them.
struct BlendFunc
{
    uint32_t src = 0x302;
    uint32_t dst = 0x303;

    bool operator==(const BlendFunc&) const = default;

    static const BlendFunc Alpha;              // straight alpha
    static const BlendFunc PremultipliedAlpha; // pictures of render targets
    static const BlendFunc Additive;
};

inline constexpr BlendFunc BlendFunc::Alpha{0x302, 0x303};
inline constexpr BlendFunc BlendFunc::PremultipliedAlpha{1, 0x303};
inline constexpr BlendFunc BlendFunc::Additive{0x302, 1};

/// What every node with a blend function implements; found by run-time type.
class Blendable
{
public:
    virtual ~Blendable() = default;
    virtual void setBlendFunc(const BlendFunc& blend) = 0;
    virtual const BlendFunc& blendFunc() const = 0;
};

} // namespace engine
