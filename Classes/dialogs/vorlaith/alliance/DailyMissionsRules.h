#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/Signals.h"
#include "dialogs/vorlaith/tutorial/AdviserDialog.h"

/// How the clan's daily quest goes, in three pages.
class DailyMissionsRules final : public CCBDialog
{
public:
    /// Null anywhere but at home, and when it is the current window already.
    static DailyMissionsRules* ShowDialog();

private:
    CCB_BUTTON(OnFirst);
    CCB_BUTTON(OnSecond);
    CCB_BUTTON(OnThird);
    CCB_BUTTON(OnTreasury);

    void OnLoaded() override;
    /// Shows one of the three pages, counted from 1.
    void Activate(int page);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelTreasury);
    CCB_MEMBER(engine::Label, m_label1);
    CCB_MEMBER(engine::Label, m_label2);
    CCB_MEMBER(engine::Label, m_label3);

    engine::Color3B m_activeColor; // of the numbers, as the layout has them
    engine::Color3B m_passiveColor;
};

/// Tells of the quest at the start of the game, and leads to it.
class DailyMissionsPromo final : public CCBLayer
{
private:
    void OnLoaded() override;
    void OnButton();

    CCB_MEMBER(tutor::AdviserDialog, m_adviser);
    ScopedConnection m_buttonClicked;
};
