#pragma once

#include "Crusade/raid/CrusadeDeployPreBattleItem.h"

/// The ten slots of the army for an island. One of them may be chosen: the packs for it are offered then.
class CrusadeDeployPane final : public CCBNode
{
public:
    using Item = CrusadeDeployPreBattleItem;
    using Slots = CrusadePack::Slots;

    /// Fills the slots, as far as they are open and the island allows it. Announces cost and packs.
    void SetArmy(int mapId, const Slots& packs);
    const Slots& GetCrusadePacks() const { return m_packs; }
    /// False when no slot was chosen.
    bool EndChoice();
    /// Shows where packs are missing.
    void CallEmptySlotsFlashing();

    /// The chosen slot, or null.
    Connectable<Item*>& GetSelectionSignal() { return m_selectionSignal; }
    /// What the battle costs, and whether all open slots are filled.
    Connectable<const ResourceMap&, bool>& GetCostSignal() { return m_costSignal; }
    Connectable<const Slots&>& GetPacksSignal() { return m_packsSignal; }

private:
    void OnLoaded() override;
    void OnStarted() override;
    std::array<Item*, std::tuple_size_v<Slots>> GetItems() const;

    void Choose(Item* item);
    void ChooseNext(Item& packed);
    void RefreshSlots();
    void Announce();

    CCB_MEMBER(Item, m_itemSpell1);
    CCB_MEMBER(Item, m_itemSpell2);
    CCB_MEMBER(Item, m_itemUnit1);
    CCB_MEMBER(Item, m_itemUnit2);
    CCB_MEMBER(Item, m_itemUnit3);
    CCB_MEMBER(Item, m_itemUnit4);
    CCB_MEMBER(Item, m_itemUnit5);
    CCB_MEMBER(Item, m_itemHero1);
    CCB_MEMBER(Item, m_itemHero2);
    CCB_MEMBER(Item, m_itemHero3);

    Slots m_packs{};
    SafeSignal<Item*> m_selectionSignal;
    SafeSignal<const ResourceMap&, bool> m_costSignal;
    SafeSignal<const Slots&> m_packsSignal;
    NodeTouches m_touches;
    ConnectionContainer m_connections;
};
