/*
 * Fills the small parts of the artefact page from data and passes taps back through stored
 * functions. List items and section titles are built here from their models, and each setter can
 * be called again to show something else. An artefact that the player lacks is drawn as disabled
 * and follows the player's resources, so that the colour of its price stays right. The boxes to
 * tick keep no state besides the visibility of their tick.
 */
#include "dialogs/vorlaith/treasures/ArtefactWidgets.h"

#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/economy/ResourceManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

using namespace engine;
using std::to_string;

CCB_CLASS(ArtefactFilterItem);
CCB_CLASS(ArtefactMenuItem);
CCB_CLASS(ArtefactCheckItem);
CCB_CLASS(ArtefactCategoryTitle);

namespace
{
// The class name serves twice: as the name of the model's file in the dialog's folder and as the
// name of the part inside it.
template <class T>
T* CreatePart()
{
    const std::string& name = CCBClass<T>::Name();
    return Dialogs().CreatePart<T>("Dialogs/ArtefactFilterDialog/" + name + ".rsa", name);
}
} // namespace

// An artefact

ArtefactFilterItem* ArtefactFilterItem::CreateItem(Opener onTap)
{
    auto* item = CreatePart<ArtefactFilterItem>();
    if (item)
        item->m_onTap = std::move(onTap);
    return item;
}

// Works on a fresh item and on one that has shown another artefact: the old picture, the look of
// the grounds and the price connection are all replaced.
void ArtefactFilterItem::SetArtefact(const ArtefactData& artefact)
{
    m_artefact = artefact;
    m_spriteGlow->stopAllActions();
    m_spriteGlow->setVisible(false);
    m_nodeForIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(),
                                       utils::ArtefactFilter::GetArtefactIconName(artefact.id));
    m_labelPercent->setString(to_string(artefact.percent) + "%");

    m_nodePrice->setVisible(!artefact.active);
    for (Node* ground : {static_cast<Node*>(m_spriteArtBg.GetNode()), static_cast<Node*>(m_spritePercentBg.GetNode())})
    {
        // Both cases set the look, because an item that was drawn as disabled before may now show
        // an active artefact.
        if (artefact.active)
            renderNormal(ground);
        else
            utils::ArtefactFilter::RenderDisabled(ground, false);
    }
    // Comes before the early return, so that an active artefact doesn't keep the connection of the
    // one shown before it.
    m_resourceConnection.Disconnect();
    if (artefact.active)
        return;
    // The pictures were added anew above, so they need no way back to the normal look.
    for (const auto& picture : m_nodeForIcon->children())
        utils::ArtefactFilter::RenderDisabled(picture.get(), true);
    m_resourceConnection = Resources().GetResourceChangedConnection().Connect([this](int) { UpdatePrice(); });
    UpdatePrice();
}

void ArtefactFilterItem::UpdatePrice()
{
    // Having exactly the cost is enough: at a cost of 50, 50 runes give the light colour and 49
    // the red one.
    const bool canPay = Resources().GetResource(c_resourceRuneArtefact) >= m_artefact.cost;
    m_labelCost->setTextColor(canPay ? c_labelColorLight : c_labelColorRed);
    m_labelCost->setString(FormatGrouped(m_artefact.cost));
    // Has to follow the new text, since the width of the label decides where the row begins.
    CentreRow(m_spriteRune.GetNode(), m_labelCost.GetNode());
}

Vec2 ArtefactFilterItem::GetPicturePlace() const
{
    // The point is true for the moment of the call only. When the list scrolls, it must be asked
    // for again.
    return m_nodeForIcon->toWorld(m_nodeForIcon->anchorInPoints());
}

void ArtefactFilterItem::PlayCreateAnim()
{
    const float scale = m_spriteGlow->scale();
    m_spriteGlow->setVisible(true);
    m_spriteGlow->setScale(0);
    // The animation fades the glow to 0 at its end, so a second run would be invisible without
    // this.
    m_spriteGlow->setOpacity(255);
    // The glow grows for 0.25 s and fades for 0.6 s. After these 0.85 s it is hidden and gets back
    // the scale it had at the start.
    motion::Restart(m_spriteGlow, Sequence::create(ScaleTo::create(0.25f, scale), FadeTo::create(0.6f, 0),
                                                   Call::create([this, scale] {
                                                       m_spriteGlow->setVisible(false);
                                                       m_spriteGlow->setScale(scale);
                                                   })));
    motion::Bump(m_nodeForIcon, 1.25f, 0.15f, 0.25f);
}

// A category

void ArtefactMenuItem::InitCategory(ArtefactFilterCategory category, Callback callback)
{
    m_category = category;
    m_callback = std::move(callback);
    m_button_OnMenu->setZoomOnTouchDown(false);
    // Stays hidden until SetAmount brings the first numbers.
    m_labelAmount->setVisible(false);
    m_labelFilterName->setString(tr(utils::ArtefactFilter::GetCategoryTitle(category)));
    m_nodeForIcon->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), utils::ArtefactFilter::GetCategoryIconName(category));
}

void ArtefactMenuItem::SetSelected(bool selected)
{
    const uint8_t opacity = selected ? 120 : 255;
    m_labelFilterName->setOpacity(opacity);
    m_labelAmount->setOpacity(opacity);
    for (const auto& icon : m_nodeForIcon->children())
        icon->setOpacity(opacity);
}

void ArtefactMenuItem::SetAmount(ArtefactFilterDataSource::Amounts amounts)
{
    m_labelAmount->setVisible(true);
    // With 3 active of 12 this reads "3/12".
    m_labelAmount->setString(to_string(amounts.active) + "/" + to_string(amounts.total));
}

void ArtefactMenuItem::OnMenu()
{
    if (m_callback)
        m_callback(m_category);
}

// A box to tick

void ArtefactCheckItem::SetData(const std::string& text, bool checked, std::function<bool(bool)> onChange)
{
    m_label->setString(text);
    m_spriteCheck->setVisible(checked);
    m_onChange = std::move(onChange);
}

// The visible tick is the state. A tap on a ticked box offers false to `m_onChange`, and the tick
// goes only if the function agrees. Without a function a tap changes nothing.
void ArtefactCheckItem::OnButton()
{
    const bool isChecked = !m_spriteCheck->isVisible();
    if (m_onChange && m_onChange(isChecked))
        m_spriteCheck->setVisible(isChecked);
}

// A title

ArtefactCategoryTitle* ArtefactCategoryTitle::create()
{
    return CreatePart<ArtefactCategoryTitle>();
}

// For 3 active of 12 the amount reads "3 / 12" with the total and "3" without it.
void ArtefactCategoryTitle::SetData(int boostTemplateId, ArtefactFilterDataSource::Amounts amounts, bool withTotal)
{
    m_labelCategoryTitle->setString(tr(utils::ArtefactFilter::GetBoostTitle(boostTemplateId)));
    m_labelAmount->setString(to_string(amounts.active) + (withTotal ? " / " + to_string(amounts.total) : ""));
    CentreRow(m_labelCategoryTitle.GetNode(), m_labelAmount.GetNode(), 12);
}
