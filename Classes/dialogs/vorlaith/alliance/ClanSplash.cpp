/*
 * Greets a player who has founded or joined a clan with an animated window. The entrance is a
 * chain in which each step starts the next: the title, the picture with its text and ornaments,
 * the buttons, and at last the close button. Only then can the window be closed, which plays the
 * way out and calls Close at its end. The alliance manager is told that the greeting is over on
 * closing or, failing that, by the destructor.
 */
#include "dialogs/vorlaith/alliance/ClanSplash.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/alliance/AllianceManager.h"
#include "utils/Localization.h"

using namespace engine;

CCB_CLASS(ClanSplash);

namespace
{
constexpr float c_period = 0.62831855f;
constexpr float c_leaveTime = 0.5f;
// The background and the close button wait this long before they fade. The darkness is thus gone
// after 0.3 + 0.5 = 0.8 seconds, later than the rest, which takes 0.5.
constexpr float c_darkStays = 0.3f;

Action* ElasticIn(Action* inner)
{
    return EaseAction::create(inner, [](float t) { return ease::elasticIn(t, c_period); });
}

Action* ElasticOut(Action* inner)
{
    return EaseAction::create(inner, [](float t) { return ease::elasticOut(t, c_period); });
}

/// Lets a node fly in from the edge of the screen to its place.
void FlyIn(Node& node, float duration)
{
    // The place has to be read before the node is moved down to 0. Its x stays, so it flies
    // straight up.
    const Vec2 place = node.position();
    node.setPositionY(0);
    node.runAction(Spawn::create(ElasticOut(MoveTo::create(duration, place)), FadeIn::create(duration)));
}
} // namespace

// Null when no greeting is due, when the splash is the current dialog already or when it can't be
// pushed. Without push, the caller gets a filled window to show himself, and OnSplashShown isn't
// called here.
ClanSplash* ClanSplash::ShowDialog(bool push)
{
    AllianceManager& alliances = Alliance();
    auto* splash = alliances.CanShowSplash() ? Dialogs().CreateUnlessCurrent<ClanSplash>("clan_splash.ccbi") : nullptr;
    if (!splash)
        return nullptr;
    splash->Fill(alliances.GetRequestState() == AllianceManager::RequestState::Created);
    if (push && !Dialogs().PushDialog(splash))
        return nullptr;
    // Set only after a push has succeeded, so that the destructor of a splash that was turned away
    // doesn't report the greeting as done.
    splash->m_greets = true;
    if (push)
        alliances.OnSplashShown();
    return splash;
}

/// Tells the alliance manager that the greeting is over, whichever way the window went.
ClanSplash::~ClanSplash()
{
    // The manager may be gone already when the game shuts down, hence TryGet. It is told only if
    // the splash is still due.
    if (auto* alliances = Sl::TryGet<AllianceManager>(); m_greets && alliances && alliances->CanShowSplash())
        alliances->SetRequestShown();
}

void ClanSplash::Fill(bool founded)
{
    UpdateLabel(m_labelTitle, tr("T_CONGRATULATIONS"));
    UpdateLabel(m_labelButtonBrag, tr("T_OK"));
    UpdateLabel(m_labelText, tr(founded ? "T_YOU_CREATED_ALLIANCE" : "T_YOU_JOINED_ALLIANCE"));
    utils::image::StretchImageIntoNode(m_nodeForImage.GetNode(),
                                       founded ? "clan_create_pic.png" : "clan_enter_pic.png");
}

void ClanSplash::OnLoaded()
{
    // Keeps the layout's own values before OnAdded changes them; the entrance animations end at
    // these.
    m_titleScale = m_labelTitle->scale();
    m_buttonsY = m_nodeButtons->positionY();
    m_darkness = m_layerBg->opacity();
    utils::sound::PlayOpenSound();
}

