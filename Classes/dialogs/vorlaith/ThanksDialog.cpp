/*
 * Consists of the CCB_CLASS line for ThanksDialog, with no methods.
 */
#include "dialogs/vorlaith/ThanksDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(ThanksDialog);
