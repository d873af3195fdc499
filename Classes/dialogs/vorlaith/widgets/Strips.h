#pragma once

#include "engine/ui/TableView.h"

// A few cards side by side in a view that scrolls sideways. Long lists of equal rows are tables.

/// Adds a card at the right end, in the middle of the view's height.
void AppendToStrip(engine::ScrollView& strip, engine::Node& card);
/// Shows the first card, once the last has been added. Cards that all fit stand in the middle, and don't scroll.
void FinishStrip(engine::ScrollView& strip);

/// Fills an empty strip.
template <class Cards>
void LineUpInStrip(engine::ScrollView& strip, const Cards& cards)
{
    strip.setContentSize({0, strip.viewSize().height});
    for (const auto& card : cards)
        AppendToStrip(strip, *card);
    FinishStrip(strip);
}

/// Brings a card as near to the middle as the ends allow, at once.
void CentreInStrip(engine::ScrollView& strip, const engine::Node& card);

/// Fills a table anew and keeps its place. Cells that all fit stand in the middle, and don't scroll.
void ReloadStrip(engine::TableView& table);

// How much is scrolled out of sight; for arrows and shades.
float HiddenAtLeft(const engine::ScrollView& strip);
float HiddenAtRight(const engine::ScrollView& strip);
