/*
 * Binds the nodes of a test window and adds no methods to CCBDialog, so nothing here sets a text
 * or a size. The labels numbered 1 to 8 come twice: the names of the second set end in "o", which
 * pairs m_label1 with m_label1o and m_label7s with m_label7so.
 */
#pragma once

#include "common/ccb/CCBDialog.h"

#include <vector>

/// For developers: labels at growing sizes, plain and outlined, side by side.
class FontsTestDialog final : public CCBDialog
{
private:
    CCB_MEMBER(engine::Node, m_nodeOutline);
    CCB_MEMBER(engine::Node, m_nodeClear);
    CCB_MEMBER(engine::Node, m_buttonTrueScale);
    CCB_MEMBER(engine::Label, m_label1);
    CCB_MEMBER(engine::Label, m_label2);
    CCB_MEMBER(engine::Label, m_label3);
    CCB_MEMBER(engine::Label, m_label4);
    CCB_MEMBER(engine::Label, m_label5);
    CCB_MEMBER(engine::Label, m_label6);
    CCB_MEMBER(engine::Label, m_label7s);
    CCB_MEMBER(engine::Label, m_label8s);
    CCB_MEMBER(engine::Label, m_label1o);
    CCB_MEMBER(engine::Label, m_label2o);
    CCB_MEMBER(engine::Label, m_label3o);
    CCB_MEMBER(engine::Label, m_label4o);
    CCB_MEMBER(engine::Label, m_label5o);
    CCB_MEMBER(engine::Label, m_label6o);
    CCB_MEMBER(engine::Label, m_label7so);
    CCB_MEMBER(engine::Label, m_label8so);
    CCB_MEMBER(engine::Label, m_labelSize);
    CCB_MEMBER(engine::Label, m_labelScale);
};
