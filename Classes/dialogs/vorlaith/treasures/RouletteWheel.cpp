/*
 * Draws a roulette wheel and keeps the picture in step with a strategy object, which does the
 * reckoning of the angle. Load comes first: it sets the type that picks pictures and sectors, and
 * the shine that Spin and update use without a test. Spin then starts the frame updates, and Stop
 * hands over a sector. Each update advances the strategy and passes its angle, speed and phase on
 * to the picture, the click sound and the shine, until the strategy reports that it has stopped.
 */
#include "dialogs/vorlaith/treasures/RouletteWheel.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "engine/render/Program.h"
#include "engine/render/Sprite.h"

#include <algorithm>
#include <cmath>

using namespace engine;

namespace
{
constexpr int c_pictureZ = 1;
constexpr int c_ringZ = 2;
constexpr float c_clickWidth = 12;       // degrees
constexpr float c_sharpVelocity = 0.55f; // a faster wheel is blurred
} // namespace

void RouletteWheelShine::SetProgress(float progress, SingleSpinStrategy::Phase phase)
{
    const int last = GetStateCount() - 1;
    // A phase runs from its own entry to the next, so the table has one entry more than there are
    // phases. Halfway through Slowdown, between 28 and 69, the value is 48.5, which gives state
    // 49.
    const int firstStates[] = {0, 1, 28, 69, last, last}; // of each phase
    const float state = std::lerp(float(firstStates[phase]), float(firstStates[phase + 1]), progress);
    SetState(std::min(int(state + 0.5f), last));
}

RouletteWheel::RouletteWheel() : m_strategy(*RouletteTable().GetSpinSettings()) {}

void RouletteWheel::Load(const std::string& type, RouletteWheelShine* shine)
{
    m_type = type;
    m_shine = shine;
    m_shine->setVisible(false);
    const std::string& name = RouletteTable().GetWheelRingName(type);
    Sprite* ring = utils::image::CreateSpriteWithId(name);
    if (QX_ASSERT(ring, "RouletteWheel::Load: Cant load ring img \"%s\"", name.c_str()))
        addChild(ring, c_ringZ);
}

void RouletteWheel::SetWheelMode(WheelMode mode, bool hasExtra)
{
    m_mode = mode;
    const std::string& name = RouletteTable().GetWheelName(m_type, mode == Runes, hasExtra);
    if (m_picture && name == m_pictureName)
        return;
    if (m_picture)
        m_picture->removeFromParent();
    m_pictureName = name;
    m_picture = utils::image::CreateSpriteWithId(name);
    if (!QX_ASSERT(m_picture, "RouletteWheel::Load: Cant load %s", name.c_str()))
        return;
    m_picture->setName("wheel");
    // The new picture takes over the present angle, so a change of mode doesn't make the wheel
    // jump.
    m_picture->setRotation(m_strategy.GetAngle());
    addChild(m_picture, c_pictureZ);
}

void RouletteWheel::Spin(bool isMultiSpin)
{
    m_strategy.Start();
    m_shine->setVisible(isMultiSpin);
    scheduleUpdate();
    update(0);
}

void RouletteWheel::Stop(const std::vector<Gift>& gifts)
{
    if (gifts.empty())
        m_strategy.Stop({});
    else
        m_strategy.Stop(m_mode == Runes ? RouletteTable().GetSector(m_type, gifts)
                                        : RouletteTable().GetNoRunesSector(m_type, gifts));
    // A step without time lets a wheel that has run long enough begin to slow down at once. If it
    // is already at rest, this step fires the signal.
    update(0);
}

void RouletteWheel::update(float elapsed)
{
    const float before = m_strategy.GetAngle();
    m_strategy.Advance(elapsed);
    // A step from 23.9 to 24.1 degrees goes from notch 1 to notch 2 and clicks. A step over
    // several notches still clicks once.
    if (int(m_strategy.GetAngle() / c_clickWidth) != int(before / c_clickWidth))
        SoundHelper::GetDension()->PlaySoundForce("sound/Roulette/roatation_1click_v2.mp3");

    const bool hasStopped = m_strategy.GetPhase() == SingleSpinStrategy::Stopped;
    if (m_picture)
    {
        m_picture->setRotation(m_strategy.GetAngle());
        SetWheelShader(hasStopped ? 0 : m_strategy.GetVelocity());
    }
    if (m_shine->isVisible())
        m_shine->SetProgress(m_strategy.GetPhaseProgress(), m_strategy.GetPhase());
    if (!hasStopped)
        return;
    unscheduleUpdate();
    m_shine->setVisible(false);
    // Comes last, so that a listener may call Spin: its scheduled updates and visible shine would
    // otherwise be undone here.
    m_stoppedSignal.Call();
}

/// Smears the picture around the middle of its texture, a degree for each sample.
void RouletteWheel::SetWheelShader(float velocity)
{
    if (velocity <= c_sharpVelocity)
        return renderNormal(m_picture);
    ProgramState* blur = ProgramState::create(ProgramCache::instance().get(programs::RadialBlur));
    blur->set("texelWidthOffset", 0.005f);
    blur->set("texelHeightOffset", 0.005f);
    blur->set("sina", 0.017452406f);
    blur->set("cosa", 0.9998477f);
    // The number of samples grows with the cube of the speed: 2 just above the limit, 7 at full
    // speed.
    blur->set("cnt", int(6 * std::pow(velocity, 3.0f) + 1));
    m_picture->setProgramState(blur);
}
