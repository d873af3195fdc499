#pragma once

#include "common/RSX/RSXModel.h"
#include "common/utils/scene/ShaderUtils.h"

namespace RSX
{
/// What a player applies to every node it makes, to change the look of a whole animation.
class ShaderComponentBase
{
public:
    virtual ~ShaderComponentBase() = default;
    virtual void ApplyShader(engine::Node* node) = 0;

    /// Applies a component to a node and everything below it. Objects keep it for what they show later.
    static void ApplyShaderRecursive(engine::Node* node, const std::shared_ptr<ShaderComponentBase>& component);
};

/// Chooses programs for nodes that have one.
class ShaderComponentCustom final : public ShaderComponentBase
{
public:
    explicit ShaderComponentCustom(utils::shader::Picker picker) : m_picker(std::move(picker)) {}
    void ApplyShader(engine::Node* node) override;

private:
    utils::shader::Picker m_picker;
};

/// Tints nodes. A node shows a new colour only when the component is applied to it again.
class ShaderComponentTint final : public ShaderComponentBase
{
public:
    void ApplyShader(engine::Node* node) override;
    void SetColorTransform(const ColorTransform& transform) { m_transform = transform; }
    void DisableTint() { m_transform = ColorTransform(); }

private:
    ColorTransform m_transform;
};
} // namespace RSX
