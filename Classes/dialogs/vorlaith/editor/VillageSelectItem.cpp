#include "dialogs/vorlaith/editor/VillageSelectItem.h"

#include "common/ccb/CCBClass.h"

CCB_CLASS(VillageSelectItem);

void VillageSelectItem::OnLoaded()
{
    SetSelected(false);
    SetActive(false);
}
