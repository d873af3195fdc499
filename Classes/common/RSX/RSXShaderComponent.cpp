/*
 * Applies shader components to single nodes or whole trees, by choosing a program or setting a
 * tint.
 */
#include "common/RSX/RSXShaderComponent.h"

#include "common/RSX/RSXObject.h"
#include "common/RSX/TintHelper.h"

namespace RSX
{
void ShaderComponentBase::ApplyShaderRecursive(engine::Node* node,
                                               const std::shared_ptr<ShaderComponentBase>& component)
{
    if (!node || !component)
        return;
    // An object takes the component through its own setter, which also keeps it for later; its
    // children are still visited.
    if (auto* object = dynamic_cast<Object*>(node))
        object->SetShaderComponent(component);
    else
        component->ApplyShader(node);
    for (const auto& child : node->children())
        ApplyShaderRecursive(child.get(), component);
}

void ShaderComponentCustom::ApplyShader(engine::Node* node)
{
    if (!m_picker || !node || !node->programState())
        return;
    // A picker that returns null leaves the node's program unchanged.
    if (engine::Program* program = m_picker(node))
        node->setProgram(program);
}

void ShaderComponentTint::ApplyShader(engine::Node* node)
{
    TintHelper::ApplyTint(&m_transform, node);
}
} // namespace RSX
