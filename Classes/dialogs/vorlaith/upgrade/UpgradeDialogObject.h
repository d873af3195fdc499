#pragma once

#include "common/ccb/CCBElement.h"

/// The upper part of the upgrade window: the building as it will look, and what its next level adds.
class UpgradeDialogObject final : public CCBLayer
{
public:
    /// The level is the present one.
    void SetBuilding(int typeId, int level);
    /// The top event's building has only its name and its picture.
    void SetEventBuilding(int typeId, int level);
    /// Celebrates a level that has risen.
    void UpdateEventBuilding(int level);

private:
    int SetName(int typeId, int level);
    void SetBuildingView(int typeId, int level);
    void PlayLevelUp(int levels);

    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeProgressHolder);
    CCB_MEMBER(engine::Label, m_labelBuildingName);

    int m_shownEventLevel = 0;
};
