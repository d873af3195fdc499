#pragma once

#include "dialogs/vorlaith/framework/DialogManager.h"

/// Each top event has a look of its own: the file of a model in the folder of the running one.
std::string TopEventModel(const std::string& name);

/// From the event's model of that name. Null without it.
template <class T>
T* CreateTopEventWindow(const std::string& name)
{
    return Dialogs().CreateFromModel<T>(TopEventModel(name), name);
}
