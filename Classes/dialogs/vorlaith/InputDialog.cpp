/*
 * Consists of the CCB_CLASS line for InputDialog, with no methods.
 */
#include "dialogs/vorlaith/InputDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(InputDialog);
