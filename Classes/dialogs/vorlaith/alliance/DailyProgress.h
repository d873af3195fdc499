#pragma once

#include "common/ccb/CCBElement.h"

class ScissorNode;

/// One chest of the clan's daily quest, on a bar that the clan's stars fill.
class DailyProgress final : public CCBLayer
{
public:
    /// The stars of a full bar. Below 1 it stays empty.
    void SetMax(int stars) { m_max = stars; }
    /// The chests are counted from 1; the later ones stand higher. An epic one is there for a day only.
    void SetReward(int number, bool epic);
    /// An active bar opens its chest when it is full.
    void SetActive(bool active) { m_active = active; }
    void SetProgressInstant(int stars);
    void SetProgress(int stars);
    /// Seconds that the bar takes to fill after SetProgress.
    float GetFillTime() const { return m_fillTime; }

private:
    void OnLoaded() override;
    void ShowFill(float part);
    void ShowStars(int stars);
    void ShowChest(bool big);
    void OnFull();

    CCB_MEMBER(engine::Label, m_labelStars);
    CCB_MEMBER(engine::Label, m_labelReward);
    CCB_MEMBER(engine::Sprite, m_spriteRewardSplash);
    CCB_MEMBER(engine::Label, m_labelEpic);
    CCB_MEMBER(engine::Node, m_nodeEpic);
    CCB_MEMBER(engine::Node, m_nodeArtHolder);
    CCB_MEMBER(engine::Node, m_nodeStars);
    CCB_MEMBER(engine::Sprite, m_spriteStar);
    CCB_MEMBER(engine::NineSlice, m_spriteBack);
    CCB_MEMBER(engine::NineSlice, m_spriteBackEpic);
    CCB_MEMBER(engine::NineSlice, m_spriteFill);
    CCB_MEMBER(engine::NineSlice, m_spriteSpark);

    ScissorNode* m_fillClip = nullptr; // shows the lower part of the filling
    engine::Sprite* m_chestSprite = nullptr;
    int m_number = 0;
    int m_max = 0;
    int m_progress = 0;
    float m_fillTime = 1;
    bool m_active = false;
};
