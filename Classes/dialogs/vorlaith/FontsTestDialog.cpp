/*
 * Consists of the CCB_CLASS line for FontsTestDialog, with no methods.
 */
#include "dialogs/vorlaith/FontsTestDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(FontsTestDialog);
