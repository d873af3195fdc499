#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"
#include "game_logic/economy/Gift.h"

/// A slot of the crusade's army, before a battle and in it: a pack's picture and size, signs, and a price.
class CrusadeDeployItemView : public CCBNode
{
public:
    bool IsSelected() const { return m_spriteSelect->isVisible(); }
    void SetSelected(bool selected) { m_spriteSelect->setVisible(selected); }

protected:
    void OnLoaded() override { SetSelected(false); }
    void OnStarted() override;
    /// The slot was tapped.
    virtual void OnItem() = 0;

    void SetIconState(int state) { m_stateNodeIcons->SetState(state); }
    void SetSignState(int state) { m_stateNodeSigns->SetState(state); }
    int GetSignState() const { return m_stateNodeSigns->GetState(); }
    void SetAsset(const std::string& asset);
    void SetAmount(int amount);
    void SetGray(bool gray);
    /// Red when the player can't pay it.
    void SetUnlockCost(const CostPair& cost);

private:
    CCB_MEMBER(engine::NineSlice, m_spriteSelect);
    CCB_MEMBER(RSX::StateNode, m_stateNodeIcons);
    CCB_MEMBER(RSX::StateNode, m_stateNodeSigns);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::Node, m_nodeSize);
    CCB_MEMBER(engine::Node, m_nodeForCost);

    TapArea m_tap;
    bool m_isGray = false;
};
