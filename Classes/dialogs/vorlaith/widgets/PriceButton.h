#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/economy/Gift.h"

#include <functional>
#include <string>

/// A button that says what it does and, below, what that costs. Layouts hold it as `PriceButton:.buy`:
///
///     CCB_MEMBER(PriceButton, m_buy);
///     m_buy->Set(tr("T_BUY"), price, [this] { ... });
class PriceButton final : public CCBNode
{
public:
    /// What the player lacks is red. Without a price the verb stands alone.
    void Set(const std::string& verb, const ResourceMap& price, std::function<void()> press);
    /// An item is the price.
    void Set(const std::string& verb, int consumableId, std::function<void()> press);
    /// Off while an answer is awaited, so that nothing is paid twice.
    void SetEnabled(bool enabled) { m_button->setEnabled(enabled); }

private:
    void SetVerb(const std::string& verb, bool isFree, std::function<void()> press);

    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::ControlButton, m_button);
    CCB_MEMBER(engine::Node, m_nodePriced);
    CCB_MEMBER(engine::Label, m_labelVerb);
    CCB_MEMBER(engine::Node, m_nodeForCost);
    CCB_MEMBER(engine::Label, m_labelFree);

    std::function<void()> m_press;
};

/// Fills a node with a price in one row, as buttons show it.
void ShowPrice(engine::Node* node, const ResourceMap& price);
/// The same with the picture of an item.
void ShowPrice(engine::Node* node, int consumableId);
