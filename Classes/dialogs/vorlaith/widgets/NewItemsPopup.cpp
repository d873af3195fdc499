/*
 * Shows a number or a text on a badge that widens with its label, or a separate picture for "!".
 */
#include "dialogs/vorlaith/widgets/NewItemsPopup.h"

#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

#include <algorithm>

CCB_CLASS(NewItemsPopup);

NewItemsPopup* NewItemsPopup::Create()
{
    return Dialogs().Create<NewItemsPopup>("new_items_popup.ccbi");
}

void NewItemsPopup::SetNumber(int number)
{
    SetText(std::to_string(number));
    // Has to follow SetText, which would show the badge for "0", as that text isn't empty.
    setVisible(number > 0);
}

void NewItemsPopup::SetText(const std::string& text)
{
    const bool isAttention = text == "!";
    setVisible(!text.empty());
    m_spriteBgAttention->setVisible(isAttention);
    m_labelNumber->setVisible(!isAttention);
    m_spriteBg->setVisible(!isAttention);
    UpdateLabel(m_labelNumber, text);

    // The label's width is divided by the background's scale, because the preferred size is
    // counted before scaling. With a smallest width of 40 and a scale of 1, a label of 50 gives
    // 70, while one of 10 gives 30 and the badge stays at 40.
    const float width = m_smallestWidth / 2 + m_labelNumber->boundingBox().width / m_spriteBg->scaleX();
    m_spriteBg->setPreferredSize({std::max(width, m_smallestWidth), m_spriteBg->preferredSize().height});
    m_labelNumber->setPositionX(m_spriteBg->boundingBox().midX());
}
