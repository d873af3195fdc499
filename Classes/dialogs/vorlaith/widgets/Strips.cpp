#include "dialogs/vorlaith/widgets/Strips.h"

#include "common/ccb/Layout.h"

#include <algorithm>

using engine::ScrollView;

namespace
{
/// Negative when the cards leave room.
float Overhang(const ScrollView& strip)
{
    return strip.contentSize().width - strip.viewSize().width;
}
} // namespace

void AppendToStrip(ScrollView& strip, engine::Node& card)
{
    const engine::Rect cell(strip.contentSize().width, 0, card.boundingBox().width, strip.viewSize().height);
    strip.addChild(&card);
    Layout::CenterInRect(&card, cell);
    strip.setContentSize({cell.x + cell.width, cell.height});
}

void FinishStrip(ScrollView& strip)
{
    const float overhang = Overhang(strip);
    strip.setDirection(ScrollView::Direction::Horizontal);
    strip.setScrollingEnabled(overhang > 0);
    strip.setContentOffset({std::max(0.0f, -overhang / 2), 0});
}

void CentreInStrip(ScrollView& strip, const engine::Node& card)
{
    const float wanted = card.boundingBox().center().x - strip.viewSize().width / 2;
    if (Overhang(strip) > 0)
        strip.setContentOffset({-std::clamp(wanted, 0.0f, Overhang(strip)), 0});
}

float HiddenAtLeft(const ScrollView& strip)
{
    return std::max(0.0f, -strip.contentOffset().x);
}

float HiddenAtRight(const ScrollView& strip)
{
    return std::max(0.0f, Overhang(strip) + strip.contentOffset().x);
}

void ReloadStrip(engine::TableView& table)
{
    table.reload();
    const float spare = table.viewSize().width - table.contentSize().width;
    const engine::Vec2 offset = table.contentOffset();
    table.setScrollingEnabled(spare < 0);
    table.setContentOffset({spare < 0 ? std::clamp(offset.x, spare, 0.f) : spare / 2, offset.y});
}
