#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/ConditionalActions.h"

#include <string>

/// The GUI of a screen.
class IGameGui
{
public:
    virtual ~IGameGui() = default;
    /// The node that holds it.
    virtual engine::Node* GetRootNode() = 0;
};

/// The base of every screen's GUI: windows stand on it, and the back key goes to the topmost of them.
class GuiLayerBase : public CCBLayer, public IGameGui
{
public:
    GuiLayerBase();
    ~GuiLayerBase() override;

    engine::Node* GetRootNode() override { return this; }
    void onKeyReleased(int code, engine::Event* event) override;

protected:
    GuiLayerBase* AsGuiLayer() override { return this; }

    /// System windows that wait until they can be shown, one at a time.
    ConditionalActions& GetSystemDialogs() { return m_systemDialogs; }

private:
    ConditionalActions m_systemDialogs;
};
