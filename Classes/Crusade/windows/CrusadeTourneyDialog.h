#pragma once

#include "Crusade/widgets/CrusadeHints.h"
#include "Crusade/windows/CrusadeTourneyItem.h"
#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"
#include "engine/ui/TableView.h"

#include <optional>

/// The crusade's tournament between alliances: their ranking, and a page for each with its members.
class CrusadeTourneyDialog final : public CCBDialog, public engine::TableSource, public engine::TableDelegate
{
public:
    // Null, and nothing shown, without such a tournament, and when the window is on top already.

    /// The running one.
    static CrusadeTourneyDialog* Show() { return Open(false); }
    /// The last one's result.
    static CrusadeTourneyDialog* ShowResult() { return Open(true); }
    /// From an alliance's page it leads back to the ranking.
    void onKeyBackPressed() override { m_alliance ? OnBack() : Close(); }

private:
    /// States of the window.
    enum class Page
    {
        Ranking,      // with the player's own alliance
        JoinHint,     // he has none
        Hint,         // there is no ranking, or his alliance isn't in it
        PlainRanking, // the last one, for a player without alliance
        Alliance
    };

    static CrusadeTourneyDialog* Open(bool isResult);
    bool InitCrusadeTop();
    void OnLoaded() override;
    void OnStarted() override;
    void OnCloseInternal() override;

    void RequestTop();
    void OnGotTop();
    void PlaceHint(bool inList);
    void AddMyItem();
    Page ChooseRankingPage() const;
    void ShowRanking();
    void AwaitResults();
    void ScrollTo(float offset, float time);

    void OpenAlliance(const CrusadeTourneyItem& row);
    void OnGotAllianceTop(const CrusadeTopAllianceData& top);
    void UpdateAllianceTop();
    /// Fades the old page out, changes it, and lets the new one appear.
    void Switch(std::function<void()> change);

    void ExplainBonus(const engine::Node& bonus);

    // CrusadeTourneyDialogMembers.cpp
    void OnClanMemberTouched(const CrusadeTopAllianceMember& member, const engine::Vec2& place);
    void Forget(const std::string& userId);

    int numberOfCellsInTableView(engine::TableView* table) override;
    engine::Size cellSizeForTable(engine::TableView* table) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void tableCellTouched(engine::TableView* table, engine::TableCell* cell, engine::Touch* touch) override;

    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnJoin);
    CCB_BUTTON(OnSearch);
    CCB_BUTTON(OnBack);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelTime);
    CCB_MEMBER(label::BLLabel, m_labelHint);
    CCB_MEMBER(engine::Label, m_labelCol1);
    CCB_MEMBER(engine::Label, m_labelClanPlace);
    CCB_MEMBER(engine::Label, m_labelClanScore);
    CCB_MEMBER(engine::Node, m_nodeMyItem);
    CCB_MEMBER(engine::Node, m_nodeForClanIcon);
    CCB_MEMBER(engine::Node, m_nodeForSkull);
    CCB_MEMBER(engine::Node, m_nodeForKey);
    CCB_MEMBER(engine::Node, m_nodePopups);
    CCB_MEMBER(engine::ControlButton, m_button_OnJoin);
    CCB_MEMBER(engine::ControlButton, m_button_OnSearch);
    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(RSX::StateNode, m_stateNode);
    CCB_MEMBER(RSX::StateNode, m_stateNodeRank); // of the clan whose page is open

    bool m_isResult = false;
    bool m_isTopReceived = false;
    bool m_isMyClan = false;                          // whose page is open
    std::optional<CrusadeTopAllianceData> m_alliance; // whose page is open, once its members are known
    float m_rankingOffset = 0;                        // where the player left the ranking
    CrusadeTourneyItem* m_myItem = nullptr;           // a child, or null
    SafeSignal<> m_highlightSignal;
    TapArea m_myTap;
    CrusadeHints m_hints;
    ScopedConnection m_topConnection;
    ScopedConnection m_allianceConnection;
};
