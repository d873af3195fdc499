#include "top_event/gifts/TopEventBigItem.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"

CCB_CLASS(TopEventRSXBigItem);

namespace
{
std::string TellFull(int resource)
{
    switch (resource)
    {
    case c_resourceGold:
        return tr("T_HINT_TREASURY_FULL_SHORT");
    case c_resourceFood:
        return tr("T_HINT_BARN_FULL_SHORT");
    case c_resourceSand:
        return tr("T_HINT_SAND_FULL_SHORT");
    default:
        return {};
    }
}
} // namespace

TopEventRSXBigItem* TopEventRSXBigItem::Create()
{
    return Dialogs().CreatePart<TopEventRSXBigItem>("Dialogs/TopEvent/TopEventBigItem.rsa", "common_TopEventBigItem");
}

void TopEventRSXBigItem::OnLoaded()
{
    SetNameVisible(false);
    UseGoldFrame(false);
}

void TopEventRSXBigItem::UseGoldFrame(bool gold)
{
    m_layerGoldBack->setVisible(gold);
    m_spriteGoldShape->setVisible(gold);
    m_layerBack->setVisible(!gold);
    m_spriteShape->setVisible(!gold);
}

bool TopEventRSXBigItem::SetItem(const TopEventRewardInfo& reward)
{
    const bool hasPicture = TopEventDialogItemBase::SetItem(reward);
    m_labelName->SetText(m_name);
    const bool isFull = reward.type == Lib::RewardType::Resource && reward.amount == 0;
    m_labelComment->setString(isFull ? TellFull(reward.id) : "");
    return hasPicture;
}
