#include "flat/RSXFlatLog.h"

#include "common/utils/Logger.h"

#include <schemas/rsx_flat_generated.h>

#include <sstream>

using namespace RSX::Flat;

namespace
{
/// The start of a line: four spaces for each level.
std::string Line(int level)
{
    return std::string(size_t(level) * 4, ' ');
}

void LogFlatVec2(std::ostream& out, const char* label, const Vec2* point)
{
    if (point)
        out << Line(1) << '"' << label << "\" : { \"x\" : " << point->x() << ", \"y\" : " << point->y() << " },\n";
}

void LogFlatBlendFunc(std::ostream& out, const BlendFunc& blend)
{
    out << ",\n" << Line(4) << "\"BlendFunc\" : { \"dst\" : " << blend.dst() << ", \"src\" : " << blend.src() << " }";
}

void LogFlatColor(std::ostream& out, const char* label, const Color4B& color)
{
    out << ",\n"
        << Line(4) << '"' << label << "\" : { \"r\" : " << int(color.r()) << ", \"g\" : " << int(color.g())
        << ", \"b\" : " << int(color.b()) << ", \"a\" : " << int(color.a()) << " }";
}

void LogFlatTransform(std::ostream& out, const AffineTransform& m)
{
    out << ",\n"
        << Line(4) << "\"AffineTransform\" : {\n"
        << Line(5) << m.a() << ", " << m.b() << ", 0\n"
        << Line(5) << m.c() << ", " << m.d() << ", 0\n"
        << Line(5) << m.tx() << ", " << m.ty() << ", 1\n"
        << Line(4) << '}';
}

void LogFlatParticle(std::ostream& out, uint32_t number, const Particle& particle)
{
    out << Line(3) << '"' << number << "\" : {\n"
        << Line(4) << "\"particleId\" : " << particle.particleId() << ",\n"
        << Line(4) << "\"type\" : " << int(particle.type());
    if (particle.blendFunc())
        LogFlatBlendFunc(out, *particle.blendFunc());
    if (particle.color())
        LogFlatColor(out, "Color", *particle.color());
    if (particle.addColor())
        LogFlatColor(out, "AddColor", *particle.addColor());
    if (particle.affineTransform())
        LogFlatTransform(out, *particle.affineTransform());
    out << '\n' << Line(3) << '}';
}

void LogFlatFrame(std::ostream& out, uint32_t number, const Frame& frame)
{
    if (!frame.particles())
        return;
    const uint32_t count = frame.particles()->size();
    out << Line(2) << '"' << number << "\" : {\n";
    for (uint32_t i = 0; i < count; ++i)
    {
        LogFlatParticle(out, i + 1, *frame.particles()->Get(i));
        out << (i + 1 < count ? ",\n" : "\n");
    }
    out << Line(2) << '}';
}
} // namespace

namespace RSX
{
void LogFlatAnimation(const Flat::Animation& animation)
{
    std::ostringstream out;
    if (animation.timeline())
    {
        const uint32_t count = animation.timeline()->size();
        out << "{\n" << Line(1) << "\"timeline\" : {\n";
        for (uint32_t i = 0; i < count; ++i)
        {
            LogFlatFrame(out, i + 1, *animation.timeline()->Get(i));
            out << (i + 1 < count ? ",\n" : "\n");
        }
    }
    out << Line(1) << "},\n";
    LogFlatVec2(out, "origin", animation.origin());
    LogFlatVec2(out, "size", animation.size());
    LogFlatVec2(out, "aimOffset", animation.aimOffset());
    LogFlatVec2(out, "fireOffset", animation.fireOffset());
    LogFlatVec2(out, "hpBarPos", animation.hpBarPos());
    out << Line(1) << "\"rate\" : " << int(animation.rate()) << "\n}";
    LoggerDoLog(ILogger::Debug, "LogFlat: >>   ", "\n%s", out.str().c_str());
}
} // namespace RSX
