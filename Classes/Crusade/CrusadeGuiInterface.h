#pragma once

/// The mark by which the GUI of the crusade's screens is known; see GuiLayerBase::GetCrusadeGui.
class CrusadeGuiInterface
{
protected:
    ~CrusadeGuiInterface() = default;
};
