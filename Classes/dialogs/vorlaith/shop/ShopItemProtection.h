#pragma once

#include "dialogs/vorlaith/shop/ShopDialogTabElement.h"

struct Protection;

/// The card of a shield. It is locked while the cooldown of its kind runs.
class ShopItemProtection final : public ShopDialogTabElement
{
public:
    void SetLot(const Protection& shield);
    /// Empty for an unknown kind.
    static std::string GetTitleString(int typeId);

protected:
    ShopTab GetTab() const override { return ShopTab::Shields; }
    void OnTap() override;

private:
    void UpdateCooldown();
    void Buy(const StatManager::Parameters& lot);

    CCB_MEMBER(engine::Label, m_labelTime);
    CCB_MEMBER(engine::Label, m_labelCooldown);
    CCB_MEMBER(engine::Label, m_labelCDCaption);
    CCB_MEMBER(engine::Node, m_nodeCooldown);

    int64_t m_duration = 0; // seconds
    CostPair m_cost;
};
