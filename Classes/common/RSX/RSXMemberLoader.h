#pragma once

#include "common/RSX/RSXDialogLoader.h"
#include "common/RSX/RSXModel.h"
#include "common/utils/Assert.h"

namespace RSX
{
/// Fills nodes of one kind from a model.
class IMemberLoader
{
public:
    virtual ~IMemberLoader() = default;
    /// Fills a new node, places it, adds it to the record's parent and binds it to the dialog.
    virtual void LoadNode(engine::Node* node, IDialogLoaderData* data) = 0;

    // Asked for the children of state nodes, once for each state.
    virtual bool IsTransformModified(const IDialogLoaderData&) const { return false; }
    virtual void ModifyTransform(const IDialogLoaderData&, Transform&, engine::Size&) const {}
    /// Whether a scale may go into the content size.
    virtual bool IsScaleCs(const IDialogLoaderData&) const { return false; }
};

class MemberLoaderBase : public IMemberLoader
{
public:
    /// Binds a node whose name begins with "m_". The first one of a name stays.
    static void SetControl(IDialog* dialog, const std::string& name, engine::Node* node);
    /// Has the dialog's handler of that name run when the control is pressed.
    static void SetHandler(IDialog* dialog, engine::Control* control, const std::string& handlerName);
    /// Turns a point, counted from the top left corner with y down, into an anchor. 0 where the size is 0.
    static engine::Vec2 ConvertAnchorPoint(const engine::Vec2& point, float width, float height);

protected:
    static engine::Vec2 ClipAnchor(const Clip& clip);
    /// The anchor for a picture's node of this size: the point that is the origin in the model.
    static engine::Vec2 FrameAnchor(const Frame& frame, const engine::Size& size);
    /// Moves the matrix's scale into the size.
    static void MoveScaleToSize(Transform& transform, engine::Size& size);
    static const Clip* FindClip(const IDialogLoaderData& data);
    /// Adds the node to its parent and binds it.
    static void Attach(engine::Node* node, const IDialogLoaderData& data);
};

/// The steps of loading that are the same for every class. A subclass adds what is special about T.
template <class T>
class MemberLoaderOf : public MemberLoaderBase
{
public:
    void LoadNode(engine::Node* node, IDialogLoaderData* data) final
    {
        if (!QX_ASSERT(node && data, "Invalid parameter!"))
            return;
        T* typed = dynamic_cast<T*>(node);
        if (!QX_ASSERT(typed, "Invalid node type!"))
            return;
        const Clip* clip = FindClip(*data);
        if (!QX_ASSERT(clip && Fill(*typed, *clip, *data), "Invalid parameter!"))
            return;
        Attach(node, *data);
        OnAttached(*typed, *data);
    }

protected:
    /// Fills and places the node. False when the model lacks something; the node is then left out.
    virtual bool Fill(T& node, const Clip& clip, const IDialogLoaderData& data) = 0;
    virtual void OnAttached(T&, const IDialogLoaderData&) {}
};
} // namespace RSX
