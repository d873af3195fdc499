#include "Crusade/map/CrusadeIslandInfoDialog.h"

#include "Crusade/CrusadeLib.h"
#include "Crusade/CrusadeManager.h"
#include "common/utils/Assert.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/rewards/PearlShopRewardItem.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "engine/input/Touch.h"
#include "engine/scene/Director.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/BuildingManager.h"

#include <algorithm>

using engine::Vec2;
using Lib::RewardSubtype;
using Lib::RewardType;

CCB_CLASS(CrusadeIslandInfoDialog);

namespace
{
constexpr float c_topGap = 20;
constexpr float c_bottomGap = 10;
constexpr float c_bottomScale = 0.9f;

enum ButtonState
{
    Collectable,
    Collected,
    Locked
};

bool IsForArmy(const Lib::RewardEntry& reward)
{
    return reward.type() == RewardType::Unit || reward.type() == RewardType::Spell;
}

/// What the player can't use yet isn't shown.
bool IsKnown(const Lib::RewardEntry& reward)
{
    const bool isResource = reward.type() == RewardType::Resource;
    if ((isResource || reward.type() == RewardType::ResourcePercent) && reward.id() == c_resourceSand)
        return Buildings().IsSandAvailable();
    const RewardSubtype kind =
        isResource ? Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(reward.id()).group : reward.subtype();
    constexpr std::array c_diamonds = {RewardSubtype::DiamondUnit, RewardSubtype::DiamondBuilding,
                                       RewardSubtype::DiamondPuzzle, RewardSubtype::Random_DiamondTome,
                                       RewardSubtype::Random_DiamondPuzzle};
    return std::ranges::count(c_diamonds, kind) == 0 || DiamondTable().CheckRequirements();
}

/// Moves a line's items so that they stand in its middle.
void Centre(const engine::Node& line)
{
    if (line.childCount() == 0)
        return;
    const float middle = line.children().back()->positionX() / 2;
    for (const auto& item : line.children())
        item->setPositionX(item->positionX() - middle);
}
} // namespace

CrusadeIslandInfoDialog* CrusadeIslandInfoDialog::Show(int chestId, bool locked, std::function<void()> onCollect)
{
    const int eventId = Voyage().GetCurrentEventId();
    if (eventId < 0 || Dialogs().IsCurrent<CrusadeIslandInfoDialog>())
        return nullptr;
    auto* dialog = Dialogs().CreateFromModel<CrusadeIslandInfoDialog>(
        "Dialogs/Crusade/CrusadeIslandInfoDialog.rsa", "CrusadeIslandInfoDialog", "PearlShop,CrusadeGui");
    if (!dialog)
        return nullptr;
    const Lib::CrusadeLib::RewardChest& chest = CrusadeTable().GetRewardChest(eventId, chestId);
    dialog->m_chestId = chestId;
    dialog->m_starsNeeded = chest.stars;
    dialog->m_isLocked = locked;
    dialog->m_onCollect = std::move(onCollect);
    dialog->m_tooltip->setVisible(false);
    if (!dialog->SetRelicChest(chest.relicChest))
        return nullptr;
    dialog->UpdateData();
    return Dialogs().PushDialog(dialog);
}

/// False when nothing can be shown.
bool CrusadeIslandInfoDialog::SetRelicChest(int relicChestId)
{
    const Lib::Rewards* rewards = Artefacts().GetChestAssortment(relicChestId);
    if (!rewards || !rewards->entries())
        return false;
    bool hasRandom = false;
    for (const Lib::RewardEntry* reward : *rewards->entries())
    {
        if (!IsKnown(*reward))
            continue;
        const bool isForArmy = IsForArmy(*reward);
        PearlShopInnerItem* item =
            isForArmy ? AddItem(*m_nodeBotLine, c_bottomScale, c_bottomGap) : AddItem(*m_nodeTopLine, 1, c_topGap);
        if (!item)
            continue;
        item->SetInfo(reward->subtype(), reward->id(), reward->amount(), true, false);
        QX_ASSERT(item->HasImage(), "Crusade island reward item has no image");
        item->RemoveAnimations();
        item->ShowAmount();
        hasRandom |= reward->type() == RewardType::Random;
    }
    Centre(*m_nodeTopLine);
    Centre(*m_nodeBotLine);
    if (hasRandom && m_nodeTopLine->childCount() > 1)
    {
        const engine::Node& last = *m_nodeTopLine->children().back();
        const engine::Size frame = m_items.front()->GetFrameSize();
        if (LootboxButton* button = LootboxButton::CreateInside(m_nodeTopLine.GetNode(), "crusadeIsland"))
        {
            button->setAnchor({0, 1});
            button->setPosition(last.positionX() + frame.width / 2 + 15, frame.height / 2 - 13);
        }
    }
    return !m_items.empty();
}

/// Adds an item at the right end of a line; null when there is no model for it.
PearlShopInnerItem* CrusadeIslandInfoDialog::AddItem(engine::Node& line, float scale, float gap)
{
    PearlShopInnerItem* item = PearlShopInnerItem::Create();
    if (!item)
        return nullptr;
    item->setScale(scale);
    item->setPosition(
        line.childCount() == 0 ? 0 : line.children().back()->positionX() + item->GetFrameSize().width * scale + gap, 0);
    line.addChild(item);
    m_items.push_back(item);
    return item;
}

void CrusadeIslandInfoDialog::UpdateData()
{
    const CrusadeManager& crusade = Voyage();
    const int stars = crusade.GetAllStars();
    if (crusade.IsRewardCollected(m_chestId))
        return m_stateButton->SetState(Collected);
    m_stateButton->SetState(m_isLocked || stars < m_starsNeeded ? Locked : Collectable);
    UpdateLabel(m_labelUnlockStars, std::to_string(stars) + "/" + std::to_string(m_starsNeeded));
    m_layoutStartsUnlock->UpdateLayout();
}

void CrusadeIslandInfoDialog::OnCollect()
{
    if (const auto collect = std::exchange(m_onCollect, nullptr))
        collect();
    Close();
}

bool CrusadeIslandInfoDialog::onTouchBegan(engine::Touch* touch, engine::Event*)
{
    const auto item = std::ranges::find_if(m_items, [&](const auto* each) { return each->IsTouchInside(touch); });
    if (item != m_items.end())
        ShowTooltip(**item);
    return true;
}

void CrusadeIslandInfoDialog::ShowTooltip(const PearlShopInnerItem& item)
{
    m_tooltip->setVisible(false);
    if (item.GetRewardName().empty() && item.GetRewardDescription().empty())
        return;
    m_tooltip->SetTitle(item.GetRewardName());
    m_tooltip->SetString(item.GetRewardDescription());
    m_tooltip->UpdateLayout();

    const engine::Size screen = engine::Director::instance().visibleSize();
    const engine::Size size = m_tooltip->contentSize() * scale();
    const Vec2 anchor = m_tooltip->anchorInPoints() * scale();
    const Vec2 top = item.toWorldFromAnchor({0, item.GetFrameSize().height / 2});
    const auto inside = [](float place, float before, float length, float room) {
        return std::max(std::min(place, room - (length - before)), before);
    };
    m_tooltip->setPosition(m_tooltip->parent()->toNode(
        {inside(top.x, anchor.x, size.width, screen.width), inside(top.y, anchor.y, size.height, screen.height)}));
    m_tooltip->setVisible(true);
}
