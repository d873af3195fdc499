#pragma once

#include "common/ccb/CCBElement.h"

/// The badge in a battle's result with what the player's league adds to his loot. Hidden until it is animated.
class LeagueLootBonus final : public CCBNode
{
public:
    /// The bonus grows with the destruction, in percent. The callback, which may be empty, runs when all is in sight.
    void AnimateWithCallback(int destruction, std::function<void()> callback);

protected:
    void OnLoaded() override;
    void OnAdded() override { setVisible(false); }

private:
    CCB_MEMBER(engine::Node, m_nodeForLeague);
    CCB_MEMBER(engine::Label, m_labelDivision);
    CCB_MEMBER(engine::Label, m_labelBonus);
    CCB_MEMBER(engine::Node, m_nodeForLoot);
};
