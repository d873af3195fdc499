#pragma once

/// What the GUI of the crusade's screens is known by; see GuiLayerBase::GetCrusadeGui.
class CrusadeGuiInterface
{
protected:
    ~CrusadeGuiInterface() = default;
};
