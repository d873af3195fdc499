#pragma once

#include "common/utils/Json.h"
#include "engine/base/Geometry.h"
#include "engine/render/Blend.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace RSX
{
struct Clip;
struct Node;

/// One picture of a model. Sizes in model pixels.
struct Frame
{
    float width = 0;
    float height = 0;
    float offsetX = 0; // twice the picture's offset
    float offsetY = 0;
    engine::Rect slice9; // from the top left, y down; all 0 = the picture isn't sliced
    std::string name;    // without ending
};

/// One text style.
struct Text
{
    float size = 0;
    float sizepx = 0;
    std::string family;
    engine::Color3B fore = engine::Color3B::White;
    bool outline = false;
    engine::Color3B ocolor = engine::Color3B::Black;
    float osize = 0;
    float leading = 2;
    int align = 0; // 0 left, 1 centre, 2 right
    float width = 0;
    float height = 0;
    float textwidth = 0;
    float textheight = 0;
};

/// Names a clip of a model. Game data writes it as "model@clip".
struct AnimationLink
{
    std::string model;
    std::string clip;

    AnimationLink() = default;
    AnimationLink(std::string modelName, std::string clipName);
    explicit AnimationLink(const JsonValue& value) { FromJson(value); }

    void FromJson(const JsonValue& value);
    /// Splits at the first '@'; without one both names are the whole text.
    void FromString(const std::string& text);
    std::string ToString() const { return model + "@" + clip; }
    bool IsEmpty() const { return model.empty() || clip.empty(); }
};

struct Animation
{
    AnimationLink link;
    bool loop = true;

    Animation() = default;
    Animation(const JsonValue& value, bool looped) : link(value), loop(looped) {}
    Animation(AnimationLink animationLink, bool looped) : link(std::move(animationLink)), loop(looped) {}
};

struct ColorTransform
{
    enum Type : int32_t
    {
        Alpha = 0,
        Matrix = 1
    };

    int32_t type = Alpha;
    double alpha = 1.0;                                                                // for Alpha
    std::array<float, 16> colorMatrix{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}; // for Matrix, by columns
    std::array<float, 4> offset{};                                                     // for Matrix, red to alpha
};

/// How something is placed, y up. Copies share the colours, which are never changed while shared.
struct Transform
{
    engine::AffineTransform matrix;
    engine::BlendFunc blendFunc;
    std::shared_ptr<ColorTransform> colorTransform;

    /// Puts another transform around this one. A blend that isn't the default wins over this one's.
    void ApplyTransform(const Transform& other);
    void ApplyColorTransform(const Transform& other);
    bool HaveBlending() const { return blendFunc != engine::BlendFunc::Alpha; }

    // The placing of a picture's lower left corner, and of what a clip shows, with the parent's placing around it.
    static Transform OfPicture(const Frame& frame, const Transform& parent);
    static Transform OfClip(const Clip& clip, const Node& node, const Transform& parent);
};

/// A clip placed in another clip's frame.
struct Node
{
    int32_t clip = 0;
    int32_t instanceId = 0; // with the clip it names the same instance in following frames
    int32_t childIndex = 0;
    std::string name;
    Transform transform;
};

/// One frame of a timeline: a text, a picture, or placed clips.
struct TimeLineItem
{
    int32_t id = -1; // of the text or picture; below 0 the nodes are shown
    bool isText = false;
    std::string frameName;                          // the picture's file
    std::vector<std::pair<int32_t, int32_t>> nodes; // node id and for how many frames its instance has been on show

    bool IsFrame() const { return !isText && id >= 0; }
};

struct Clip
{
    std::string name;
    std::vector<TimeLineItem> timeline;
    engine::Rect area;
    bool marker = false; // marks a point instead of drawing
    AnimationLink link;  // without a timeline the clip stands for this one
    float resolution = 1;
    engine::Vec2 anchor; // from the top left, y down
    engine::Size size;
    std::map<int32_t, std::vector<std::string>> frameLabels; // by timeline index
};

/// The game's own animation and scene description. Filled once by a reader, then only read, from any thread.
class Model
{
public:
    using Frames = std::unordered_map<int32_t, Frame>;

    Model() = default;
    Model(const Model&) = delete;
    Model& operator=(const Model&) = delete;

    /// Reads an ".rsa" file.
    bool InitWithFile(const std::string& path);
    /// Replaces everything. The other model must be ready.
    void CopyDataFromModel(const Model& other);
    /// A model of one clip and all that it reaches. It is never ready.
    std::unique_ptr<Model> GetSubmodel(const std::string& clipName) const;
    /// Reports nodes that timelines name and the model lacks.
    bool CheckModel() const;

    /// True once everything is there to be read.
    bool IsReady() const { return m_ready.load(std::memory_order_acquire); }

    // Pointers are null for what isn't there, and stay valid as long as the model.
    bool HasClip(const std::string& name) const { return m_clipIds.count(name) > 0; }
    std::vector<std::string> GetClipNames() const;
    const Clip* GetClip(const std::string& name) const;
    const Clip* GetClip(int32_t id) const;
    const Node* GetNode(int32_t id) const;
    const Frame* GetFrame(int32_t id) const;
    const Text* GetText(int32_t id) const;
    const Frames& GetFrames() const { return m_frames; }

    const std::string& GetName() const { return m_name; }
    unsigned GetDimensionX() const { return m_dimensionX; }
    unsigned GetDimensionY() const { return m_dimensionY; }

private:
    friend class ModelLoaderRSA;
    friend class ModelLoaderJson;

    std::string m_name;
    uint16_t m_dimensionX = 0;
    uint16_t m_dimensionY = 0;
    std::atomic<bool> m_ready{false};
    Frames m_frames;
    std::unordered_map<int32_t, Text> m_texts;
    std::unordered_map<int32_t, Clip> m_clips;
    std::unordered_map<int32_t, Node> m_nodes;
    std::unordered_map<std::string, int32_t> m_clipIds;
};
} // namespace RSX
