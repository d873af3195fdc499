#pragma once

#include "engine/ui/Control.h"

#include <string>
#include <type_traits>

class CCBMemberBase;
class LinearLayoutNode;
class Scale9SpriteSmallSizeFix;

namespace engine
{
class ControlButton;
class Label;
class NineSlice;
class ScrollView;
class Sprite;
} // namespace engine

namespace label
{
class BLLabel;
}

namespace RSX
{
class Container;
class IDialogLoader;
class LinkObject;
class Model;
class StateNode;
class StateNodeRSXAnim;
class StateNodeRSXLoopedAnim;
struct IDialogLoaderData;

/// What a dialog tells the loader that builds it from a model.
class IDialog
{
public:
    virtual ~IDialog() = default;
    /// The declared member for a node's name, or null.
    virtual CCBMemberBase* GetMember(const std::string& name) const = 0;
    /// Binds a node to the member of that name. Target is the dialog's node.
    virtual bool AssignMemberVariable(engine::Ref* target, const std::string& name, engine::Node* node) = 0;
    /// What a button of that handler name does; may be empty.
    virtual engine::Control::Action ResolveControlSelector(engine::Ref* target, const std::string& name) = 0;
    virtual engine::Node* GetDialog() = 0;
    virtual void OnDialogLoaded(IDialogLoader* loader, const Model* model) = 0;
};

/// The kinds of nodes that models can fill.
enum class MemberType
{
    Node,
    StateNode,
    Sprite,
    NineSlice,
    Label,
    RichLabel,
    Button,
    LinearLayout,
    Container,
    Dialog,
    ScrollView,
    LinkObject,
    Animation,
    LoopedAnimation,
    SmallNineSlice,
    Count
};

/// The MemberType that fits a class of the game best.
struct MemberTypeOf
{
    static constexpr MemberType Get(const engine::Node*) { return MemberType::Node; }
    static constexpr MemberType Get(const StateNode*) { return MemberType::StateNode; }
    static constexpr MemberType Get(const engine::Sprite*) { return MemberType::Sprite; }
    static constexpr MemberType Get(const engine::NineSlice*) { return MemberType::NineSlice; }
    static constexpr MemberType Get(const engine::Label*) { return MemberType::Label; }
    static constexpr MemberType Get(const label::BLLabel*) { return MemberType::RichLabel; }
    static constexpr MemberType Get(const engine::ControlButton*) { return MemberType::Button; }
    static constexpr MemberType Get(const LinearLayoutNode*) { return MemberType::LinearLayout; }
    static constexpr MemberType Get(const Container*) { return MemberType::Container; }
    static constexpr MemberType Get(const engine::ScrollView*) { return MemberType::ScrollView; }
    static constexpr MemberType Get(const LinkObject*) { return MemberType::LinkObject; }
    static constexpr MemberType Get(const StateNodeRSXAnim*) { return MemberType::Animation; }
    static constexpr MemberType Get(const StateNodeRSXLoopedAnim*) { return MemberType::LoopedAnimation; }
    static constexpr MemberType Get(const Scale9SpriteSmallSizeFix*) { return MemberType::SmallNineSlice; }
};

class IDialogLoader
{
public:
    virtual ~IDialogLoader() = default;

    /// Fills a new node from the model, places it and binds it to the dialog.
    template <class T>
    void LoadMember(T* node, IDialogLoaderData* data)
    {
        if constexpr (!std::is_convertible_v<T*, IDialog*>)
            OnMemberLoad(MemberTypeOf::Get(node), node, data);
        else if constexpr (std::is_convertible_v<T*, engine::Node*>)
            OnMemberLoad(MemberType::Dialog, node, data);
        else
            OnMemberLoad(MemberType::Dialog, node->GetDialog(), data);
    }

    virtual void OnMemberLoad(MemberType type, engine::Node* node, IDialogLoaderData* data) = 0;
};
} // namespace RSX
