/*
 * Creates the sharing object that does nothing on first use, and keeps whichever replaces it.
 */
#include "platform/Sharing.h"

std::unique_ptr<Sharing>& Sharing::Installed()
{
    static auto sharing = std::make_unique<Sharing>();
    return sharing;
}
