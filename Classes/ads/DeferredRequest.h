#pragma once

#include "utils/StatManager.h"

#include <optional>

class GameBuilding;

/// What a video is to earn. The server keeps the command under the key, and carries it out when it is claimed.
struct DeferredRequest
{
    enum class Kind
    {
        Building,
        Army,
        Research,
        Hero,
        Chest
    };

    /// What a video would do for this building; nothing when there is no such thing.
    static std::optional<DeferredRequest> For(const GameBuilding& building);

    const char* GetCommand() const;
    /// The argument that carries the id.
    const char* GetIdName() const;
    /// Sends an event to analytics, with the request's key.
    void SendStatEvent(const std::string& name, StatManager::Parameters parameters = {}) const;

    Kind kind = Kind::Building;
    int32_t id = 0;         // of the building on the server, the hero or the chest
    int64_t timeBefore = 0; // the job's end by server time; for an army, the seconds left
    int32_t armyId = 0;
    StatManager::Parameters description = {}; // for analytics
    std::string key = {};
};

/// Whether the building's job lasts long enough to be worth a video.
bool HasJobForAd(const GameBuilding& building, int minTimeLeft);
/// Names the building's job for analytics.
std::string NameJobForAd(const GameBuilding& building);
