/*
 * Scene objects that start model clips in answer to a link, a change of visibility or entering the
 * stage. A LinkObject must first pass InitWithLink, which fills the list of names that its
 * index-based calls look up. A Container creates its object in Load, and Play does nothing while
 * it holds none. The state nodes begin playback from their overrides of setVisible and onEnter.
 */
#include "common/RSX/RSXLinkObject.h"

#include "common/RSX/RSXAnimationCache.h"
#include "common/utils/Assert.h"

namespace RSX
{
LinkObject* LinkObject::create()
{
    return engine::make<LinkObject>();
}

bool LinkObject::InitWithLink(const AnimationLink& link)
{
    if (!ChangeModel(link.model) || !HasAnimation(link.clip))
        return false;

    const Model& model = *GetModelPtr();
    for (const TimeLineItem& item : model.GetClip(link.clip)->timeline)
    {
        // A link frame has to place exactly one clip; with two nodes or none the clip is null and
        // the link is refused.
        const RSX::Node* node = item.nodes.size() == 1 ? model.GetNode(item.nodes.front().first) : nullptr;
        const Clip* clip = node ? model.GetClip(node->clip) : nullptr;
        if (!QX_ASSERT(clip, "LinkObject::InitWithLink: Incorrect link clip format"))
            return false;
        m_animationNames.push_back(clip->name);
    }
    return !m_animationNames.empty();
}

std::string LinkObject::GetAnimationNameAt(size_t index) const
{
    if (!QX_ASSERT(index < m_animationNames.size(), "LinkObject::GetAnimationName: invalid index"))
        return {};
    return m_animationNames[index];
}

void LinkObject::PlayAnimation(size_t index, PlayMode mode)
{
    if (index < m_animationNames.size())
    {
        PlayAnimation(m_animationNames[index], mode);
        return;
    }
    StopAnimation();
    QX_ASSERT(false, "LinkObject::PlayAnimation: invalid index");
}

void LinkObject::PlayAnimationLooped(size_t index)
{
    // Compares names, not indices, so two entries that place the same clip count as one animation
    // and it isn't restarted.
    if (GetAnimationNameAt(index) != GetAnimationName())
        PlayAnimation(index, Looped);
}

Container* Container::create()
{
    return engine::make<Container>();
}

void Container::Load()
{
    m_object = Object::createNonCached(m_basePath + "/" + m_link.model + ".rsa");
    addChild(m_object.get());
}

void Container::Play(Player::PlayMode mode)
{
    if (m_object)
        m_object->PlayAnimation(m_link.clip, mode);
}

StateNodeRSXAnim* StateNodeRSXAnim::create()
{
    return engine::make<StateNodeRSXAnim>();
}

void StateNodeRSXAnim::SetVisible(bool visible, PlayMode mode)
{
    if (visible != isVisible())
    {
        if (visible)
            PlayAnimation(m_clipName, mode);
        else
            StopAnimation();
    }
    // Names the base explicitly: setVisible is overridden to call SetVisible, so a virtual call
    // here would never end. It comes last because the test above needs the old state.
    Object::setVisible(visible);
}

StateNodeRSXLoopedAnim* StateNodeRSXLoopedAnim::create()
{
    return engine::make<StateNodeRSXLoopedAnim>();
}

StateNodeAutoPlay* StateNodeAutoPlay::create(bool loop)
{
    auto* node = new StateNodeAutoPlay(loop);
    node->autorelease();
    return node;
}

void StateNodeAutoPlay::onEnter()
{
    StateNode::onEnter();
    // Asked after the base has entered, so playback that is already running is kept.
    if (!IsPlaying() && GetStateCount() > 1)
        Play(0, c_lastState, !m_stopAtEnd, 30);
}
} // namespace RSX
