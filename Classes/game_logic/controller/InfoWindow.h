#pragma once

#include <functional>

class CCBLayer;

/// A window that may greet the player, as the queue of them sees it.
class IInfoWindow
{
public:
    /// After which event a window may show again once it was shown.
    enum class Frequency
    {
        Once,  // any reset
        Cycle, // always
        Life   // a reset of that name
    };

    virtual ~IInfoWindow() = default;
    /// Whether it has to wait after another window.
    virtual bool IsByActiveCooldown() const = 0;
    virtual int GetOrder() const = 0;
    /// The dialog, not yet pushed, when everything the window asks for is met; else null.
    virtual CCBLayer* CheckAndShow(const std::function<void()>& onClose) = 0;
    /// Forgets that the window was shown, when this reset is one of its own.
    virtual void ResetFrequency(Frequency frequency) = 0;
};
