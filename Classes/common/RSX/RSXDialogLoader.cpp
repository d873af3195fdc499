/*
 * Turns the first frame of a clip into engine nodes below a dialog. LoadControls walks the placed
 * nodes and DoLoadControl makes each one, through the member that the dialog declares for its name
 * or else through MakeControl, which picks a class. OnMemberLoad then hands the node to the loader
 * registered for its type, and that loader may call LoadControls again for what lies inside. The
 * whole recursion shares m_path, so each successful Enter must be matched by a Leave.
 */
#include "common/RSX/RSXDialogLoader.h"

#include "common/RSX/RSXDefaultMemberLoaders.h"
#include "common/RSX/TintHelper.h"
#include "common/ccb/CCBMember.h"
#include "common/utils/Logger.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/Screen.h"
#include "engine/base/FrameMemo.h"
#include "engine/layout/Reader.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/ui/ControlButton.h"
#include "engine/ui/ScrollView.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float c_toDegrees = -57.29578f; // angles run clockwise

/// The key behind a prefix, when one stands there.
std::string KeyBehind(const std::string& prefix, const std::string& name)
{
    // "m_label_tr_shop" gives "shop". A name that is just the prefix gives an empty key, the same
    // as a name without it.
    return name.starts_with(prefix) ? name.substr(prefix.size()) : std::string();
}

const RSX::Clip* RequireClip(const RSX::Model& model, const std::string& name)
{
    const RSX::Clip* clip = model.GetClip(name);
    if (!clip)
        LoggerComplain("Dialogs", "No clip \"" + name + "\" in the model of a window");
    return clip;
}
} // namespace

