/*
 * Draws a price into a node and fits a button around it. SetButtonSizeByContent measures the
 * filled node, so CreateCostLines has to run before it. No state is kept between the calls.
 */
#include "dialogs/vorlaith/upgrade/UpgradePrice.h"

#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"

#include <algorithm>

using namespace engine;

bool CreateCostLines(Node* node, const ResourceMap& cost, bool grey)
{
    const bool several = cost.size() > 1;
    CostGuiHelper lines{.m_spriteKind = CostGuiHelper::New,
                        .m_node = node,
                        .m_cost = &cost,
                        .m_spriteSize = several ? ResourceSpriteSize::Small : ResourceSpriteSize::Medium,
                        .m_textColor = grey ? Color3B{255, 255, 255} : Color3B{255, 255, 200},
                        .m_available = PlayerResources(),
                        .m_fontSize = several ? 26.f : 30.f,
                        .m_formatter = [](int64_t amount) { return " " + FormatGrouped(amount); },
                        .m_align = Layout::HAlign::Left,
                        .m_horizontal = false};
    if (grey)
        lines.m_notEnoughColor = {100, 100, 100};
    lines.CreateAndLayoutCostData();
    if (grey)
        renderGrey(node, true);
    // Having exactly the amount is enough, and an empty cost counts as affordable. Grey has no
    // influence on the result.
    return std::ranges::all_of(cost, [](const auto& entry) {
        return utils::gift::GetResourceValue(*PlayerResources(), entry.first) >= entry.second;
    });
}

void SetButtonSizeByContent(ControlButton* button, Node* content)
{
    // The first label among the children, other than the price itself, is taken for the verb.
    const auto found = std::ranges::find_if(
        button->children(), [=](const auto& child) { return child != content && dynamic_cast<Label*>(child.get()); });
    Node* verb = found != button->children().end() ? found->get() : nullptr;
    const float verbHeight = verb ? verb->boundingBox().height : 0;
    const float margins = verb ? 10 : 30;
    const Size size = button->contentSize();
    // The button grows but never shrinks. For a button 60 high, a price of 80 and a verb of 20
    // give 80 + 20 + 10 = 110, with the price at 45 and the verb at 97.5. Without a verb it is 80
    // + 30 = 110 and the price stands at 55.
    const float height = std::max(size.height, content->boundingBox().height + verbHeight + margins);
    button->setPreferredSize({size.width, height});
    content->setPositionY((height - verbHeight) / 2);
    if (verb)
        verb->setPositionY(height - (verbHeight + margins / 2) / 2);
}

void ShowConsumableIcon(Node* node, Consumable::Effect effect, bool grey)
{
    node->removeAllChildren();
    if (utils::image::StretchImageIntoNode(node, Consumable::GetIconNameByEffect(effect, Consumable::Big)) && grey)
        renderGrey(node, true);
}
