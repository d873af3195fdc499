#include "dialogs/vorlaith/system/InviteMoreDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(InviteMoreDialog);
