#pragma once

#include "common/ccb/CCBDialog.h"

/// Three ways to pass on the player's link.
class UniqueLinkDialog final : public CCBDialog
{
private:
    CCB_MEMBER(engine::Node, m_nodeWhatsapp);
    CCB_MEMBER(engine::Label, m_labelWhatsapp);
    CCB_MEMBER(engine::Node, m_nodeCopyUrl);
    CCB_MEMBER(engine::Label, m_labelCopyUrl);
    CCB_MEMBER(engine::Node, m_nodeShare);
    CCB_MEMBER(engine::Label, m_labelShare);
};
