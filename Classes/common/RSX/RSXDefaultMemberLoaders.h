#pragma once

#include "common/RSX/RSXLinkObject.h"
#include "common/RSX/RSXMemberLoader.h"
#include "common/utils/label/BLLabel.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Sprite.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"
#include "engine/ui/ScrollView.h"

namespace RSX
{
/// Loads a plain node with everything that its clip places.
class NodeMemberLoader : public MemberLoaderOf<engine::Node>
{
public:
    void SetLoadChildren(bool load) { m_loadChildren = load; }
    bool IsScaleCs(const IDialogLoaderData& data) const override;

protected:
    bool Fill(engine::Node& node, const Clip& clip, const IDialogLoaderData& data) override;
    /// The child may be null.
    virtual void ChildLoaded(engine::Node*, const IDialogLoaderData&) {}

private:
    bool m_loadChildren = true;
};

/// Loads a row of children, which learns how wide the designed texts are.
class LinearLayoutMemberLoader final : public NodeMemberLoader
{
public:
    bool IsScaleCs(const IDialogLoaderData&) const override { return false; }

protected:
    void ChildLoaded(engine::Node* child, const IDialogLoaderData& data) override;
    void OnAttached(engine::Node& node, const IDialogLoaderData& data) override;
};

/// Every frame of the clip becomes a state. What has one name in several frames is one child.
class StateNodeMemberLoader final : public MemberLoaderOf<StateNode>
{
public:
    /// Sets a dialog that gets the members below state nodes, in place of the one being loaded.
    void OverrideDialog(IDialog* dialog) { m_dialog = dialog; }

protected:
    bool Fill(StateNode& node, const Clip& clip, const IDialogLoaderData& data) override;

private:
    struct LoadedNodeInfo
    {
        engine::Node* node;
        IMemberLoader* loader;
    };
    using LoadedNodes = std::map<std::string, LoadedNodeInfo>;

    void ParseStates(StateNode& node, const Clip& clip, IDialogLoaderData data, int set, LoadedNodes& loaded,
                     const Transform& parent) const;
    void ParseState(StateNode& node, int state, IDialogLoaderData& data, int set, LoadedNodes& loaded,
                    const Transform& parent) const;

    IDialog* m_dialog = nullptr;
};

class SpriteMemberLoader final : public MemberLoaderOf<engine::Sprite>
{
protected:
    bool Fill(engine::Sprite& sprite, const Clip& clip, const IDialogLoaderData& data) override;
};

/// Loads nine-slices, those of the class Scale9SpriteSmallSizeFix too.
class Sprite9MemberLoader final : public MemberLoaderOf<engine::NineSlice>
{
public:
    bool IsTransformModified(const IDialogLoaderData&) const override { return true; }
    void ModifyTransform(const IDialogLoaderData& data, Transform& transform, engine::Size& size) const override;
    bool IsScaleCs(const IDialogLoaderData&) const override { return true; }

protected:
    bool Fill(engine::NineSlice& sprite, const Clip& clip, const IDialogLoaderData& data) override;
};

/// Loads buttons, with one picture or with a face made of the clip's nodes.
class ButtonMemberLoader final : public MemberLoaderOf<engine::ControlButton>
{
public:
    /// What follows the last "_" in a button's name: "OnBuy" for "m_button_OnBuy". Empty when nothing precedes it.
    static std::string GetButtonHandler(const std::string& name);

protected:
    bool Fill(engine::ControlButton& button, const Clip& clip, const IDialogLoaderData& data) override;
    void OnAttached(engine::ControlButton& button, const IDialogLoaderData& data) override;
};

/// Texts are laid out for the screen's resolution and scaled back.
class CCLabelMemberLoader final : public MemberLoaderOf<engine::Label>
{
public:
    bool IsTransformModified(const IDialogLoaderData&) const override { return true; }
    void ModifyTransform(const IDialogLoaderData& data, Transform& transform, engine::Size& size) const override;

protected:
    bool Fill(engine::Label& label, const Clip& clip, const IDialogLoaderData& data) override;
};

class BLLabelMemberLoader final : public MemberLoaderOf<label::BLLabel>
{
public:
    bool IsTransformModified(const IDialogLoaderData& data) const override { return data.scale != 1; }
    void ModifyTransform(const IDialogLoaderData& data, Transform& transform, engine::Size& size) const override;

protected:
    bool Fill(label::BLLabel& label, const Clip& clip, const IDialogLoaderData& data) override;
};

/// Loads a place for the clip of another model.
class AnimationLoader final : public MemberLoaderOf<Container>
{
protected:
    bool Fill(Container& container, const Clip& clip, const IDialogLoaderData& data) override;
};

class LinkObjectMemberLoader final : public MemberLoaderOf<LinkObject>
{
protected:
    bool Fill(LinkObject& object, const Clip& clip, const IDialogLoaderData& data) override;
};

/// Loads a dialog inside the dialog, built from the clip. It gets its own members.
class ChildDialogLoader final : public MemberLoaderOf<IDialog>
{
protected:
    bool Fill(IDialog& dialog, const Clip& clip, const IDialogLoaderData& data) override;
    void OnAttached(IDialog& dialog, const IDialogLoaderData& data) override;
};

/// Loads a scroll view without contents; the dialog fills it.
class ScrollViewLoader final : public MemberLoaderOf<engine::ScrollView>
{
public:
    bool IsTransformModified(const IDialogLoaderData&) const override { return true; }
    void ModifyTransform(const IDialogLoaderData& data, Transform& transform, engine::Size& size) const override;
    bool IsScaleCs(const IDialogLoaderData& data) const override;

protected:
    bool Fill(engine::ScrollView& view, const Clip& clip, const IDialogLoaderData& data) override;
};

/// Loads animations that play whenever they become visible, once or looped.
class StateNodeRSXAnimMemberLoader final : public MemberLoaderOf<StateNodeRSXAnim>
{
protected:
    bool Fill(StateNodeRSXAnim& node, const Clip& clip, const IDialogLoaderData& data) override;
};
} // namespace RSX
