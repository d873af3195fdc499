#include "game_views/OverlayView/ObjectOverlayAspect.h"

#include "game_logic/village/GameObject.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/GameObjectView.h"

using namespace engine;

ObjectOverlayAspect::ObjectOverlayAspect(const GameObject& object, const GameObjectView* mainView,
                                         std::shared_ptr<const OverlayControllerConstructor> constructor)
    : NodeAspect(ViewNode::create(ViewNode::MapLayerOrder::Objects)),
      m_controller(object, std::move(constructor))
{
    GetView()->addChild(m_container);
    StandOn(object, mainView);
    for (Node* node : {static_cast<Node*>(GetView()), m_container})
    {
        node->setCascadeOpacity(true);
        node->setCascadeColor(true);
    }
}

void ObjectOverlayAspect::SetParent(CompositeGameObjectView* parent)
{
    NodeAspect::SetParent(parent);
    m_updateConnection = m_controller.GetOverlayUpdateSignal().Connect([this] { UpdateView(); });
    m_controller.Reset();
}

void ObjectOverlayAspect::Select(bool selected)
{
    m_controller.SetSelected(selected);
    m_controller.Reset();
}

void ObjectOverlayAspect::UpdateState(const GameObject& object, const GameObjectView* mainView)
{
    m_controller.UpdateState();
    StandOn(object, mainView);
}

Node* ObjectOverlayAspect::GetOverlay() const
{
    return m_container->childCount() ? m_container->children().front().get() : nullptr;
}

void ObjectOverlayAspect::StandOn(const GameObject& object, const GameObjectView* mainView)
{
    if (mainView)
        m_container->setPosition(mainView->GetOverlayPosition(object.GetLevel()));
}

void ObjectOverlayAspect::UpdateView()
{
    m_container->removeAllChildren();
    const GameObjectView* mainView = GetParent()->GetObjectView();
    if (Node* overlay = mainView ? m_controller.CreateOverlay(*mainView) : nullptr)
        m_container->addChild(overlay);
}
