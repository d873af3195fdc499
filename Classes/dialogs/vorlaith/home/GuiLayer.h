#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"

class GuiConnectionDialog;

/// The GUI of the player's own village.
class GuiLayer final : public GuiLayerBase, public HomeGuiInterface
{
public:
    static GuiLayer* create() { return engine::make<GuiLayer>(); }
    GuiLayer();
    ~GuiLayer() override;
    bool init() override;
    void onEnter() override;

    HomeGuiInterface* GetHomeGui() override { return this; }

private:
    void AddConnectionSign();

    ScopedConnection m_httpStatus;
};
