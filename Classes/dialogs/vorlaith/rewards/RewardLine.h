#pragma once

#include "dialogs/vorlaith/rewards/RewardTiles.h"

struct Gift;

/// The gifts of one kind in a row, under their caption.
class RewardLine final : public CCBLayer
{
public:
    /// The kinds of gifts, in the order in which a window lists them.
    enum Type : int
    {
        Resources,
        Units,
        Spells,
        Artefacts,
        Jackpot
    };

    /// Gifts of other kinds, and those beyond the last slot, are passed over.
    void SetReward(Type type, const std::vector<Gift>& gifts);

protected:
    void OnLoaded() override;

private:
    void ShowResources(const std::vector<Gift>& gifts);
    void ShowUnits(const std::vector<Gift>& gifts, bool spells);
    void ShowArtefacts(const std::vector<Gift>& gifts);

    CCB_MEMBER(RSX::StateNode, m_rewardStates);
    CCB_MEMBER(engine::Label, m_resourceLabel);
    CCB_MEMBER(RewardResourceItem, m_resource1);
    CCB_MEMBER(RewardResourceItem, m_resource2);
    CCB_MEMBER(RewardResourceItem, m_resource3);
    CCB_MEMBER(RewardResourceItem, m_resource4);
    CCB_MEMBER(RewardResourceItem, m_resource5);
    CCB_MEMBER(engine::Label, m_unitsLabel);
    CCB_MEMBER(RewardUnitItem, m_unit1);
    CCB_MEMBER(RewardUnitItem, m_unit2);
    CCB_MEMBER(RewardUnitItem, m_unit3);
    CCB_MEMBER(RewardUnitItem, m_unit4);
    CCB_MEMBER(RewardUnitItem, m_unit5);
    CCB_MEMBER(RewardUnitItem, m_unit6);
    CCB_MEMBER(engine::Label, m_jackpotLabel);
    CCB_MEMBER(engine::Label, m_jackpotTitle);
    CCB_MEMBER(engine::Label, m_artefactLabel);
    CCB_MEMBER(engine::Node, m_artifactPlaceholder1);
    CCB_MEMBER(engine::Node, m_artifactPlaceholder2);
    CCB_MEMBER(engine::Sprite, m_spriteArtifactBg1);
    CCB_MEMBER(engine::Sprite, m_spriteArtifactBg2);
};
