#pragma once

#include "common/ccb/CCBDialog.h"

class PveDialog2;

/// Where a battle is chosen: the campaign, a chapter at a time, and later the search for a player beside it.
class PvpPveDialog final : public CCBDialog
{
public:
    /// `source` tells analytics where the player came from.
    static void ShowDialog(const std::string& source);
    /// Whether the player has come far enough to be shown the battles against players.
    static bool IsFullMode();
    /// Tells analytics what the player did in this window or one of its parts.
    static void Report(const std::string& action, std::map<std::string, std::string> details = {});

    void onKeyBackPressed() override;

private:
    static void OpenStatistics(const std::string& source);

    void OnLoaded() override;
    void AddTouchDelegate() override;

    void ShowFirstPage();
    PveDialog2* AddPage(int page);
    void Slide(int step);
    void FadeArrows(float duration);
    void UpdateChapterProgress();

    CCB_BUTTON(OnLeft);
    CCB_BUTTON(OnRight);
    CCB_MEMBER(engine::Node, m_nodePve);
    CCB_MEMBER(engine::Node, m_nodePveHolder);
    CCB_MEMBER(engine::Node, m_nodePvpDialog);
    CCB_MEMBER(engine::Node, m_nodeLeft);
    CCB_MEMBER(engine::Node, m_nodeRight);
    CCB_MEMBER(engine::Label, m_labelMission);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::Sprite, m_spriteStar);
    CCB_MEMBER(engine::Sprite, m_spriteLeftBorder);
    CCB_MEMBER(engine::Sprite, m_spriteRightBorder);
    CCB_MEMBER(engine::NineSlice, m_spritePveBack);
    CCB_MEMBER(engine::ControlButton, m_closeButton);

    engine::Node* m_clip = nullptr; // holds the pages
    PveDialog2* m_page = nullptr;
    std::string m_focusId; // the mission that the player is pointed to
    bool m_isSliding = false;
};
