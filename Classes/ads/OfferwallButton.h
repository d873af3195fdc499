#pragma once

#include "ads/AdController.h"
#include "engine/ui/Control.h"

/// Opens the offerwall, and lets the button rest until it has closed. The button's owner keeps the connection.
[[nodiscard]] inline SignalConnection ShowOffersFrom(engine::Control& button, Ad::Placement placement)
{
    AdController& ads = *Ad::Controller();
    button.setEnabled(!ads.IsOfferwallAvailable()); // one that never opens never closes
    ads.ShowOffers(placement);
    return ads.GetOfferwallClosedSignal().Connect([&button] { button.setEnabled(true); });
}
