/*
 * Fills sprites, nine-slice sprites and buttons from the first item of a clip's timeline. The
 * item's id leads to a frame in the model, which gives the anchor, and its name leads to a picture
 * in the sprite frame cache; the node's transform then places the result under the parent. The two
 * sprite loaders share one test on slice9 and want opposite answers, so a frame that one of them
 * takes is refused by the other with false. A button may hold a whole nested clip instead of a
 * picture, and is given its handler once it is attached.
 */
#include "common/RSX/RSXDefaultMemberLoaders.h"
#include "common/utils/Logger.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/ui/ControlButton.h"

#include <cmath>

namespace
{
/// The picture that a clip shows first, or null.
const RSX::Frame* FirstFrame(const RSX::Clip& clip, const RSX::Model& model)
{
    // A negative id means that the first item is no picture, so the model isn't asked for it.
    const bool isPicture = !clip.timeline.empty() && clip.timeline.front().id >= 0;
    return isPicture ? model.GetFrame(clip.timeline.front().id) : nullptr;
}

bool IsSliced(const RSX::Frame& frame)
{
    return frame.slice9 != engine::Rect();
}

/// Gives a sprite a cached picture, else one from a file. What can't be found is reported and stays empty.
template <class T, class... Caps>
void InitPicture(T& sprite, const std::string& name, const Caps&... caps)
{
    engine::SpriteFrame* picture = engine::SpriteFrameCache::instance().require(name);
    // The file is tried only when the cache has no picture. A failure is reported but not
    // returned, so Fill goes on to place the empty sprite and still returns true.
    if (picture ? sprite.initWithFrame(picture, caps...) : sprite.initWithFile(name, caps...))
        return;
    LoggerDoLog(ILogger::Error, "RSX::MemberLoader", "frame \"%s\" not found", name.c_str());
    QX_ASSERT(false, "parameter invalid");
}

template <class T>
void BlendAs(T& sprite, const RSX::Transform& transform)
{
    // A transform without blending leaves the sprite with the blend function that its init gave
    // it.
    if (transform.HaveBlending())
        sprite.setBlendFunc(transform.blendFunc);
}
} // namespace

namespace RSX
{
bool SpriteMemberLoader::Fill(engine::Sprite& sprite, const Clip& clip, const IDialogLoaderData& data)
{
    const Frame* frame = FirstFrame(clip, *data.model);
    if (!frame || IsSliced(*frame))
        return false;
    const engine::Size size(frame->width, frame->height);
    InitPicture(sprite, clip.timeline.front().frameName);
    sprite.setAnchor(FrameAnchor(*frame, size));
    DialogLoader::ApplyTransform(data.parent, &sprite, size, data.node->transform, false);
    BlendAs(sprite, data.node->transform);
    return true;
}

bool Sprite9MemberLoader::Fill(engine::NineSlice& sprite, const Clip& clip, const IDialogLoaderData& data)
{
    const Frame* frame = FirstFrame(clip, *data.model);
    if (!frame || !IsSliced(*frame))
        return false;
    InitPicture(sprite, clip.timeline.front().frameName, frame->slice9);
    // Read only after InitPicture, because here the size comes from the loaded picture and not
    // from the model's frame as for plain sprites.
    const engine::Size size = sprite.originalSize();
    sprite.setAnchor(FrameAnchor(*frame, size));
    DialogLoader::ApplyTransform(data.parent, &sprite, size, data.node->transform, true);
    BlendAs(sprite, data.node->transform);
    return true;
}

void Sprite9MemberLoader::ModifyTransform(const IDialogLoaderData&, Transform& transform, engine::Size& size) const
{
    MoveScaleToSize(transform, size);
}

// Buttons

std::string ButtonMemberLoader::GetButtonHandler(const std::string& name)
{
    // Takes what follows the last underscore: "btn_menu_Close" gives "Close". A name without one,
    // or with its only one in front like "_Close", gives an empty handler.
    const size_t last = name.rfind('_');
    return last == std::string::npos || last == 0 ? std::string() : name.substr(last + 1);
}

bool ButtonMemberLoader::Fill(engine::ControlButton& button, const Clip& clip, const IDialogLoaderData& data)
{
    if (clip.timeline.empty())
        return false;
    const TimeLineItem& item = clip.timeline.front();
    const Transform& transform = data.node->transform;
    if (!item.nodes.empty())
    {
        engine::Node* face = engine::Node::create();
        face->setCascadeOpacity(true);
        face->setCascadeColor(true);
        face->setContentSize(clip.size);
        face->setAnchor(ClipAnchor(clip));
        // A copy, so that the nested controls go below the face while the button itself is still
        // placed under data.parent.
        IDialogLoaderData inner = data;
        inner.parent = face;
        data.loader->LoadControls(clip, inner);

        button.setTitleForState(face, engine::ControlState::Normal);
        button.setAnchor(ClipAnchor(clip));
        DialogLoader::ApplyTransform(data.parent, &button, clip.size, transform, true);
        return true; // no preferred size: a touch would lay it out to that, however a state node has scaled it
    }
    // Neither nodes nor a picture: the clip is accepted, and the button stays as it was created.
    if (item.id < 0)
        return true;

    const Frame* frame = data.model->GetFrame(item.id);
    engine::SpriteFrame* picture = engine::SpriteFrameCache::instance().require(item.frameName);
    if (!frame || !picture)
        return false;
    const engine::Size size = picture->originalSize();
    button.setBackgroundSpriteForState(engine::NineSlice::createWithFrame(picture, frame->slice9),
                                       engine::ControlState::Normal);
    // The scale goes into the size, without its sign since a mirrored button has a negative
    // factor: a picture of 100 x 40 with a = -2 and d = 0.5 gives 200 x 20.
    button.setPreferredSize({std::fabs(size.width * transform.matrix.a), std::fabs(size.height * transform.matrix.d)});
    button.setAnchor(FrameAnchor(*frame, size));
    DialogLoader::ApplyTransform(data.parent, &button, size, transform, true);
    return true;
}

void ButtonMemberLoader::OnAttached(engine::ControlButton& button, const IDialogLoaderData& data)
{
    if (data.node)
        SetHandler(data.dialog, &button, GetButtonHandler(data.node->name));
}
} // namespace RSX
