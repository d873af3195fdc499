#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/Signals.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "top_event/gifts/TopEventBigItem.h"

class UpgradeUnlockTooltip;

/// A letter that brings rewards. Its parts appear one after another; the player can leave once the titles are there.
class TopEventEndDialog final : public CCBDialog
{
public:
    // Null, and nothing shown, away from home and while there is one already.

    /// Shows how the last tournament has ended for the player, and collects its rewards.
    static TopEventEndDialog* ShowTournament();
    /// Shows a letter for gifts that the caller collects right after this; they appear when the server has told them.
    /// `key` names the letter's texts. The gifts are those of the mail with this id or, without one, of a building.
    static TopEventEndDialog* ShowGifts(const std::string& key, const std::string& messageId = {});

    void onKeyBackPressed() override;

private:
    static TopEventEndDialog* Create();
    CCB_BUTTON(OnRating);
    CCB_BUTTON(OnTake);

    void OnLoaded() override;
    void OnAdded() override;

    void SetTexts(const std::string& title, const std::string& secondTitle, const std::string& text);
    void HideRating();
    void OnGifts(const std::vector<Gift>& gifts);
    void ShowRewards();
    void AddTile(const Gift& gift);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelTitleSecond);
    CCB_MEMBER(engine::Label, m_labelPlace); // or the letter's text
    CCB_MEMBER(engine::NineSlice, m_bgSprite);
    CCB_MEMBER(engine::Node, m_nodeStartPos);
    CCB_MEMBER(engine::Node, m_nodeDestPos);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::ControlButton, m_buttonRating);
    CCB_MEMBER(engine::ControlButton, m_buttonTake);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(UpgradeUnlockTooltip, m_tooltip);

    std::vector<Gift> m_gifts;
    std::vector<TopEventRSXBigItem*> m_tiles; // children
    bool m_hasGifts = false;                  // the server has told them
    bool m_isReady = false;                   // to show the gifts
    NodeTouches m_touches;
    ConnectionContainer m_connections;
};
