/*
 * Draws the bars for banked resources and for time bonuses. The base class turns shares of the bar
 * into places and owns the filling, the shade and the marks, while the two derived classes work
 * out which marks and values to show. Their SetData sets the icon, drops the old marks, adds new
 * ones for the levels, and then sets the shade, the filling and the text. It can be called again
 * at any time, because the marks are remembered in m_marks for removal.
 */
#include "battle_pass/windows/BattlePassProgress.h"

#include "battle_pass/BattlePassLib.h"
#include "battle_pass/windows/BattlePassPopup.h"
#include "battle_pass/windows/BattlePassRewardStation.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

#include "schemas/battlePass_generated.h"

#include <cmath>

using namespace battle_pass;
using engine::Node;
using engine::Vec2;

CCB_CLASS(BattlePassProgressBank);
CCB_CLASS(BattlePassProgressBoost);

namespace
{
constexpr engine::Color4B c_brightText{238, 252, 46, 255};
const LabelConfig c_markText(engine::Color4B{84, 44, 1, 255});

engine::Label* MakeMarkText(const std::string& text, float size, const engine::Color4B& color, bool grey)
{
    engine::Label* label = MakeText(text, size, c_markText);
    label->setTextColor(color);
    if (grey)
        MakeGrey(*label);
    return label;
}
} // namespace

int GetSavedPercent(float multiplier)
{
    // Rounds before it subtracts, so a product like 84.99999 counts as 85 and gives 15, not 16. A
    // multiplier above 1 gives a negative result.
    return 100 - int(std::lround(multiplier * 100));
}

float BattlePassProgressBase::PlaceOf(float share) const
{
    return m_nodeProgressSize->positionX() + m_nodeProgressSize->contentSize().width * share;
}

void BattlePassProgressBase::SetProgressValue(int64_t value, int64_t max, float scale)
{
    const float whole = m_nodeProgressSize->contentSize().width;
    // A value that has reached `max` counts as full, which also keeps 0 of 0 from dividing by
    // zero. For a bar of 400, scale 0.5 and 30 of 60, the width is 100.
    const float width = whole * scale * (value < max ? float(value) / float(max) : 1);
    Scale9SpriteSmallSizeFix& filler = *m_spriteProgressFiller;
    const float border = filler.insetLeft();
    // A filling narrower than its left inset has no room for that border, so it is hidden.
    filler.setVisible(width >= border);
    filler.setPreferredSize({width, filler.contentSize().height});
    // True when less than one border's width of the bar is left: with a border of 10, 395 of 400
    // counts as the end.
    ShowBarEnd(filler, whole - width < border);

    constexpr float c_rim = 7;
    const float edge = filler.positionX() + width;
    const float left = m_spriteProgressBg->positionX() + c_rim;
    // Hidden for an empty and for a full value, thus also when a caller passes the same number as
    // value and `max`.
    m_spriteProgressEdge->setVisible(value > 0 && value < max);
    // The inner max keeps the upper bound from falling below the lower one on a very short bar,
    // which std::clamp doesn't allow.
    m_spriteProgressEdge->setPositionX(
        std::clamp(edge, left, std::max(left, left + m_spriteProgressBg->contentSize().width - 2 * c_rim)));
}

void BattlePassProgressBase::SetIcon(const std::string& picture, bool grey)
{
    engine::Sprite* icon = utils::image::CreateSpriteWithId(picture);
    if (icon && grey)
        MakeGrey(*icon);
    InstallSprite(m_nodeForIcon.GetNode(), icon);
}

