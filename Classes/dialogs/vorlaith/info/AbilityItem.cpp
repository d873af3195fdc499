/*
 * Fills an ability's sign with its picture, lock state and lightning, and enlarges the whole sign
 * by 7% while it is pressed.
 */
#include "dialogs/vorlaith/info/AbilityItem.h"

#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

CCB_CLASS(AbilityItem);

AbilityItem* AbilityItem::CreateItem()
{
    return Dialogs().CreatePart<AbilityItem>("Dialogs/InfoDialogObject.rsa", "AbilityItem");
}

void AbilityItem::SetData(const std::string& picture, bool locked, bool lightning)
{
    // The old picture goes first, so that the same sign can be filled again.
    m_nodeForIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), picture);
    m_stateNodeParent->SetState(locked);
    m_spriteLightning->setVisible(lightning);
}

void AbilityItem::OnStarted()
{
    m_tap.onPress = [this](bool pressed) { setScale(pressed ? 1.07f : 1); };
    m_tap.Listen(m_nodeForIcon.GetNode(), true);
}
