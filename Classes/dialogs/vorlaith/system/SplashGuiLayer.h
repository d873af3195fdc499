#pragma once

#include "dialogs/vorlaith/framework/GuiLayerBase.h"

/// The GUI of the loading screen: the back key leaves the game, whatever is open.
class SplashGuiLayer final : public GuiLayerBase
{
public:
    static SplashGuiLayer* create() { return engine::make<SplashGuiLayer>(); }

    void onKeyReleased(int code, engine::Event* event) override;
};
