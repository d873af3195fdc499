#pragma once

#include "common/ccb/CCBMember.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"

/// The small movements that windows are animated with; in seconds.
namespace motion
{
/// A node, or a layout's member.
class Target
{
public:
    Target(engine::Node* node) : m_node(node) {}
    template <class T>
    Target(const CCBMember<T>& member) : m_node(member.operator->())
    {
    }

    engine::Node* operator->() const { return m_node; }
    operator engine::Node*() const { return m_node; }

private:
    engine::Node* m_node;
};

engine::Action* After(float delay, engine::Action* action);
engine::Action* After(float delay, std::function<void()> function);
/// Runs an action in place of all others of the node.
void Restart(Target node, engine::Action* action);

/// Makes the node clear at once, and lets it appear.
void FadeIn(Target node, float delay, float duration, uint8_t opacity = 255);
/// Makes the node and everything below it clear at once, and lets them appear.
void FadeInAll(Target node, float delay, float duration);
/// Turns for ever, once in that time; against the clock when it is negative.
void Spin(Target node, float period);
/// Grows by a factor and shrinks back.
void Bump(Target node, float factor, float up, float down);
/// Scales the node by a factor at once; the action, which the caller eases and runs, brings it back.
engine::Action* ScaleBack(Target node, float factor, float duration);
/// Moves the node to a place at once; the action, which the caller eases and runs, brings it back.
engine::Action* MoveBack(Target node, const engine::Vec2& from, float duration);
} // namespace motion
