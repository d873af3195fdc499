/*
 * Sizes a scene to the director's window and leads two scenes through a change from one to the
 * other. Entering the transition starts the outgoing scene's exit and enters the incoming scene;
 * leaving it completes both. `init` has to run before that, since it takes hold of the two scenes.
 * They are held by reference and not added as children, so stage calls, clean-up and drawing are
 * passed on by hand.
 */
#include "engine/scene/Scene.h"

#include "engine/base/Log.h"
#include "engine/scene/Director.h"

namespace engine
{

Scene* Scene::create()
{
    return make<Scene>();
}

Scene::Scene()
{
    // Scale and rotation turn about the middle, while position (0, 0) still puts the lower left
    // corner at the origin.
    setAnchor({0.5f, 0.5f});
    setIgnoreAnchorForPosition(true);
}

bool Scene::init()
{
    setContentSize(Director::instance().winSize());
    return true;
}

TransitionScene::TransitionScene() = default;

TransitionScene::~TransitionScene()
{
    // Dropped before the incoming scene took over: that one entered with the transition and has to leave with it.
    if (m_incoming && m_incoming->isRunning() && m_incoming != Director::instance().runningScene())
        m_incoming->onExit();
}

bool TransitionScene::init(float duration, Scene* incoming)
{
    Director& director = Director::instance();
    if (!Scene::init() || !ENGINE_ASSERT(incoming != nullptr, "Argument scene must be non-nil"))
        return false;
    if (!ENGINE_ASSERT(incoming != director.runningScene(), "Incoming scene must be different from the outgoing scene"))
        return false;

    m_duration = duration;
    m_incoming = incoming;
    // Null when no scene is running yet, so each later use checks it.
    m_outgoing = director.runningScene();
    m_cleanUpOutgoing = director.cleansUpReplacedScene();
    return true;
}

void TransitionScene::onEnter()
{
    Scene::onEnter();
    Director::instance().setInputEnabled(false);
    if (m_outgoing)
        m_outgoing->onExitTransitionDidStart();
    if (m_incoming)
        m_incoming->onEnter();
}

void TransitionScene::onExit()
{
    Scene::onExit();
    Director::instance().setInputEnabled(true);
    if (m_outgoing)
        m_outgoing->onExit();
    if (m_incoming)
        m_incoming->onEnterTransitionDidFinish();
}

void TransitionScene::cleanup()
{
    Scene::cleanup();
    // The incoming scene is left out on purpose: it stays on stage and needs its timers and
    // actions.
    if (m_cleanUpOutgoing && m_outgoing)
        m_outgoing->cleanup();
}

void TransitionScene::visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    const RefPtr<Scene>& below = m_incomingOnTop ? m_outgoing : m_incoming;
    const RefPtr<Scene>& above = m_incomingOnTop ? m_incoming : m_outgoing;
    if (below)
        below->visit(renderer, parentTransform, parentFlags);
    if (above)
        above->visit(renderer, parentTransform, parentFlags);
    Scene::visit(renderer, parentTransform, parentFlags);
}

void TransitionScene::finish()
{
    Director::instance().replaceScene(m_incoming.get());
}

} // namespace engine
