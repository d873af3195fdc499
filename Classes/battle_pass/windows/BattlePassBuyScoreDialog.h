#pragma once

#include "battle_pass/windows/BattlePassParts.h"
#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"
#include "engine/render/ClippingRectNode.h"

/// Sells the points that the player lacks for the next station of the track.
class BattlePassBuyScoreDialog : public CCBDialog
{
public:
    /// Null away from home, and when one of either kind is on top already.
    static BattlePassBuyScoreDialog* Show();

protected:
    /// The piece of the track that the window shows, by the points of its stations.
    struct Path
    {
        int previous = 0; // 0: none before the target
        int target = 0;   // 0: none is left
        bool isLast = false;
    };

    void OnLoaded() override;
    void OnStarted() override { ShowNextStation(); }
    void AddTouchDelegate() override { AddDelegateWithClose(m_spriteContentSize.GetNode(), false, 10); }
    /// False in the last seconds of the event, and when the player can't pay. Then nothing is bought.
    bool Buy();
    virtual void Pay();

    /// The path to the first station that needs more than these points.
    static Path FindPath(int64_t points);
    void ShowNextStation();
    void ShowPath(const Path& path, int64_t points);
    /// The region of the bar's light piece, which the player is about to buy.
    engine::Rect GetLightRegion(int64_t points) const;

    CCB_MEMBER(engine::ControlButton, m_button_OnBuy);
    CCB_MEMBER(engine::Label, m_labelAmount1);
    CCB_MEMBER(engine::Label, m_labelAmount2);
    CCB_MEMBER(engine::NineSlice, m_spriteStationBg1);
    CCB_MEMBER(engine::ClippingRectNode, m_clippingNodeLightFiller);

    Path m_path;

private:
    CCB_BUTTON(OnBuy);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelGet);
    CCB_MEMBER(engine::Label, m_labelGetAmount);
    CCB_MEMBER(LinearLayoutNode, m_layoutGetScore);
    CCB_MEMBER(LinearLayoutNode, m_layoutCost);
    CCB_MEMBER(engine::Label, m_labelBuyCost);
    CCB_MEMBER(engine::NineSlice, m_spriteStationFillerBlue1);
    CCB_MEMBER(engine::NineSlice, m_spriteStationFillerBlue2);
    CCB_MEMBER(engine::NineSlice, m_spriteStationBg2);
    CCB_MEMBER(engine::NineSlice, m_spriteStationBgFull2);
    CCB_MEMBER(engine::NineSlice, m_spriteScaleBg);
    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::NineSlice, m_spriteContentSize);

    const battle_pass::Pictures m_pictures;
    int64_t m_eventEndAtLoad = 0;
    ScopedConnection m_dateConnection;
    ScopedConnection m_pointsConnection;
};

/// Sells points station by station: it stays open, and goes on to the next one after each purchase.
class BattlePassBuyScoreFastDialog final : public BattlePassBuyScoreDialog
{
public:
    static BattlePassBuyScoreFastDialog* Show();

private:
    void OnLoaded() override;
    void Pay() override;
    void ShiftForNextValue();
    void FillLightBar();
    void EndAnim();
    /// Adds a node for the time of the shift.
    void AddNext(engine::Node* node, float x);
    float StationDistance() const { return m_labelAmount2->positionX() - m_labelAmount1->positionX(); }

    CCB_MEMBER(engine::Label, m_labelBuyFast);
    CCB_MEMBER(engine::ClippingRectNode, m_clippingNodeProgress);
    CCB_MEMBER(engine::ClippingRectNode, m_clippingNodeBlueFiller);
    CCB_MEMBER(engine::Node, m_nodeMovingProgress);
    CCB_MEMBER(RSX::StateNode, m_stateNodeButton);

    std::vector<engine::Node*> m_animaTrash; // below the moving node
};
