#include "dialogs/vorlaith/framework/ListPlace.h"

#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"

#include <algorithm>
#include <cmath>

namespace
{
bool IsHorizontal(const engine::TableView& table)
{
    return table.direction() == engine::ScrollView::Direction::Horizontal;
}

/// How far the table is scrolled from its first row. Its own offsets run the other way, and from the bottom for lists
/// that are filled downwards.
float ScrolledBy(const engine::TableView& table)
{
    if (IsHorizontal(table))
        return -table.contentOffset().x;
    if (table.fillOrder() == engine::TableView::FillOrder::TopDown)
        return table.contentOffset().y - table.minOffset().y;
    return -table.contentOffset().y;
}

void ScrollBy(engine::TableView& table, float way)
{
    const bool horizontal = IsHorizontal(table);
    const float hidden = horizontal ? -table.minOffset().x : -table.minOffset().y;
    way = std::clamp(way, 0.0f, std::max(hidden, 0.0f));
    engine::Vec2 offset = table.contentOffset();
    if (horizontal)
        offset.x = -way;
    else if (table.fillOrder() == engine::TableView::FillOrder::TopDown)
        offset.y = table.minOffset().y + way;
    else
        offset.y = -way;
    if (offset != table.contentOffset())
        table.setContentOffset(offset);
}

float ViewLength(const engine::TableView& table)
{
    return IsHorizontal(table) ? table.viewSize().width : table.viewSize().height;
}

/// Whether all rows that were seen stand where they stood.
bool ShowsTheSame(const engine::TableView& table, const std::vector<float>& old, float place,
                  const std::function<int(int)>& find)
{
    const std::vector<float>& now = table.cellPositions();
    const float shift = ScrolledBy(table) - place;
    for (size_t index = 0; index + 1 < old.size(); ++index)
    {
        if (old[index + 1] <= place || old[index] >= place + ViewLength(table))
            continue;
        const int found = find(int(index));
        if (found < 0 || found + 1 >= int(now.size()) || std::abs(now[size_t(found)] - old[index] - shift) > 1)
            return false;
    }
    return true;
}

void KeepPlace(engine::TableView& table, const std::vector<float>& old, float place,
               const std::function<int(int)>& find)
{
    if (place <= 0 || old.size() < 2)
        return ScrollBy(table, 0);

    const std::vector<float>& now = table.cellPositions();
    const auto next = std::upper_bound(old.begin(), old.end(), place + 1); // a row of which no more shows isn't seen
    for (int index = int(next - old.begin()) - 1; index + 1 < int(old.size()); ++index)
    {
        const int found = find(index);
        if (found >= 0 && found + 1 < int(now.size()))
            return ScrollBy(table, now[size_t(found)] + place - old[size_t(index)]);
    }
    ScrollBy(table, place);
}
} // namespace

void ReloadInPlace(engine::TableView& table, const std::function<int(int)>& find)
{
    const std::vector<float> old = table.cellPositions();
    const float place = ScrolledBy(table);
    table.reload();
    KeepPlace(table, old, place, find);
    if (!ShowsTheSame(table, old, place, find))
        ButtonPopup::RemoveFrom(table);
}

void ReloadInPlace(engine::TableView& table)
{
    ButtonPopup::RemoveFrom(table);
    ReloadInPlace(table, std::identity());
}

void ShowInMiddle(engine::TableView& table, int index)
{
    const std::vector<float>& places = table.cellPositions();
    if (index < 0 || index + 1 >= int(places.size()))
        return;
    const float middle = (places[size_t(index)] + places[size_t(index) + 1]) / 2;
    ScrollBy(table, middle - ViewLength(table) / 2);
}

void PlaceOver(engine::TableView& table, engine::Node& node)
{
    const engine::Vec2 middle = engine::Vec2(table.viewSize()) / 2;
    engine::Node* parent = table.parent();
    node.setAnchor({0.5f, 0.5f});
    node.setPosition(parent->toNode(table.toWorld(middle)));
    parent->addChild(&node, table.z() + 1);
}
