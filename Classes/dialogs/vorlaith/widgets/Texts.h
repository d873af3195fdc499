#pragma once

namespace engine
{
class Label;
class Node;
} // namespace engine

namespace label
{
class BLLabel;
}

/// Puts a label for markup in place of one from a layout. It has the same look, and wraps and shrinks in the same room.
label::BLLabel* ReplaceWithRichText(engine::Label* label);

/// Puts a number and its icon, which have the same parent, side by side in the middle of that parent's width.
void CentreRow(engine::Node* left, engine::Node* right, float gap = 4);
