#include "common/ccb/CCBDialog.h"

#include "common/utils/SoundHelper.h"

void CCBDialog::BeforeLoaded()
{
    utils::sound::PlayOpenSound();
}

void CCBDialog::BeforeAdded()
{
    SetIsDialog();
    AddTouchDelegate();
}

void CCBDialog::BeforeClosed()
{
    utils::sound::PlayCloseSound();
}
