#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"
#include "dialogs/vorlaith/framework/TableViewBasic.h"

#include <set>

class BattleMessage;

/// What the rows of an open journal share.
class CrusadeLog final : public TableViewContainerBasic
{
public:
    explicit CrusadeLog(std::string openedFor);

    int64_t GetSize() const override;
    std::string GetCCBI() const override { return "crusade_log_item.ccbi"; }

    /// Whether the report is of the island that the journal was opened for or, on the map, of the selected one.
    bool IsInFocus(const BattleMessage& report) const;
    /// The island that the journal was opened for, in decimal; empty on the map.
    const std::string& GetOpenedFor() const { return m_openedFor; }

    std::set<std::string> sharedBattles;

private:
    std::string m_openedFor;
    std::string m_focus;
};

/// A pack that was taken into the battle, or an empty slot.
class CrusadeSlotItem final : public CCBNode
{
public:
    /// Empty without an asset.
    void SetIcon(const std::string& asset);

private:
    CCB_MEMBER(engine::Sprite, m_spriteEmpty);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeBorder);
};

/// The report of one battle. The player may watch it, show it to his alliance, and accept its result.
class CrusadeLogItem final : public CCBNode, public TableViewItemBasic<CrusadeLog>
{
public:
    void SetData(std::shared_ptr<CrusadeLog> log, int64_t index) override;

private:
    void ShowResult();
    void ShowButtons();
    void ShowLoot();
    void ShowPacks();

    CCB_BUTTON(OnShare);
    CCB_BUTTON(OnReplay);
    CCB_BUTTON(OnResult);
    CCB_MEMBER(engine::Label, m_labelVillageName);
    CCB_MEMBER(engine::Label, m_labelLevel);
    CCB_MEMBER(engine::Label, m_labelTime);
    CCB_MEMBER(engine::Node, m_nodeReport); // what only a readable report has
    CCB_MEMBER(engine::Node, m_nodeForLoot);
    CCB_MEMBER(engine::Label, m_labelNoLoot);
    CCB_MEMBER(engine::Label, m_labelWin);
    CCB_MEMBER(engine::Label, m_labelLose);
    CCB_MEMBER(engine::Label, m_labelPercent);
    CCB_MEMBER(engine::Sprite, m_spriteStar1);
    CCB_MEMBER(engine::Sprite, m_spriteStar2);
    CCB_MEMBER(engine::Sprite, m_spriteStar3);
    CCB_MEMBER(engine::ControlButton, m_buttonShare);
    CCB_MEMBER(engine::ControlButton, m_buttonReplay);
    CCB_MEMBER(engine::ControlButton, m_buttonResult);
    CCB_MEMBER(engine::Label, m_labelNoShare);
    CCB_MEMBER(engine::Label, m_labelNoReplay);
    CCB_MEMBER(engine::Label, m_labelAccepted);
    CCB_MEMBER(engine::Node, m_nodeFocus);
    CCB_MEMBER(CrusadeSlotItem, m_slot1);
    CCB_MEMBER(CrusadeSlotItem, m_slot2);
    CCB_MEMBER(CrusadeSlotItem, m_slot3);
    CCB_MEMBER(CrusadeSlotItem, m_slot4);
    CCB_MEMBER(CrusadeSlotItem, m_slot5);
    CCB_MEMBER(CrusadeSlotItem, m_slot6);
    CCB_MEMBER(CrusadeSlotItem, m_slot7);
    CCB_MEMBER(CrusadeSlotItem, m_slot8);
    CCB_MEMBER(CrusadeSlotItem, m_slot9);
    CCB_MEMBER(CrusadeSlotItem, m_slot10);

    std::shared_ptr<CrusadeLog> m_log;
    std::shared_ptr<BattleMessage> m_report;
    ScopedConnection m_shareConnection;
};
