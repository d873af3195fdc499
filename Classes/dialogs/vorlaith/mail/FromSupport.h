#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/mail/MessageItemBase.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

class PearlShopRewardItem;

/// A letter of the support in the list. Its button opens the letter.
class FromSupportItem final : public MessageItemBase
{
public:
    /// Null when there is no model for it.
    static FromSupportItem* CreateItem();
    void Refresh() override;

private:
    void OnLoaded() override;
    void OnCollect() override;

    const CCBButtonHandler m_modelButton{this, "buttonCollect", [this] { OnCollect(); }}; // as models name it
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelExpire);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::NineSlice, m_spriteImportant);
};

/// The letter itself, with the gifts in it. It closes when it expires.
class FromSupportDialog final : public CCBDialog
{
public:
    /// Null while another one is read.
    static FromSupportDialog* Show(const FromSupportMessageData& data);

private:
    void SetData(const FromSupportMessageData& data);
    void OnStarted() override;

    CCB_BUTTON(OnCollect);
    CCB_MEMBER(engine::Node, m_nodeForItems);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelTicketId);
    CCB_MEMBER(label::BLLabel, m_labelMessage);
    CCB_MEMBER(label::BLLabel, m_labelTime);
    CCB_MEMBER(label::BLLabel, m_labelCollect);
    CCB_MEMBER(engine::Sprite, m_spriteBgBlack);
    CCB_MEMBER(RSX::StateNode, m_stateNodeCollect);
    CCB_MEMBER(RSX::StateNode, m_stateNodeParent); // with gifts or without
    CCB_MEMBER(LabelTooltipWithTitle, m_tooltip);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);

    std::string m_messageId;
    std::vector<PearlShopRewardItem*> m_rewardItems; // in m_nodeForItems
    NodeTouches m_touches;
    bool m_collecting = false;
};
