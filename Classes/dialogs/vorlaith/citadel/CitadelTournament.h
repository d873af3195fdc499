/*
 * Declares a page that reads its numbers from the tournament manager and its prizes from the
 * running event. Loading sets what stays the same, adding sets the numbers and starts listening to
 * touches, and SetTournamentData can be called again at any time after loading to renew the
 * numbers.
 */
#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"

class Tooltip;

/// A page of the citadel's window: how the player's clan stands in the tournament, and what the first places give.
class CitadelTournament final : public CCBLayer
{
public:
    /// Shows the numbers as they are now.
    void SetTournamentData();

    // True only when a medal was hit; otherwise hides the tooltip and leaves the touch to others.
    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    // Takes an existing tooltip away before the key gets its usual meaning.
    void onKeyBackPressed() override;

protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    void ShowPrizes();
    // The key names the first line of the text; a second line is the same for all medals.
    void ShowTooltip(engine::Node* medal, const char* key);

    CCB_BUTTON(GoBattle);
    CCB_BUTTON(OnRating);
    CCB_MEMBER(engine::Label, m_labelClanPlace);
    CCB_MEMBER(engine::Label, m_labelClanTokens);
    CCB_MEMBER(engine::Label, m_labelYourTokens);
    CCB_MEMBER(engine::Label, m_labelCollect);
    CCB_MEMBER(engine::Label, m_labelCollected);
    CCB_MEMBER(engine::Label, m_labelCollectedByYou);
    CCB_MEMBER(engine::Label, m_labelMore);
    CCB_MEMBER(engine::Label, m_labelPlace);
    // The digits 1 to 3 in the names of words, ranges and reward nodes pair them into rows.
    CCB_MEMBER(engine::Label, m_labelPlaceText1);
    CCB_MEMBER(engine::Label, m_labelPlaceText2);
    CCB_MEMBER(engine::Label, m_labelPlaceText3);
    CCB_MEMBER(engine::Label, m_labelPlacesRange1);
    CCB_MEMBER(engine::Label, m_labelPlacesRange2);
    CCB_MEMBER(engine::Label, m_labelPlacesRange3);
    CCB_MEMBER(engine::Label, m_labelRating);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeAllStars);
    CCB_MEMBER(engine::Node, m_nodeArtifact1);
    CCB_MEMBER(engine::Node, m_nodeArtifact2);
    CCB_MEMBER(engine::Node, m_nodeArtifact3);
    CCB_MEMBER(engine::Node, m_nodeStarsInfo);
    CCB_MEMBER(engine::Node, m_nodeYourPlace);
    CCB_MEMBER(engine::Node, m_nodeYourStars);
    CCB_MEMBER(engine::Sprite, m_spriteClan);
    CCB_MEMBER(engine::Node, m_nodeRewardAmount1);
    CCB_MEMBER(engine::Node, m_nodeRewardAmount2);
    CCB_MEMBER(engine::Node, m_nodeRewardAmount3);
    // The medals that onTouchBegan tests, and the parents the tooltip moves between.
    CCB_MEMBER(engine::Node, m_nodeGold);
    CCB_MEMBER(engine::Node, m_nodeSilver);
    CCB_MEMBER(engine::Node, m_nodeBronze);
    CCB_MEMBER(engine::ControlButton, m_buttonRating);
    CCB_MEMBER(engine::ControlButton, m_buttonMove);

    engine::RefPtr<Tooltip> m_tooltip; // under the medal that was touched last
    // The callback holds this page, so the connection must not outlive it.
    ScopedConnection m_ratingCloseConnection;
};
