#include "dialogs/vorlaith/system/ThanksDialog.h"

#include "common/ccb/CCBClass.h"

// TODO(ThanksDialog): its texts and buttons, after a purchase.
CCB_CLASS(ThanksDialog);
