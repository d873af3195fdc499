#pragma once

#include "common/utils/Json.h"
#include "common/utils/Signals.h"

/// The base of managers whose settings come from the design data. Each load of it calls them.
class GameLibListener
{
public:
    virtual ~GameLibListener() = default;
    /// Gets the whole document, valid only during the call, once all tables are loaded. Replaces what was read before.
    virtual void OnGotLibData(const JsonValue& root) = 0;

protected:
    GameLibListener();

private:
    ScopedConnection m_libConnection;
};
