#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/traps/ChargePages.h"
#include "game_logic/traps/TrapManager.h"

// The player's stock of charges.

class EmptyList;

/// Opens the stock, or, while there are no traps or no charges, the notice that leads to them.
void ShowCharges();

/// The charges in store. Some can be marked, and then destroyed to make room.
class ChargesInventoryDialog final : public CCBDialog
{
public:
    static ChargesInventoryDialog* ShowDialog();

private:
    void OnLoaded() override;
    void OnCloseInternal() override;
    void UpdateAmounts();
    void ShowWhetherEmpty(bool empty);
    void OnItemSignal(int chargeId, int count);
    int CountMarked() const;
    void ShowMarked();

    CCB_BUTTON(onLeft);
    CCB_BUTTON(onRight);
    CCB_BUTTON(onDismiss);
    CCB_BUTTON(onCancel);
    CCB_BUTTON(onDelete);
    CCB_BUTTON(onClose);

    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelFillTitle);
    CCB_MEMBER(engine::Label, m_labelFillAmount);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::ControlButton, m_button_onLeft);
    CCB_MEMBER(engine::ControlButton, m_button_onRight);
    CCB_MEMBER(engine::ControlButton, m_button_onDismiss);
    CCB_MEMBER(engine::Label, m_labelDismiss);
    CCB_MEMBER(engine::Node, m_nodeTwoButtons);
    CCB_MEMBER(engine::Label, m_labelCancel);
    CCB_MEMBER(engine::Label, m_labelDelete);

    engine::Size m_fullBar;
    TrapManager::Amounts m_marked; // none of them 0
    std::shared_ptr<const ChargeItem::Store> m_store;
    ChargePages m_pages;
    EmptyList* m_emptyNote = nullptr; // a child, once it was needed
    ScopedConnection m_amountConnection;
};

/// Says that there are no traps, or no charges, and leads to them.
class ChargesStubDialog final : public CCBDialog
{
public:
    /// Null when nothing is missing.
    static ChargesStubDialog* ShowDialog();

private:
    void OnLoaded() override;
    void OnCloseInternal() override;

    CCB_BUTTON(onAction);
    CCB_BUTTON(onClose);

    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelNothing);
    CCB_MEMBER(engine::Label, m_labelAction);

    bool m_hasTraps = false;
};
