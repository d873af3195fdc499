#pragma once

#include "common/ccb/CCBElement.h"

/// A star with a player's level.
class PlayerLevelStar final : public CCBNode
{
public:
    /// Levels below 1 hide the star.
    void SetLevel(int level);
    int GetLevel() const { return m_level; }

private:
    CCB_MEMBER(engine::Label, m_labelStar);

    int m_level = -1; // none yet
};
