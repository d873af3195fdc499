#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/info/InfoBonusPanel.h"

class GameBuilding;
class InfoDialogObject;

/// Tells what a building, a unit, a spell or a trap's charge is, and what makes it stronger.
class InfoGameObjectDialog final : public CCBDialog
{
public:
    // Null, and nothing shown, when one is on top already.

    /// Null as well for a building that is missing, broken or has run out of time.
    static InfoGameObjectDialog* ShowBuildingInfo(const GameBuilding* building, bool showBoosts);
    static InfoGameObjectDialog* ShowUnitInfo(int unitId, int level, bool withStatistics, bool showBoosts,
                                              bool hideArmyInfo);
    static InfoGameObjectDialog* ShowSpellInfo(int spellId, int level, bool withStatistics, bool showBoosts,
                                               bool hideArmyInfo);
    static InfoGameObjectDialog* ShowTrapChargeInfo(int chargeId);

protected:
    void AddTouchDelegate() override;
    void OnCloseInternal() override;

private:
    using Parameters = std::map<std::string, std::string>;

    /// Makes the window with an empty body. The caller fills that, then opens the window.
    static InfoGameObjectDialog* CreateTitled(const std::string& title);
    /// Sends the first event now, and the second when the window closes.
    void Report(const char* event, const Parameters& opening, Parameters closing);
    void ReportArmyItem(const char* kind, int id);

    CCB_MEMBER(InfoBonusPanel, m_infoBonusPanel);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeForChargeInfo);
    CCB_MEMBER(engine::Node, m_nodeForDialogObject);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);

    InfoDialogObject* m_body = nullptr; // a child of its node; null without its model
    const char* m_closeEvent = nullptr;
    Parameters m_closeParameters;
    ScopedConnection m_buildingConnection;
};
