#pragma once

#include "common/ccb/Layout.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/scene/Node.h"
#include "game_logic/economy/Gift.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

#include <functional>

/// Turns a price into icons with amounts. Name what differs from the defaults, and call one operation:
///
///     CostGuiHelper{.m_node = m_nodePrice.GetNode(), .m_cost = &cost, .m_available = PlayerResources()}.FitIntoNode();
struct CostGuiHelper
{
    /// An icon and its amount; either may be missing.
    class CostGuiPair final : public engine::Node
    {
    public:
        /// The pair grows or shrinks with it, to the right.
        void SetText(const std::string& text);

        int32_t m_resourceId = -1; // -1: a time
        int64_t m_amount = -1;
        engine::Sprite* m_sprite = nullptr; // a child, like the next
        engine::Label* m_label = nullptr;
    };
    using Pairs = std::vector<CostGuiPair*>;

    enum SpriteKind : int32_t
    {
        Classic,
        New,
        Base
    };

    static constexpr engine::Color3B c_costColorLight{254, 237, 189};

    SpriteKind m_spriteKind = Classic;
    engine::Node* m_node = nullptr; // where the pairs go
    // The first of these three that is there is shown.
    const Lib::Resources* m_flatCost = nullptr;
    const ResourceMap* m_cost = nullptr;
    const std::vector<Gift>* m_gifts = nullptr;
    ResourceSpriteSize m_spriteSize = ResourceSpriteSize::Small;
    engine::Color3B m_textColor = c_costColorLight;
    engine::Color3B m_notEnoughColor{c_labelColorRed.r, c_labelColorRed.g, c_labelColorRed.b};
    const ResourceMap* m_available = nullptr; // without it nothing is shown as lacking
    float m_fontSize = 22;                    // layout units
    std::function<std::string(int64_t)> m_formatter = FormatShort;
    bool m_adaptive = false; // spread over the node, which keeps its size; else the node takes that of the pairs
    int m_spacing = 0;       // pixels
    Layout::Align m_align = {};
    bool m_horizontal = true;
    LabelConfig m_labelConfig = LabelConfig();
    std::string m_font = c_labelFont;
    float m_parentScale = 1; // the pairs undo it
    int m_fixedDimension = 0;

    // These replace what the node held. Nothing happens without a node, or with gifts for the only source.

    Pairs CreateAndLayoutCostData() const;
    /// Shows the amounts, and at the end a clock with a duration.
    Pairs CreateAndLayoutCostDataWithTime(int64_t seconds) const;
    /// Shows the amounts in the middle of the node, which keeps its size. They are smaller when they need more room.
    Pairs FitIntoNode() const;

    // What these make has no parent yet.

    Pairs CreatePairs() const;
    CostGuiPair* CreatePair(int resourceId, int64_t amount, float scale) const;
    CostGuiPair* CreatePair(engine::Sprite* sprite, engine::Label* label, float scale, float offset) const;
    engine::Label* CreateCostLabel(const std::string& text, bool notEnough) const;
    float CalculateScale() const { return m_parentScale > 0 ? 1 / m_parentScale : 1; }

private:
    bool CanLayOut() const { return m_node && (m_flatCost || m_cost); }
    void LayOut(engine::Node& node, const Pairs& pairs, int spacing) const;
};

/// What the player holds now, for `m_available`.
const ResourceMap* PlayerResources();
