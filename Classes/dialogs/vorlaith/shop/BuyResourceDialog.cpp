#include "dialogs/vorlaith/shop/BuyResourceDialog.h"

#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/economy/ShopController.h"
#include "platform/FBEvents.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

CCB_CLASS(BuyResourceDialog);

BuyResourceDialog* BuyResourceDialog::ShowDialog(std::function<void()> buy, const ResourceMap& missing,
                                                 const WantedContentPacker::Ptr& packer)
{
    if (!packer)
        return nullptr;
    IFBEvents::Instance()->SendEvent("noResources", packer->GenerateStringMap());
    auto* dialog = Dialogs().CreateUnlessCurrent<BuyResourceDialog>("buy_resource.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetData(missing);
    dialog->SetCallback(std::move(buy));
    return Dialogs().PushDialog(dialog);
}

void BuyResourceDialog::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_BUY_RESOURCES_HEADER"));
    UpdateLabel(m_labelBuy, tr("T_BUY"));
}

void BuyResourceDialog::SetData(const ResourceMap& missing)
{
    UpdateLabel(m_labelCost, FormatGrouped(ShopController::ResourcesToStarmoney(missing)));
    CentreRow(m_spriteRuby.GetNode(), m_labelCost.GetNode());

    std::string amounts;
    m_nodeHolderIcons->removeAllChildren();
    for (const auto& [id, amount] : missing)
    {
        engine::Sprite* icon = getResourceSprite(id, ResourceSpriteSize::Big);
        icon->setScale(utils::GetResolutionScale());
        m_nodeHolderIcons->addChild(icon);
        amounts += (amounts.empty() ? "" : " + ") + FormatGrouped(amount);
    }
    Layout::LayoutChildrenEvenly(m_nodeHolderIcons.GetNode());
    m_labelResourcesCount->setString(amounts);
}

void BuyResourceDialog::OnBuy()
{
    if (m_buyCallback)
        m_buyCallback();
    Close();
}
