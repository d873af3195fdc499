#pragma once

#include "dialogs/vorlaith/shop/ShopDialogTabElement.h"
#include "game_logic/economy/WantedContent.h"
#include "game_logic/gamelib/economy/ResourceLib.h"

/// The card of a pack of gold, food or sand: a tenth of what the stores hold, a half, or what fills them.
class ShopItemResources final : public ShopDialogTabElement
{
public:
    ShopItemResources() : ShopDialogTabElement(0.5f) {}

    void SetLot(const Lib::ResourcePack& pack);

    /// Whether the stores have room for it.
    static bool Fits(const Lib::ResourcePack& pack);
    /// How much the pack brings, by what the stores hold now.
    static int64_t GetLotResourceAmount(const Lib::ResourcePack& pack);
    static std::string GetTitleString(const Lib::ResourcePack& pack);
    static std::string GetResourceNameString(int resourceId);

protected:
    ShopTab GetTab() const override { return ShopTab::Resources; }
    void OnTap() override;

private:
    void Ask(int64_t amount, const StatManager::Parameters& lot);
    void Buy(int64_t amount);
    void OnDelivered();

    CCB_MEMBER(engine::Label, m_labelReward);
    CCB_MEMBER(engine::Label, m_labelRewardCaption);
    CCB_MEMBER(engine::Sprite, m_spriteRewardIcon);

    Lib::ResourcePack m_pack;
    WantedContentConsumer m_delivery;
};
