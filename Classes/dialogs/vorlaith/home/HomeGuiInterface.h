#pragma once

/// What windows ask of the home screen's GUI. Only there does a GUI layer have one.
class HomeGuiInterface
{
protected:
    ~HomeGuiInterface() = default;
};
