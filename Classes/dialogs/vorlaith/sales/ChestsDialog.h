#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/sales/ChestsDialogItem.h"
#include "game_logic/economy/CloverKind.h"

#include <array>

/// Presents a clover as a choice of three chests: whichever the player takes holds its bonus. It gives nothing itself,
/// and leads to where the clover is used.
class ChestsDialog final : public CCBDialog
{
public:
    enum class Mode
    {
        Standing,
        Dropping
    };

    /// Opens the choice for the clover of the store (Billing) or that of the newbie (NewbieBilling).
    static ChestsDialog* ShowDialog(CloverKind kind, Mode mode);

    void onTouchEnded(engine::Touch* touch, engine::Event*) override;

private:
    void AddTouchDelegate() override { AddTargetedDelegate(this); }
    void SetClover(CloverKind kind);
    void SetMode(Mode mode);
    std::array<ChestsDialogItem*, 3> GetChests() const;
    void OpenChests(ChestsDialogItem& chosen);

    CCB_BUTTON(OnUse);
    CCB_MEMBER(engine::Label, m_labelTerms);
    CCB_MEMBER(engine::Node, m_nodeUseButton);
    CCB_MEMBER(engine::Label, m_labelUse);
    CCB_MEMBER(engine::Node, m_nodeChests);
    CCB_MEMBER(ChestsDialogItem, m_chest1);
    CCB_MEMBER(ChestsDialogItem, m_chest2);
    CCB_MEMBER(ChestsDialogItem, m_chest3);

    CloverKind m_cloverKind = CloverKind::Billing;
    bool m_opened = false;
};