void BattlePassProgressBase::SetOhraShadeVisible(bool visible, bool striped, float x)
{
    m_spriteLockedOhra->setVisible(visible);
    m_nodeForStripes->setVisible(visible && striped);
    if (!visible)
        return;
    constexpr float c_rim = 3;
    // From `x` to the background's right edge, less the rim: a background at 10 that is 400 wide,
    // with `x` at 207, leaves 200.
    const float width = m_spriteProgressBg->positionX() + m_spriteProgressBg->contentSize().width - c_rim - x;
    m_spriteLockedOhra->setPositionX(x);
    // The shade is stretched by its scale, while the stripes below are tiled, so their pattern
    // keeps its size.
    m_spriteLockedOhra->setScaleX(width / m_spriteLockedOhra->contentSize().width);
    if (!striped)
        return;
    m_nodeForStripes->setPositionX(x);
    // Made at the first striped call and then reused. If the picture can't be loaded, the next
    // such call tries again.
    if (!m_strokeTile)
    {
        m_strokeTile = TileSprite::CreateWithName("BattlePass/BattlePassBankContent/strokeTile.png");
        if (!m_strokeTile)
            return;
        m_strokeTile->setAnchor({0, 0});
        m_nodeForStripes->addChild(m_strokeTile.get());
    }
    m_strokeTile->SetPreferredSize({width, m_strokeTile->contentSize().height});
}

void BattlePassProgressBase::RemoveMarks()
{
    // Removes just what AddMark has recorded; the other children of the bar stay.
    for (const auto& mark : m_marks)
        mark->removeFromParent();
    m_marks.clear();
}

void BattlePassProgressBase::AddMark(Node* mark, const Vec2& anchor, const Vec2& position, int z)
{
    // Lets callers hand over a freshly created sprite without checking it.
    if (!mark)
        return;
    mark->setAnchor(anchor);
    mark->setPosition(position);
    addChild(mark, z);
    m_marks.emplace_back(mark);
}

void BattlePassProgressBase::AddRiska(float share, const Riska& riska)
{
    // Dropping the fraction puts all parts of one mark at the same whole x.
    const float x = std::trunc(PlaceOf(share));
    const float y = m_nodeProgressSize->positionY();
    // The check and the texts lie above the value label, the tick just above the filling.
    const int front = m_labelValue->z() + 1;
    if (riska.check)
        AddMark(utils::image::CreateSpriteWithId("BattlePass/BattlePassBankContent/vSign.png"), {0.41f, 1}, {x, y},
                front);
    if (riska.tick)
    {
        engine::Sprite* tick = utils::image::CreateSpriteWithId(riska.tick);
        if (tick && riska.greyTick)
            MakeGrey(*tick);
        AddMark(tick, {0, 0.1f}, {x, y}, m_spriteProgressFiller->z() + 1); // within the bar: texts stand below
    }
    if (!riska.value.empty())
        AddMark(MakeMarkText(riska.value, 22, riska.brightValue ? c_brightText : c_labelColorLight, riska.greyValue),
                {0.5f, 0.5f}, {x + 5, y - 12}, front);
    if (!riska.level.empty())
        AddMark(MakeMarkText(riska.level, 24, c_labelColorLight, true), {0.5f, 0.5f}, {x, y + 20}, front);
}

// The bank

int64_t BattlePassProgressBank::GetCapacity(const Lib::BattlePass::BankLevel& level, int resourceId)
{
    switch (resourceId)
    {
    case c_resourceGold:
        return level.maxGold();
    case c_resourceFood:
        return level.maxFood();
    case c_resourceSand:
        return level.maxSand();
    default:
        return 0;
    }
}

