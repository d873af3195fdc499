#pragma once

#include "common/RSX/RSXClipPath.h"
#include "common/RSX/RSXIDialog.h"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <vector>

namespace RSX
{
struct Clip;
class DialogLoader;
class IMemberLoader;
struct Node;
struct Transform;

/// What is being loaded, and where to. Loaders of children work on a copy with another parent.
struct IDialogLoaderData
{
    DialogLoader* loader = nullptr;
    IDialog* dialog = nullptr; // gets the members
    engine::Node* parent = nullptr;
    const Model* model = nullptr;
    const Node* node = nullptr;
    float scale = 1;                       // the resolution scale
    std::string clipName;                  // stands in for a missing node
    IMemberLoader* memberLoader = nullptr; // the one that loaded the last node
};

/// Builds dialogs from the clips of a model. Nodes become the members that the dialog declares; others get a class that
/// suits their clip and the beginning of their name.
class DialogLoader final : public IDialogLoader
{
public:
    static DialogLoader& Instance();

    /// Builds a dialog and places it on the screen. False when there is no such file or clip.
    bool Load(IDialog* dialog, const std::string& fileName, const std::string& clipName);
    bool LoadFromModel(IDialog* dialog, const Model& model, const std::string& clipName);
    /// Builds a part of a dialog, without placing it.
    bool LoadChild(IDialog* dialog, const Model& model, const std::string& clipName);

    /// Makes, fills and adds the node for the record's model node. Null when there is nothing to show.
    engine::Node* DoLoadControl(IDialogLoaderData* data);
    /// Loads everything that the first frame of a clip places, and hands each node, or null, to `loaded`.
    void LoadControls(const Clip& clip, IDialogLoaderData data,
                      const std::function<void(engine::Node* node, const IDialogLoaderData& data)>& loaded = {});
    void OnMemberLoad(MemberType type, engine::Node* node, IDialogLoaderData* data) override;
    IMemberLoader* GetMemberLoader(MemberType type) const { return m_memberLoaders[size_t(type)].get(); }

    /// Places a node as a model places its clip. `resize` puts the scale into the content size.
    static void ApplyTransform(engine::Node* parent, engine::Node* node, const engine::Size& size,
                               const Transform& transform, bool resize);

    /// Sets the font file for a family that models name. Unknown families get the file of the first in the alphabet.
    void AddFontMapping(const std::string& family, const std::string& file) { m_fontMapping[family] = file; }
    std::string GetMappedFont(const std::string& family) const;

private:
    DialogLoader();
    ~DialogLoader() override;
    void AddDefaultMemberLoaders();
    bool LoadChildInternal(IDialog* dialog, const Model& model, const std::string& clipName);
    engine::Node* MakeControl(const Clip& clip, IDialogLoaderData* data);

    std::array<std::unique_ptr<IMemberLoader>, size_t(MemberType::Count)> m_memberLoaders;
    std::map<std::string, std::string> m_fontMapping;
    ClipPath m_path{ClipPath::c_maxInFrame}; // each clip becomes a node
};
} // namespace RSX
