/*
 * Declares a card for one village and the window that holds two of them. A card doesn't know the
 * other one: it reports a press through its callback, and the window answers by calling Select on
 * both. The window keeps village, callback and card together in a Choice, found by its Side.
 */
#pragma once

#include "account/Account.h"
#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

#include <array>
#include <functional>
#include <string>

/// One village that the player may choose.
class VillageSyncDialogItem final : public CCBNode
{
public:
    /// Null when there is no model for it.
    static VillageSyncDialogItem* Create(const VillageSyncData& village, std::function<void()> onSelect);

    // Plays an animation at each call, even when the value stays the same.
    void Select(bool selected);
    bool isSelected() const { return m_isSelected; }

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnSelect);

    CCB_MEMBER(RSX::MultiStateNode, m_innerFrame);
    CCB_MEMBER(label::BLLabel, m_labelCaption);
    CCB_MEMBER(label::BLLabel, m_labelLevel);
    CCB_MEMBER(label::BLLabel, m_labelThLevel);
    CCB_MEMBER(label::BLLabel, m_labelRubies);
    CCB_MEMBER(label::BLLabel, m_labelSelected);
    CCB_MEMBER(engine::ControlButton, m_button_OnSelect);
    CCB_MEMBER(label::BLLabel, m_labelButtonText);
    CCB_MEMBER(label::BLLabel, m_labelDebug);

    std::function<void()> m_onSelect;
    bool m_isSelected = false;
};

/// Two accounts lead to two villages: the player says which one to keep. Nothing else closes the window.
class VillageSyncDialog final : public CCBDialog
{
public:
    /// Null when there is no model for it.
    static VillageSyncDialog* Create(const VillageSyncData& left, const VillageSyncData& right,
                                     std::function<void()> keepLeft, std::function<void()> keepRight);

    // Left empty so that the back key can't close the window without a choice.
    void onKeyBackPressed() override {}
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;

protected:
    void OnLoaded() override;
    void OnAdded() override;
    // Brings touches to onTouchEnded, so a tap anywhere on a card counts, not just one on its
    // button.
    void AddTouchDelegate() override { AddTargetedDelegate(this); }

private:
    enum Side
    {
        Left,
        Right,
        // Nothing chosen yet. Its value is 2, one past the end of m_choices, so check for it
        // before indexing.
        None
    };

    struct Choice
    {
        VillageSyncData village;
        // May be empty; confirming then closes the window without a statistic.
        std::function<void()> keep;
        VillageSyncDialogItem* item = nullptr; // a child of this window
    };

    CCB_BUTTON(onSelect);

    void AddItem(Side side, engine::Node* place);
    void Choose(Side side);
    void ShowWarning(const std::string& lostVillage);
    void SendStat(const char* event, const std::string& chosen);

    CCB_MEMBER(RSX::MultiStateNode, m_innerFrame);
    CCB_MEMBER(engine::Sprite, m_bgSprite);
    CCB_MEMBER(engine::Node, m_nodeVillage1);
    CCB_MEMBER(engine::Node, m_nodeVillage2);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelSelect);
    CCB_MEMBER(label::BLLabel, m_labelWarning);
    CCB_MEMBER(engine::ControlButton, m_button_onSelect);
    CCB_MEMBER(label::BLLabel, m_labelButtonContinue);
    CCB_MEMBER(RSX::StateNode, m_warning_content);

    std::array<Choice, 2> m_choices;
    Side m_selection = None;
    // Waits for the old warning to be hidden. Its function uses the window, so it is a member and
    // ends with it.
    ScopedConnection m_warningHidden;
};
