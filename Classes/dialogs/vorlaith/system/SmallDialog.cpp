/*
 * Fills in and runs a message window with one button. The caller creates it, sets texts and
 * callbacks, then shows it. SetMessage works out the window's height from the text, and
 * SetColoredMessage takes its width from the plain label, so a plain message goes first. The
 * button leads to OnOk and the back key to onKeyBackPressed: both run their own callback before
 * Close, and OnCloseInternal runs the closed one. Two looks also steer behaviour: OnOk closes only
 * while the button zooms on touch, and the back key works only while the close button is visible.
 */
#include "dialogs/vorlaith/system/SmallDialog.h"

#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/scene/Director.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

#include <algorithm>

CCB_CLASS(SmallDialog);

namespace
{
constexpr float c_heightAroundMessage = 250; // layout units
constexpr float c_maxHeight = 0.65f;         // of the screen

/// The function may set itself anew, or close the window that holds it.
void Run(std::function<void()> callback)
{
    // The parameter is a copy, so the running function stays alive even when it replaces the
    // member it came from.
    if (callback)
        callback();
}
} // namespace

SmallDialog* SmallDialog::Create()
{
    return Dialogs().Create<SmallDialog>("small_dialog.ccbi");
}

SmallDialog* SmallDialog::CreateForMessage(const std::string& title, const std::string& message)
{
    SmallDialog* dialog = Create();
    if (dialog)
        dialog->SetTitleAndMessage(title, message);
    return dialog;
}

void SmallDialog::OnLoaded()
{
    m_layerBack->setVisible(false);
    UpdateLabel(m_okLabel, tr("T_OK"));
    UpdateLabel(m_titleLabel, tr("T_ERROR_WINDOW"), LabelConfig(c_labelOutlineColorBrown));
    m_minHeight = m_spriteBg->originalSize().height;
    m_maxHeight = engine::Director::instance().visibleSize().height * c_maxHeight;
}

void SmallDialog::AddTouchDelegate()
{
    AddDelegateWithClose(m_spriteBg.GetNode());
}

void SmallDialog::OnOk()
{
    Run(m_okCallback);
    // Read after the callback has run: a callback that calls FakeButtonDisable keeps the window
    // open, and stays set for the next press.
    if (!m_okButton->zoomsOnTouchDown())
        return;
    m_okCallback = nullptr;
    Close();
}

void SmallDialog::onKeyBackPressed()
{
    if (!m_closeButton->isVisible())
        return;
    // Taken out of the member before the call, so a second back press can't run it again.
    Run(std::exchange(m_cancelCallback, nullptr));
    Close();
}

void SmallDialog::OnCloseInternal()
{
    Run(m_closedCallback);
}

void SmallDialog::SetTitle(const std::string& text)
{
    m_titleLabel->setString(text);
}

void SmallDialog::SetMessage(const std::string& text)
{
    m_messageLabel->setString(text);
    const float scale = engine::Reader::resolutionScale;
    // On a low screen m_maxHeight can fall below m_minHeight, and std::clamp is undefined with
    // reversed bounds, hence the sorting.
    const auto [lowest, highest] = std::minmax(m_minHeight, m_maxHeight);
    // With scale 1 and bounds 400 and 650, a label 300 high gives 550; one 500 high gives 750,
    // which is cut to 650.
    const float height =
        std::clamp(c_heightAroundMessage * scale + m_messageLabel->contentSize().height, lowest, highest);
    const engine::Size size(m_nodeWindowParent->contentSize().width, height);
    m_nodeWindowParent->setContentSize(size);
    m_nodeHeadParent->setPositionY(height);
    m_nodeCloseParent->setPositionY(height);
    m_messageLabel->setPositionY(height / 2);
    m_spriteBg->setPreferredSize(size / scale);
}

void SmallDialog::SetTitleAndMessage(const std::string& title, const std::string& message)
{
    SetTitle(title);
    SetMessage(message);
}

void SmallDialog::SetColoredMessage(const std::string& text)
{
    if (!m_richMessage)
    {
        LabelConfig config;
        config.outline = false;
        m_richMessage = label::BLLabel::createWithReplace(m_messageLabel.GetNode(), &config);
        // The colour moves from the node's tint to the text itself, and the tint becomes white.
        // Otherwise the tint would also colour the parts that markup paints differently.
        m_richMessage->SetTextColor(engine::Color4B(m_richMessage->color()));
        m_richMessage->setColor(engine::Color3B::White);
        m_richMessage->SetDimensions(m_messageLabel->contentSize(), label::ResizeMode::FixedWidth);
    }
    m_richMessage->SetText(text);
}

void SmallDialog::SetButtonCaption(const std::string& text)
{
    UpdateLabel(m_okLabel, text);
}

void SmallDialog::SetResource(int resourceId, int amount)
{
    engine::Sprite* icon = getResourceSprite(resourceId, ResourceSpriteSize::Small);
    m_okLabel->setAnchor({0, 0.5f});
    UpdateLabel(m_okLabel, FormatGrouped(amount));
    icon->setAnchor({1, 0.5f});
    m_okButton->addChild(icon, m_okLabel->z());

    // Icon and amount stand in the middle together, side by side.
    const float textWidth = m_okLabel->textSize().width * m_okLabel->scaleX();
    // x is the seam: the icon ends there and the text begins there. Button 200, icon 40, text 60
    // give x = 90, so the pair spans 50 to 150, around the middle at 100.
    const float x = (m_okButton->contentSize().width + icon->contentSize().width - textWidth) / 2;
    icon->setPosition(x, m_okLabel->positionY());
    m_okLabel->setPositionX(x);
}

void SmallDialog::FakeButtonDisable()
{
    renderGrey(m_okButton.GetNode(), true);
    m_okButton->setZoomOnTouchDown(false);
}

void SmallDialog::DisableClose()
{
    m_closeButton->setVisible(false);
}

void SmallDialog::HideCloseButton()
{
    ShowButton(m_closeButton, false);
}

void SmallDialog::HideControlls()
{
    ShowButton(m_closeButton, false);
    ShowButton(m_okButton, false);
    m_okLabel->setVisible(false);
}

void SmallDialog::ShowBackground(bool fade)
{
    m_layerBack->setVisible(true);
    if (!fade)
        return;
    // FadeTo starts from the current opacity, so that is cleared first. The end value, 200 of 255,
    // leaves the scene dimly visible.
    m_layerBack->setOpacity(0);
    m_layerBack->runAction(engine::FadeTo::create(0.2f, 200));
}

void SmallDialog::Animate()
{
    setScale(0.8f);
    runAction(engine::easeElasticOut(engine::ScaleTo::create(0.3f, 1), 0.62831855f));
}
