#include "dialogs/vorlaith/upgrade/UpgradePrice.h"

#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/shop/SpendDialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "utils/Localization.h"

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
    return std::ranges::all_of(cost, [](const auto& entry) {
        return utils::gift::GetResourceValue(*PlayerResources(), entry.first) >= entry.second;
    });
}

void SetButtonSizeByContent(ControlButton* button, Node* content)
{
    constexpr float c_margins = 30;
    const Size size = button->contentSize();
    button->setPreferredSize({size.width, std::max(size.height, content->boundingBox().height + c_margins)});
    content->setPositionY(button->contentSize().height / 2);
}

void ShowConsumableIcon(Node* node, Consumable::Effect effect, bool grey)
{
    node->removeAllChildren();
    if (utils::image::StretchImageIntoNode(node, Consumable::GetIconNameByEffect(effect, Consumable::Big)) && grey)
        renderGrey(node, true);
}

bool ConsumableQuestion::Ask(CCBLayer& host) const
{
    const int typeId = Sl::Get<ConsumablesManager>()->GetConsumableInfo(consumableId).typeId;
    SpendDialog* question = SpendDialog::Create(
        tr(titleKey), utils::string::replace(tr(textKey), "%param1%", TextFor("T_CONSUMABLE_", typeId)));
    if (!question)
        return false;
    question->ShowBackground(true);
    question->AddButton(consumableId, pay);
    question->SetCloseCallback(onClose);
    question->BelongTo(host);
    return Dialogs().PushDialog(question);
}
