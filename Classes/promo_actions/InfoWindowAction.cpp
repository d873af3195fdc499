/*
 * Turns an entry of the design data into a login window's rules and applies them. CheckAndShow
 * tests the castle level, the shown mark and the kind's own condition, makes the window and then
 * sets the mark in the user settings. ResetFrequency clears the mark, which lets the window greet
 * again.
 */
#include "promo_actions/InfoWindowAction.h"

#include "common/ccb/CCBElement.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"

std::shared_ptr<InfoWindowAction> InfoWindowAction::FromJson(const JsonValue& entry)
{
    using namespace JsonHelper;
    std::string name, frequency;
    int32_t order = 0;
    if (!ReadString(entry, "name", name) || !ReadInt(entry, "order", order) ||
        !ReadString(entry, "frequency", frequency))
        return nullptr;
    std::optional<InfoWindowKind> kind = InfoWindowKind::Find(name);
    if (!kind)
        return nullptr;

    auto window = std::make_shared<InfoWindowAction>(name, std::move(*kind));
    window->m_byActiveCooldown = ReadInt<int>(GetValue(entry, "ignoreCooldown")) != 1;
    // A text that is neither "cycle" nor "life" counts as Once.
    window->m_frequency = frequency == "cycle"  ? Frequency::Cycle
                          : frequency == "life" ? Frequency::Life
                                                : Frequency::Once;
    window->m_order = order;
    ReadInt(entry, "thLimit", window->m_thLimit);
    return window;
}

bool InfoWindowAction::IsCanBeShown() const
{
    // The cheap rules come first, so a Life window that was already shown never reaches canBeShown
    // and its effects. Cycle ignores the mark.
    return Buildings().GetCastleLevel() >= m_thLimit && (m_frequency == Frequency::Cycle || !WasShown()) &&
           m_kind.canBeShown();
}

CCBLayer* InfoWindowAction::CheckAndShow(const std::function<void()>& onClose)
{
    CCBLayer* window = IsCanBeShown() ? m_kind.show() : nullptr;
    if (!window)
        return nullptr;
    if (onClose)
        m_closeConnection = window->GetCloseSignal().Connect(onClose);
    // Set only once a window exists: a kind that gave null stays unmarked and can be tried again.
    UserSettings().SetSetting(GetMarkKey(), true);
    return window;
}

void InfoWindowAction::ResetFrequency(Frequency frequency)
{
    // A Once mark goes with any reset, a Life mark only with a Life reset. Only the present
    // subject's mark is cleared.
    if ((m_frequency == Frequency::Once || m_frequency == frequency) && WasShown())
        UserSettings().SetSetting(GetMarkKey(), false);
}

std::string InfoWindowAction::GetMarkKey() const
{
    const std::string subject = m_kind.subject ? m_kind.subject() : "";
    return "LoginWindow_" + m_windowKey + (subject.empty() ? "" : "_" + subject) + "_Shown";
}

bool InfoWindowAction::WasShown() const
{
    return UserSettings().GetBoolSetting(GetMarkKey(), false);
}
