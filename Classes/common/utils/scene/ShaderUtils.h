#pragma once

#include "engine/base/Geometry.h"

#include <functional>
#include <string>

namespace engine
{
class Node;
class Program;
class Sprite;
class Texture;
} // namespace engine

namespace utils::shader
{
/// Chooses the program that a node is drawn with; null leaves the node as it is.
using Picker = std::function<engine::Program*(engine::Node*)>;

/// Implemented by nodes that draw more than themselves and their children, as animation players do.
class Player
{
public:
    /// How the player itself hands its picture to the renderer.
    enum class Drawing
    {
        Nodes,      // through sprites and other nodes
        Quads,      // quads of its own, as a sprite does
        MaskedQuads // the same, with an alpha texture
    };

    /// Applies the picker to all that the player draws, now and later.
    virtual void SetProgramPicker(const Picker& picker) = 0;
    virtual Drawing GetDrawing() const { return Drawing::Nodes; }

protected:
    ~Player() = default;
};

/// Applies a picker to a node, and on demand to everything below it. Labels keep their own program.
void applyShader(engine::Node* node, bool recursive, const Picker& picker);
inline void applyShader(engine::Node* node, const Picker& picker)
{
    applyShader(node, false, picker);
}
} // namespace utils::shader

void renderGrey(engine::Node* node, bool recursive = false);
/// Undoes renderGrey.
void renderNormal(engine::Node* node, bool recursive = false);

/// Sprites only. Saturation 1 shows the sprite as it is, 0 its grey tinted by the colour.
void renderDesaturateToColor(engine::Node* node, const engine::Color4F& color, float saturation);
void renderDesaturated(engine::Node* node);

/// Sprites only. Shows what lies between two heights of the screen, from -1 (bottom) to 1 (top). Sprites without an
/// alpha texture share one band.
void renderFadeout(engine::Node* node, float yMin, float yMax);

/// The corners that renderCuttingEdge takes off, as the picture is stored.
enum class EdgeToCut
{
    TopLeft,
    BottomRight,
    Both
};

/// Cuts triangles with these legs off a sprite's corners.
void renderCuttingEdge(engine::Sprite* sprite, float horizontal, float vertical, EdgeToCut edge);

/// The running scene as a blurred picture. The radius is size / step samples, at most 64. Keep the texture: it goes
/// with the frame.
engine::Texture* createFullSceneBlur(int size, int step);

engine::Color3B Grayed(const engine::Color3B& color);
/// Amount 0 keeps the colour, 1 gives its grey.
engine::Color3B Desaturated(const engine::Color3B& color, float amount);

/// Programs that the game brings itself.
class CustomShaders
{
public:
    static const char* const Vert_WaterIE;
    static const char* const Frag_WaterIE;

    static void Preload();
    /// Null, after a report, for an unknown name. "Custom:WaterIE" is the sea of the crusade map.
    static engine::Program* GetShader(const std::string& name);
};
