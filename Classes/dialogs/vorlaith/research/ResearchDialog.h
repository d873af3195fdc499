#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/research/ResearchProgressNode.h"

class InfoDialogObject;

/// Shows what the next level of a unit or spell brings and costs, and starts its research in a building.
class ResearchDialog final : public CCBDialog
{
public:
    /// Null, and nothing shown, without a building, away from home, or when one is on top already.
    static ResearchDialog* ShowDialog(const GameBuilding* building, int id, ResearchType type);

protected:
    void OnLoaded() override;
    void AddTouchDelegate() override;

private:
    void SetData(const GameBuilding& building, const ResearchSubject& subject);
    void Update();
    void UpdatePrice();
    void UpdateConsumable();
    void OnBoostMismatch();

    CCB_BUTTON(OnResearch);
    CCB_BUTTON(OnConsumable);
    CCB_MEMBER(engine::Node, m_nodeForDialogObject);
    CCB_MEMBER(engine::Label, m_labelResearchTime);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelMaxLevel);
    CCB_MEMBER(engine::Node, m_nodeResearch);
    CCB_MEMBER(engine::Node, m_nodeResearchCost);
    CCB_MEMBER(engine::ControlButton, m_buttonResearch);
    CCB_MEMBER(engine::Node, m_nodeConsumable);
    CCB_MEMBER(engine::ControlButton, m_buttonConsumable);
    CCB_MEMBER(engine::Node, m_nodeConsumableCost);
    CCB_MEMBER(engine::Node, m_nodeButtonsParent);
    CCB_MEMBER(ResearchProgressNode, m_nodeInProgress);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);

    ResearchSubject m_subject;
    int m_buildingId = 0;
    int m_buildingType = 0;
    int m_researchPercent = 100;        // of the full price, as shown
    int m_shownLevel = 0;               // in the body
    InfoDialogObject* m_body = nullptr; // a child of its node; null without its model
    ScopedConnection m_buildingConnection;
    ConnectionContainer m_connections;
};
