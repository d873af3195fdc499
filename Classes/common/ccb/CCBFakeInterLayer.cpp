/*
 * Wraps a plain layer in a new window layer, which takes over its parent, depth and tag.
 */
#include "common/ccb/CCBFakeInterLayer.h"

CCBFakeInterLayer* CCBFakeInterLayer::create(engine::Layer* layer)
{
    engine::Node* parent = layer ? layer->parent() : nullptr;
    auto* result = parent ? engine::make<CCBFakeInterLayer>() : nullptr;
    if (!result)
        return nullptr;
    // Removal may drop the last reference; this one holds the layer until its new parent has it.
    const engine::RefPtr<engine::Layer> keep(layer);
    layer->removeFromParent();
    result->addChild(layer);
    result->setPosition(layer->position());
    parent->addChild(result, layer->z(), layer->tag());
    return result;
}
