#pragma once

#include "consumables/Consumable.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/widgets/HintStrip.h"
#include "game_logic/army/BoostManager.h"

/// One thing that makes an object better: its picture, and what it adds.
class InfoBonusPanelItem : public CCBNode
{
public:
    enum class Kind : int32_t
    {
        Boost,
        Diamond,
        Mines, // an item's effect, like the next
        Army
    };

    // `heals`: the object heals in place of attacking.
    void SetInfo(const ActiveBoostInfo& boost, int typeId, int level, bool heals, int trapCharge);
    /// Shows a diamond, or nothing when the player lacks it.
    void SetDiamondInfo(int diamondId, int level, bool heals, int trapCharge);
    void SetConsumableInfo(Consumable::Effect effect);

    /// "+15%"
    std::string GetValuePercent() const;
    const std::string& GetValueText() const { return m_labelBonus->string(); }
    /// For a diamond the id is the diamond's.
    const ActiveBoostInfo& GetBoostInfo() const { return m_boost; }
    Kind GetType() const { return m_kind; }

protected:
    virtual void SetText(const std::string& text);

    CCB_MEMBER(engine::Label, m_labelBonus);

private:
    void ShowPicture(const std::string& id);

    CCB_MEMBER(engine::Node, m_nodeForIcon);

    ActiveBoostInfo m_boost;
    Kind m_kind = Kind::Boost;
};

/// The row of all that acts on a building, a unit or a spell: an item's effect, diamonds, boosts. It is in sight only
/// when the server has answered, and there is something.
class InfoBonusPanel final : public HintStrip
{
public:
    InfoBonusPanel() : HintStrip("info_bonus_panel_item.ccbi") {}

    void SetBuilding(int serverId, int typeId, int level);
    void SetUnit(int unitId);
    void SetSpell(int spellId);

    int numberOfCellsInTableView(engine::TableView*) override { return int(m_cells.size()); }
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

protected:
    void OnLoaded() override;

private:
    void Begin(int typeId);
    void AddConsumableBoost();
    void AddDiamonds(bool isUnit);
    void Await(BoostManager::BoostsConnectable& answers, int targetId, const BoostManager::BoostList& known);
    void SetBoosts(const BoostManager::BoostList& boosts);
    std::string Explain(const InfoBonusPanelItem& item) const;
    void ShowHint(const engine::TableCell& cell, float x) override;
    void HideHint() override { m_labelTooltip->setVisible(false); }

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(LabelTooltip, m_labelTooltip);

    std::vector<std::function<void(InfoBonusPanelItem&)>> m_cells; // what fills each
    int m_typeId = 0;
    int m_level = 0;
    int m_trapCharge = 0;
    bool m_isHealer = false;
    bool m_hasBoosts = false;
    ScopedConnection m_boostsConnection;
};