namespace RSX
{
DialogLoader& DialogLoader::Instance()
{
    static DialogLoader loader;
    return loader;
}

DialogLoader::DialogLoader()
{
    AddDefaultMemberLoaders();
}

DialogLoader::~DialogLoader() = default;

void DialogLoader::AddDefaultMemberLoaders()
{
    const auto add = [this](MemberType type, std::unique_ptr<IMemberLoader> loader) {
        m_memberLoaders[size_t(type)] = std::move(loader);
    };
    // The type is the index into the table. A new MemberType needs an entry here, as OnMemberLoad
    // uses the loader without checking for null.
    add(MemberType::Node, std::make_unique<NodeMemberLoader>());
    add(MemberType::StateNode, std::make_unique<StateNodeMemberLoader>());
    add(MemberType::Sprite, std::make_unique<SpriteMemberLoader>());
    add(MemberType::NineSlice, std::make_unique<Sprite9MemberLoader>());
    add(MemberType::Label, std::make_unique<CCLabelMemberLoader>());
    add(MemberType::RichLabel, std::make_unique<BLLabelMemberLoader>());
    add(MemberType::Button, std::make_unique<ButtonMemberLoader>());
    add(MemberType::LinearLayout, std::make_unique<LinearLayoutMemberLoader>());
    add(MemberType::Container, std::make_unique<AnimationLoader>());
    add(MemberType::Dialog, std::make_unique<ChildDialogLoader>());
    add(MemberType::ScrollView, std::make_unique<ScrollViewLoader>());
    add(MemberType::LinkObject, std::make_unique<LinkObjectMemberLoader>());
    add(MemberType::Animation, std::make_unique<StateNodeRSXAnimMemberLoader>());
    add(MemberType::LoopedAnimation, std::make_unique<StateNodeRSXAnimMemberLoader>());
    add(MemberType::SmallNineSlice, std::make_unique<Sprite9MemberLoader>());
}

// Dialogs

bool DialogLoader::Load(IDialog* dialog, const std::string& fileName, const std::string& clipName)
{
    Model& model = engine::FrameMemo<Model>::of(fileName);
    return (model.IsReady() || model.InitWithFile(fileName)) && LoadFromModel(dialog, model, clipName);
}

bool DialogLoader::LoadFromModel(IDialog* dialog, const Model& model, const std::string& clipName)
{
    if (!RequireClip(model, clipName))
        return false;
    engine::Node* node = dialog->GetDialog();
    LoadChildInternal(dialog, model, clipName);
    node->setIgnoreAnchorForPosition(false);
    node->setScale(utils::GetResolutionScale());

    const engine::Size visible = engine::Director::instance().visibleSize();
    // The scale is set before this, so the box is measured at its final size. With 1000 visible
    // and a box 600 wide, x becomes 200.
    node->setPosition((visible.width - node->boundingBox().width) * 0.5f, visible.height);
    dialog->OnDialogLoaded(this, &model);
    node->setName(clipName);
    return true;
}

// Leaves position and scale to the caller, unlike LoadFromModel, and reports to the dialog only
// when its contents were loaded.
bool DialogLoader::LoadChild(IDialog* dialog, const Model& model, const std::string& clipName)
{
    if (!LoadChildInternal(dialog, model, clipName))
        return false;
    dialog->OnDialogLoaded(this, &model);
    return true;
}

bool DialogLoader::LoadChildInternal(IDialog* dialog, const Model& model, const std::string& clipName)
{
    const Clip* clip = RequireClip(model, clipName);
    // LoadControls reads the first frame unchecked, so a clip without frames has to stop here.
    if (!clip || clip->timeline.empty())
        return false;
    engine::Node* node = dialog->GetDialog();
    node->setContentSize(clip->size);
    node->setAnchor(MemberLoaderBase::ConvertAnchorPoint(clip->anchor, clip->size.width, clip->size.height));

    IDialogLoaderData data;
    data.loader = this;
    data.dialog = dialog;
    data.parent = node;
    data.model = &model;
    data.scale = utils::GetResolutionScale();
    // DoLoadControl has then entered this clip already. Entering it again would be refused as a
    // clip that contains itself, and leaving it is up to DoLoadControl.
    const bool isEntered = m_path.IsAt(*clip); // as a member of another window
    if (!isEntered && !m_path.Enter(*clip, model.GetName().c_str()))
        return false;
    LoadControls(*clip, data);
    if (!isEntered)
        m_path.Leave();
    return true;
}

// Controls

void DialogLoader::LoadControls(const Clip& clip, IDialogLoaderData data,
                                const std::function<void(engine::Node*, const IDialogLoaderData&)>& loaded)
{
    // The timeline must not be empty; callers check that. `data` is a copy, so the node set here
    // doesn't reach the caller's record. A node that the model lacks is skipped without a call to
    // `loaded`, while one that could not be made is passed on as null.
    for (const auto& [nodeId, localFrame] : clip.timeline.front().nodes)
    {
        data.node = data.model->GetNode(nodeId);
        if (!QX_ASSERT(data.node, "No node %d in clip %s!", nodeId, clip.name.c_str()))
            continue;
        engine::Node* node = DoLoadControl(&data);
        if (loaded)
            loaded(node, data);
    }
}

engine::Node* DialogLoader::DoLoadControl(IDialogLoaderData* data)
{
    if (!QX_ASSERT(data && data->node, "IDialogLoaderData can't be null"))
        return nullptr;
    // The clip is entered before anything is made, because loaders of nested clips come back to
    // this method: that is what ends a circle of clips. A missing clip is no bar to a declared
    // member, but without a member there is nothing to choose a class by.
    const Clip* childClip = data->model->GetClip(data->node->clip);
    if (childClip && !m_path.Enter(*childClip, data->model->GetName().c_str()))
        return nullptr;

    engine::Node* node = nullptr;
    if (const CCBMemberBase* member = data->dialog->GetMember(data->node->name))
    {
        member->Create(this, data);
        node = member->GetNode();
    }
    else if (QX_ASSERT(childClip, "No clip!"))
    {
        node = MakeControl(*childClip, data);
    }
    if (childClip)
        m_path.Leave();
    return node;
}

engine::Node* DialogLoader::MakeControl(const Clip& clip, IDialogLoaderData* data)
{
    // Keeps the static type of the node, since LoadMember picks the MemberType by overload. Passed
    // as a plain engine::Node*, a button would be loaded as a node.
    const auto load = [this, data](auto* node) {
        LoadMember(node, data);
        return node;
    };
    const std::string name = data->node->name;
    if (clip.marker)
        return load(engine::Node::create());
    if (!clip.link.IsEmpty())
        return load(Container::create());
    // Markers and links are handled above because they need no frames. From here on the first
    // frame decides, together with the name, and the first match wins.
    if (clip.timeline.empty())
        return nullptr;

    const TimeLineItem& item = clip.timeline.front();
    // Stands before the checks for text and pictures, so a clip that begins with a text can still
    // be a button.
    if (name.starts_with("m_button"))
        return load(engine::ControlButton::create());
    if (name.starts_with("m_touch_"))
    {
        engine::ControlButton* button = load(engine::ControlButton::create());
        // Set after loading, so that the loader can't overwrite it.
        button->setZoomOnTouchDown(false);
        return button;
    }
    // Has to precede the general text case, which would make a plain label of it.
    if (item.isText && name.starts_with("m_bllabel"))
    {
        label::BLLabel* text = load(label::BLLabel::create());
        if (const std::string key = KeyBehind("m_bllabel_tr_", name); !key.empty())
            text->SetText(engine::Reader::translate(key));
        return text;
    }
    if (item.isText)
    {
        engine::Label* text = load(engine::Label::create());
        const std::string key = KeyBehind("m_label_tr_", name);
        // "m_label_tr_ok" shows the translation of "ok". "m_label_price" has no key and keeps the
        // text it was loaded with; the placeholder appears only if that is empty.
        if (!key.empty() || text->string().empty())
            text->setString(key.empty() ? "[Init me!]" : engine::Reader::translate(key));
        return text;
    }
    if (item.IsFrame())
    {
        const Frame* frame = data->model->GetFrame(item.id);
        if (!frame)
            return nullptr;
        // A frame with a slice rectangle other than the default one becomes a nine-slice, any
        // other a sprite.
        if (frame->slice9 != engine::Rect())
            return load(engine::NineSlice::create());
        return load(engine::Sprite::create());
    }
    // The longer prefixes come first: these names begin with "m_state" too and would otherwise
    // become plain state nodes.
    if (name.starts_with("m_state_once"))
        return load(StateNodeAutoPlay::create(false));
    if (name.starts_with("m_state_loop"))
        return load(StateNodeAutoPlay::create(true));
    if (name.starts_with("m_state"))
        return load(StateNode::create());
    return load(engine::Node::create());
}

void DialogLoader::OnMemberLoad(MemberType type, engine::Node* node, IDialogLoaderData* data)
{
    if (!node || !data)
        return;
    node->setCascadeOpacity(true);
    node->setCascadeColor(true);
    IMemberLoader* loader = GetMemberLoader(type);
    loader->LoadNode(node, data);
    // Tells ParseState which loader filled the node, so that it can ask the same one about the
    // node's states.
    data->memberLoader = loader;
}

// Places and fonts

void DialogLoader::ApplyTransform(engine::Node* parent, engine::Node* node, const engine::Size& size,
                                  const Transform& transform, bool resize)
{
    const engine::AffineTransform& m = transform.matrix;
    // The scales are the lengths of the matrix's two axes. Turned by 90 degrees and doubled, a is
    // 0 and b is 2: the length is 2, where a alone would give 0. Lengths are never negative, so a
    // mirrored axis shows up in the angles instead.
    const float scaleX = std::hypot(m.a, m.b);
    const float scaleY = std::hypot(m.c, m.d);
    // Models measure places from the parent's anchor point, hence the offset. The parent needs its
    // size and anchor before its children are placed.
    node->setPosition(parent->anchorInPoints() + engine::Vec2(m.tx, m.ty));
    // A pure rotation gives the same value twice: a quarter turn makes both angles -90 degrees.
    // Unequal values are a real skew.
    node->setSkew(std::atan2(-m.c, m.d) * c_toDegrees, std::atan2(m.b, m.a) * c_toDegrees);

    // With `resize`, a size of 100 x 20 scaled by 2 and 1 becomes a content size of 200 x 20 at
    // scale 1. A zero size can't carry a scale, so it stays on the node and the content size is
    // left alone.
    const bool scalesSize = resize && size != engine::Size::Zero;
    node->setScale(scalesSize ? 1 : scaleX, scalesSize ? 1 : scaleY);
    if (scalesSize)
        node->setContentSize({size.width * scaleX, size.height * scaleY});
    else if (size != engine::Size::Zero)
        node->setContentSize(size);
    TintHelper::ApplyTint(transform.colorTransform.get(), node, parent);
}

std::string DialogLoader::GetMappedFont(const std::string& family) const
{
    // The map is sorted by family, so the fallback doesn't depend on the order in which fonts were
    // added. Without any mapping the result is empty.
    const auto it = m_fontMapping.find(family);
    if (it != m_fontMapping.end())
        return it->second;
    return m_fontMapping.empty() ? std::string() : m_fontMapping.begin()->second;
}
} // namespace RSX
