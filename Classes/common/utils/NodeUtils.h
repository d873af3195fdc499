#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>

namespace engine
{
class DrawNode;
class Node;
class Touch;
} // namespace engine

namespace utils::touch
{
/// Whether a point of the world lies in a node's content rectangle, edges included. Hidden nodes are hit too.
bool IsPointInBB(const engine::Vec2& point, const engine::Node* node);
bool IsTouchInBB(const engine::Touch* touch, const engine::Node* node);
} // namespace utils::touch

using utils::touch::IsPointInBB;
using utils::touch::IsTouchInBB;

/// The box around a node and everything below it, hidden or not, in the parent's space.
engine::Rect GetBoundsByChildren(const engine::Node* node);

/// Gives every node of a tree that opacity.
void RecursiveSetOpacity(engine::Node* node, uint8_t opacity);
/// Hands a displayed opacity down, also where nodes don't pass it on by themselves.
void RecursiveUpdateDisplayedOpacity(engine::Node* node, uint8_t opacity);
/// Fades a whole tree, also where nodes don't pass opacity on by themselves.
void SetOpacityCascade(engine::Node* node, uint8_t opacity);

void DrawCross(engine::DrawNode* canvas, const engine::Vec2& centre, unsigned halfSize, const engine::Color4F& color);
void DrawRect(engine::DrawNode* canvas, const engine::Rect& rect, const engine::Color4F& color);
