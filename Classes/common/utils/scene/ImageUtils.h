#pragma once

#include <string>

namespace engine
{
class Node;
class Sprite;
} // namespace engine

/// Pictures by id: a cached sprite frame, else an image file. ".png" and ".jpg" may be left out or taken for each
/// other.
namespace utils::image
{
/// Null, after a line in the log, when there is no such picture; silently for an empty id.
engine::Sprite* CreateSpriteWithId(const std::string& id);

/// Adds a picture that covers a node; what stands out is cut off evenly. False without node or picture.
bool ClipImageIntoNode(engine::Node* target, const std::string& id);
/// Adds a picture in the middle of a node, as large as fits. False without node or picture.
bool StretchImageIntoNode(engine::Node* target, const std::string& id);
void StretchIntoNode(engine::Node* target, engine::Node* child);
} // namespace utils::image
