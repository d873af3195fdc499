#pragma once

#include "engine/ui/TableView.h"

#include <functional>

/// Fills a table anew and keeps the player's place: the row that he sees first stays where it is, or the next one that
/// is still there. At the list's start he sees what is new. `find` turns an old index into the new one, or -1. A bubble
/// over the list closes, unless all rows in sight stay.
void ReloadInPlace(engine::TableView& table, const std::function<int(int oldIndex)>& find);
/// Fills a table anew and keeps the player's place by the number of the row. A bubble over the list closes.
void ReloadInPlace(engine::TableView& table);

/// Brings a row into the middle, as far as the ends allow.
void ShowInMiddle(engine::TableView& table, int index);
/// Puts a node into the middle of what the table shows.
void PlaceOver(engine::TableView& table, engine::Node& node);
