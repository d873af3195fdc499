#include "common/RSX/RSXDefaultMemberLoaders.h"
#include "common/utils/label/BLLabel.h"
#include "engine/base/Numbers.h"
#include "engine/files/Files.h"

namespace
{
const RSX::Text* FirstText(const RSX::Clip& clip, const RSX::Model& model)
{
    const bool isText = !clip.timeline.empty() && clip.timeline.front().id >= 0;
    return isText ? model.GetText(clip.timeline.front().id) : nullptr;
}

/// A text box grows by the resolution scale, its node shrinks by it.
void ScaleBox(float scale, RSX::Transform& transform, engine::Size& size)
{
    engine::AffineTransform& m = transform.matrix;
    for (float* part : {&m.a, &m.b, &m.c, &m.d})
        *part /= scale;
    size = size * scale;
}

void SetupOutline(engine::Label& label, const RSX::Text& text)
{
    const LabelAppearanceConfig look = CreateLabelAppearanceConfig(&label, LabelConfig(engine::Color4B(text.ocolor)));
    label.enableOutline(look.color, float(look.outlineWidth));
    label.enableShadow(look.color, look.shadowOffset, 0);
    label.setAdditionalKerning(look.kerningFactor);
}
} // namespace

namespace RSX
{
void CCLabelMemberLoader::ModifyTransform(const IDialogLoaderData& data, Transform& transform, engine::Size& size) const
{
    transform.matrix.tx += 2;
    transform.matrix.ty -= 2;
    ScaleBox(data.scale, transform, size);
}

bool CCLabelMemberLoader::Fill(engine::Label& label, const Clip& clip, const IDialogLoaderData& data)
{
    const Text* text = FirstText(clip, *data.model);
    if (!text)
        return false;
    const std::string font = engine::files::fullPath(data.loader->GetMappedFont(text->family));
    label.setTtfConfig({.file = font, .size = engine::toInt(text->size * data.scale)});
    label.setAlignment(engine::HAlign(text->align), engine::VAlign::Top);
    label.setTextColor(engine::Color4B(text->fore));
    if (text->outline)
        SetupOutline(label, *text);

    engine::Size box(text->width, text->height);
    label.setAnchor(ConvertAnchorPoint(clip.anchor, box.width, box.height));
    Transform transform = data.node->transform;
    ModifyTransform(data, transform, box);
    label.setDimensions(box);
    DialogLoader::ApplyTransform(data.parent, &label, box, transform, false);
    return true;
}

void BLLabelMemberLoader::ModifyTransform(const IDialogLoaderData& data, Transform& transform, engine::Size& size) const
{
    ScaleBox(data.scale, transform, size);
}

bool BLLabelMemberLoader::Fill(label::BLLabel& label, const Clip& clip, const IDialogLoaderData& data)
{
    const Text* text = FirstText(clip, *data.model);
    if (!text)
        return false;
    label.SetFontName(data.loader->GetMappedFont(text->family));
    label.SetAlignment(engine::HAlign(text->align));
    label.SetFontSize(text->size * data.scale);
    label.SetTextColor(engine::Color4B(text->fore));
    label.SetLineSpacing(text->leading);
    LabelConfig config(engine::Color4B(text->outline ? text->ocolor : engine::Color3B::Black));
    config.outline = text->outline;
    label.SetLabelConfig(config);

    engine::Size box(text->width, text->height);
    label.setAnchor(ConvertAnchorPoint(clip.anchor, box.width, box.height));
    Transform transform = data.node->transform;
    ModifyTransform(data, transform, box);
    label.SetDimensions(box, label::ResizeMode::FixedWidth);
    DialogLoader::ApplyTransform(data.parent, &label, box, transform, false);
    return true;
}
} // namespace RSX
