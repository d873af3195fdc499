#include "dialogs/vorlaith/widgets/InputDialog.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(InputDialog);
