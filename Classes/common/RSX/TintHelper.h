#pragma once

namespace engine
{
class Node;
}

namespace RSX
{
struct ColorTransform;
}

namespace TintHelper
{
/// Gives a node the reference's displayed colours, changed by the transform. Without a reference the node shows its
/// own colours; without a transform nothing is changed.
void ApplyTint(const RSX::ColorTransform* transform, engine::Node* node, const engine::Node* reference = nullptr);
} // namespace TintHelper
