#pragma once

#include "engine/scene/Node.h"

#include <concepts>
#include <cstdint>

namespace engine
{
class DrawNode;
class Label;
class NineSlice;
class Sprite;
class Touch;
} // namespace engine

namespace utils::touch
{
/// Whether a point of the world lies in a node's content rectangle, edges included. Hidden nodes are hit too.
bool IsPointInBB(const engine::Vec2& point, const engine::Node* node);
/// The same for a finger, which doesn't reach what is scrolled out of a list.
bool IsTouchInBB(const engine::Touch* touch, const engine::Node* node);
} // namespace utils::touch

using utils::touch::IsPointInBB;
using utils::touch::IsTouchInBB;

/// False without a node.
inline bool IsTouched(const engine::Node* node, const engine::Touch* touch)
{
    return node && IsTouchInBB(touch, node);
}

/// The nearest node of a class that a node lies in, itself included. Null when there is none.
template <class Class>
Class* FindAround(engine::Node* node)
{
    for (; node; node = node->parent())
        if (auto* found = dynamic_cast<Class*>(node))
            return found;
    return nullptr;
}

/// Visible together with everything above it.
bool IsVisibleRecursive(const engine::Node* node);

/// Makes a node a child of another one, in front of its pictures, without moving it on the screen. Missing nodes change
/// nothing. A node that already stands somewhere below the target stays where it is.
void Reparent(engine::Node* child, engine::Node* target);

template <class T>
concept NodeMember = requires(const T& member)
{
    {
        member.GetNode()
        } -> std::convertible_to<engine::Node*>;
};

void Reparent(const NodeMember auto& child, const NodeMember auto& target)
{
    Reparent(child.GetNode(), target.GetNode());
}

// Copies of what a node shows, at the same place, without parent. Null for a missing node or one without picture.

engine::Sprite* CopySprite(const engine::Sprite* sprite);
engine::NineSlice* CopyScale9Sprite(const engine::NineSlice* sprite);
engine::Label* CopyLabel(const engine::Label* label);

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
