#include "common/ccb/CCBDialog.h"

#include "common/utils/SoundHelper.h"

#include <span>
#include <utility>

namespace
{
// The first that a layout has counts.
constexpr const char* c_closingAreas[] = {"m_nodeCloseBlock", "m_nodeContentSize", "m_spriteContentSize",
                                          "m_spritePaper"};
constexpr const char* c_darkGrounds[] = {"m_spriteBgBlack",    "m_spriteBlackBg", "m_spriteBlackBack",
                                         "m_spriteBackground", "m_spriteBG",      "m_background"};

engine::Node* FindFirst(const CCBElement& window, std::span<const char* const> names)
{
    for (const char* name : names)
        if (engine::Node* node = window.GetElement(name))
            return node;
    return nullptr;
}
} // namespace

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
    FillBackgound(FindFirst(*this, c_darkGrounds));
}

void CCBDialog::AddTouchDelegate()
{
    if (engine::Node* area = FindFirst(*this, c_closingAreas))
        AddDelegateWithClose(area);
    else
        AddDelegateWithCloseWide();
}

void CCBDialog::BelongTo(CCBLayer& host)
{
    m_host = &host;
    m_hostClosed = host.GetCloseSignal().Connect([this] {
        if (parent() == m_host.get())
            m_host.reset(); // they leave together with their scene, and would keep each other
        else
            scheduleOnce([this](float) { Close(); }, 0, "host_gone"); // the host is still leaving
    });
}

void CCBDialog::BeforeClosed()
{
    utils::sound::PlayCloseSound();
}
