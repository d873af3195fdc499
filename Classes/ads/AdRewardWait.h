#pragma once

#include "ads/DeferredRequest.h"
#include "common/utils/Signals.h"

/// Finds out what a video has gained once the server has granted it, and tells the player.
class AdRewardWait
{
public:
    /// Reloads what the reward has changed and waits for it, in place of an earlier wait. `skipTime`: seconds that an
    /// army gains, as the player is told.
    void Start(const DeferredRequest& request, int64_t skipTime);

private:
    void WaitForBuildingUpdate();
    void WaitForArmyUpdate();
    void WaitForResearchUpdate();
    void WaitForHeroUpdate();

    void OnBuildingUpdated(const GameBuilding& building);
    void OnArmyUpdated();
    void OnResearchUpdated();
    void OnHeroesUpdated();

    /// Ends the wait and tells analytics. Returns whether any time was gained.
    bool ReportSkip(int64_t seconds);
    void ReportFinished();
    const GameBuilding* FindBuilding() const;
    void NotifyAtWorkplace(const std::string& text) const;

    DeferredRequest m_request;
    int64_t m_skipTime = 0;
    ScopedConnection m_connection;
};
