/*
 * Turns touches on a row of five stars into a rating and sends it off when the player presses OK.
 * A touch that moves or ends goes to Rate, which works out a count and hands it to SetStars; that
 * colours the row and unlocks the button. The count waits in m_starCount until OnOk reports it
 * and, from c_goodRating up, opens the store page. OnLoaded must have filled m_stars first, or
 * SetStars has nothing to colour.
 */
#include "dialogs/vorlaith/system/FiveStarsDialog.h"

#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/input/Touch.h"
#include "platform/PlatformUtils.h"
#include "utils/EventBus.h"
#include "utils/Localization.h"

#include <algorithm>

CCB_CLASS(FiveStarsDialog);
CCB_CLASS(FiveStarsItem);

using engine::Delay;
using engine::ScaleTo;
using engine::Sequence;
using Color = FiveStarsItem::Color;

namespace
{
constexpr float c_quickBounce = 0.628319f;
constexpr float c_slowBounce = 1.047198f;
constexpr int c_goodRating = 4;
// Indexed by the star count, 0 to 5. All lit stars share one colour: 2 stars are both red, 3 are
// all orange.
constexpr Color c_colors[] = {Color::Gray, Color::Red, Color::Red, Color::Orange, Color::Orange, Color::Yellow};

/// To that scale and back.
engine::Action* Bounce(float scale, float time, float period)
{
    return Sequence::create(ScaleTo::create(0.1f, scale), engine::easeElasticOut(ScaleTo::create(time, 1), period));
}

/// The further right a star stands, the later and the more it pulses.
void StartPulse(FiveStarsItem* star, int index)
{
    const auto pulse = [star, index](float) {
        star->runAction(engine::RepeatForever::create(Sequence::create(
            Delay::create(2), Bounce(1.1f + 0.025f * float(index), 0.2f, c_quickBounce), Delay::create(2))));
    };
    // The first star (index 0) starts without delay and grows to 1.1, the fifth starts 0.4 s later
    // and grows to 1.2. All cycles last equally long, so the stars keep this distance.
    star->scheduleOnce(pulse, 0.1f * float(index), "animate_rate_star");
}
} // namespace

void FiveStarsItem::SetColor(Color color)
{
    // Compared before m_color is overwritten. A change from red to orange only swaps the sprite,
    // without a bounce.
    if (m_color == Color::Gray && color != Color::Gray)
        runAction(Bounce(1.3f, 0.3f, c_quickBounce));
    else if (m_color != Color::Gray && color == Color::Gray)
        runAction(Bounce(0.7f, 0.3f, c_slowBounce));
    m_color = color;
    m_spriteGrayStar->setVisible(color == Color::Gray);
    m_spriteRedStar->setVisible(color == Color::Red);
    m_spriteOrangeStar->setVisible(color == Color::Orange);
    m_spriteYellowStar->setVisible(color == Color::Yellow);
}

FiveStarsDialog* FiveStarsDialog::ShowDialog()
{
    return Dialogs().PushDialog(Dialogs().CreateAtHome<FiveStarsDialog>("five_stars_dialog.ccbi"));
}

void FiveStarsDialog::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_RATE_TITLE"));
    UpdateLabel(m_labelDescription, tr("T_RATE_MESSAGE"));
    UpdateLabel(m_labelOk, tr("T_OK"));
    for (const auto* star : {&m_star1, &m_star2, &m_star3, &m_star4, &m_star5})
    {
        StartPulse(star->GetNode(), int(m_stars.size()));
        m_stars.push_back(star->GetNode());
    }
    renderGrey(m_buttonOk->backgroundForState(engine::ControlState::Disabled), true);
    m_buttonOk->setEnabled(false);
}

void FiveStarsDialog::SetStars(int count)
{
    m_starCount = count;
    const Color color = c_colors[std::clamp(count, 0, 5)];
    for (int i = 0; i < int(m_stars.size()); ++i)
        m_stars[i]->SetColor(i < count ? color : Color::Gray);
    m_buttonOk->setEnabled(count > 0);
}

void FiveStarsDialog::Rate(const engine::Touch& touch)
{
    if (!IsTouched(m_nodeStars.GetNode(), &touch))
        return;
    // Halfway along the row gives int(2.5) + 1 = 3 stars. At the very right edge the sum would be
    // 6, hence the limit.
    const float way = m_nodeStars->toNode(touch.location()).x / m_nodeStars->contentSize().width;
    SetStars(std::min(int(way * 5) + 1, 5));
}

void FiveStarsDialog::OnOk()
{
    EventBus::Instance()->m_userFeedback.Call("", m_starCount);
    if (m_starCount >= c_goodRating)
        PlatformUtils::Platform::Instance()->OpenStorePage();
    Close();
}
