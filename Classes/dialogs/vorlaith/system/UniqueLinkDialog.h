#pragma once

#include "common/ccb/CCBElement.h"

/// Three ways to pass on the player's link: a panel that stands in other layouts.
class UniqueLinkDialog final : public CCBLayer
{
private:
    // TODO(UniqueLinkDialog): its buttons reach the device through platform/Sharing.h.
    CCB_MEMBER(engine::Node, m_nodeWhatsapp);
    CCB_MEMBER(engine::Label, m_labelWhatsapp);
    CCB_MEMBER(engine::Node, m_nodeCopyUrl);
    CCB_MEMBER(engine::Label, m_labelCopyUrl);
    CCB_MEMBER(engine::Node, m_nodeShare);
    CCB_MEMBER(engine::Label, m_labelShare);
};
