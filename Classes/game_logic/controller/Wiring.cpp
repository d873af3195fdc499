/*
 * Keeps two tables that the features fill: what each sync row asks, and who reads each part of the
 * state. Asking an unfilled row or reading an unknown part does nothing.
 */
#include "game_logic/controller/Wiring.h"

#include "common/utils/Find.h"
#include "game_logic/controller/GameController.h"

#include <map>

namespace wiring
{
namespace
{
// Filled while the library loads, in no order.
auto& Syncs()
{
    // Built at the first call, so a row can be filled during static initialisation, whichever
    // source comes first.
    static std::map<SyncRow, std::function<void(Sync)>> syncs;
    return syncs;
}

auto& StateReaders()
{
    static std::map<std::string, void (*)(const JsonValue&)> readers;
    return readers;
}
} // namespace

GameProtocol* Protocol()
{
    return gc()->GetProtocol();
}

bool SetSync(SyncRow row, void (*ask)())
{
    // The first entry stays: a second one for the same row is dropped and gives false.
    return Syncs().emplace(row, [ask](Sync) { ask(); }).second;
}

bool SetSync(SyncRow row, void (*ask)(Sync))
{
    return Syncs().emplace(row, ask).second;
}

void Ask(SyncRow row, Sync sync)
{
    if (IsFilled(row))
        Syncs().at(row)(sync);
}

bool IsFilled(SyncRow row)
{
    return Syncs().contains(row);
}

bool SetStateReader(const char* part, void (*read)(const JsonValue&))
{
    return StateReaders().emplace(part, read).second;
}

void ReadStatePart(const std::string& part, const JsonValue& answer)
{
    if (const auto read = utils::FindOrDefault(StateReaders(), part))
        read(answer);
}
} // namespace wiring
