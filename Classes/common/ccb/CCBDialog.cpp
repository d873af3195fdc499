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
    if (std::exchange(m_hasTouchDelegate, true)) // it stays, asleep, when the window leaves the stage
        return;
    AddTouchDelegate();
    if (engine::Node* ground = GetElement("m_spriteBgBlack"))
        FillBackgound(ground);
}

void CCBDialog::AddTouchDelegate()
{
    if (engine::Node* area = GetElement("m_nodeCloseBlock"))
        AddDelegateWithClose(area);
    else
        AddDelegateWithCloseWide();
}

void CCBDialog::BelongTo(CCBLayer& host)
{
    m_host = &host;
    // Not at once: the host may be leaving together with its whole scene.
    m_hostClosed = host.GetCloseSignal().Connect([this] { scheduleOnce([this](float) { Close(); }, 0, "host_gone"); });
}

void CCBDialog::BeforeClosed()
{
    utils::sound::PlayCloseSound();
}
