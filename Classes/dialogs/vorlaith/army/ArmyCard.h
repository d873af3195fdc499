#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/army/ArmyParts.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/ui/TableView.h"

#include <algorithm>
#include <array>

// The wide tables of units and spells, in the army's window and in the forge's.

/// The base of a unit's or spell's card: a name, a picture with a lock, two texts, and a price that turns red while the
/// player can't pay it.
class ArmyCard : public CCBNode
{
public:
    /// Null without its model.
    template <class Card>
    static Card* Create()
    {
        return Dialogs().CreateFromModel<Card>("Dialogs/TwoArmies/ArmyItem.rsa", "ArmyItem", army_gui::c_sheet);
    }

protected:
    /// Overrides call it first.
    void OnStarted() override;

    /// A locked one is grey and pale.
    void ShowPicture(int typeId, bool isSpell, bool locked, bool grey = false);
    /// Shows a price, or nothing at all when it is empty.
    void ShowCost(const ResourceMap& cost);
    /// The card grows under a finger, and sinks back when that is gone.
    void ShowPressed(bool pressed);

    CCB_MEMBER(engine::ControlButton, m_button_OnInfo);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(label::BLLabel, m_labelLocked);
    CCB_MEMBER(label::BLLabel, m_labelLavel);

private:
    CCB_MEMBER(engine::Node, m_nodeParent);
    CCB_MEMBER(label::BLLabel, m_labelName);
    CCB_MEMBER(engine::Node, m_nodeCostHolder);
    CCB_MEMBER(engine::NineSlice, m_spriteCostShade);
    CCB_MEMBER(engine::Sprite, m_spriteLongLight);
    CCB_MEMBER(engine::Sprite, m_spriteLongShadow);
    CCB_MEMBER(engine::Sprite, m_spriteLocked);

    army_gui::CostColumn m_cost;
    ScopedConnection m_resourceConnection;
};

/// A table's cell: cards above each other.
template <class Card>
class CardColumn final : public engine::TableCell
{
public:
    static constexpr int c_rows = 2;
    static constexpr float c_gapAfterUnits = 20;
    using Cards = std::array<Card*, c_rows>; // children, from the top

    /// Gives a cell that the table has to spare, else a new one. Null without the cards' model.
    static CardColumn* Take(engine::TableView& table)
    {
        if (auto* used = dynamic_cast<CardColumn*>(table.dequeueCell()))
            return used;
        auto* cell = engine::make<CardColumn>();
        for (int row = 0; row < c_rows; ++row)
        {
            Card* card = cell->m_cards[size_t(row)] = ArmyCard::Create<Card>();
            if (!card)
                return nullptr;
            card->setScale(1); // the window has the screen's scale already
            const float below = card->contentSize().height * float(c_rows - 1 - row);
            card->setPosition(card->anchorInPoints() + engine::Vec2(0, below));
            cell->addChild(card);
        }
        return cell;
    }

    /// Zero without the cards' model.
    static engine::Size Measure()
    {
        const Card* card = ArmyCard::Create<Card>();
        return card ? engine::Size(card->contentSize().width, card->contentSize().height * c_rows) : engine::Size();
    }

    /// The width for each column: a few spread over the whole table, as far as they still look like one list.
    static float SpreadWidth(const engine::TableView& table, int columns, float width)
    {
        constexpr float c_mostAir = 1.35f;
        const float share = (table.viewSize().width - c_gapAfterUnits) / float(std::max(columns, 1));
        return std::clamp(share, width, c_mostAir * width);
    }
    /// The cards stand in the middle of a column of that width.
    void Spread(float width)
    {
        for (Card* card : m_cards)
            card->setPositionX(card->anchorInPoints().x + (width - card->contentSize().width) / 2);
    }

    const Cards& GetItems() const { return m_cards; }

private:
    Cards m_cards{};
};

namespace army_gui
{
struct Widening
{
    float growth = 0;    // layout units
    bool isWide = false; // the screen has room to spare beside the window

    engine::Size Grown(const engine::Size& size) const { return {size.width + growth, size.height}; }
    /// Moves nodes to the right by a share of the growth.
    void Move(float share, const auto&... members) const
    {
        (members->setPositionX(members->positionX() + share * growth), ...);
    }
};

/// Makes a model's window as wide as the screen allows, in its middle. The caller then moves the window's parts.
Widening WidenToScreen(CCBLayer& window);
/// Shows how much of a table is out of sight at one end: a shade that grows, and an arrow from half a column on.
void ShowScrollHint(engine::Node& shade, engine::Node& arrow, float hidden, float columnWidth);
} // namespace army_gui
