#pragma once

#include "common/RSX/RSXModel.h"
#include "common/RSX/RSXObject.h"
#include "common/RSX/RSXStateNode.h"

namespace RSX
{
/// Plays the clips that a link clip lists, by their number in it.
class LinkObject : public Object
{
public:
    static LinkObject* create();

    /// Adds the clips of a link clip: each of its frames places one. False when there are none.
    bool InitWithLink(const AnimationLink& link);
    size_t GetAnimationsAmount() const { return m_animationNames.size(); }
    std::string GetAnimationNameAt(size_t index) const;

    using Object::PlayAnimation;
    void PlayAnimation(size_t index, PlayMode mode);
    /// Plays a clip in a loop, unless it was the last one played.
    void PlayAnimationLooped(size_t index);

private:
    std::vector<std::string> m_animationNames;
};

/// A place for the animation that a link names. It is loaded when asked for.
class Container : public engine::Node
{
public:
    static Container* create();

    void SetBasePath(const std::string& path) { m_basePath = path; }
    void SetPath(const AnimationLink& link) { m_link = link; }

    void Load();
    /// Lets go of the object; it stays a child.
    void Unload() { m_object.reset(); }
    Object* Get() const { return m_object.get(); }
    void Play(Player::PlayMode mode);

private:
    std::string m_basePath;
    AnimationLink m_link;
    engine::RefPtr<Object> m_object;
};

/// Plays its clip whenever it becomes visible.
class StateNodeRSXAnim : public Object
{
public:
    static StateNodeRSXAnim* create();
    void InitWithClipName(const std::string& clipName) { m_clipName = clipName; }
    void setVisible(bool visible) override { SetVisible(visible, Once); }

protected:
    void SetVisible(bool visible, PlayMode mode);

private:
    std::string m_clipName;
};

class StateNodeRSXLoopedAnim : public StateNodeRSXAnim
{
public:
    static StateNodeRSXLoopedAnim* create();
    void setVisible(bool visible) override { SetVisible(visible, Looped); }
};

/// Plays all its states when it enters the stage.
class StateNodeAutoPlay final : public StateNode
{
public:
    static StateNodeAutoPlay* create(bool loop);
    explicit StateNodeAutoPlay(bool loop) { m_stopAtEnd = !loop; }
    void onEnter() override;
};
} // namespace RSX
