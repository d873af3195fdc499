/*
 * Shows the tutorial's adviser with a speech bubble that fits its text, either inside another
 * scene or as a window of his own. The sizes and positions of the layout are remembered once, and
 * each change of text or button lays the bubble out again from them. Whether the button is visible
 * is the state that decides which bubble is shown and what a touch on the locked screen does. Both
 * the button and such a touch end in the same signal, through which the window learns that it has
 * to close.
 */
#include "dialogs/vorlaith/tutorial/AdviserDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/NineSlice.h"
#include "engine/scene/Director.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/Tutor/TutorialArrow.h"

using namespace engine;
using tutor::AdviserDialog;

CCB_CLASS(AdviserDialog);

AdviserDialog* AdviserDialog::Create(const std::string& name)
{
    return dynamic_cast<AdviserDialog*>(Dialogs().CreateDialog("tutor_window_1.ccbi", name));
}

AdviserDialog::AdviserDialog()
{
    LoadTutorialPictures();
}

void AdviserDialog::OnLoaded()
{
    Reparent(m_buttonLabel, m_button);
    // These have to be read before the rich text takes the label's place and before UpdateLayout
    // changes them. As it starts from these values, repeated calls don't add up.
    m_textSize = m_text->contentSize();
    m_fullSize = m_bubbleFull->contentSize();
    m_shortSize = m_bubbleShort->contentSize();
    m_textPosition = m_text->position();
    m_buttonPosition = m_buttonNode->position();

    LabelConfig look;
    look.lineHeightFactor = 0.9f;
    m_richText = label::BLLabel::createWithReplace(m_text.GetNode(), &look);
}

void AdviserDialog::SetText(const std::string& text)
{
    // On a wide screen the lines would be too long to read.
    const float room =
        Director::instance().visibleSize().width - m_richText->toWorld(Vec2::Zero).x - 50 * utils::GetResolutionScale();
    // The height is left open, and the text grows downwards by wrapping. On a screen 1000 wide
    // with a scale of 1, a text that begins at 700 gets 250 at most, even if the layout gives it
    // 400.
    m_richText->SetDimensions({std::min(room, m_textSize.width), 0}, label::ResizeMode::FixedWidth);
    m_richText->SetText(text);
    UpdateLayout();
}

void AdviserDialog::SetButtonLabel(const std::string& caption)
{
    // UpdateLayout reads this visibility, so it has to be set before that call.
    m_buttonNode->setVisible(!caption.empty());
    m_grayout->setVisible(!caption.empty());
    UpdateLabel(m_buttonLabel, caption);
    RefreshBackground();
    UpdateLayout();
}

void AdviserDialog::UpdateLayout()
{
    const Size& text = m_richText->contentSize();
    const Vec2 growth(std::trunc(text.width - m_textSize.width), std::trunc(text.height - m_textSize.height));
    // The text is measured in screen size, while the bubbles are scaled: at a scale of 2, a text
    // that is 40 higher adds 20 to the bubble's own height. Growth is negative for a text smaller
    // than the layout's.
    const Vec2 bubbleGrowth = growth / utils::GetResolutionScale();

    m_bubbleFull->setVisible(m_buttonNode->isVisible());
    m_bubbleFull->setContentSize(Size(Vec2(m_fullSize) + bubbleGrowth));
    m_bubbleShort->setVisible(!m_buttonNode->isVisible());
    m_bubbleShort->setContentSize(Size(Vec2(m_shortSize) + bubbleGrowth));
    // The button follows the lower edge by the full growth, and the middle of the bubble by half
    // of it.
    m_buttonNode->setPosition(m_buttonPosition + Vec2(growth.x / 2, -growth.y));
    m_richText->setPositionY(m_textPosition.y - growth.y / 2);
}

void AdviserDialog::RefreshBackground()
{
    constexpr Vec2 c_spare(10, 10);
    // The screen's corner is converted into this node's space, which is why the result is outdated
    // once the adviser moves. The layer sticks out by 10 on each side.
    m_grayout->setPosition(toNode(Vec2::Zero) - c_spare);
    m_grayout->setContentSize(Size(Vec2(Director::instance().visibleSize()) + c_spare * 2));
}

void AdviserDialog::SetAdviser(Image image)
{
    // In the order of Image, which serves as the index, so a new value there needs its clip at the
    // same place here.
    constexpr const char* c_clips[] = {"Orc", "WizardSmile", "WizardAngry", "WizadScared"};
    auto* figure = RSX::FlatPlayer::Create("rsx/anims/tutorial_adviser.rsaf",
                                           size_t(image) < std::size(c_clips) ? c_clips[size_t(image)] : "");
    // Checked before the old figure is removed, so that one stays if the new one can't be made.
    if (!figure)
        return;
    figure->setScale(utils::GetResolutionScale()); // as large as the bubble
    m_picParent->removeAllChildren();
    m_picParent->addChild(figure);
    figure->PlayCurrentAnimation(RSX::Player::Once, 0);
}

void AdviserDialog::SetLockScreen(bool swallow)
{
    // The first call decides: later ones add no second listener, and their `swallow` has no
    // effect.
    if (std::exchange(m_isLocked, true))
        return;
    OneByOneListener* lock = OneByOneListener::create();
    lock->swallow = swallow;
    lock->began = [this](Touch*, Event*) {
        // Looked up at the time of the touch, so the button may come or go after the screen has
        // been locked.
        if (!m_buttonNode->isVisible())
            m_buttonClicked.Call();
        return true;
    };
    TouchDispatcher::instance().addWithNode(lock, this);
}

void AdviserDialog::OnButtonOk()
{
    m_buttonClicked.Call();
}

// As a window

AdviserDialogContainer* AdviserDialogContainer::Create()
{
    auto* container = make<AdviserDialogContainer>();
    // Called by hand, as this window is made in code and not read from a layout.
    container->OnLoaded();
    return container;
}

AdviserDialogContainer* AdviserDialogContainer::Show()
{
    if (Dialogs().IsCurrent<AdviserDialogContainer>())
        return nullptr;
    AdviserDialogContainer* container = Create();
    return Dialogs().PushDialog(container);
}

void AdviserDialogContainer::OnLoaded()
{
    const Size screen = Director::instance().visibleSize();
    setContentSize(screen);
    m_adviser = AdviserDialog::Create("tutor::AdviserDialog");
    if (!m_adviser)
        return;
    addChild(m_adviser);
    // Set before the caller can pass a text, since SetText measures the room from this place.
    m_adviser->setPosition(0.05f * screen.width, 0.9f * screen.height);
    m_adviser->SetAdviser(AdviserDialog::Image::WizardSmile);
    m_adviser->GetAdviserButtonClickedSignal().Connect([this] { OnButton(); });
}

void AdviserDialogContainer::OnAdded()
{
    utils::sound::PlayOpenSound();
    if (m_adviser)
        m_adviser->RefreshBackground();
    SetIsDialog();
    AddTargetedDelegate(this);
}

void AdviserDialogContainer::OnButton()
{
    // Keeps the window alive until Close has run, even if the callback drops the last other
    // reference to it.
    const RefPtr<Node> self(this);
    if (m_callback)
        m_callback();
    Close();
}
