#include "dialogs/vorlaith/system/InviteMoreDialog.h"

#include "common/ccb/CCBClass.h"

// TODO(MessageDialog): fill it and open it from the mail window, with the link of UniqueLinkDialog.
CCB_CLASS(InviteMoreDialog);
