#pragma once

#include "engine/scene/Node.h"

namespace engine
{

/// A root of the tree; the director shows one at a time.
class Scene : public Node
{
public:
    static Scene* create();
    Scene();
    bool init() override;
};

/// Shows two scenes while one takes the other's place. Draws the outgoing below, the incoming above it, children on
/// top.
class TransitionScene : public Scene
{
public:
    TransitionScene();
    ~TransitionScene() override;

    /// Takes the running scene as the outgoing one and copies the director's clean-up flag.
    virtual bool init(float duration, Scene* incoming);
    using Scene::init;

    void onEnter() override;
    void onExit() override;
    void cleanup() override;
    void visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags) override;

    /// Puts the incoming scene in this one's place; call it when the effect is over.
    virtual void finish();

    Scene* incoming() const { return m_incoming.get(); }
    Scene* outgoing() const { return m_outgoing.get(); }
    float duration() const { return m_duration; }

protected:
    /// The outgoing scene is drawn above the incoming one while false.
    bool m_incomingOnTop = true;
    bool m_cleanUpOutgoing = true;
    RefPtr<Scene> m_incoming;
    RefPtr<Scene> m_outgoing;
    float m_duration = 0.0f;
};

} // namespace engine
