/*
 * Draws the home screen's army button: a progress bar for each of two armies, a mark when one is
 * incomplete, and the boost. OnStarted draws everything once and subscribes to changes. Those of
 * armies or buildings redraw the bars and the mark, while the boost signal redraws only the boost,
 * which also books a call for its own end.
 */
#include "dialogs/vorlaith/home/GuiButtonTwoArmies.h"

#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/village/BuildingManager.h"

#include <algorithm>

using namespace engine;

namespace
{
constexpr float c_smallestShare = 0.1f; // up to here the bar stays empty
constexpr float c_speed = 30;           // states a second

/// How much of an army is ready, from 0 to 1.
float ReadyShare(int army)
{
    // Divides by the full capacity, so it may be called only after that was found to be above 0,
    // as both uses below do.
    const auto part = [army](bool isSpell) {
        return float(Armies().GetReadyCapacity(army, isSpell)) / float(ArmyManager::GetFullCapacity(isSpell));
    };
    float share = ArmyManager::GetFullCapacity(false) > 0 ? part(false) : 0;
    // Spells count only when there is room for them. With a weight of 0.25, half of the troops and
    // three quarters of the spells ready, the share is 0.75 * 0.5 + 0.25 * 0.75 = 0.5625.
    if (const float weight = ArmyTable().GetSpellCapacityProgressKoeff(); ArmyManager::GetFullCapacity(true) > 0)
        share = (1 - weight) * share + weight * part(true);
    return std::clamp(share, 0.f, 1.f);
}

Color3B ColorOf(float share)
{
    // The bounds are exclusive: a share of exactly 0.75 still gets the middle colour.
    return share > 0.75f ? Color3B{138, 205, 0} : share > 0.3f ? Color3B{239, 121, 0} : Color3B{218, 24, 25};
}
} // namespace

CCB_CLASS(GuiButtonTwoArmies);

GuiButtonTwoArmies* GuiButtonTwoArmies::CreateButton()
{
    auto* button =
        Dialogs().CreateFromModel<GuiButtonTwoArmies>("Dialogs/GUI/GuiButtonTwoArmies.rsa", "GuiButtonTwoArmies");
    if (button)
        button->setPosition(0, 0);
    return button;
}

void GuiButtonTwoArmies::OnLoaded()
{
    Sl::Get<GuiAccessibilityManager>()->WindowShown(this);
}

void GuiButtonTwoArmies::OnStarted()
{
    // Must be stored before Update, which cuts the bar's rectangle. Both bars are cut from this
    // one.
    m_fullBarRect = m_spriteGrayFiller1->textureRect();
    m_labelMark->SetText("!");
    Update();
    m_connections.AddConnection(Armies().GetChangedConnection().Connect([this] { Update(); }));
    m_connections.AddConnection(BuildingManager::GetUpdateSignal().Connect([this] { Update(); }));
    m_connections.AddConnection(gc()->GetBoostSignal().Connect([this] { UpdateBoostState(true); }));
    UpdateBoostState(false);
}

void GuiButtonTwoArmies::OnArmy()
{
    ArmyControlDialog::Show("main");
}

void GuiButtonTwoArmies::Update()
{
    const ArmyManager& armies = Armies();
    m_nodeNewMark->setVisible(armies.ArmyIncomplete(1) || armies.ArmyIncomplete(2));
    UpdateProgress(1, m_spriteGrayFiller1);

    const bool hasSecond = ArmyTable().GetSecondArmyRequirement().MeetsRequirements();
    m_nodeSecondBar->setVisible(hasSecond);
    if (hasSecond)
        UpdateProgress(2, m_spriteGrayFiller2);
}

/// The bar is cut off, not squeezed.
void GuiButtonTwoArmies::UpdateProgress(int army, const CCBMember<Sprite>& bar)
{
    const float share = ReadyShare(army);
    bar->setVisible(share > c_smallestShare);
    bar->setColor(ColorOf(share));
    if (!bar->isVisible())
        return;
    // Each cut starts from the full rectangle, so cuts don't add up: at a width of 200, a share of
    // 0.5 gives 100, whatever was shown before.
    Rect part = m_fullBarRect;
    part.width *= share;
    bar->setTextureRect(part);
}

void GuiButtonTwoArmies::UpdateBoostState(bool animate)
{
    const int64_t end = Armies().GetBoostEndTS();
    if (gc()->GetTimeLeft(end) <= 0 || !ArmyTable().GetBoostRequirement().MeetsRequirements())
    {
        m_boostEndCall.Unschedule();
        m_stateNodeBoost->SetState(0);
        return;
    }
    // Booked before the return below, so that a boost already on display still gets a call for an
    // end that has moved. When the call comes and no time is left, the branch above clears the
    // display.
    m_boostEndCall.Schedule([this] { UpdateBoostState(true); }, end);
    if (m_stateNodeBoost->GetTargetState() > 0)
        return;
    if (!animate)
        return m_stateNodeBoost->SetState(m_stateNodeBoost->GetStateCount() - 1);
    m_stateNodeBoost->Play(0, RSX::StateNode::c_lastState, false, c_speed);
    m_stateNodeStars->Play(0, RSX::StateNode::c_lastState, false, c_speed);
}
