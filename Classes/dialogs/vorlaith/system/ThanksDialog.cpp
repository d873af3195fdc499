#include "dialogs/vorlaith/system/ThanksDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(ThanksDialog);
