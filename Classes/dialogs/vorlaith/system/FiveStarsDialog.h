#pragma once

#include "common/ccb/CCBDialog.h"

#include <vector>

/// One of the five stars.
class FiveStarsItem final : public CCBNode
{
public:
    enum class Color : int
    {
        Gray,
        Red,
        Orange,
        Yellow
    };

    /// Stars that light up or go out bounce.
    void SetColor(Color color);

protected:
    void OnLoaded() override { SetColor(Color::Gray); }

private:
    CCB_MEMBER(engine::Sprite, m_spriteGrayStar);
    CCB_MEMBER(engine::Sprite, m_spriteRedStar);
    CCB_MEMBER(engine::Sprite, m_spriteOrangeStar);
    CCB_MEMBER(engine::Sprite, m_spriteYellowStar);

    Color m_color = Color::Gray;
};

/// Asks the player to rate the game. Good ratings lead on to the store.
class FiveStarsDialog final : public CCBDialog
{
public:
    /// Null, and nothing shown, away from home and while one is open.
    static FiveStarsDialog* ShowDialog();

    /// 1 to 5; 0 is none.
    void SetStars(int count);

    void onTouchMoved(engine::Touch* touch, engine::Event*) override { Rate(*touch); }
    void onTouchEnded(engine::Touch* touch, engine::Event*) override { Rate(*touch); }

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnOk);

    void Rate(const engine::Touch& touch);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Node, m_nodeStars);
    CCB_MEMBER(FiveStarsItem, m_star1);
    CCB_MEMBER(FiveStarsItem, m_star2);
    CCB_MEMBER(FiveStarsItem, m_star3);
    CCB_MEMBER(FiveStarsItem, m_star4);
    CCB_MEMBER(FiveStarsItem, m_star5);
    CCB_MEMBER(engine::ControlButton, m_buttonOk);
    CCB_MEMBER(engine::Label, m_labelOk);

    std::vector<FiveStarsItem*> m_stars; // from left to right
    int m_starCount = 0;
};
