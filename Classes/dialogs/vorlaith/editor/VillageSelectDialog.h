#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/editor/VillageSelectItem.h"
#include "game_logic/village/editor/TownEditManager.h"

#include <array>

/// The first three saved layouts of the village. The player picks one, to use it or to edit it.
class VillageSelectDialog final : public CCBDialog
{
public:
    /// Opens the window. Null anywhere but at home, and when it is the current window already.
    static VillageSelectDialog* ShowDialog();

protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    struct Slot
    {
        engine::ControlButton* button;
        VillageSelectItem* item;
    };

    CCB_BUTTON(OnSelect);
    CCB_BUTTON(OnEdit);
    CCB_BUTTON(OnSelect1);
    CCB_BUTTON(OnSelect2);
    CCB_BUTTON(OnSelect3);

    std::array<Slot, 3> GetSlots() const;
    void FillVillages();
    void OnSlotPressed(size_t index);
    void Pick(size_t index);
    /// Null when no layout is picked.
    const TownEditManager::VillageInfo* GetPicked() const;

    CCB_MEMBER(engine::Label, m_labelActive);
    CCB_MEMBER(engine::Label, m_labelLoading);
    CCB_MEMBER(engine::ControlButton, m_buttonEdit);
    CCB_MEMBER(engine::ControlButton, m_buttonSelect);
    CCB_MEMBER(engine::ControlButton, m_button1);
    CCB_MEMBER(engine::ControlButton, m_button2);
    CCB_MEMBER(engine::ControlButton, m_button3);
    CCB_MEMBER(VillageSelectItem, m_villageItem1);
    CCB_MEMBER(VillageSelectItem, m_villageItem2);
    CCB_MEMBER(VillageSelectItem, m_villageItem3);

    size_t m_picked = SIZE_MAX;
    ScopedConnection m_gotVillages; // until the slots are filled
};
