#include "map_layers/splash/SplashScene.h"

#include "map_layers/splash/SplashLayer.h"

bool SplashScene::init(bool fadeIn)
{
    m_layer = SplashLayer::create(fadeIn);
    addChild(m_layer);
    return Scene::init();
}

SplashGuiLayer* SplashScene::GetGui() const
{
    return m_layer ? m_layer->GetGui() : nullptr;
}
