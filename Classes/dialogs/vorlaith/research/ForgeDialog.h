#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/research/ForgeDataSource.h"

class ResearchProgressNode;

/// The window of a building that researches: all that it can improve, and the research that runs in it.
class ForgeDialog final : public CCBDialog, public engine::TableDelegate
{
public:
    /// Opens the window in place of all others. Null, and nothing shown, without a building, away from home, or when it
    /// is open already.
    static ForgeDialog* ShowDialog(const GameBuilding* building);

    void scrollViewDidScroll(engine::ScrollView*) override;

protected:
    void AddTouchDelegate() override;

private:
    void FitToScreen();
    void SetBuilding(const GameBuilding& building);
    void Update();

    CCB_MEMBER(engine::Node, m_nodeForProgress);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelSelect);
    CCB_MEMBER(engine::Sprite, m_spriteScrollShadeRight);
    CCB_MEMBER(engine::Sprite, m_spriteScrollShadeLeft);
    CCB_MEMBER(engine::Sprite, m_spriteArrowRight);
    CCB_MEMBER(engine::Sprite, m_spriteArrowLeft);
    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::NineSlice, m_spriteScrollBg);
    CCB_MEMBER(engine::NineSlice, m_spriteBgOhra);
    CCB_MEMBER(engine::NineSlice, m_spriteBgBrown);
    CCB_MEMBER(engine::Sprite, m_spriteBgBlack);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);

    int m_buildingId = 0;
    bool m_isWide = false;
    ForgeDataSource m_dataSource;
    ResearchProgressNode* m_progressNode = nullptr; // a child of its node; null without its layout
    ScopedConnection m_buildingConnection;
    ConnectionContainer m_connections;
};
