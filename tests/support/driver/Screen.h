#pragma once

#include "engine/scene/Node.h"

#include <string>
#include <vector>

namespace engine
{
class Control;
} // namespace engine

/// What a player sees of a tree of nodes. All places are in points of the screen.
namespace screen
{

engine::Rect WholeScreen();

/// The visible nodes in the order of drawing, wherever they stand.
std::vector<engine::Node*> Shown(engine::Node* root);

/// The first of them that is of a class; null when there is none.
template <class T>
T* FirstOf(engine::Node* root)
{
    for (engine::Node* node : Shown(root))
        if (auto* found = dynamic_cast<T*>(node))
            return found;
    return nullptr;
}

/// A node is within itself too.
bool IsWithin(const engine::Node* node, const engine::Node* ancestor);

/// Whether a node goes by this word: its name, its class, or whole words of its text. A locale key stands for its text.
bool Is(const engine::Node& node, const std::string& what);

/// The topmost node in sight that goes by the word; a whole text wins over a part of one. Null when there is none.
engine::Node* Find(engine::Node* root, const std::string& what);

/// The same within a window or another node. When `where` is a text, `what` is the one nearest to it in the tree: the
/// button of the row that says "Archer".
engine::Node* Find(engine::Node* root, const std::string& where, const std::string& what);

/// Why nothing of that word is in sight: "is hidden", "is not there"...
std::string WhyUnseen(engine::Node* root, const std::string& what);

/// Of a label, a rich label or an edit box; of any other node the texts in sight within it.
std::string TextOf(const engine::Node& node);

/// The part of a node that no list or clipping node cuts off; of a label the box around its letters.
engine::Rect BoxOf(const engine::Node& node);

/// The button that a node is or is the caption of; null when there is none.
engine::Control* ButtonOf(engine::Node& node);

/// "m_buttonOk of ConfirmDialog"
std::string Describe(const engine::Node& node);

/// Scene, windows, buttons and texts in sight, in a few lines.
std::string Summary(engine::Node* root);

/// What no player would accept, a sentence each. In the window: texts that overlap, leave their button or leave the
/// screen, and buttons that overlap. In the whole scene: raw keys and placeholders.
std::vector<std::string> Judge(engine::Node& scene, engine::Node& window);

} // namespace screen
