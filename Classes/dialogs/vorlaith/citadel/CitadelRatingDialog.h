#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/Signals.h"
#include "game_logic/leagues/CitadelTournamentManager.h"

class CitadelClanRatingTab;
class CitadelRatingTab;
class CitadelTabControl;

/// How a tournament stands: all clans, and the members of the player's own. Of a finished one only the clans.
class CitadelRatingDialog final : public CCBDialog
{
public:
    using Notice = CitadelTournamentManager::Notice;

    /// Shows the finished tournament that the notice tells of.
    void SetNotice(const Notice& notice);

protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    enum class Tab : int
    {
        Clan,
        Tournament
    };

    void SelectTab(Tab tab);
    CitadelRatingTab* TakeTournamentTab();
    CitadelClanRatingTab* TakeClanTab();
    void ShowClanTab();
    void UpdateClanInfo();
    void TryShowNoticeHead();
    void ShowHead(const std::string& icon, const std::string& title, int64_t place, int64_t stars);

    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::Node, m_nodeCitadelTab);
    CCB_MEMBER(engine::ControlButton, m_closeButton);
    CCB_MEMBER(engine::Node, m_nodeNoticeTitle);
    CCB_MEMBER(engine::Label, m_labelNoticeTitle);
    CCB_MEMBER(engine::Node, m_nodeHead);
    CCB_MEMBER(engine::Node, m_nodeClanStars);
    CCB_MEMBER(engine::Label, m_labelClanName);
    CCB_MEMBER(engine::Sprite, m_spriteIcon);
    CCB_MEMBER(engine::Label, m_labelParticipants);
    CCB_MEMBER(engine::Label, m_labelPlace);
    CCB_MEMBER(engine::Label, m_labelStars);
    CCB_MEMBER(engine::Label, m_labelStarsCount);
    CCB_MEMBER(engine::NineSlice, m_spriteFrame);

    CitadelTabControl* m_tabControl = nullptr; // stands in its node
    // Made when they are first shown; children of m_nodeContent.
    CitadelRatingTab* m_tournamentTab = nullptr;
    CitadelClanRatingTab* m_clanTab = nullptr;
    ScopedConnection m_ratingConnection;
};
