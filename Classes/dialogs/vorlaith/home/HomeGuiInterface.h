#pragma once

#include <string>

/// What windows ask of the home screen's GUI. Other screens have no such interface.
class HomeGuiInterface
{
public:
    /// Null unless windows stand on the home screen now.
    static HomeGuiInterface* GetInterface();

    /// Tells what has to be built first.
    void ShowRequireDialog(const std::string& message);
    void ShowRequireTrapCatalystDialog();

protected:
    ~HomeGuiInterface() = default;
};
