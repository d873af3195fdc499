/*
 * Builds the window that greets the player with one sale and runs it to its end. Create fills the
 * labels and puts in either a picture or a looped clip from the same model. Once the window is on
 * screen, its animation plays, the close callback fires after a fixed delay, and the end of the
 * animation closes it. Timer, removal and destructor all try to run the callback, and the first of
 * them takes it away from the others.
 */
#include "promo_actions/PromoActionPresentation.h"

#include "common/RSX/RSXObject.h"
#include "common/ccb/CCBClass.h"
#include "common/utils/Schedule.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/files/Files.h"
#include "engine/render/SpriteFrameCache.h"
#include "utils/EnumNames.h"

namespace
{
constexpr const char* c_name = "PromoActionPresentation";
constexpr const char* c_model = "Dialogs/PromoActionPresentation.rsa";
constexpr float c_handOverSeconds = 2.3f;

engine::Node* CreateIcon(const PromoActionPresentation::Content& content)
{
    // The order must follow PromoActionPresentationType, because the clip is looked up by the
    // enum's value. The empty entry keeps the place of Offer, so that Bundle and those after it
    // still match.
    static constexpr std::array clips = {"CitadelRunes", "Hero28",       "Hero11",     "Hero71", "Hero12", "Hero13",
                                         "Hero14",       "CloverNewbie", "CloverMass", "Hero16", "",       "Bundle",
                                         "Roulette",     "Builder",      "Catalyst"};
    // Most sales have no picture of their own, so a missing one is no fault.
    const std::string picture = "presentation_" + content.iconName + ".png";
    // The picture may be a frame of a loaded atlas or a file of its own, so both places are
    // searched. The icon name "offer" stands for "presentation_offer.png".
    if (!content.iconName.empty() &&
        (engine::SpriteFrameCache::instance().get(picture) || engine::files::exists(picture)))
        return utils::image::CreateSpriteWithId(picture);
    const char* clip = NameOf(clips, content.type);
    // With neither picture nor clip the window simply goes without an icon; SetContent allows for
    // that.
    if (!*clip)
        return nullptr;
    RSX::Object* animation = RSX::Object::create(c_model);
    animation->PlayAnimation(clip, RSX::Object::Looped);
    return animation;
}
} // namespace

CCB_CLASS(PromoActionPresentation);

PromoActionPresentation* PromoActionPresentation::Create(const Content& content)
{
    auto* window = Dialogs().CreateFromModel<PromoActionPresentation>(c_model, c_name, c_name);
    if (window)
        window->SetContent(content);
    return window;
}

void PromoActionPresentation::SetContent(const Content& content)
{
    m_labelTitle->setString(content.title);
    m_labelDiscount->SetText(content.discountText);
    m_labelShort->SetText(content.shortText);
    m_labelAmount->setString(content.amountText);
    if (engine::Node* icon = CreateIcon(content))
    {
        icon->setPosition(engine::Vec2(m_nodeForIcon->contentSize()) / 2);
        m_nodeForIcon->addChild(icon);
    }
}

void PromoActionPresentation::OnAdded()
{
    // Connected before the animation starts, so that its end can't be missed.
    m_animationEnded = m_rsxStateNode->GetAnimationEndedConnection().Connect([this] { Close(); });
    m_rsxStateNode->Play(0, RSX::StateNode::c_lastState, false, 30);
    ScheduleOnce([this](float) { RunCloseCallback(); }, static_cast<engine::Node*>(this), c_handOverSeconds,
                 "run_promo_action_presentation");
}

void PromoActionPresentation::RunCloseCallback()
{
    // The member is emptied before the call, so a callback that itself gets the window removed
    // can't be run a second time.
    if (const auto callback = std::exchange(m_closeCallback, nullptr))
        callback();
}
