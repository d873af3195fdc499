#include "top_event/TopEventWindows.h"

#include "top_event/TopEventManager.h"

std::string TopEventModel(const std::string& name)
{
    return TopEvent().GetPromoDirectory() + "Dialogs/TopEvent/" + name + ".rsa";
}
