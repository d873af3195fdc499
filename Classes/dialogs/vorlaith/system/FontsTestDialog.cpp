#include "dialogs/vorlaith/system/FontsTestDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(FontsTestDialog);
