/*
 * Fills text labels of two kinds from the text that a clip's first timeline item names. Both
 * loaders refuse a clip without such a text, set font, colour and outline, and then size the box
 * and place the label with a changed copy of the node's transform. Font size and box are
 * multiplied by the resolution scale and the transform is divided by it, so the text is laid out
 * larger yet takes up the same space. Options in the clip's name add shrinking and a first text.
 */
#include "common/RSX/RSXDefaultMemberLoaders.h"
#include "common/utils/label/BLLabel.h"
#include "engine/base/Numbers.h"
#include "engine/files/Files.h"
#include "engine/layout/Reader.h"

#include <cmath>

namespace
{
constexpr float c_lineHeight = 1.24f; // in font sizes, rounded down
constexpr float c_mostLines = 1000;

const RSX::Text* FirstText(const RSX::Clip& clip, const RSX::Model& model)
{
    const bool isText = !clip.timeline.empty() && clip.timeline.front().id >= 0;
    return isText ? model.GetText(clip.timeline.front().id) : nullptr;
}

// The name of a text's clip may say more: "text7 fit key=T_OK" shrinks to stay in its box and starts with that text.

bool ShrinksToFit(const RSX::Clip& clip)
{
    const size_t blank = clip.name.find(' ');
    // Only the first blank counts, so "fit" must be the first option: "text7 fit key=T_OK"
    // shrinks, "text7 key=T_OK fit" doesn't.
    return blank != std::string::npos && clip.name.compare(blank, 4, " fit") == 0;
}

std::string FirstWords(const RSX::Clip& clip)
{
    const size_t equals = clip.name.find('=');
    if (equals == std::string::npos)
        return {};
    // Splits at the first equals sign, so the words may contain more of them. With " key" right
    // before it they are a key to translate, as T_OK is; otherwise they are taken as they stand.
    const std::string words = clip.name.substr(equals + 1);
    return clip.name.substr(0, equals).ends_with(" key") ? engine::Reader::translate(words) : words;
}

/// A text box grows by the resolution scale, its node shrinks by it.
void ScaleBox(float scale, RSX::Transform& transform, engine::Size& size)
{
    engine::AffineTransform& m = transform.matrix;
    // The position in tx and ty stays unscaled. At a scale of 2, a box of 100 x 20 becomes 200 x
    // 40 and a factor of 1 becomes 0.5, so it still covers 100 x 20.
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
    // Has to come before ModifyTransform, which scales the box while clip.anchor stays unscaled.
    label.setAnchor(ConvertAnchorPoint(clip.anchor, box.width, box.height));
    // A copy, as the node's own transform would otherwise be scaled again each time it is used for
    // a label.
    Transform transform = data.node->transform;
    ModifyTransform(data, transform, box);
    label.setDimensions(box);
    if (ShrinksToFit(clip))
    {
        label.setFitSize(box);
        const float y = label.anchor().y;
        // Replaces the top alignment set above, so that shrunken text stays near the anchor: at
        // the top above 0.75, at the bottom below 0.25, else in the middle.
        label.setVerticalAlignment(y > 0.75f   ? engine::VAlign::Top
                                   : y < 0.25f ? engine::VAlign::Bottom
                                               : engine::VAlign::Center);
    }
    label.setString(FirstWords(clip));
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
    // Counts the lines that fit in the unscaled box: a height of 60 and a size of 20 give 60 /
    // 24.8 = 2.4, so 2 lines. At least one line is allowed, and the upper limit keeps a tiny font
    // size from overflowing the int.
    if (ShrinksToFit(clip))
        label.SetMaxLines(int(std::fmax(1, std::fmin(text->height / (text->size * c_lineHeight), c_mostLines))));
    DialogLoader::ApplyTransform(data.parent, &label, box, transform, false);
    // Without words in the clip's name the label's text isn't touched, whereas the other loader
    // sets an empty string.
    if (const std::string words = FirstWords(clip); !words.empty())
        label.SetText(words);
    return true;
}
} // namespace RSX
