#include "dialogs/vorlaith/system/FontsTestDialog.h"

#include "common/ccb/CCBClass.h"

// TODO(FontsTestDialog): its samples and switches.
CCB_CLASS(FontsTestDialog);
