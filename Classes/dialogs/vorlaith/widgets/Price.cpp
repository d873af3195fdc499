/*
 * Fills a node with a price, either resources laid out against what the player owns or the small
 * icon of an item.
 */
#include "dialogs/vorlaith/widgets/Price.h"

#include "common/utils/scene/ImageUtils.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"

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
    // Filling the node again would otherwise put the new picture beside the old one.
    node->removeAllChildren();
    utils::image::StretchImageIntoNode(node, Consumable::GetIconNameForConsumable(consumableId, Consumable::Small));
}
