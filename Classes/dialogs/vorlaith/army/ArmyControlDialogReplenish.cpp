/*
 * Shows what the player holds and what it takes to refill the current army. The resource bar is
 * built once and then follows each change of resources, which also reprices the replenish view if
 * that is open. ShowReplenish prepares the view, creates its items on first use and starts a timer
 * for the remaining time. The tick for automatic replenishing links the parts: it changes the
 * price shown and goes along with the order to the army manager.
 */
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/Localization.h"
#include "utils/TimeFormat.h"

using namespace army_gui;

namespace
{
constexpr int c_barResources[] = {2, 26, 0}; // food, sand and the premium currency
constexpr float c_gap = 20;

/// The automatic choice takes in the other army, when that can be paid as well.
ResourceMap GetReplenishPrice(int army, bool automatic)
{
    // With 100 of resource 2 for this army and 50 of it plus 10 of resource 26 for the other, the
    // sum is 150 and 10. If the player lacks any part of that sum, the price falls back to the 100
    // for this army alone, even with the tick set.
    const ResourceMap price = Armies().GetReplenishResources(army);
    ResourceMap both = price;
    for (const auto& [id, amount] : Armies().GetReplenishResources(3 - army))
        both[id] += amount;
    return automatic && Resources().CheckResources(both) ? both : price;
}
} // namespace

// What the player holds

void ArmyControlDialog::CreateResourceBar()
{
    ResourceManager& resources = Resources();
    const CostGuiHelper helper{.m_spriteKind = CostGuiHelper::Base,
                               .m_spriteSize = ResourceSpriteSize::Medium,
                               .m_textColor = engine::Color3B::White,
                               .m_fontSize = 26,
                               .m_formatter = FormatGrouped,
                               .m_parentScale = utils::GetResolutionScale()};
    for (const int id : c_barResources)
    {
        // A resource with neither stock nor storage room is left out of the bar; id 0 is shown
        // even at zero. The choice is made once, so a resource that is skipped here does not
        // appear later in the same window.
        if (id != 0 && resources.GetResource(id) <= 0 && Buildings().GetMaxResource(id) < 1)
            continue;
        CostGuiHelper::CostGuiPair* pair = helper.CreatePair(id, resources.GetResource(id), helper.CalculateScale());
        pair->setAnchor({0, 0.5f});
        pair->setPositionY(m_nodeForResources->contentSize().height / 2);
        m_nodeForResources->addChild(pair);
        m_resourcePairs.push_back(pair);
    }
    // The pairs have no horizontal position until this call.
    UpdateResources();
    m_connections.AddConnection(resources.GetResourceChangedConnection().Connect([this](int) { UpdateResources(); }));
}

void ArmyControlDialog::UpdateResources()
{
    float x = c_gap;
    for (CostGuiHelper::CostGuiPair* pair : m_resourcePairs)
    {
        // The new text comes before the width is read, because a longer number pushes the
        // following pairs to the right. With a first pair 80 wide, the second starts at 20 + 80 +
        // 20 = 120.
        pair->SetText(FormatGrouped(Resources().GetResource(pair->m_resourceId)));
        pair->setPositionX(x);
        x += pair->contentSize().width + c_gap;
    }
    m_nodeForResources->setContentSize({x, m_nodeForResources->contentSize().height});
    if (m_view == ReplenishView)
        LayoutReplenishCost(); // the other army may have come within reach
}

// What the army misses

void ArmyControlDialog::ShowReplenish()
{
    // The view is set before the price is laid out and before any resource change can arrive,
    // since UpdateResources checks it.
    SetView(ReplenishView);
    m_labelReplenishCancel->SetText(tr("T_CANCEL"));
    m_labelReplenish1->SetText(tr("T_REPLENISH_FOR"));
    m_labelReplenishTitle->SetText(tr("T_REPLENISH_ARMY"));

    const bool mayAutomate = ArmyTable().GetAutoReplenishRequirement().MeetsRequirements();
    m_button_OnReplenishInfo->setVisible(mayAutomate);
    m_layoutAutoreplenish->setVisible(mayAutomate);
    m_labelAutoReplenish->setString(tr("T_AUTOREPLENISH_NEXT_TIME"));
    // The layout is computed with the tick visible, and only then does the tick take its real
    // state. Swapping these steps would let an unticked box change the spacing of the row.
    m_spriteV->setVisible(true); // the row keeps room for it
    m_layoutAutoreplenish->UpdateLayout();
    m_spriteV->setVisible(m_automatic.value_or(Armies().GetLastAutoReplenish())); // unseen, it keeps what was chosen

    if (m_replenishUnitItems.empty())
        CreateReplenishItems();
    FillItems(m_replenishUnitItems, false, true);
    FillItems(m_replenishSpellItems, true, true);
    schedule([this](float) { UpdateReplenishValues(); }, c_replenishTimer, 1); // a boost may begin or end
    // Fills in the time at once instead of leaving the label to the timer.
    UpdateReplenishValues();
    LayoutReplenishCost();
}

