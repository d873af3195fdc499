#pragma once

#include "common/ccb/CCBElement.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "engine/render/ClippingRectNode.h"
#include "game_logic/army/ResearchSubject.h"

/// The research that runs in a building: what it is, the time left, and two ways to finish it at once.
class ResearchProgressNode final : public CCBNode
{
public:
    /// Sets the building whose research is shown. Questions to the player close with `host`.
    void SetBuilding(int serverId, CCBLayer* host);
    /// Shows the node when a research runs, and says so; else hides it.
    bool Update();

protected:
    void OnLoaded() override;

private:
    void Tick();
    void UpdateConsumable();
    void ShowConfirmDialog(int consumableId);

    CCB_BUTTON(OnFinish);
    CCB_BUTTON(OnConsumable);
    CCB_MEMBER(engine::Label, m_labelProgressTitle);
    CCB_MEMBER(engine::Node, m_nodeProgressSize);
    CCB_MEMBER(engine::Node, m_nodeForProgressIcon);
    CCB_MEMBER(engine::ClippingRectNode, m_clippingNodeProgress);
    CCB_MEMBER(engine::Sprite, m_spriteProgressEdge);
    CCB_MEMBER(engine::Label, m_labelProgressTime);
    CCB_MEMBER(engine::ControlButton, m_buttonFinish);
    CCB_MEMBER(engine::Label, m_labelFinish);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Sprite, m_spriteRuby);
    CCB_MEMBER(engine::Node, m_nodeFinishCost);
    CCB_MEMBER(engine::Node, m_nodeFinish);
    CCB_MEMBER(engine::Node, m_nodeForConsumable);
    CCB_MEMBER(engine::ControlButton, m_buttonConsumable);

    int m_buildingId = 0;
    CCBLayer* m_host = nullptr;
    ResearchType m_researchType = ResearchType::Unit;
    float m_finishNodeX = 0; // beside the item's button
    ProgressBarController m_progressBar;
    ScopedConnection m_consumableConnection;
};