void ClanSplash::OnAdded()
{
    SetIsDialog();
    AddDelegateWithCloseWide();
    if (utils::screen::GetOffset().state > 0)
        GuiOrientationAdapter::AlignWithMaxCorner(m_buttonClose.GetNode(), m_buttonClose->parent(), Orientation::Right,
                                                  1);

    // Until ShowClose sets this again, OnClose does nothing, so the way out can't mix with the
    // entrance.
    m_isClosable = false;
    m_buttonClose->setVisible(false);
    // Puts the buttons below the edge by their own height: with a height of 120 they wait at -120.
    m_nodeButtons->setPositionY(-m_nodeButtons->contentSize().height);
    for (Node* node : {static_cast<Node*>(m_labelText.GetNode()), m_spriteTop.GetNode(), m_spriteBottom.GetNode()})
        if (node)
            node->setOpacity(0);
    SetOpacityCascade(m_nodeForImage.GetNode(), 0);

    motion::FadeIn(m_layerBg, 0, 0.5f, m_darkness);
    m_labelTitle->setOpacity(0);
    // The title shrinks from four times its size. It lands after 0.25 + 0.5 = 0.75 seconds, and
    // only then does the content follow.
    m_labelTitle->setScale(4 * m_titleScale);
    m_labelTitle->runAction(Sequence::create(
        Delay::create(0.25f),
        Spawn::create(EaseAction::create(ScaleTo::create(0.5f, m_titleScale), ease::backInOut), FadeIn::create(0.5f)),
        Call::create([this] { ShowContent(); })));
}

void ClanSplash::ShowContent()
{
    constexpr float c_time = 0.4f;
    m_nodeForImage->setScale(0);
    // The picture sets the pace: the buttons come when it has grown to full size. The ornaments
    // and the text run beside it for the same time.
    m_nodeForImage->runAction(
        Sequence::create(Spawn::create(ElasticOut(ScaleTo::create(c_time, 1)), RecursiveFadeTo::create(c_time, 255)),
                         Call::create([this] { ShowButtons(); })));
    FlyIn(*m_spriteTop, c_time);
    FlyIn(*m_spriteBottom, c_time);
    m_labelText->runAction(FadeIn::create(c_time));
}

void ClanSplash::ShowButtons()
{
    // The whole entrance takes 0.75 + 0.4 + 0.5 = 1.65 seconds before the window can be closed.
    m_nodeButtons->runAction(
        Sequence::create(ElasticOut(MoveTo::create(0.5f, Vec2(m_nodeButtons->positionX(), m_buttonsY))),
                         Call::create([this] { ShowClose(); })));
}

void ClanSplash::ShowClose()
{
    m_isClosable = true;
    m_buttonClose->setVisible(true);
    motion::FadeIn(m_buttonClose, 0, 1);
}

void ClanSplash::OnBrag()
{
    OnClose();
}

void ClanSplash::OnClose()
{
    // Clears the flag while reading it, so a second tap during the way out doesn't start the
    // animations again.
    if (!std::exchange(m_isClosable, false))
        return;
    // Told at once and not after the animations, so it holds even if the window is removed before
    // they end.
    Alliance().SetRequestShown();

    const auto leave = [](Node& node, const Vec2& to) {
        node.runAction(Spawn::create(ElasticIn(MoveTo::create(c_leaveTime, to)), FadeOut::create(c_leaveTime)));
    };
    // The parts leave the way they came: the buttons below the edge, the ornaments to y 0.
    leave(*m_nodeButtons, {m_nodeButtons->positionX(), -m_nodeButtons->contentSize().height});
    leave(*m_spriteTop, {m_spriteTop->positionX(), 0});
    leave(*m_spriteBottom, {m_spriteBottom->positionX(), 0});
    m_nodeForImage->runAction(
        Spawn::create(ElasticIn(ScaleTo::create(c_leaveTime, 0)), RecursiveFadeTo::create(c_leaveTime, 0)));
    m_labelTitle->runAction(FadeOut::create(c_leaveTime));
    m_labelText->runAction(FadeOut::create(c_leaveTime));
    m_buttonClose->runAction(Sequence::create(Delay::create(c_darkStays), FadeOut::create(c_leaveTime)));
    // Close hangs on the background because its animation is among the last to end; on a shorter
    // one it would cut off the fading.
    m_layerBg->runAction(
        Sequence::create(Delay::create(c_darkStays), FadeOut::create(c_leaveTime), Call::create([this] { Close(); })));
}

void ClanSplash::OnCloseInternal()
{
    utils::sound::PlayCloseSound();
}