void ArmyControlDialog::CreateReplenishItems()
{
    // Shared by both calls of the lambda, so the spells continue where the units end. With five
    // units 100 wide, the first spell starts at 5 * 100 + 20 = 520.
    float x = 0;
    const auto create = [&](QueueItems& items, size_t count) {
        // Ends when the row has its count, or early if an item cannot be created.
        while (ArmyQueueItem* item = items.size() < count ? ArmyQueueItem::create() : nullptr)
        {
            item->setScale(1);
            // Adding the anchor offset puts the item's lower left corner at x, whatever its anchor
            // is.
            item->setPosition(engine::Vec2(x, 0) + item->anchorInPoints());
            m_nodeForReplenishItems->addChild(item);
            items.push_back(item);
            x += item->contentSize().width;
        }
        x += c_gap;
    };
    create(m_replenishUnitItems, m_unitItems.size());
    create(m_replenishSpellItems, m_spellItems.size());
}

void ArmyControlDialog::UpdateReplenishValues()
{
    m_labelReplenish2->setString(
        utils::timeFormat::formatTime(Armies().GetWait(Armies().GetReplenishTime(*m_currentArmy)), true));
}

void ArmyControlDialog::LayoutReplenishCost()
{
    // A tick in a hidden row does not count towards the price.
    const bool isAutomatic = m_layoutAutoreplenish->isVisible() && m_spriteV->isVisible();
    const ResourceMap cost = GetReplenishPrice(*m_currentArmy, isAutomatic);
    // One resource gets the larger icon and text; several share the space in the smaller size.
    const bool isSingle = cost.size() == 1;
    m_replenishCost.Show(*m_nodeForReplenishCost, cost, isSingle ? ResourceSpriteSize::Small : ResourceSpriteSize::Tiny,
                         isSingle ? 26 : 22, CostGuiHelper::c_costColorLight);
}

void ArmyControlDialog::LayoutReplenishPopup()
{
    constexpr float margins = 40;
    constexpr float lowest = 134;
    m_labelReplenishInfo->SetText(tr("T_AUTOREPLENISH_TOOLTIP"));
    // A text 120 high gives 160, while one of 60 would give 100 and is raised to 134.
    const float height =
        std::max(m_labelReplenishInfo->contentSize().height * m_labelReplenishInfo->scaleY() + margins, lowest);
    m_spriteReplenishInfoBg->setPreferredSize({m_spriteReplenishInfoBg->contentSize().width, height});
    // Position less anchor offset is the lower edge of the background, and half the height above
    // it is the middle. The offset is read after the resize so that it fits the new height.
    m_labelReplenishInfo->setPositionY(m_spriteReplenishInfoBg->position().y -
                                       m_spriteReplenishInfoBg->anchorInPoints().y + height / 2);
    m_nodeReplenishPopup->setVisible(false);
}

void ArmyControlDialog::OnReplenish()
{
    utils::sound::PlayClickSound();
    Armies().Replenish(*m_currentArmy, m_spriteV->isVisible(), true);
}

void ArmyControlDialog::OnCancelReplenish()
{
    utils::sound::PlayClickSound();
    Armies().ClearReplenish(*m_currentArmy);
}

void ArmyControlDialog::OnAutoreplenishCheck()
{
    utils::sound::PlayClickSound();
    // Remembered apart from the sprite, so that ShowReplenish restores this choice rather than the
    // last one of the army manager.
    m_automatic = !m_spriteV->isVisible();
    m_spriteV->setVisible(*m_automatic);
    LayoutReplenishCost();
}

void ArmyControlDialog::OnReplenishInfo()
{
    utils::sound::PlayClickSound();
    m_nodeReplenishPopup->setVisible(true);
}
