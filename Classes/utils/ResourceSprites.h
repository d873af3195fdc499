#pragma once

#include <cstdint>
#include <string>

namespace engine
{
class Action;
class ControlButton;
class Node;
class Sprite;
class SpriteFrame;
} // namespace engine

enum class ResourceSpriteSize : int32_t
{
    Tiny,
    Small,
    Medium,
    Big,
    Shape
};

enum class ButtonColor : int32_t
{
    Red,
    Green,
    Blue,
    Brown,
    TabletRed,
    TabletGreen,
    TabletBrown
};

// Icons of resources, in three generations of art. Null when there is no such picture.

engine::SpriteFrame* getResourceSpriteFrame(int id, ResourceSpriteSize size);
/// Never null: an empty sprite stands in for a missing picture.
engine::Sprite* getResourceSprite(int id, ResourceSpriteSize size);
engine::Sprite* GetResourceSpriteBase(int id, ResourceSpriteSize size);
engine::Sprite* GetResourceSpriteNew(int id, ResourceSpriteSize size);
/// Gold, food and sand.
bool IsBasicResource(int id);

/// Makes a clan's icon the only child of a node. On demand the node is shown only with an icon.
engine::Sprite* AddClanIcon(engine::Node* node, const std::string& iconId, bool hideWhenNone);

/// Gives a button a background for all states but the selected one. A missing frame changes nothing.
void SetButtonSprite(engine::ControlButton* button, ButtonColor color);
void SetButtonSprite(engine::ControlButton* button, const std::string& frameName);

/// Makes a sprite the only child of a node, in its middle, shrunk as long as it covers the node.
void InstallSprite(engine::Node* node, engine::Sprite* sprite);

bool SpriteFrameExists(const char* name);
/// Loads the picture on the way.
bool SpriteExists(const char* name);

/// Plays the frames with the numbers first to last once; the format takes one int. Frames that aren't there are left
/// out.
engine::Action* CreateAnimationWithRange(const char* nameFormat, int first, int last, float delay);
