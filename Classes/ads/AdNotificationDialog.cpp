/*
 * Builds the notice about a video's reward, fits its bubble to the text and moves it in and out of
 * the screen. CreatePopup loads the layout, then sets figure and text, then the picture of an item
 * or a building. SetInfo measures the title as well as the description, so OnLoaded must have
 * chosen the title by then. Once added, the dialog runs through its stay by itself.
 */
#include "ads/AdNotificationDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Logger.h"
#include "common/utils/Random.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "utils/Localization.h"

#include <numbers>

using namespace engine;

namespace
{
constexpr float c_staySeconds = 14.3f;
constexpr int c_congratulations = 4;
} // namespace

CCB_CLASS(AdNotificationDialog);

CCBLayer* AdNotificationPopup::CreatePopup() const
{
    LoggerDoLog(ILogger::Debug, "AdController", "show ad notification: \"%s\"", m_text.c_str());
    auto* dialog = Dialogs().Create<AdNotificationDialog>("ad_notification_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetInfo(m_person, m_text);
    // The constructor that takes a picture leaves the type at -1, so a negative type means that
    // m_assetId is to be shown.
    if (m_buildingTypeId < 0)
        dialog->SetAsset(m_assetId);
    else
        dialog->SetBuildingAsset(m_buildingTypeId, m_buildingLevel);
    return dialog;
}

void AdNotificationDialog::OnLoaded()
{
    m_labelTitle->setString(tr("T_FYBER_CONGRATULATION_" + std::to_string(RandRange(1, c_congratulations + 1))));
}

void AdNotificationDialog::SetInfo(Person person, const std::string& text)
{
    m_spriteBuilder->setVisible(person == Person::Builder);
    m_spriteElf->setVisible(person != Person::Builder);
    m_labelDescription->setString(text);

    // Everything is laid out from the icon's right edge. At scale 1, with the icon at 100, 80
    // wide, and a text 200 wide, left is 180 and right 410; the content is centred at 280 and the
    // close button sits at 394.
    const float scale = utils::GetResolutionScale();
    const float width = std::max(m_labelTitle->boundingBox().width, m_labelDescription->boundingBox().width);
    const float left = m_nodeForIcon->position().x + m_nodeForIcon->contentSize().width / 2 + 40 * scale;
    const float right = left + width + 30 * scale;
    m_nodeContent->setPositionX(left + width / 2);
    // The content size is taken before scaling, hence the division: to reach 410 at a scale of 0.5
    // the bubble needs 820.
    m_spriteBubble->setContentSize({right / m_spriteBubble->scaleX(), m_spriteBubble->contentSize().height});
    m_buttonClose->setPositionX(right - 16 * scale);
    setContentSize({m_spriteBubble->parent()->position().x + right + 16 * scale, contentSize().height});
}

void AdNotificationDialog::SetAsset(const std::string& pictureId)
{
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), pictureId);
    ShowFrame(true);
}

void AdNotificationDialog::SetBuildingAsset(int typeId, int level)
{
    // AdRewardWait passes zeros when it can't find the building; the notice then appears without a
    // picture.
    if (typeId == 0 || level == 0)
        return;
    CompositeViewFactory::CreateForGUI(typeId, level, m_nodeForIcon.GetNode());
    ShowFrame(false);
}

void AdNotificationDialog::ShowFrame(bool round)
{
    m_spriteCircle->setVisible(round);
    m_spriteSquare->setVisible(!round);
}

void AdNotificationDialog::OnAdded()
{
    AddTargetedDelegate(this);
    setPosition(0, -contentSize().height);
    // Added only after the rise, so this delegate can't close a dialog that is still moving in.
    const auto closeOutside = [this] { AddCloseDelegate([this](Touch* touch) { return IsTouchInBB(touch, this); }); };
    // The rise of 0.7 seconds and the stay of 14.3 make OnClose run 15 seconds after the start.
    runAction(Sequence::create(easeElasticOut(MoveTo::create(0.7f, {0, 0}), std::numbers::pi_v<float> / 5),
                               Call::create(closeOutside), Delay::create(c_staySeconds),
                               Call::create([this] { OnClose(); })));
}

bool AdNotificationDialog::onTouchBegan(Touch* touch, Event*)
{
    return IsTouchInBB(touch, this);
}

void AdNotificationDialog::OnClose()
{
    Action* sink = easeElasticIn(MoveBy::create(0.5f, {0, -contentSize().height}), std::numbers::pi_v<float> / 3);
    // Close comes last in the sequence, because the dialog must exist until it has sunk by its own
    // height.
    runAction(Sequence::create(sink, Call::create([this] { Close(); })));
}
