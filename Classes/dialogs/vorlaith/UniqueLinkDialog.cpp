/*
 * Consists of the CCB_CLASS line for UniqueLinkDialog, with no methods.
 */
#include "dialogs/vorlaith/UniqueLinkDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(UniqueLinkDialog);
