#pragma once

#include "battle_pass/windows/BattlePassRewardStation.h"

#include <map>

/// The reward track: a long strip of stations on a bar that the player's points fill.
class BattlePassRewardScroll final : public CCBNode
{
public:
    /// What is collected is shown on that node. Null without its model.
    static BattlePassRewardScroll* Create(engine::Node* animationParent);

    /// Plays what the player has gained since he last saw the track. False when that is nothing.
    bool AnimateProgress();
    /// The place on the strip of the last station that the player has reached.
    int GetCurrentOffset() const { return m_currentOffset; }
    /// Null beside the rewards.
    IBPPopupHighlight* GetItemFromTouch(const engine::Touch* touch) const;

    void SetParalaxOffset(float offset);
    /// Rewards are made when they first come into view, and only what is in view is drawn.
    void SetVisiblePart(float left, float right);

private:
    struct Station
    {
        BattlePassRewardStation* node; // children, as the label's holder
        engine::Node* label;
    };

    /// The piece of the track that leads to a station; to none behind the last one.
    struct Segment
    {
        BattlePassRewardStation* previous = nullptr;
        BattlePassRewardStation* next = nullptr;
    };

    void OnLoaded() override;
    void BuildStations();
    void Register(const BattlePassRewardStation& station);
    void BuildScenery(float length);
    float PlaceDecor(const char* clip, engine::Node& holder, float x);

    Segment FindSegment(int points) const;
    float PlaceOf(int points) const;
    void ShowProgress();
    void UpdateResources(int resourceId);
    void OnLotFarmed(int lotId, const GiftReward& reward);
    void UpdateFarmedReward();

    CCB_BUTTON(OnPlus);
    CCB_MEMBER(engine::ControlButton, m_button_OnPlus);
    CCB_MEMBER(engine::Node, m_nodeForBgDecor);
    CCB_MEMBER(engine::Node, m_nodeForRewardStation);
    CCB_MEMBER(engine::Node, m_nodeForBg);
    CCB_MEMBER(engine::Node, m_nodeLootbox);
    CCB_MEMBER(Scale9SpriteSmallSizeFix, m_spriteScoreFiller);
    CCB_MEMBER(engine::NineSlice, m_spriteScoreBg);

    const battle_pass::Pictures m_pictures;
    int m_currentOffset = 0;
    int m_shownPoints = 0; // never lowered
    std::vector<Station> m_stations;
    std::map<int, BattlePassRewardItem*> m_items; // those made so far, by shop lot
    engine::RefPtr<engine::Node> m_animationParent;
    ConnectionContainer m_connections;
};
