#include "game_logic/leagues/TopManager.h"

#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"

void TopManager::SetTopData(const std::string& name, std::vector<TopEntry>& entries)
{
    LoggerDoLog(ILogger::Info, "TopManager", "got top \"%s\" size %zu", name.c_str(), entries.size());
    m_tops[name].swap(entries);
    m_changed.Call();
}

const std::vector<TopEntry>& TopManager::GetTop(const std::string& name) const
{
    static const std::vector<TopEntry> none;
    const auto found = m_tops.find(name);
    return found == m_tops.end() ? none : found->second;
}

void TopManager::UpdateTop()
{
    gc()->GetTop();
}
