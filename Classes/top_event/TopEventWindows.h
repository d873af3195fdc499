#pragma once

#include "dialogs/vorlaith/framework/DialogManager.h"

/// The file of a window's model in the event's folder: each top event has a look of its own.
std::string TopEventModel(const std::string& name);

/// Makes a window from the event's model of that name. Null without it.
template <class T>
T* CreateTopEventWindow(const std::string& name)
{
    return Dialogs().CreateFromModel<T>(TopEventModel(name), name);
}
