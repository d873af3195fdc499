/*
 * Sets up a button with a verb, a price and a function to call on a tap. Both forms of Set go
 * through SetVerb, which chooses between the priced and the free look, and then fill the cost node
 * with ShowPrice.
 */
#include "dialogs/vorlaith/widgets/PriceButton.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/scene/ImageUtils.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"

CCB_CLASS(PriceButton);

void PriceButton::Set(const std::string& verb, const ResourceMap& price, std::function<void()> press)
{
    SetVerb(verb, price.empty(), std::move(press));
    ShowPrice(m_nodeForCost.GetNode(), price);
}

void PriceButton::Set(const std::string& verb, int consumableId, std::function<void()> press)
{
    // An item is a price in itself, so this form never takes the free look.
    SetVerb(verb, false, std::move(press));
    ShowPrice(m_nodeForCost.GetNode(), consumableId);
}

void PriceButton::SetVerb(const std::string& verb, bool isFree, std::function<void()> press)
{
    m_press = std::move(press);
    UpdateLabel(m_labelVerb, verb);
    // Both labels get the verb, as isFree only decides which look is visible.
    UpdateLabel(m_labelFree, verb);
    m_nodePriced->setVisible(!isFree);
    m_labelFree->setVisible(isFree);
}

void PriceButton::OnButton()
{
    // Were m_press called directly, a Set from within it would replace the function while it still
    // runs. The copy lives until the call returns.
    const std::function<void()> press = m_press; // it may set the button anew
    if (press)
        press();
}

void ShowPrice(engine::Node* node, const ResourceMap& price)
{
    CostGuiHelper{.m_node = node,
                  .m_cost = &price,
                  .m_textColor = {255, 255, 200},
                  .m_available = PlayerResources(),
                  .m_fontSize = 28,
                  .m_spacing = 12}
        .FitIntoNode();
}

void ShowPrice(engine::Node* node, int consumableId)
{
    // Clears what an earlier price left, so that a button can be set again and again.
    node->removeAllChildren();
    utils::image::StretchImageIntoNode(node, Consumable::GetIconNameForConsumable(consumableId, Consumable::Small));
}
