#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"

/// A resource that was won: its icon and amount.
class RewardResourceItem final : public CCBNode
{
public:
    void SetResource(int resourceId, int64_t amount);

private:
    CCB_MEMBER(engine::Node, m_resourceIconPlaceholder);
    CCB_MEMBER(engine::Label, m_resorceAmount);
};

/// Units or spells that were won: their picture and count.
class RewardUnitItem final : public CCBNode
{
public:
    void SetUnit(int unitId, int64_t count);
    void SetSpell(int spellId, int64_t count);

private:
    void Show(const std::string& asset, bool hasAbility, int64_t count);

    CCB_MEMBER(engine::Node, m_unitIconPlaceholder);
    CCB_MEMBER(engine::Label, m_unitAmount);
    CCB_MEMBER(RSX::StateNode, m_stateNodeIcons);
};
