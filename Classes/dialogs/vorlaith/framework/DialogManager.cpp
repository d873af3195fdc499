#include "dialogs/vorlaith/framework/DialogManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "engine/base/Scheduler.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"

#include <algorithm>

using engine::RefPtr;
using engine::Scheduler;
using engine::TouchDispatcher;

namespace
{
constexpr const char* c_pushKey = "dialog_push_delayed";
constexpr const char* c_popupKey = "popup_push_delayed";
constexpr float c_popupDelay = 1.0f;   // seconds after the last window has closed
constexpr int c_popupsInOneFrame = 99; // that turn out to have nothing to show

bool IsSystems(const CCBLayer* dialog)
{
    return dialog->z() >= DialogManager::Top;
}
} // namespace

DialogManager& Dialogs()
{
    return static_cast<DialogManager&>(*Sl::Get<IDialogManager>());
}

DialogManager::DialogManager()
{
    Sl::Lend<IDialogManager>(this);
}

DialogManager::~DialogManager()
{
    Scheduler::instance().unscheduleAll(this);
    Sl::Lend<IDialogManager>(nullptr);
}

engine::Node* DialogManager::CreateDialog(const std::string& layout, const std::string& name) const
{
    engine::Node* node = engine::Reader().read(layout);
    if (QX_ASSERT(node != nullptr, "Can't load dialog %s", layout.c_str()))
        node->setName(name);
    LoggerDoLog(ILogger::Info, "Dialogs", "Dialog created: %s", name.c_str());
    return node;
}

bool DialogManager::IsAtHome() const
{
    return m_activeGui && m_activeGui->GetHomeGui();
}

bool DialogManager::Accept(CCBLayer* dialog, DialogAction action, DialogPriority priority)
{
    if (!dialog || dialog->IsDismissed())
        return false;
    const RefPtr<CCBLayer> keep(dialog);
    MakeRoom(action);
    if (m_pushPending)
    {
        LoggerDoLog(ILogger::Warning, "Dialogs", "Ignoring dialog: %s !", dialog->name().c_str());
        return false;
    }
    m_pushPending = true;
    m_pendingDialog = dialog;
    TouchDispatcher::instance().breakDoubleTap();
    engine::Director::instance().keepPicture(); // else the bare scene flashes up between two windows
    dialog->setZ(priority);
    ScheduleOnce([this](float) { ShowPushed(); }, this, 0, c_pushKey);
    m_dialogPushedSignal.Call(dialog);
    return true;
}

void DialogManager::ShowPushed()
{
    const RefPtr<CCBLayer> dialog = m_pendingDialog;
    if (dialog && m_activeGui && !dialog->IsDismissed()) // what it shows may have ended meanwhile
    {
        m_activeGui->addChild(dialog.get());
        LoggerDoLog(ILogger::Info, "Dialogs", "Dialog pushed %s", dialog->name().c_str());
        if (auto* tutorial = Sl::TryGet<GuiAccessibilityManager>(); tutorial && dialog->parent())
            tutorial->WindowShown(dialog.get());
    }
    if (m_pendingDialog == dialog)
        m_pendingDialog.reset();
    m_pushPending = false;
    PushNextOfOldScene();
    PopPopup();
}

void DialogManager::OpenDialog(CCBLayer* dialog, DialogAction action, DialogPriority priority)
{
    const RefPtr<CCBLayer> keep(dialog);
    MakeRoom(action);
    if (!dialog || dialog->IsDismissed())
        return;
    if (m_pushPending)
        return LoggerDoLog(ILogger::Warning, "Dialogs", "Ignoring dialog: %s !", dialog->name().c_str());

    dialog->setZ(priority);
    if (m_activeGui)
    {
        m_activeGui->addChild(dialog);
        LoggerDoLog(ILogger::Info, "Dialogs", "Dialog opened %s", dialog->name().c_str());
    }
    m_dialogPushedSignal.Call(dialog);
}

void DialogManager::ShowDialogAfterSceneSwitch(CCBLayer* dialog)
{
    if (dialog)
        m_dialogsAfterSceneSwitch.emplace_back(dialog);
}

void DialogManager::MakeRoom(DialogAction action)
{
    if (action == DialogAction::CloseCurrent)
        CloseCurrentDialog();
    else if (action == DialogAction::CloseAll)
        CloseOpenDialogs();
    ClosePopup();
}

CCBLayer* DialogManager::GetCurrentDialog() const
{
    if (m_pendingDialog)
        return m_pendingDialog.get();
    return m_openDialogs.empty() ? nullptr : m_openDialogs.back();
}

