#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"

/// The sign of one of a unit's abilities, which can be tapped.
class AbilityItem final : public CCBNode
{
public:
    /// Null without its model.
    static AbilityItem* CreateItem();

    /// The lightning marks what the unit can do by itself.
    void SetData(const std::string& picture, bool locked, bool lightning);
    void SetItemCallback(std::function<void()> callback) { m_tap.onTap = std::move(callback); }
    void SetSelected(bool selected) { m_stateNodeFrame->SetState(selected); }
    bool IsSelected() const { return m_stateNodeFrame->GetState() == 1; }

protected:
    void OnStarted() override;

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(RSX::StateNode, m_stateNodeParent);
    CCB_MEMBER(RSX::StateNode, m_stateNodeFrame);
    CCB_MEMBER(engine::Sprite, m_spriteLightning);

    TapArea m_tap;
};
