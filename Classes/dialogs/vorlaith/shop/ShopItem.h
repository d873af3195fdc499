#pragma once

#include "dialogs/vorlaith/shop/ShopDialogTabElement.h"
#include "game_logic/Tutor/IGuiElement.h"

namespace Lib::Buildings
{
struct Info;
struct Level;
} // namespace Lib::Buildings

/// What all cards of buildings share. A tap sends the building to a free place in the village; nothing is checked or
/// paid until the player has placed it.
class BuildingCard : public ShopDialogTabElement, public IGuiElement
{
public:
    /// Nothing happens for null.
    void SetBuilding(const Lib::Buildings::Info* building);
    bool IsBuilder() const override { return m_builder; }
    /// Takes the building off sale for good. Does nothing for true.
    void SetEnabled(bool enabled) override;

protected:
    /// Null when there is no such building type, or no layout.
    template <class Card>
    static Card* Make(const char* layout, int typeId);

    void OnLoaded() override;
    ShopTab GetTab() const override;
    void OnTap() override;
    /// Fills in the price, or why there is none. The level is the first; it may be missing.
    virtual void ShowTerms(const Lib::Buildings::Level* level, int count, int limit) = 0;
    virtual bool IsOnSale() const { return false; }
    virtual void OnFlight() {}

private:
    void RenderDisabled();
    void UpdateMarkerNew();
    void Build();
    void FlyToCell(const engine::Vec2& cell);
    void FadeForLackOfRoom();

    CCB_MEMBER(engine::Label, m_labelLimit);
    CCB_MEMBER(engine::Label, m_labelLimitCaption);
    CCB_MEMBER(engine::Label, m_labelTime);
    CCB_MEMBER(engine::Label, m_labelTimeCaption);
    CCB_MEMBER(engine::Label, m_labelNew); // its parent is the marker
    CCB_MEMBER(engine::Node, m_nodeTime);
    CCB_MEMBER(engine::Node, m_nodeCount);

    engine::Node* m_view = nullptr; // stands in the art holder
    bool m_builder = false;
    ResourceMap m_shownCost;
};

/// A building at its usual price.
class ShopItem : public BuildingCard
{
public:
    static ShopItem* CreateAndFill(int typeId);

    /// Whether the player has won the building, and only has to place it.
    bool IsFree() const override { return m_free; }
    /// Draws the player's eye to the card.
    void Blink();
    void onClick(engine::Touch* touch) override;

protected:
    void OnTap() override;
    void ShowTerms(const Lib::Buildings::Level* level, int count, int limit) override;
    void OnFlight() override;

private:
    void ShowRemark(const std::string& text);

    CCB_MEMBER(engine::Label, m_labelRequirement);
    CCB_MEMBER(engine::NineSlice, m_spriteHighlight);

    bool m_free = false;
    bool m_costBoosted = false;
};

/// The present of a seasonal event, on sale until that ends.
class GiftBuildingShopItem final : public ShopItem
{
public:
    /// Null also while no event offers a present.
    static GiftBuildingShopItem* CreateAndFill(int typeId);

protected:
    void OnStarted() override;

private:
    void SetDueDate(int64_t dueDate);

    CCB_MEMBER(engine::Node, m_nodeDueDate);
    CCB_MEMBER(engine::Label, m_labelDueDate);
    CCB_MEMBER(engine::Label, m_labelDueDateCaption);
    CCB_MEMBER(engine::Node, m_nodeLootbox);
};

/// A builder's house during a sale. When that ends, the card asks for a plain one and gives way to it.
class ShopItemAction final : public BuildingCard
{
public:
    static ShopItemAction* CreateAndFill(int typeId);

protected:
    void ShowTerms(const Lib::Buildings::Level* level, int count, int limit) override;
    bool IsOnSale() const override { return true; }

private:
    void UpdateTimer();
    void EndSale();

    CCB_MEMBER(engine::Label, m_labelPrice);
    CCB_MEMBER(engine::Sprite, m_spriteRuby);
    CCB_MEMBER(engine::Label, m_labelPriceOld);
    CCB_MEMBER(engine::Label, m_labelTimeLeft);
    CCB_MEMBER(engine::Label, m_labelDiscountText);
    CCB_MEMBER(engine::Label, m_labelDiscountPercent);
    CCB_MEMBER(engine::Node, m_nodeDiscount);
    CCB_MEMBER(engine::Node, m_nodePriceOld);
    CCB_MEMBER(engine::Node, m_nodeLot);
    CCB_MEMBER(engine::Node, m_spriteSplash);
};