bool DialogManager::IsShown(const CCBLayer* dialog) const
{
    return dialog && (dialog->isRunning() || m_pendingDialog == dialog);
}

void DialogManager::CloseCurrentDialog()
{
    if (!m_pendingDialog)
        CloseTop();
}

/// Closes the topmost window that isn't the system's.
void DialogManager::CloseTop()
{
    const auto found = std::ranges::find_if_not(m_openDialogs.rbegin(), m_openDialogs.rend(), IsSystems);
    if (found == m_openDialogs.rend())
        return;
    CCBLayer* topmost = *found;
    topmost->Close();
    std::erase(m_openDialogs, topmost); // one that is on no stage stays otherwise
}

void DialogManager::CloseOpenDialogs()
{
    while (!std::ranges::all_of(m_openDialogs, IsSystems))
        CloseTop();
}

void DialogManager::CloseAllDialogs()
{
    if (m_pendingDialog && m_pendingDialog->z() < Top)
        m_pendingDialog.reset();
    CloseOpenDialogs();
}

void DialogManager::KeyBackPressed()
{
    if (m_pendingDialog)
        return; // nobody has seen it yet, and it couldn't close
    if (const RefPtr<CCBLayer> dialog = GetCurrentDialog())
        dialog->onKeyBackPressed();
}

void DialogManager::DialogsAdd(CCBLayer* dialog)
{
    m_openDialogs.push_back(dialog);
    TouchDispatcher::instance().breakDoubleTap();
}

void DialogManager::DialogsRemove(CCBLayer* dialog)
{
    if (std::erase(m_openDialogs, dialog) > 0 || m_shownPopup == dialog)
        TouchDispatcher::instance().breakDoubleTap();
    if (m_shownPopup == dialog)
        m_shownPopup.reset();
    PopPopup();
}

// Popups

void DialogManager::PushPopup(std::shared_ptr<DialogPopup> popup)
{
    if (popup)
        m_popups[popup->GetPriority()].push_back(std::move(popup));
    PopPopup();
}

void DialogManager::ClosePopup()
{
    if (const RefPtr<CCBLayer> popup = std::exchange(m_shownPopup, nullptr))
        popup->Close();
}

bool DialogManager::CanShowPopup() const
{
    return m_activeGui && m_openDialogs.empty() && !m_pushPending && !m_shownPopup;
}

void DialogManager::PopPopup()
{
    if (m_popupScheduled || !CanShowPopup())
        return;
    m_popupScheduled = true;
    ScheduleOnce([this](float) { ShowNextPopup(); }, this, c_popupDelay, c_popupKey);
}

std::shared_ptr<DialogPopup> DialogManager::TakePopup()
{
    if (m_popups.empty())
        return nullptr;
    const auto first = m_popups.begin();
    const std::shared_ptr<DialogPopup> popup = std::move(first->second.front());
    first->second.pop_front();
    if (first->second.empty())
        m_popups.erase(first);
    return popup;
}

void DialogManager::ShowNextPopup()
{
    for (int tries = 0; tries < c_popupsInOneFrame && CanShowPopup(); ++tries)
    {
        if (!m_popups.empty() && m_popups.begin()->first >= Normal && m_activeGui->IsPlacing())
            break;
        const std::shared_ptr<DialogPopup> popup = TakePopup();
        if (!popup)
            break;
        if (const RefPtr<CCBLayer> dialog = popup->CreatePopup())
        {
            m_shownPopup = dialog;
            m_activeGui->addChild(dialog.get(), popup->GetPriority());
        }
    }
    m_popupScheduled = false;
    if (!m_popups.empty())
        PopPopup();
}

// Scenes

void DialogManager::SetActiveGui(GuiLayerBase* gui)
{
    Reset();
    m_activeGui = gui;
    if (!gui)
        return;
    for (RefPtr<CCBLayer>& dialog : m_dialogsAfterSceneSwitch)
        m_dialogsOfOldScene.push_back(std::move(dialog));
    m_dialogsAfterSceneSwitch.clear();
    PushNextOfOldScene();
}

void DialogManager::PushNextOfOldScene()
{
    if (m_dialogsOfOldScene.empty() || m_pushPending || !m_activeGui)
        return;
    const RefPtr<CCBLayer> dialog = std::move(m_dialogsOfOldScene.front());
    m_dialogsOfOldScene.pop_front();
    PushDialog(dialog.get());
}

void DialogManager::Reset()
{
    m_openDialogs.clear();
    m_popups.clear();
    m_shownPopup.reset();
    m_pendingDialog.reset();
    m_pushPending = false;
    m_popupScheduled = false;
    m_activeGui = nullptr;
}
