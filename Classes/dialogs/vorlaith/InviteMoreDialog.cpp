/*
 * Consists of the CCB_CLASS line for InviteMoreDialog, with no methods.
 */
#include "dialogs/vorlaith/InviteMoreDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(InviteMoreDialog);
