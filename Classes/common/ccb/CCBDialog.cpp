#include "common/ccb/CCBDialog.h"

#include "common/utils/SoundHelper.h"

#include <utility>

void CCBDialog::BeforeLoaded()
{
    utils::sound::PlayOpenSound();
}

void CCBDialog::BeforeAdded()
{
    SetIsDialog();
    if (!std::exchange(m_hasTouchDelegate, true)) // it stays, asleep, when the window leaves the stage
        AddTouchDelegate();
}

void CCBDialog::BeforeClosed()
{
    utils::sound::PlayCloseSound();
}
