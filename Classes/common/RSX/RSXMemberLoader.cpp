/*
 * Shared steps for loaders that turn model records into scene nodes. LoadNode finds the clip with
 * FindClip, lets the subclass fill the node, and then Attach puts it under its parent and hands it
 * to the dialog through SetControl. The anchor and size helpers translate the model's y-down
 * points and scaled matrices into what a node is given.
 */
#include "common/RSX/RSXMemberLoader.h"

#include "common/ccb/CCBMember.h"

#include <cmath>

namespace RSX
{
void MemberLoaderBase::SetControl(IDialog* dialog, const std::string& name, engine::Node* node)
{
    if (!name.starts_with("m_"))
        return;
    const CCBMemberBase* member = dialog->GetMember(name);
    if (!member || !member->IsInit())
        dialog->AssignMemberVariable(dialog->GetDialog(), name, node);
}

void MemberLoaderBase::SetHandler(IDialog* dialog, engine::Control* control, const std::string& handlerName)
{
    if (handlerName.empty())
        return;
    engine::Node* target = dialog->GetDialog();
    if (const engine::Control::Action handler = dialog->ResolveControlSelector(target, handlerName))
        control->addTarget(target, handlerName, handler, engine::ControlEvent::TouchUpInside);
}

engine::Vec2 MemberLoaderBase::ConvertAnchorPoint(const engine::Vec2& point, float width, float height)
{
    // The point (25, 10) in a size of 100 by 40 gives the anchor (0.25, 0.75).
    return {width ? point.x / width : 0, height ? 1 - point.y / height : 0};
}

engine::Vec2 MemberLoaderBase::ClipAnchor(const Clip& clip)
{
    return ConvertAnchorPoint(clip.anchor, clip.size.width, clip.size.height);
}

engine::Vec2 MemberLoaderBase::FrameAnchor(const Frame& frame, const engine::Size& size)
{
    const engine::Vec2 point((frame.width + frame.offsetX) * 0.5f, (frame.height + frame.offsetY) * 0.5f);
    return ConvertAnchorPoint(point, size.width, size.height);
}

void MemberLoaderBase::MoveScaleToSize(Transform& transform, engine::Size& size)
{
    engine::AffineTransform& m = transform.matrix;
    // The scale of an axis is the length of its matrix column, so rotation and mirroring stay in
    // the matrix. With a = 0, b = 2 and a width of 50, the width becomes 100 and b becomes 1.
    const float scaleX = std::hypot(m.a, m.b);
    const float scaleY = std::hypot(m.c, m.d);
    size = {size.width * scaleX, size.height * scaleY};
    // A zero scale has already made the size 0; dividing by it would put NaN into the matrix.
    if (scaleX > 0)
    {
        m.a /= scaleX;
        m.b /= scaleX;
    }
    if (scaleY > 0)
    {
        m.c /= scaleY;
        m.d /= scaleY;
    }
}

const Clip* MemberLoaderBase::FindClip(const IDialogLoaderData& data)
{
    if (data.node)
        return data.model->GetClip(data.node->clip);
    return data.clipName.empty() ? nullptr : data.model->GetClip(data.clipName);
}

void MemberLoaderBase::Attach(engine::Node* node, const IDialogLoaderData& data)
{
    if (!data.parent || !data.node)
        return;
    data.parent->addChild(node, data.node->childIndex);
    SetControl(data.dialog, data.node->name, node);
}
} // namespace RSX
