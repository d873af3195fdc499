#pragma once

#include "ads/Ad.h"
#include "common/utils/Signals.h"

class GameBuilding;
class GameProtocol;

/// Rewarded videos and the offerwall, as the rest of the game sees them. Engine thread only.
class AdController
{
public:
    static std::unique_ptr<AdController> create(GameProtocol* protocol);
    virtual ~AdController() = default;

    /// Tells after each login who plays. The SDK is started for the first player only; another one gets no ads.
    virtual void SetUserId(const std::string& userId) = 0;
    /// Whether this player gets ads at all.
    virtual bool IsEnabled() const = 0;

    // Videos

    /// Whether a video may speed up what the building is busy with, now.
    virtual bool CanBeAccelerated(const GameBuilding* building) const = 0;
    virtual bool IsPlacementAvailable(Ad::Placement placement) const = 0;
    virtual bool IsRubyCitizenEnabled() const = 0;
    /// Fetches a video, if there is a use for one.
    virtual void PrepareAd() = 0;
    /// Plays a video for the ruby chest or a busy building, once the server has agreed to its reward.
    virtual void PlayAd(Ad::Placement placement, const GameBuilding* building) = 0;
    virtual Ad::State GetState() const = 0;

    // The offerwall

    virtual bool IsOfferwallEnabled() const = 0;
    virtual bool IsOfferwallAvailable() const = 0;
    /// Opens the offerwall. The caller must have asked IsOfferwallEnabled.
    virtual void ShowOffers(Ad::Placement placement) = 0;

    // Analytics

    virtual void SendLog(Ad::Log log, Ad::Format format, const std::string& placement,
                         const std::string& customParameter = {}) = 0;
    /// Names for analytics what a video would speed up in the building.
    virtual std::string GetBuildingBoostIntention(const GameBuilding* building) const = 0;
    /// Sets the place from which the player has come to the ruby chest. Its video counts for that place.
    virtual void SetRubyPlacement(Ad::Placement placement) = 0;
    virtual Ad::Placement GetRubyPlacement() const = 0;

    /// Fired with every event of a video, and the state after it.
    Connectable<Ad::Event, Ad::State>& GetStateSignal() { return m_stateSignal; }
    /// Fired with whether the offerwall has offers. The present SDK never tells.
    Connectable<bool>& GetOfferwallSignal() { return m_offerwallSignal; }
    Connectable<>& GetOfferwallClosedSignal() { return m_offerwallClosedSignal; }

protected:
    SafeSignal<Ad::Event, Ad::State> m_stateSignal;
    Signal<bool> m_offerwallSignal;
    Signal<> m_offerwallClosedSignal;
};

namespace Ad
{
AdController* Controller();
}
