#pragma once

#include "common/utils/Signals.h"
#include "game_logic/alliance/ClanInfo.h"

#include <map>
#include <string>
#include <vector>

/// The lists of the best players and alliances, each under its name, as the server ordered them.
class TopManager
{
public:
    /// Moves the entries into the list of this name. The old ones are handed back in their place.
    void SetTopData(const std::string& name, std::vector<TopEntry>& entries);
    /// Empty when there is none.
    const std::vector<TopEntry>& GetTop(const std::string& name) const;

    void Clear() { m_tops.clear(); }

    /// Asks for the best players again.
    void UpdateTop();

    /// Has the lists drawn anew.
    void FireDelegate() { m_changed.Call(); }
    /// A list has come.
    Connectable<>& GetChangedSignal() { return m_changed; }

private:
    Signal<> m_changed;
    std::map<std::string, std::vector<TopEntry>, std::less<>> m_tops;
};
