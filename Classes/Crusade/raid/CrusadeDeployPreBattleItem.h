#pragma once

#include "Crusade/CrusadeLib.h"
#include "Crusade/raid/CrusadeDeployItemView.h"

/// A slot of the army that is put together for an island. It takes a pack, gives it back at a second tap, and can be
/// bought when it is the next one of its kind.
class CrusadeDeployPreBattleItem final : public CrusadeDeployItemView
{
public:
    using SlotType = Lib::CrusadeLib::SlotType;

    /// The order counts the slots of a kind from 1.
    void SetSlot(SlotType type, int order);
    void SetMapId(int mapId) { m_mapId = mapId; }
    SlotType GetSlotType() const { return m_type; }
    int GetOrder() const { return m_order; }
    int GetMapId() const { return m_mapId; }

    /// Puts a pack into it; 0 empties it, and so does one that the island doesn't offer.
    void SetPack(int packId);
    /// 0: empty.
    int GetPack() const { return m_packId; }
    ResourceMap GetCost() const;
    bool IsLocked() const;

    void Select(bool selected);
    /// Redraws what depends on the player's slots and resources.
    void UpdateLockState();
    /// Points at the slot as long as it is free, in the tutorial.
    void UpdateTutorState();
    void FlashIfEmpty();

    // Set by the pane, and called without a check.
    std::function<void()> onSelected;
    /// The player has put a pack in, or taken one out.
    std::function<void()> onPacked;
    std::function<void()> onEmptied;

private:
    void OnLoaded() override;
    void OnItem() override;
    bool IsFirstLocked() const;
    void UpdateViewStates();
    void AskToUnlock();
    void OfferSlot();
    void ShowUnlocked();

    CCB_MEMBER(engine::NineSlice, m_spriteFlash);
    CCB_MEMBER(RSX::StateNode, m_stateFlash); // while he can pay for the slot

    SlotType m_type = SlotType::Spell;
    int m_order = 0;
    int m_mapId = 0;
    int m_packId = 0;
};
