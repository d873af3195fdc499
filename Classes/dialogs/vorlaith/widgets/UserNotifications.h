#pragma once

#include "common/utils/Signals.h"
#include "engine/scene/Node.h"

#include <deque>
#include <string>
#include <vector>

namespace engine
{
class Label;
}

/// Short messages to the player: a small stack of lines, the newest lowest, that fade out after two seconds.
class UserNotifications final : public engine::Node
{
public:
    static UserNotifications* create() { return create(40, 30); }
    /// In layout units.
    static UserNotifications* create(int lineSpacing, float fontSize);

    /// Drops the oldest message when there are too many. What is said again stands once.
    void AddNotification(const std::string& text);
    void SetSoundEnabled(bool enabled) { m_isSoundEnabled = enabled; }

    void update(float elapsed) override;

private:
    struct Message
    {
        std::string text;
        float timeLeft; // seconds
    };

    void AddLines(int lineSpacing, float fontSize);

    std::deque<Message> m_messages;      // oldest first
    std::vector<engine::Label*> m_lines; // children, lowest first
    bool m_isSoundEnabled = true;
    ScopedConnection m_connection; // to what the game controller announces
};
