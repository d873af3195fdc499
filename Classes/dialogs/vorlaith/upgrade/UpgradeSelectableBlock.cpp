/*
 * Lets the player choose between several costs for the same next level. For each cost
 * InitWithBuilding adds a choice button and a set of price buttons, tied together by their index.
 * Select shows the set that belongs to the index, and Upgrade passes the index on to the shop. The
 * choices must therefore stay in the order of the cost list.
 */
#include "dialogs/vorlaith/upgrade/UpgradeSelectableBlock.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/upgrade/UpgradePrice.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/village/BuildingManager.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace engine;

CCB_CLASS(UpgradeSelectableItemResource);
CCB_CLASS(UpgradeSelectableItem);
CCB_CLASS(UpgradeSelectableBlock);

namespace
{
// Limits a mass upgrade even when resources and buildings would allow more.
constexpr int c_largestGroup = 10;
}

void UpgradeSelectableItemResource::OnLoaded()
{
    Reparent(m_nodeContent, m_button);
}

void UpgradeSelectableItemResource::SetInfo(const UpgradeSelectableItemInfo& info, std::function<void()> choose)
{
    m_choose = std::move(choose);
    // The first resource stands for the whole cost; an empty cost leaves the choice without a
    // picture.
    if (!info.cost.empty())
        utils::image::StretchIntoNode(m_nodeResource.GetNode(),
                                      GetResourceSpriteNew(info.cost.begin()->first, ResourceSpriteSize::Medium));
}

void UpgradeSelectableItemResource::SetBuilding(int typeId, int level)
{
    CompositeViewFactory::CreateForGUI(typeId, level, m_nodeForBuilding.GetNode(), false);
}

void UpgradeSelectableItemResource::OnButton()
{
    m_choose();
}

void UpgradeSelectableItem::OnLoaded()
{
    Reparent(m_nodeUpgradeCost, m_buttonUpgrade);
    Reparent(m_nodeMassUpgradeCost, m_buttonMassUpgrade);
}

void UpgradeSelectableItem::SetInfo(const UpgradeSelectableItemInfo& info, std::function<void(int)> upgrade)
{
    m_upgrade = std::move(upgrade);
    m_amount = info.amount;
    // Never grey, because the dialog builds this block for an unlocked level only.
    CreateCostLines(m_nodeUpgradeCost.GetNode(), info.cost, false);
    SetButtonSizeByContent(m_buttonUpgrade.GetNode(), m_nodeUpgradeCost.GetNode());

    // The amount can be 0 when the resources don't suffice for one building. The single button
    // stays in that case too.
    const bool isGroup = m_amount > 1;
    m_nodeSicretMassUpgrade->setVisible(isGroup);
    m_labelUpgradeItemsAmount->setVisible(isGroup);
    // The single button mirrors the mass one: with that at 120 it stands at -120, and alone it
    // stands in the middle.
    m_nodeUpgrade->setPositionX(isGroup ? -m_nodeSicretMassUpgrade->positionX() : 0);
    if (!isGroup)
        return;

    m_labelUpgradeItemsAmount->setString(tr("T_UPGRADE_AMOUNT_ONE"));
    m_labelMassUpgradeItemsAmount->setString(tr("T_UPGRADE_GROUP", m_amount));
    // A copy, as info holds the price of one building. For three buildings at 500 each the total
    // is 1500.
    ResourceMap total = info.cost;
    for (auto& [id, amount] : total)
        amount *= m_amount;
    CreateCostLines(m_nodeMassUpgradeCost.GetNode(), total, false);
    SetButtonSizeByContent(m_buttonMassUpgrade.GetNode(), m_nodeMassUpgradeCost.GetNode());
}

void UpgradeSelectableItem::OnUpgrade()
{
    m_upgrade(1);
}

void UpgradeSelectableItem::OnMassUpgrade()
{
    m_upgrade(m_amount);
}

