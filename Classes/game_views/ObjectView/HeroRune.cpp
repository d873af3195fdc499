/*
 * Shows a ring under a hero and, on a marker of its animation, a bar for his skill. SkillCounter
 * either sets the bar to a fixed percentage or starts a timed filling, optionally after a flash;
 * update then moves the bar from the clock. All bar work is skipped when the bar's model could not
 * be used.
 */
#include "game_views/ObjectView/HeroRune.h"

#include "common/RSX/RSXDialogLoader.h"
#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/Time.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/base/Numbers.h"
#include "flat/RSXFlatPlayer.h"

#include "schemas/objects_generated.h"

using namespace engine;

namespace
{
constexpr int c_fullState = 24;
constexpr int c_firstFlashState = 25;
constexpr int c_states = 50;
constexpr int c_flashTime = 800; // milliseconds
} // namespace

class HeroBar final : public CCBNode
{
public:
    /// Null when the model lacks states.
    static HeroBar* create()
    {
        auto* bar = make<HeroBar>();
        RSX::DialogLoader::Instance().Load(bar, "rsx/anims/HeroRunes2Container.rsa", "container");
        bar->setScale(1);
        return bar->m_bar->GetStateCount() >= c_states ? bar : nullptr;
    }

    void GotMarker(const std::string& name, Node* marker)
    {
        // Once the bar hangs on a marker it stays there, even if the marker is reported again.
        if (name != "marker_rotation" || !marker || parent())
            return;
        setPosition(Vec2::Zero);
        marker->addChild(this);
    }

    CCB_MEMBER(RSX::StateNode, m_bar);
};

HeroRune::HeroRune(const GameObject& object) : m_bar(HeroBar::create())
{
    // The connection is made before the animation is started below, so that a marker which appears
    // at the start is not missed.
    if (m_bar)
        m_markerConnection = m_player->GetMarkerSignal().Connect(
            [this](const std::string& name, Node* marker) { m_bar->GotMarker(name, marker); });
    InitWithGameObject(object, true);
    ChangeToDefaultAnimation();
}

HeroRune::~HeroRune() = default;

void HeroRune::UpdateState(const GameObject& object)
{
    if (!m_player || object.GetState() != Lib::ObjectState::Destroyed)
        return;
    constexpr float c_time = 2;
    m_player->SetLooped(false);
    m_player->PauseAnimation(); // its last frame stays, to be seen shrinking
    m_player->runAction(Sequence::create(easeBackIn(ScaleTo::create(c_time, 0)), RemoveSelf::create()));
    m_player->runAction(FadeTo::create(c_time, 127));
    // Forgetting the player makes later updates return at the top, so the shrinking is not started
    // twice. The node removes itself when the sequence ends.
    m_player = nullptr;
}

void HeroRune::SkillCounter(float seconds, int value, bool flash)
{
    // A negative value asks for filling by time; others are a percentage. Ten seconds leave 9200
    // milliseconds to fill after the flash, while half a second leaves -300, and no timing begins.
    m_counting = value < 0;
    m_duration = toInt(seconds * 1000 - c_flashTime);
    m_startTime = TimeMilliseconds();
    if (m_bar && m_duration > 0)
    {
        m_flash = flash;
        scheduleUpdate();
    }
    if (!m_counting)
        SetProgress(value);
}

void HeroRune::SetState(float fraction)
{
    if (m_bar)
        m_bar->m_bar->SetState(int(std::clamp(fraction, 0.0f, 1.0f) * c_fullState));
}

int HeroRune::GetBarState() const
{
    return m_bar ? m_bar->m_bar->GetState() : -1;
}

void HeroRune::update(float)
{
    if (m_duration < 1)
        return;
    const int64_t passed = std::max<int64_t>(TimeMilliseconds() - m_startTime, 0);
    if (m_flash && passed < c_flashTime)
    {
        // Runs through states 25 to 48: after 400 milliseconds it is 25 + 12 = 37, and at 799 it
        // is 48.
        m_bar->m_bar->SetState(c_firstFlashState + int(passed * c_fullState / c_flashTime));
    }
    else if (m_flash)
    {
        m_flash = false;
        // The clock starts afresh, so the filling begins from empty and not from the time the
        // flash took.
        m_startTime = TimeMilliseconds();
    }
    else if (m_counting)
    {
        // Past the end the fraction exceeds 1, and SetState clamps it, so the bar stays full.
        SetState(float(passed) / float(m_duration));
    }
}
