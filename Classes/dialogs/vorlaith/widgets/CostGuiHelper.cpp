/*
 * Turns a price into pairs of icon and amount and arranges them in a node. CreatePairs picks the
 * source and makes the pairs, then LayOut puts them in place of the target's children, packed or
 * spread. The public layout operations ask CanLayOut first; when it refuses, they return an empty
 * list and leave the node as it was. Pairs are scaled by the inverse of m_parentScale, so under a
 * parent scaled to 0.5 they get 2.
 */
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"

#include "common/ccb/StackLayout.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "engine/render/Sprite.h"
#include "engine/text/Label.h"
#include "game_logic/controller/GameController.h"
#include "schemas/rewards_generated.h"
#include "utils/NumberFormat.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using engine::Node;
using Pairs = CostGuiHelper::Pairs;

const ResourceMap* PlayerResources()
{
    return &gc()->GetGameInfo().GetResources();
}

// Keeps the label's left edge in place, so that it doesn't run into the icon. With an anchor of
// 0.5 and a width going from 40 to 60, the label would spread 10 to each side; moving it right by
// 20 * 0.5 = 10 puts all the growth on the right.
void CostGuiHelper::CostGuiPair::SetText(const std::string& text)
{
    if (!m_label)
        return;
    const float before = m_label->boundingBox().width;
    m_label->setString(text);
    const float growth = m_label->boundingBox().width - before;
    m_label->setPositionX(m_label->position().x + growth * m_label->anchor().x);
    setContentSize({contentSize().width + growth, contentSize().height});
}

Pairs CostGuiHelper::CreateAndLayoutCostData() const
{
    if (!CanLayOut())
        return {};
    const Pairs pairs = CreatePairs();
    LayOut(*m_node, pairs, m_spacing);
    return pairs;
}

Pairs CostGuiHelper::CreateAndLayoutCostDataWithTime(int64_t seconds) const
{
    if (!CanLayOut())
        return {};
    const float scale = CalculateScale();
    Pairs pairs = CreatePairs();
    pairs.push_back(CreatePair(utils::image::CreateSpriteWithId("time_icon.png"),
                               CreateCostLabel(utils::timeFormat::formatTime(seconds), false), scale, -3 * scale));
    pairs.back()->m_amount = seconds;
    // The gap follows the pairs' scale: a spacing of 10 under a parent scaled to 0.5 becomes 20.
    // Fractions are cut off.
    LayOut(*m_node, pairs, int(float(m_spacing) * scale));
    return pairs;
}

Pairs CostGuiHelper::FitIntoNode() const
{
    if (!CanLayOut())
        return {};
    const Pairs pairs = CreatePairs();
    // The pairs go into a group of their own, so that shrinking them leaves the node's scale and
    // size alone. The group starts with the node's size because an adaptive layout spreads over
    // it.
    Node* group = Node::create();
    group->setContentSize(m_node->contentSize());
    LayOut(*group, pairs, m_spacing);

    const engine::Size &room = m_node->contentSize(), &needed = group->contentSize();
    // Without pairs the needed size may be zero, and a node without a size would shrink the group
    // to nothing. Otherwise the tighter side decides: 250 x 40 in a room of 200 x 40 gives 0.8.
    // The 1 keeps small prices from being enlarged.
    if (!pairs.empty() && room.width > 0 && room.height > 0)
        group->setScale(std::min({1.0f, room.width / needed.width, room.height / needed.height}));
    m_node->removeAllChildren();
    m_node->addChild(group);
    Layout::CenterInArea(group, room); // whatever the node's own scale is
    return pairs;
}