void BattlePassProgressBank::SetData(int resourceId, int level, const ResourceMap& bank, const Levels& levels,
                                     bool goldPass)
{
    // Needs at least one entry in `levels`, and `level` must be an index into it: both ends are
    // read below without a check.
    const auto capacity = [&](size_t index) { return GetCapacity(*levels[index], resourceId); };
    const int64_t amount = utils::gift::GetResourceValue(bank, resourceId);
    const int64_t open = capacity(size_t(level));
    const int64_t most = capacity(levels.size() - 1);
    const auto share = [](size_t index) {
        return float(BattlePassTable().GetBankVisualPercentForLevel(int(index))) / 100;
    };

    SetIcon("png_base_resource_s3_" + std::to_string(resourceId) + ".png", false);
    RemoveMarks();
    // Levels below the open one get no marks.
    for (size_t i = size_t(level); i < levels.size(); ++i)
    {
        const int64_t cap = capacity(i);
        Riska riska;
        // With capacities 100, 200 and 300, the second level open and 150 in the bank, the mark at
        // 200 shows its capacity and the one at 300 a level number. At 200 in the bank the first
        // of these becomes a check.
        if (cap > open)
            riska.level = std::to_string(levels[i]->level() + 1);
        else if (amount >= cap)
            riska.check = true;
        else
        {
            riska.value = FormatShortK(cap);
            riska.brightValue = true;
        }
        // The largest capacity gets no tick.
        if (cap < most)
        {
            riska.tick = c_tick;
            riska.greyTick = cap < amount || !goldPass;
        }
        AddRiska(share(i), riska);
    }
    SetOhraShadeVisible(open < most, !goldPass, PlaceOf(share(size_t(level))));
    // A full open level fills the bar up to that level's mark, not to its end: at a share of 0.6,
    // half the capacity covers 0.3 of the bar.
    SetProgressValue(amount, open, share(size_t(level)));
    SetValueText(FormatGrouped(amount));
}

// Bonuses

void BattlePassProgressBoost::SetData(Type type, float multiplier, const std::vector<float>& levels, bool goldPass)
{
    m_type = type;
    SetIcon(type == Type::Build ? "BattlePassImg/bonusHammer.png" : "BattlePassImg/bonusAnvil.png", !goldPass);
    const int current = GetSavedPercent(multiplier);
    const int most = levels.empty() ? 0 : GetSavedPercent(levels.back());
    // Levels of 0.95, 0.9 and 0.8 save 5, 10 and 20 percent and stand at 0.25, 0.5 and 1. The last
    // level is taken as the greatest. The comparison also avoids dividing by zero when `most` is
    // 0.
    const auto share = [most](int percent) { return percent < most ? float(percent) / float(most) : 1; };

    RemoveMarks();
    // Without levels this has to be set to 0 by hand, since share would answer 1.
    const float reached = levels.empty() ? 0 : share(current);
    for (size_t i = 0; i < levels.size(); ++i)
    {
        const int percent = GetSavedPercent(levels[i]);
        Riska riska;
        // At 10 percent saved, the level of 5 gets a check and the passed tick, the level of 10 a
        // check and the plain tick, and the level of 20 its percent and number.
        if (percent <= current)
        {
            riska.check = true;
            riska.tick = percent < current ? c_passedTick : c_tick;
        }
        else
        {
            riska.value = std::to_string(percent) + "%";
            riska.brightValue = percent >= most;
            riska.greyValue = riska.greyTick = !goldPass;
            riska.tick = percent < most ? c_tick : nullptr;
            riska.level = std::to_string(i + 1);
        }
        AddRiska(share(percent), riska);
    }
    SetOhraShadeVisible(current < most && !goldPass, true, PlaceOf(reached));
    // Passing the same number twice makes the filling end exactly at `reached` and hides the edge
    // sprite.
    SetProgressValue(current, current, reached);
    m_labelValue->setVisible(current > 0);
    SetValueText(std::to_string(current) + "%");
}

void BattlePassProgressBoost::FillPopup(BattlePassPopup& popup) const
{
    const std::string key = m_type == Type::Build ? "T_BATTLEPASS_BOOST_BUILD" : "T_BATTLEPASS_BOOST_RESEARCH";
    // The text's key is the title's key with a suffix, so a new type needs both strings.
    popup.SetTextData(tr(key), tr(key + "_DESC"));
}

bool BattlePassProgressBoost::IsTouchInside(const engine::Touch* touch) const
{
    // The icon alone answers touches, not the bar.
    return IsTouchInBB(touch, m_nodeForIcon.GetNode());
}
