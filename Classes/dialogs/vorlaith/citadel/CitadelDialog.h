#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"
#include "game_logic/citadel/CitadelRatingUpdateHelper.h"
#include "game_logic/controller/ScheduleContainer.h"

#include <map>
#include <memory>

class CitadelTabControl;
class GuiOrientationAdapter;

/// The citadel's window, open while its event runs: the gates, and the tournament of the clans.
class CitadelDialog final : public CCBLayer
{
public:
    static constexpr int c_gatesTab = 1;
    static constexpr int c_tournamentTab = 2;

    CitadelDialog();
    ~CitadelDialog() override;

    /// Shows the citadel, or what stands in for it while it is closed or the castle too low. Without `push` the window
    /// is only made. Null when it is open already.
    static CCBLayer* ShowDialog(int tab = c_gatesTab, bool push = true);

    void onKeyBackPressed() override;

protected:
    void OnStarted() override;
    void OnAdded() override;
    void OnCloseInternal() override;

private:
    /// What can stand below the tabs: the gates, or for the tournament's tab one of the others.
    enum class Tabs : int
    {
        Gates,
        Tournament,
        NeedAlliance,
        FewMembers,
        FewStars,
        Loading,
        Prepare,
        WaitRewards,
        None
    };

    void SetTab(Tabs tab);
    engine::Node* CreateScreen(Tabs tab);
    engine::Node* CreateMessage(const std::string& text, const char* buttonKey);
    engine::Node* CreateLabel(const char* key) const;
    Tabs ChooseTournamentScreen() const;
    void SetTournamentData();
    bool GatesOpening() const;

    void CreateTabs();
    void ShowCountdown();
    void AlignCountdown();
    void MakeRoomForCountdown();
    void FitToScreen();
    void PrepareOrientationAdapter();

    CCB_BUTTON(OnClose);
    CCB_MEMBER(engine::Node, m_nodeTop);
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::Node, m_closeButton);
    CCB_MEMBER(engine::Node, m_nodeClose);
    CCB_MEMBER(engine::Node, m_nodeTimerContainer);
    CCB_MEMBER(engine::Node, m_nodeTimer);
    CCB_MEMBER(engine::Label, m_labelEnd);
    CCB_MEMBER(engine::Node, m_nodeTime);
    CCB_MEMBER(engine::Label, m_labelTime);
    CCB_MEMBER(engine::Sprite, m_spriteTime);
    CCB_MEMBER(engine::NineSlice, m_spriteFrame);
    CCB_MEMBER(engine::Sprite, m_spriteTop);
    CCB_MEMBER(engine::ColorLayer, m_layerRight);
    CCB_MEMBER(engine::ColorLayer, m_layerLeft);

    CitadelTabControl* m_tabControl = nullptr; // stands in m_nodeTop
    std::map<Tabs, engine::RefPtr<engine::Node>> m_tabScreens;
    Tabs m_tournamentTab = Tabs::None;
    Tabs m_currentTab = Tabs::None;
    int m_openTab = c_gatesTab;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;
    float m_frameScale = 1; // of the framed part to the screen
    ScopedConnection m_tournamentDataConnection;
    CitadelRatingUpdateHelper m_ratingUpdater;
    ScheduleContainer m_closeSchedule;
};