Pairs CostGuiHelper::CreatePairs() const
{
    Pairs pairs;
    const auto add = [&](int id, int64_t amount) { pairs.push_back(CreatePair(id, amount, CalculateScale())); };
    // A flat cost without an entry list counts as absent, and the next source gets its turn.
    if (m_flatCost && m_flatCost->entries())
    {
        for (const Lib::ResourceEntry* entry : *m_flatCost->entries())
            add(entry->id(), entry->amount());
    }
    else if (m_cost)
    {
        for (const auto& [id, amount] : *m_cost)
            add(id, amount);
    }
    else if (m_gifts)
    {
        QX_ASSERT(utils::gift::IsResourceOnly(m_gifts), "Cost shown for gift with non-resource item");
        for (const Gift& gift : *m_gifts)
            if (gift.type == Lib::RewardType::Resource)
                add(gift.id, gift.amount);
    }
    return pairs;
}

CostGuiHelper::CostGuiPair* CostGuiHelper::CreatePair(int resourceId, int64_t amount, float scale) const
{
    const auto makeIcon = m_spriteKind == Base  ? GetResourceSpriteBase
                          : m_spriteKind == New ? GetResourceSpriteNew
                                                : getResourceSprite;
    // Holding exactly the price is enough: only less than the amount gets the warning colour.
    const bool notEnough = m_available && utils::gift::GetResourceValue(*m_available, resourceId) < amount;
    // Amounts above the limit are shortened whatever m_formatter is; the limit itself still goes
    // through it.
    const std::string text = amount > CostPair::maxValue ? FormatShort(amount) : m_formatter(amount);

    CostGuiPair* pair = CreatePair(makeIcon(resourceId, m_spriteSize), CreateCostLabel(text, notEnough), scale, 0);
    pair->m_resourceId = resourceId;
    pair->m_amount = amount;
    return pair;
}

// A missing sprite or label is left out of the row, and the pair's size covers just what was
// added.
CostGuiHelper::CostGuiPair* CostGuiHelper::CreatePair(engine::Sprite* sprite, engine::Label* label, float scale,
                                                      float offset) const
{
    auto* pair = engine::make<CostGuiPair>();
    pair->m_sprite = sprite;
    pair->m_label = label;

    Layout::StackLayoutFree row;
    row.SetRegularOffset(offset, 0);
    row.SetFixedDimension(m_fixedDimension);
    const auto add = [&](Node* part, float partScale) {
        if (!part)
            return;
        part->setScale(partScale);
        pair->addChild(part);
        row.AddItem(part);
    };
    add(sprite, utils::GetResolutionScale() * scale);
    add(label, scale); // its font has the screen's scale already
    row.DoLayout();
    pair->setContentSize(row.GetSize());
    return pair;
}

engine::Label* CostGuiHelper::CreateCostLabel(const std::string& text, bool notEnough) const
{
    auto* label = engine::Label::createWithTTF("", m_font, m_fontSize * utils::GetResolutionScale());
    if (!label)
        return nullptr;
    UpdateLabel(label, text, m_labelConfig);
    label->setColor(notEnough ? m_notEnoughColor : m_textColor);
    return label;
}

// The node's size is an input when spreading and a result when packing. Spacing and alignment
// matter to the packed layout alone.
void CostGuiHelper::LayOut(Node& node, const Pairs& pairs, int spacing) const
{
    const auto run = [&](Layout::StackLayout& stack) {
        node.removeAllChildren();
        stack.SetDirection(m_horizontal ? Layout::Direction::Horizontal : Layout::Direction::Vertical);
        for (CostGuiPair* pair : pairs)
        {
            node.addChild(pair);
            stack.AddItem(pair);
        }
        stack.DoLayout();
    };
    if (m_adaptive)
    {
        Layout::StackLayoutAdaptive spread(node.contentSize());
        return run(spread);
    }
    Layout::StackLayoutFree packed;
    // The gap applies along the stacking direction: a spacing of 8 is (8, 0) in a row and (0, 8)
    // in a column.
    packed.SetRegularOffset(m_horizontal ? float(spacing) : 0, m_horizontal ? 0 : float(spacing));
    packed.SetAlign(m_align);
    run(packed);
    node.setContentSize(packed.GetSize());
}
