/*
 * Maps selectors to functions in a table built on first use, so static initialisers can fill it; a
 * repeated selector keeps its first function.
 */
#include "dialogs/vorlaith/home/HomeButtons.h"

#include "common/utils/Find.h"

#include <map>

namespace
{
auto& Rows()
{
    static std::map<std::string, void (*)()> rows;
    return rows;
}
} // namespace

bool home_buttons::Set(const char* selector, void (*press)())
{
    return Rows().emplace(selector, press).second;
}

std::function<void()> home_buttons::Find(const std::string& selector)
{
    return utils::FindOrDefault(Rows(), selector);
}
