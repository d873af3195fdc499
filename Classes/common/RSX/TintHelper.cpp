/*
 * Works out a node's opacity, colour and added colour from what a reference displays and sets them
 * in one call. ApplyTint goes one of three ways: the colours unchanged, only the opacity scaled,
 * or a matrix that scales each channel by itself.
 */
#include "common/RSX/TintHelper.h"

#include "common/RSX/RSXModel.h"
#include "engine/base/Numbers.h"
#include "engine/scene/Node.h"

namespace
{
/// Truncated; what doesn't fit wraps around.
uint8_t ToByte(double value)
{
    return uint8_t(engine::toInt(value));
}
} // namespace

void TintHelper::ApplyTint(const RSX::ColorTransform* transform, engine::Node* node, const engine::Node* reference)
{
    if (!node)
        return;
    const int opacity = reference ? reference->displayedOpacity() : 255;
    const engine::Color3B color = reference ? reference->displayedColor() : engine::Color3B::White;
    const engine::Color4B added = reference ? reference->displayedAddedColor() : engine::Color4B::Transparent;
    if (!transform)
    {
        node->setColors(uint8_t(opacity), color, added);
        return;
    }
    if (transform->type != RSX::ColorTransform::Matrix)
    {
        // Only alpha counts here: 0.5 with an opacity of 200 gives 100.
        node->setColors(ToByte(transform->alpha * opacity), color, added);
        return;
    }

    // Only the matrix's diagonal is read, so channels don't mix. The offset is a share of the
    // displayed part and comes on top of the added colour: 0.5 with red 200 and added red 10 gives
    // 110.
    const std::array<float, 16>& m = transform->colorMatrix;
    const std::array<float, 4>& offset = transform->offset;
    const auto scaled = [](float factor, int part) { return ToByte(factor * float(part)); };
    const auto shifted = [](float factor, int part, int base) { return ToByte(factor * float(part) + float(base)); };
    node->setColors(scaled(m[15], opacity), {scaled(m[0], color.r), scaled(m[5], color.g), scaled(m[10], color.b)},
                    {shifted(offset[0], color.r, added.r), shifted(offset[1], color.g, added.g),
                     shifted(offset[2], color.b, added.b), shifted(offset[3], opacity, added.a)});
}
