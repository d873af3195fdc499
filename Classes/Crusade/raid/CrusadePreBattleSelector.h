#pragma once

#include "Crusade/raid/CrusadeDeployPane.h"
#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"

namespace Lib::CrusadeMap
{
struct Pack;
}

/// A pack that may be put into a slot.
class CrusadePreBattleSelectItem final : public CCBNode
{
public:
    using SlotType = Lib::CrusadeLib::SlotType;

    /// Null when there is no model for it.
    static CrusadePreBattleSelectItem* Create();

    void SetData(const Lib::CrusadeMap::Pack& pack, SlotType type, int mapId, std::function<void()> onChosen);
    int GetPack() const { return m_packId; }
    /// Shows how often the army may still take the pack. At the limit it can't be chosen.
    void SetAmount(int used, int limit);

private:
    void OnStarted() override;
    void ShowAsNew(bool isNew);

    CCB_BUTTON(OnInfo);
    CCB_MEMBER(engine::Node, m_nodeSize);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeForCost);
    CCB_MEMBER(engine::Label, m_labelPackSize);
    CCB_MEMBER(engine::Label, m_labelPacksAmount);
    CCB_MEMBER(RSX::StateNode, m_stateFlash);
    CCB_MEMBER(engine::NineSlice, m_spriteShade);

    SlotType m_type = SlotType::Spell;
    int m_packId = 0;
    int m_level = 0;
    std::vector<TavernHeroInfo::Skill> m_skills; // of a hero
    bool m_isUsedUp = false;
    std::function<void()> m_onChosen;
    TapArea m_tap;
    ScopedConnection m_tutorConnection;
};

/// Offers the island's packs for the chosen slot.
class CrusadePreBattleSelector final : public CCBNode
{
public:
    using Slot = CrusadeDeployPane::Item;

    /// Opens and closes with the pane's choice from now on.
    void Attach(CrusadeDeployPane& pane);

private:
    void OnSelection(Slot* slot, const CrusadePack::Slots& packs);
    bool AddItems(Slot& slot);
    void OnPacks(const CrusadePack::Slots& packs);
    void Hide();

    CCB_MEMBER(engine::NineSlice, m_spriteBackground);
    CCB_MEMBER(engine::Node, m_nodeForItems);

    std::vector<CrusadePreBattleSelectItem*> m_items; // children
    Slot* m_slot = nullptr;                           // while it is open
    bool m_isUsageReported = false;
    ConnectionContainer m_connections;
};
