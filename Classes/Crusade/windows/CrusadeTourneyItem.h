#pragma once

#include "Crusade/CrusadeState.h"
#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"
#include "common/utils/label/BLLabel.h"

/// Shows a reward's icon, which counts from 1, on a sign. Another number shows that there is none.
void ShowCrusadeRank(RSX::StateNode& sign, int icon);

/// A row of the crusade's tournament: an alliance, or a member of one.
class CrusadeTourneyItem final : public CCBNode
{
public:
    /// Null when there is no model for it.
    static CrusadeTourneyItem* CreateFromRSX();
    CrusadeTourneyItem();

    // In the results of the last tournament, rewards are as the server has given them; else they follow from the
    // present place and skulls.

    /// Shows an alliance. The signal `highlight` lights up the row of the player's own.
    void SetTopData(const CrusadeTopData& alliance, Connectable<>& highlight, bool isResult);
    /// Shows a member of an alliance. `baseReward` is what a member without bonus gets.
    void SetMemberData(int place, const CrusadeTopAllianceMember& member, bool isResult, int baseReward);

    int GetAllianceId() const { return m_allianceId; }
    const std::string& GetAllianceName() const { return m_allianceName; }
    const std::string& GetAllianceIcon() const { return m_allianceIcon; }
    /// The point beside the name, in the world, to which a bubble points.
    engine::Vec2 GetPopupWordPos() const;
    bool IsTouchInside(const engine::Touch* touch) const;
    /// The sign of a member's bonus; hidden when he has none.
    const engine::Node& GetBonus() const { return *m_nodeMultiplier; }

private:
    void OnLoaded() override { m_labelName->SetEllipsize(true); }
    void ResetLook();
    void OnHighlight();
    void ShowMultiplier(float multiplier);
    void ShowOffline(const std::string& userId);

    CCB_MEMBER(label::BLLabel, m_labelPlace);
    CCB_MEMBER(label::BLLabel, m_labelName);
    CCB_MEMBER(label::BLLabel, m_labelAmount); // members
    CCB_MEMBER(label::BLLabel, m_labelResAmount);
    CCB_MEMBER(label::BLLabel, m_labelRewardAmount);
    CCB_MEMBER(label::BLLabel, m_labelOffline);
    CCB_MEMBER(label::BLLabel, m_labelMultiplier);
    CCB_MEMBER(engine::Node, m_nodeMultiplier);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::NineSlice, m_spriteMe);
    CCB_MEMBER(RSX::StateNode, m_stateNodeRank);
    CCB_MEMBER(RSX::StateNode, m_stateNode);

    int m_allianceId = -1;
    std::string m_allianceName;
    std::string m_allianceIcon;
    ScopedConnection m_highlightConnection;
};
