#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"

/// A resource that an island still has to give, and how much of it.
class CrusadeIslandResourceItem final : public CCBNode
{
public:
    static CrusadeIslandResourceItem* create() { return engine::make<CrusadeIslandResourceItem>(); }

    void SetResource(int resourceId, int64_t amount);
    int GetResourceId() const { return m_resourceId; }
    /// Counts from one amount to another while the number flashes up, after so many seconds.
    void AnimateChange(int64_t from, int64_t to, float delay);

private:
    void ShowChange(double from, double to, float progress);

    CCB_MEMBER(engine::Node, m_nodeRes);
    CCB_MEMBER(label::BLLabel, m_labelRes);

    int m_resourceId = -1;
};
