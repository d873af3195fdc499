/*
 * Shows a message with one or two buttons, as a dialog of its own or inside another window. Texts,
 * buttons and the two mode flags are to be set before the message is added, because OnAdded reads
 * the flags and animates the panel chosen by then. A button's callback takes over what happens
 * next; without one the press goes the way of the close button, through the close callback and the
 * fade. The second class is a separate panel that sets the clan's stars against the number that
 * the tournament asks for.
 */
#include "dialogs/vorlaith/citadel/CitadelMessage.h"

#include "common/ccb/Layout.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/citadel/CitadelMotions.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/leagues/CitadelTournamentManager.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

using namespace engine;
using motion::After;

CCB_CLASS(CitadelMessage);
CCB_CLASS(CitadelMessageStars);

CitadelMessage* CitadelMessage::Create()
{
    return Dialogs().Create<CitadelMessage>("citadel_message.ccbi");
}

// The first label serves a text without a title, the other two serve title and text, so a later
// SetText of the other kind leaves nothing of the earlier one in sight.
void CitadelMessage::ShowTexts(bool hasTitle)
{
    m_labelMessage1->setVisible(!hasTitle);
    m_labelMessage2->setVisible(hasTitle);
    m_labelMessage3->setVisible(hasTitle);
}

void CitadelMessage::SetText(const std::string& text)
{
    ShowTexts(false);
    m_labelMessage1->setString(text);
}

void CitadelMessage::SetText(const std::string& title, const std::string& text)
{
    ShowTexts(true);
    m_labelMessage2->setString(title);
    m_labelMessage3->setString(text);
}

void CitadelMessage::ShowButtons(bool isSingle)
{
    // Remembered for GetPanel and GetButtons, so that the animations work on the set that is
    // visible.
    m_singleButton = isSingle;
    m_nodeSingleButton->setVisible(isSingle);
    m_nodeBgForSingleButton->setVisible(isSingle);
    m_nodeTwoButtons->setVisible(!isSingle);
    m_nodeBgForTwoButtons->setVisible(!isSingle);
}

void CitadelMessage::SetButton(const std::string& caption, Callback callback)
{
    UpdateLabel(m_labelButton, caption);
    m_buttonCallback = std::move(callback);
    ShowButtons(true);
}

void CitadelMessage::SetButtons(const std::string& leftCaption, Callback leftCallback, const std::string& rightCaption,
                                Callback rightCallback)
{
    UpdateLabel(m_labelLeftButton, leftCaption);
    UpdateLabel(m_labelRightButton, rightCaption);
    m_leftButtonCallback = std::move(leftCallback);
    m_rightButtonCallback = std::move(rightCallback);
    ShowButtons(false);
}

CitadelMessage* CitadelMessage::SetInternal()
{
    m_internal = true;
    return this;
}

CitadelMessage* CitadelMessage::EnableAnimation()
{
    m_animated = true;
    return this;
}

Node* CitadelMessage::GetPanel() const
{
    return m_singleButton ? m_nodeBgForSingleButton.GetNode() : m_nodeBgForTwoButtons.GetNode();
}

Node* CitadelMessage::GetButtons() const
{
    return m_singleButton ? m_nodeSingleButton.GetNode() : m_nodeTwoButtons.GetNode();
}

void CitadelMessage::OnAdded()
{
    m_backPressed = false;
    m_buttonClose->setVisible(!m_internal);
    m_layerBg->setVisible(!m_internal);
    // A part of another window makes no sound, doesn't register as a dialog and skips the
    // animation, even if that was enabled.
    if (m_internal)
        return;
    utils::sound::PlayOpenSound();
    SetIsDialog();
    AddDelegateWithCloseWide();
    if (m_animated)
        AnimateIn();
}

