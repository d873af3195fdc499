/*
 * Writes a level on a star, and does nothing when the level is the one already set.
 */
#include "dialogs/vorlaith/widgets/PlayerLevelStar.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/scene/LabelUtils.h"

CCB_CLASS(PlayerLevelStar);

void PlayerLevelStar::SetLevel(int level)
{
    if (level == m_level)
        return;
    m_level = level;
    setVisible(level > 0);
    if (level > 0)
        UpdateLabel(m_labelStar, std::to_string(level));
}
