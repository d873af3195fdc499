#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/InfoWindow.h"
#include "utils/Rows.h"

#include <optional>
#include <string>

/// A kind of login window: whether it has something to tell, and how it is made.
struct InfoWindowKind
{
    /// The name is the design data's; nothing for an unknown one.
    static std::optional<InfoWindowKind> Find(const std::string& name);
    static bool Set(const char* name, const InfoWindowKind& kind);

    /// Whether there is something to tell. It is asked last, and may have effects.
    std::function<bool()> canBeShown;
    /// Makes the window without showing it; may give null.
    std::function<CCBLayer*()> show;
    /// The window's present subject, or an empty text. Whether the window was shown is remembered for each subject.
    std::function<std::string()> subject = {};
};

/// Names a window that may greet the player after the login, beside its class. Whoever adds a name also lists it in the
/// design data's "LoginWindow_Config".
#define GREETING(name, ...) GAME_ROW(InfoWindowKind::Set(name, __VA_ARGS__))

/// A window that greets the player, with the design data's rules of when it may.
class InfoWindowAction final : public IInfoWindow
{
public:
    /// Null for an entry without a known name, an order or a frequency.
    static std::shared_ptr<InfoWindowAction> FromJson(const JsonValue& entry);
    InfoWindowAction(std::string name, InfoWindowKind kind) : m_windowKey(std::move(name)), m_kind(std::move(kind)) {}

    bool IsByActiveCooldown() const override { return m_byActiveCooldown; }
    int GetOrder() const override { return m_order; }
    bool IsCanBeShown() const;
    CCBLayer* CheckAndShow(const std::function<void()>& onClose) override;
    void ResetFrequency(Frequency frequency) override;

private:
    /// The user setting that says that it was shown.
    std::string GetMarkKey() const;
    bool WasShown() const;

    std::string m_windowKey;
    InfoWindowKind m_kind;
    Frequency m_frequency = Frequency::Once;
    bool m_byActiveCooldown = true;
    int32_t m_order = 255;
    int32_t m_thLimit = 0; // the least castle level
    ScopedConnection m_closeConnection;
};
