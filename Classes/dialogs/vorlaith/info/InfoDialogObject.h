#pragma once

#include "common/RSX/RSXStateNode.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/info/InfoProgressbar.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

class AbilityItem;
class GameBuilding;

namespace Lib::Buildings
{
struct AttackData;
struct Level;
struct Type;
} // namespace Lib::Buildings

/// The body of the windows that tell of one thing: its picture, its figures as bars, and lines about how it fights.
/// Each filling replaces the one before. A host is the window that the body stands in, and may be null.
class InfoDialogObject final : public CCBLayer
{
public:
    /// Adds the body to a node of its window, at the origin. Null when there is no model for it.
    static InfoDialogObject* CreateInside(engine::Node* parent);

    /// Shows a building. The host closes when the building's time is up. False when it is up already, or the design
    /// data is broken.
    bool SetBuilding(const GameBuilding& building, CCBLayer* host);
    /// False, and the body has closed itself, when there is no cart or nothing that it could hold.
    bool SetBundleRewardCart();
    void SetTrapCharge(int chargeId);

    /// The host's script context serves the texts of abilities.
    void SetUnit(int unitId, int level, bool showNext, CCBLayer* host);
    void SetSpell(int spellId, int level, bool showNext);
    // Both show the level that the player has, with what the next one adds.
    void SetUnitUpgrade(int unitId, CCBLayer* host);
    void SetSpellUpgrade(int spellId);
    /// Leaves room, training time and the diamonds' abilities out of the next filling.
    void SetArmyInfoHidden(bool hidden) { m_showsArmyInfo = !hidden; }

protected:
    void OnLoaded() override;

private:
    enum class Subject : int // the states of the picture's frame
    {
        Unit,
        Spell,
        Building,
        Charge
    };

    struct Ability
    {
        int id;
        int level; // 0: locked
        bool fromDiamond;
    };

    void Begin(Subject subject, int id, int level);
    void ShowBars(const Stats& stats, InfoProgressbar::Look look = {});
    void AddInfoLine(const std::string& title, const std::string& value);
    void CentreFigures();
    bool OnTouchBegan(const engine::Touch* touch);

    // InfoDialogObjectBuildings.cpp
    void BeginBuilding(int typeId, int level, int serverId);
    /// Else only its type and level are known, and not the charge of a trap.
    bool IsOwn() const { return m_serverId >= 0; }
    bool SetEventBuilding();
    bool SetPlainBuilding(const Lib::Buildings::Type& type, const Lib::Buildings::Level* level);
    bool SetTrap(const Lib::Buildings::Type& type, const Lib::Buildings::Level* level);
    void AddTurretLines(const Lib::Buildings::AttackData& attack, const Lib::Buildings::Level& level);
    void AddEffectLines(const Lib::Buildings::AttackData& attack);
    void SetBuildingView(bool isTrap);
    bool WatchExpiry(int64_t time);

    // InfoDialogObjectAbilities.cpp
    void AddUnitAbilities();
    void AddAbility(const Ability& ability);
    void OnAbilityTouched(const Ability& ability, AbilityItem& item);
    std::string DescribeAbility(const Ability& ability) const;
    void ShowAbility(const AbilityItem* selected);

    CCB_BUTTON(OnPlayDemo);
    CCB_MEMBER(RSX::StateNode, m_stateNodePicture);
    CCB_MEMBER(engine::Node, m_nodeForPicture);
    CCB_MEMBER(RSX::StateNode, m_stateNodeFaction);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelExpiration);
    CCB_MEMBER(engine::Node, m_nodeInfoLineHolder);
    CCB_MEMBER(engine::Node, m_nodeProgressHolder);
    CCB_MEMBER(engine::ControlButton, m_button_OnPlayDemo);
    CCB_MEMBER(engine::Node, m_nodeForAbility);
    CCB_MEMBER(engine::Node, m_nodeAbilityDescription);
    CCB_MEMBER(label::BLLabel, m_labelAbilName);
    CCB_MEMBER(label::BLLabel, m_labelAbilityLvl);
    CCB_MEMBER(label::BLLabel, m_labelAbilDescription);
    CCB_MEMBER(label::BLLabel, m_labelLockReason);
    CCB_MEMBER(engine::Node, m_nodeTouchBlocker);
    CCB_MEMBER(LabelTooltip, m_labelTooltip);
    CCB_MEMBER(engine::Node, m_nodeLootbox);

    int m_objectId = 0;  // of the type
    int m_serverId = -1; // of a building of the player's own
    int m_level = 0;
    CCBLayer* m_host = nullptr;
    bool m_showsArmyInfo = true;
    bool m_isGrey = false;
    float m_nextLineY = 0;                 // pixels, in the holders
    std::vector<AbilityItem*> m_abilities; // children of their node
    NodeTouches m_touches;
};
