#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/leagues/CitadelTournamentManager.h"

/// Tells how a tournament of the citadel has ended for the player. The window builds up in steps, to which overrides
/// add what is their own.
class CitadelTournamentEnd : public CCBLayer
{
public:
    using Notice = CitadelTournamentManager::Notice;

    /// Shows the letter's tournament, whose reward is collected with that. Null when there is none, or away from home.
    static CitadelTournamentEnd* ShowNoticeDialog(const std::string& noticeId);
    /// Only makes the window, for the newest letter; null when there is none.
    static CitadelTournamentEnd* ShowDialog();

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;

    virtual void SetNotice(const Notice& notice) { m_notice = notice; }
    /// Shows the content in so many seconds, and then the box with the text.
    virtual void ShowContent(float duration);
    virtual void ShowClose();

    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::NineSlice, m_spriteBg);
    CCB_MEMBER(engine::Label, m_labelButtonRating);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::Label, m_labelText);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::ControlButton, m_buttonRating);
    CCB_MEMBER(engine::ControlButton, m_buttonReward);

    Notice m_notice;
    bool m_ratingLocked = true;

private:
    static CitadelTournamentEnd* CreateDialog(const Notice& notice);
    void ShowBox();
    void ShowButtons(float delay);

    CCB_BUTTON(OnRating);
    CCB_BUTTON(OnButton);
    CCB_BUTTON(OnClose);

    float m_boxHeight = 0;
    float m_buttonsY = 0;
    bool m_closeAllowed = false;
};

/// The end of a tournament that brings the player no reward.
class CitadelTournamentEndBad final : public CitadelTournamentEnd
{
protected:
    void OnAdded() override;
    void SetNotice(const Notice& notice) override;
    void ShowContent(float duration) override;

private:
    CCB_MEMBER(engine::Node, m_nodeForImage);
};

/// The clan has won, and the player with it. He leaves by taking the reward.
class CitadelTournamentEndReward final : public CitadelTournamentEnd
{
protected:
    void OnAdded() override;
    void SetNotice(const Notice& notice) override;
    void ShowContent(float duration) override;
    void ShowClose() override {}

private:
    class CitadelTournamentEndRewardItem* AddItem();

    CCB_MEMBER(engine::Node, m_nodeStartPos);
    CCB_MEMBER(engine::Node, m_nodeDestPos);
    CCB_MEMBER(engine::Node, m_nodeRewards);

    std::vector<engine::Node*> m_items; // children of m_nodeRewards
};

/// A prize and its amount.
class CitadelTournamentEndRewardItem final : public CCBNode
{
public:
    void SetReward(const std::string& asset, const CostPair& reward);
    void SetOldStyleArtefact(int artefactId);

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeAmount);
};
