#include "dialogs/vorlaith/system/UniqueLinkDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(UniqueLinkDialog);
