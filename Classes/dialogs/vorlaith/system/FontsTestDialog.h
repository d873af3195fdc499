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

    std::vector<engine::Label*> m_plain;
    std::vector<engine::Label*> m_outlined;
    std::vector<engine::Label*> m_plainSmall;
    std::vector<engine::Label*> m_outlinedSmall;
    float m_scale = 1;
    bool m_hasOutline = true;
    int m_fontSize = 20;
    bool m_isTrueScale = false;
    int m_sizeMode = 0; // 0: as it is, 1: x 2, 2: x 0.83
};