bool UpgradeSelectableBlock::InitWithBuilding(int typeId, int level, int serverId, const std::string& timeText,
                                              int constructionPercent)
{
    m_buildingId = serverId;
    m_constructionPercent = constructionPercent;
    m_labelUpgradeTime->setString(timeText);

    const ShopController& shop = Shop();
    const int alike = Buildings().GetBuildingsCountOfTypeWithLevel(typeId, level);
    const Lib::Each costs(BuildingTable().GetBuildingCosts(typeId, level + 1));
    // Must be known before the first AddChoice, because the positions are counted from the middle
    // of all choices.
    m_choiceCount = costs.size();
    if (alike < 1 || costs.empty())
        return false;
    for (const Lib::Resources* cost : costs)
    {
        // If the resources suffice for 7 buildings and 4 are of this type and level, the group is
        // 4. With 15 and 12 it is 10.
        const int amount = std::min({shop.GetBuildingsAmountForResource(cost), alike, c_largestGroup});
        if (!AddChoice({Boosts().GetBoostedConstructionCost(cost), amount}, typeId, level + 1))
            return false;
    }
    // The player's last choice may have been made at a level with more ways to pay.
    Select(std::min(shop.GetDefaultSelectableCost(typeId, level + 1), m_choiceCount - 1));
    return true;
}

bool UpgradeSelectableBlock::AddChoice(const UpgradeSelectableItemInfo& info, int typeId, int nextLevel)
{
    auto* choice = Dialogs().Create<UpgradeSelectableItemResource>("upgrade_selectable_item_resource.ccbi");
    auto* buttons = Dialogs().Create<UpgradeSelectableItem>("upgrade_selectable_item.ccbi");
    if (!choice || !buttons)
        return false;

    // Taken before the push, so it is the position that these buttons will have in m_items. Both
    // callbacks keep it.
    const int index = int(m_items.size());
    choice->SetInfo(info, [this, index] { Select(index); });
    choice->SetBuilding(typeId, nextLevel);
    choice->setPositionX(m_nodeCount->contentSize().width / 2 + GetChoiceOffset(index));
    m_nodeCount->addChild(choice, 0, "Choice" + std::to_string(index));

    buttons->SetInfo(info, [this, index](int count) { Upgrade(index, count); });
    addChild(buttons);
    m_items.push_back(buttons);
    return true;
}

/// How far a choice's button stands from the middle.
float UpgradeSelectableBlock::GetChoiceOffset(int index) const
{
    // At a width of 100, three choices stand at -100, 0 and 100, and two at -50 and 50.
    return (float(index) - float(m_choiceCount - 1) / 2) * m_nodeCount->contentSize().width;
}

void UpgradeSelectableBlock::Select(int index)
{
    // Choosing the same one again makes no sound, but the rest is still brought up to date.
    if (std::exchange(m_selected, index) != index)
        utils::sound::PlayClickSound();
    for (int i = 0; i < m_choiceCount; ++i)
        m_items[size_t(i)]->setVisible(i == index);
    const float x = GetChoiceOffset(index);
    m_nodeSelected->setPositionX(x);
    // The absolute value removes the flip of the last choice; without it the sign would depend on
    // what was selected before.
    m_spriteSelected->setScaleX(std::abs(m_spriteSelected->scaleX()) * (x > 0 ? -1.f : 1.f)); // faces the middle
}

void UpgradeSelectableBlock::Upgrade(int index, int count)
{
    // A press on a set that is no longer selected is dropped without using up the single start.
    // After a start, further presses do nothing.
    if (index != m_selected || std::exchange(m_upgradeStarted, true))
        return;
    // Closing the dialogs may release this block, and its members are still read below. The
    // reference keeps it alive until the end of the method.
    const RefPtr<Node> self(this); // its window goes first
    Dialogs().CloseAllDialogs();
    // A single building takes the ordinary way; the -1 after the index says that no item pays.
    if (count > 1)
        Shop().MassUpgrade(m_buildingId, count, true, index, m_constructionPercent);
    else
        Shop().UpgradeItem(m_buildingId, true, index, -1, m_constructionPercent);
}
