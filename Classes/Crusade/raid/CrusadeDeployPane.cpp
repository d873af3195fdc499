/*
 * Manages the army slots for an island and tells listeners the cost, the packs and the chosen
 * slot. OnLoaded wires the callbacks of the slots and SetArmy fills them; from then on the slots
 * hold the current packs, and Announce reads them back into m_packs before it signals. A slot
 * selects itself and reports it through onSelected, whereupon Choose deselects the others.
 * GetItems has to keep the order of CrusadePack::Slots, as both are read with the same index.
 */
#include "Crusade/raid/CrusadeDeployPane.h"

#include "Crusade/CrusadeManager.h"
#include "common/ccb/CCBClass.h"
#include "engine/input/Listener.h"
#include "game_logic/economy/ResourceManager.h"

#include <algorithm>

using SlotType = CrusadeDeployPreBattleItem::SlotType;

CCB_CLASS(CrusadeDeployPane);

namespace
{
/// Takes a pack that stands there too often out of its last slot.
void ApplyLimits(int mapId, CrusadePack::Slots& packs)
{
    const auto counts = CrusadePack::GetSortedPacks(packs);
    std::set<std::pair<SlotType, int>> seen;
    // Going backwards, the first meeting with a pack is its last copy: with a limit of 2 and the
    // same pack in the first three unit slots, the third is emptied.
    for (size_t slot = packs.size(); slot-- > 0;)
    {
        const SlotType type = CrusadePack::GetSlotType(slot);
        const int packId = packs[slot];
        if (packId > 0 && seen.emplace(type, packId).second &&
            counts.at(type).at(packId) > Voyage().GetPacksLimit(mapId, packId, type))
            packs[slot] = 0;
    }
}
} // namespace

std::array<CrusadeDeployPane::Item*, std::tuple_size_v<CrusadePack::Slots>> CrusadeDeployPane::GetItems() const
{
    return {m_itemSpell1.GetNode(), m_itemSpell2.GetNode(), m_itemUnit1.GetNode(), m_itemUnit2.GetNode(),
            m_itemUnit3.GetNode(),  m_itemUnit4.GetNode(),  m_itemUnit5.GetNode(), m_itemHero1.GetNode(),
            m_itemHero2.GetNode(),  m_itemHero3.GetNode()};
}

void CrusadeDeployPane::OnLoaded()
{
    std::map<SlotType, int> orders;
    const auto items = GetItems();
    for (size_t slot = 0; slot < items.size(); ++slot)
    {
        Item* item = items[slot];
        const SlotType type = CrusadePack::GetSlotType(slot);
        // A new key starts at 0 in the map, so the first slot of each kind gets order 1, the count
        // that IsLocked relies on.
        item->SetSlot(type, ++orders[type]);
        item->onSelected = [this, item] { Choose(item); };
        item->onPacked = [this, item] {
            Announce();
            ChooseNext(*item);
        };
        item->onEmptied = [this] {
            // The emptied slot is still selected here, since OnItem only takes its pack out.
            Choose(nullptr);
            Announce();
        };
    }
}

/// A touch that no slot and no pack has taken ends the choice, and goes on to the map.
void CrusadeDeployPane::OnStarted()
{
    m_touches.Add(*this, false).began = [this](engine::Touch*, engine::Event*) {
        Choose(nullptr);
        return false;
    };
}

void CrusadeDeployPane::SetArmy(int mapId, const Slots& packs)
{
    m_packs = packs;
    const auto items = GetItems();
    // Done before the limits, so that a pack in a locked slot doesn't count against its copies in
    // open ones.
    for (size_t slot = 0; slot < items.size(); ++slot)
        if (items[slot]->IsLocked())
            m_packs[slot] = 0;
    ApplyLimits(mapId, m_packs);
    for (size_t slot = 0; slot < items.size(); ++slot)
    {
        // The map id goes first, because SetPack looks the pack up for that map.
        items[slot]->SetMapId(mapId);
        items[slot]->SetPack(m_packs[slot]);
    }
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int) { RefreshSlots(); }));
    m_connections.AddConnection(Voyage().GetStateConnection().Connect([this] { RefreshSlots(); }));
    Announce();
}

/// A purchase opens a slot, and closes it again when the server refuses.
void CrusadeDeployPane::RefreshSlots()
{
    for (Item* item : GetItems())
    {
        item->UpdateLockState();
        // SetPack calls neither onPacked nor onEmptied, hence the Announce after the loop.
        if (item->IsLocked() && item->GetPack())
            item->SetPack(0);
        if (item->IsLocked() && item->IsSelected())
            Choose(nullptr);
    }
    Announce();
}

void CrusadeDeployPane::Announce()
{
    if (!Voyage().IsActive())
        return;
    ResourceMap cost = utils::gift::ResourceMapFromPair(Voyage().GetBaseBattleCost());
    bool isFull = true;
    const auto items = GetItems();
    for (size_t slot = 0; slot < items.size(); ++slot)
    {
        m_packs[slot] = items[slot]->GetPack();
        // A locked slot counts as filled, so a player with few open slots can still have a full
        // army.
        isFull &= items[slot]->IsLocked() || m_packs[slot] > 0;
        for (const auto& [resourceId, amount] : items[slot]->GetCost())
            cost[resourceId] += amount;
    }
    m_costSignal.Call(cost, isFull);
    m_packsSignal.Call(m_packs);
}

// The choice

void CrusadeDeployPane::Choose(Item* item)
{
    // Select(false) doesn't call onSelected, so this can't come back into Choose.
    for (Item* other : GetItems())
        if (other != item && other->IsSelected())
            other->Select(false);
    m_selectionSignal.Call(item);
}

bool CrusadeDeployPane::EndChoice()
{
    const bool isChosen = std::ranges::any_of(GetItems(), &Item::IsSelected);
    if (isChosen)
        Choose(nullptr);
    return isChosen;
}

/// After a pack went in it is the turn of the next slot of the same kind.
void CrusadeDeployPane::ChooseNext(Item& packed)
{
    const auto items = GetItems();
    const auto next = std::ranges::find_if(items, [&](const Item* item) {
        return !item->IsLocked() && item->GetSlotType() == packed.GetSlotType() &&
               item->GetOrder() == packed.GetOrder() + 1;
    });
    // Select(true) gets to Choose through onSelected, and that deselects the slot just packed.
    // After the second unit slot comes the third, even if it is filled already; if it is locked,
    // the choice ends.
    if (next != items.end())
        (*next)->Select(true);
    else
        Choose(nullptr);
}

void CrusadeDeployPane::CallEmptySlotsFlashing()
{
    for (Item* item : GetItems())
        item->FlashIfEmpty();
}
