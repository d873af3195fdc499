/*
 * Fills the nodes that hold other nodes, whole clips or links, and places them with
 * DialogLoader::ApplyTransform. Plain nodes and rows send their clip back to the DialogLoader with
 * a copy of the record whose parent is the new node, so that the children go below it. State nodes
 * work differently: a child is loaded where its name first turns up, and later frames only add
 * another state to it. Child dialogs are built through LoadChild and receive the members below
 * them.
 */
#include "common/RSX/RSXAnimationCache.h"
#include "common/RSX/RSXDefaultMemberLoaders.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "engine/ui/ScrollView.h"

namespace RSX
{
// Plain nodes

bool NodeMemberLoader::IsScaleCs(const IDialogLoaderData& data) const
{
    const Clip* clip = FindClip(data);
    return clip && clip->marker;
}

bool NodeMemberLoader::Fill(engine::Node& node, const Clip& clip, const IDialogLoaderData& data)
{
    // Size and anchor must be there before the children, whose places are counted from this node's
    // anchor point.
    node.setContentSize(clip.size);
    node.setAnchor(ClipAnchor(clip));
    // Without children the scale can go into the content size: 100 x 50 scaled by 2 becomes 200 x
    // 100 at scale 1. With children it has to stay on the node, as a larger content size would not
    // enlarge them.
    const bool isLeaf = !m_loadChildren || clip.timeline.empty();
    if (!isLeaf)
    {
        IDialogLoaderData inner = data;
        inner.parent = &node;
        data.loader->LoadControls(clip, inner, [this](engine::Node* child, const IDialogLoaderData& childData) {
            ChildLoaded(child, childData);
        });
    }
    DialogLoader::ApplyTransform(data.parent, &node, clip.size, data.node->transform, isLeaf);
    return true;
}

void LinearLayoutMemberLoader::ChildLoaded(engine::Node* child, const IDialogLoaderData& data)
{
    // The parent is the row itself, as Fill put it into the copied record. Children that are null
    // or no labels are passed over without a complaint.
    auto* layout = dynamic_cast<LinearLayoutNode*>(data.parent);
    auto* label = dynamic_cast<engine::Label*>(child);
    if (!QX_ASSERT(layout, "Invalid node!") || !label)
        return;
    const Clip* clip = FindClip(data);
    const Text* text = clip && !clip->timeline.empty() ? data.model->GetText(clip->timeline.front().id) : nullptr;
    if (QX_ASSERT(text, "Invalid parameter!"))
        layout->SetLabelLayout(label, text->textwidth);
}

void LinearLayoutMemberLoader::OnAttached(engine::Node& node, const IDialogLoaderData&)
{
    auto* layout = dynamic_cast<LinearLayoutNode*>(&node);
    if (QX_ASSERT(layout, "Invalid node!"))
        layout->Initialize();
}

// State nodes

bool StateNodeMemberLoader::Fill(StateNode& node, const Clip& clip, const IDialogLoaderData& data)
{
    if (clip.timeline.empty())
        return false;
    node.setContentSize(clip.size);
    node.setAnchor(ClipAnchor(clip));

    IDialogLoaderData inner = data;
    inner.parent = &node;
    // The name stands in for this node's own clip and must not be taken for a child's.
    inner.clipName.clear();
    if (m_dialog)
        inner.dialog = m_dialog;

    // Shared by all sets: a name that occurs in two of them is still one child.
    LoadedNodes loaded;
    if (!node.IsMulti())
        ParseStates(node, clip, inner, 0, loaded, Transform());
    // In a multi node each frame of the outer clip is a set, and the clips placed in that frame
    // hold its states. Two outer frames that each place a clip of three frames give sets 0 and 1
    // with states 0 to 2. Otherwise the clip's own frames are the states of set 0.
    for (size_t set = 0; node.IsMulti() && set < clip.timeline.size(); ++set)
    {
        for (const auto& [nodeId, localFrame] : clip.timeline[set].nodes)
        {
            const Node* placed = data.model->GetNode(nodeId);
            const Clip* states = placed ? data.model->GetClip(placed->clip) : nullptr;
            if (QX_ASSERT(states, "No node %d or clip for it!", nodeId))
                ParseStates(node, *states, inner, int(set), loaded, placed->transform);
        }
    }
    node.SetState(0);

    // A node loaded by clip name alone has no model node, and so no transform to be placed with.
    if (data.parent && data.node)
        DialogLoader::ApplyTransform(data.parent, &node, clip.size, data.node->transform, false);
    return true;
}

void StateNodeMemberLoader::ParseStates(StateNode& node, const Clip& clip, IDialogLoaderData data, int set,
                                        LoadedNodes& loaded, const Transform& parent) const
{
    for (size_t i = 0; i < clip.timeline.size(); ++i)
    {
        const TimeLineItem& item = clip.timeline[i];
        // A frame that is itself a picture or a text is skipped, but it keeps its index, so the
        // states after it don't move up.
        if (!QX_ASSERT(item.id == -1, "StateNode must contains nodes"))
            continue;
        // An empty frame brings no call to AddNodeState. If it is the last, such as the third of
        // three, its index 2 has to be announced here.
        if (item.nodes.empty() && i + 1 == clip.timeline.size())
            node.AddEmptyState(set, int(i));
        for (const auto& [nodeId, localFrame] : item.nodes)
        {
            data.node = data.model->GetNode(nodeId);
            if (QX_ASSERT(data.node, "No node %d!", nodeId))
                ParseState(node, int(i), data, set, loaded, parent);
        }
    }
    node.SetLabledFrames(set, clip.frameLabels);
}

void StateNodeMemberLoader::ParseState(StateNode& node, int state, IDialogLoaderData& data, int set,
                                       LoadedNodes& loaded, const Transform& parent) const
{
    // If "m_icon" stands in frames 0 and 2, frame 0 loads it and frame 2 only adds a state with
    // its own transform.
    auto found = loaded.find(data.node->name);
    if (found == loaded.end())
    {
        // Cleared so that the loader of the child before can't be taken for this one's, should
        // loading not set it.
        data.memberLoader = nullptr;
        engine::Node* child = data.loader->DoLoadControl(&data);
        // Nothing is remembered for a failed child, so the next frame with that name tries again.
        if (!child)
            return;
        found = loaded.emplace(data.node->name, LoadedNodeInfo{child, data.memberLoader}).first;
    }
    const auto& [child, loader] = found->second;
    const Clip* clip = FindClip(data);
    if (!loader || !clip)
        return;

    // Copies, because the loader may change both while the model's own values must stay as they
    // are for other uses.
    Transform transform = data.node->transform;
    engine::Size size = clip->size;
    if (loader->IsTransformModified(data))
        loader->ModifyTransform(data, transform, size);
    // The outer placement comes last, so the loader has adjusted the child's own transform without
    // it. Outside multi nodes it is a default Transform.
    transform.ApplyTransform(parent);
    node.AddNodeState(set, state, child, transform, data.node->childIndex, size, loader->IsScaleCs(data));
}

// Animations

bool AnimationLoader::Fill(Container& container, const Clip& clip, const IDialogLoaderData& data)
{
    container.setContentSize(clip.size);
    container.setAnchor(ClipAnchor(clip));
    container.SetPath(clip.link);
    DialogLoader::ApplyTransform(data.parent, &container, clip.size, data.node->transform, false);
    return true;
}

bool LinkObjectMemberLoader::Fill(LinkObject& object, const Clip& clip, const IDialogLoaderData& data)
{
    object.InitWithLink(clip.link);
    DialogLoader::ApplyTransform(data.parent, &object, clip.size, data.node->transform, false);
    object.setAnchor(ClipAnchor(clip));
    return true;
}

bool StateNodeRSXAnimMemberLoader::Fill(StateNodeRSXAnim& node, const Clip& clip, const IDialogLoaderData& data)
{
    // Each node gets a cache of its own, filled from the whole model. The model must be set before
    // the clip is chosen from it by name.
    const auto model = std::make_shared<AnimationCache>();
    model->InitWithModelData(*data.model);
    node.ChangeModel(model);
    node.InitWithClipName(clip.name);
    DialogLoader::ApplyTransform(data.parent, &node, clip.size, data.node->transform, false);
    node.setAnchor(ClipAnchor(clip));
    // These nodes play when they become visible, so playing waits for whoever shows them.
    node.setVisible(false);
    return true;
}

// Dialogs and views

bool ChildDialogLoader::Fill(IDialog& dialog, const Clip& clip, const IDialogLoaderData& data)
{
    engine::Node* face = dialog.GetDialog();
    // The clip is the one being walked already, which LoadChildInternal recognises. Size and
    // anchor are set there, so only the placing is left to do here.
    data.loader->LoadChild(&dialog, *data.model, clip.name);
    face->setIgnoreAnchorForPosition(false);
    DialogLoader::ApplyTransform(data.parent, face, clip.size, data.node->transform, false);
    return true;
}

void ChildDialogLoader::OnAttached(IDialog& dialog, const IDialogLoaderData& data)
{
    dialog.OnDialogLoaded(data.loader, data.model);
}

bool ScrollViewLoader::Fill(engine::ScrollView& view, const Clip& clip, const IDialogLoaderData& data)
{
    const Transform& transform = data.node->transform;
    view.setIgnoreAnchorForPosition(false);
    view.setAnchor(ClipAnchor(clip));
    DialogLoader::ApplyTransform(data.parent, &view, clip.size, transform, true);
    // For a place that is only scaled, a and d are the scales: 300 x 200 with 2 and 1 gives a view
    // of 600 x 200, equal to the content size set above.
    view.setViewSize({clip.size.width * transform.matrix.a, clip.size.height * transform.matrix.d});
    return true;
}

void ScrollViewLoader::ModifyTransform(const IDialogLoaderData&, Transform& transform, engine::Size& size) const
{
    MoveScaleToSize(transform, size);
}

bool ScrollViewLoader::IsScaleCs(const IDialogLoaderData& data) const
{
    const Clip* clip = FindClip(data);
    return clip && clip->marker;
}
} // namespace RSX