void CitadelMessage::AnimateIn()
{
    Node* panel = GetPanel();
    RecursiveSetOpacity(panel, 64);
    panel->runAction(RecursiveFadeTo::create(0.4f, 255));
    // The layout's scale has to be read before the height is set to zero below; afterwards the
    // panel would unfold to nothing.
    Action* unfold = ScaleTo::create(0.6f, panel->scaleX(), panel->scaleY());
    panel->setScaleY(0);
    panel->runAction(easeElasticOut(unfold, citadel::c_elasticPeriod));

    motion::FadeIn(m_layerBg, 0, 0.3f, m_layerBg->opacity());
    motion::FadeInAll(GetButtons(), 0.2f, 0.1f);
    // The texts start at 0.3 seconds, halfway through the unfolding. All three labels are treated
    // alike, as ShowTexts has already hidden those not in use.
    for (Label* text : {m_labelMessage1.GetNode(), m_labelMessage2.GetNode(), m_labelMessage3.GetNode()})
        motion::FadeIn(text, 0.3f, 0.3f);
    motion::FadeIn(m_buttonClose, 0.3f, 0.4f);
}

void CitadelMessage::AnimateOut()
{
    constexpr float c_time = 0.3f;
    for (Node* part : std::initializer_list<Node*>{m_layerBg.GetNode(), m_labelMessage1.GetNode(),
                                                   m_labelMessage2.GetNode(), m_labelMessage3.GetNode()})
        part->runAction(FadeOut::create(c_time));
    GetPanel()->runAction(RecursiveFadeTo::create(c_time, 0));
    GetButtons()->runAction(RecursiveFadeTo::create(0.1f, 0));
    // Closes when the longest fade is over; closing earlier would cut it off.
    runAction(After(c_time, [this] { Close(); }));
}

void CitadelMessage::OnClose()
{
    // Comes before both ways of closing, so the callback finds the message still open.
    if (m_closeCallback)
        m_closeCallback();
    if (m_animated)
        AnimateOut();
    else
        Close();
}

void CitadelMessage::onKeyBackPressed()
{
    // A second press doesn't wait for the fade that the first may have started.
    if (std::exchange(m_backPressed, true))
        Close();
    else
        OnClose();
}

void CitadelMessage::OnCloseInternal()
{
    // Matches OnAdded, which plays the opening sound only for a message that stands alone.
    if (!m_internal)
        utils::sound::PlayCloseSound();
}

void CitadelMessage::Run(const Callback& callback)
{
    // A callback that is set replaces OnClose altogether: the close callback isn't called for it,
    // and closing is left to it.
    if (const Callback kept = callback) // it may close this
        kept();
    else
        OnClose();
}

void CitadelMessage::OnButton()
{
    Run(m_buttonCallback);
}

void CitadelMessage::OnButtonLeft()
{
    Run(m_leftButtonCallback);
}

void CitadelMessage::OnButtonRight()
{
    Run(m_rightButtonCallback);
}

// The clan lacks stars

void CitadelMessageStars::OnLoaded()
{
    UpdateLabel(m_labelBastion, tr("T_TO_CITADEL"));
}

void CitadelMessageStars::OnAdded()
{
    // Without a tournament the title and the count keep the text of their layout.
    if (const citadel::Tourney* tourney = citadel::GetTourney())
    {
        const std::string needed = std::to_string(tourney->allianceMinStars);
        const int64_t stars = Sl::Get<CitadelTournamentManager>()->GetTournamentData().allianceStars;
        m_labelTitle->setString(tr("T_ALLIANCES_TOURNAMENT_STARS_INFO", needed));
        // A negative count is shown as zero: -1 of 50 needed stars reads 0/50.
        m_labelClanTokens->setString(std::to_string(std::max<int64_t>(stars, 0)) + "/" + needed);
    }
    // Comes after the texts, since the width of the count decides where its neighbours stand.
    Layout::LayoutChildren(Layout::HorizontalAlignment::Center, m_nodeClanTokens.GetNode(), 3);
}

void CitadelMessageStars::OnBastion()
{
    citadel::GoToBattle();
}
