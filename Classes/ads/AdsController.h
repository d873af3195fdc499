#pragma once

#include "ads/AdController.h"
#include "ads/AdLog.h"
#include "ads/AdRewardWait.h"
#include "ads/Ads.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "game_logic/treasures/ChestManager.h"
#include "network/Subscriptions.h"

/// Decides when a video is fetched and may be played, and has the server reward it: the reward's command is left with
/// the server before the video starts, and claimed by its key when the SDK says that it was watched.
class AdsController final : public AdController, private IRubyChestAds, private GameLibListener
{
public:
    explicit AdsController(GameProtocol* protocol);
    ~AdsController() override;

    void SetUserId(const std::string& userId) override;
    bool IsEnabled() const override;

    bool CanBeAccelerated(const GameBuilding* building) const override;
    bool IsPlacementAvailable(Ad::Placement placement) const override;
    bool IsRubyCitizenEnabled() const override;
    void PrepareAd() override;
    void PlayAd(Ad::Placement placement, const GameBuilding* building) override;
    Ad::State GetState() const override { return m_state; }
    Connectable<Ad::Event, Ad::State>& GetStateSignal() override { return m_stateSignal; }

    bool IsOfferwallEnabled() const override;
    bool IsOfferwallAvailable() const override;
    void ShowOffers(Ad::Placement placement) override;

    void SendLog(Ad::Log log, Ad::Format format, const std::string& placement,
                 const std::string& customParameter = {}) override;
    std::string GetBuildingBoostIntention(const GameBuilding* building) const override;
    void SetRubyPlacement(Ad::Placement placement) override;
    Ad::Placement GetRubyPlacement() const override { return m_rubyPlacement; }

    // What the SDK reports

    void SetState(Ad::Event event, Ad::State state);
    void OnOffersAvailable(bool available);
    void OnOfferwallAppear();
    void OnOfferwallDisappear();

private:
    struct Rules
    {
        bool enabled = false;
        int32_t castleLevel = 0;
        Ad::FineTuneOptions fineTune;
        int32_t rubyCitizenMinCastleLevel = 0;
        int32_t rubyCitizenMaxCastleLevel = 0;
    };

    void OnGotLibData(const JsonValue& root) override;
    bool IsRubyAdAvailable() const override { return IsEnabled() && IsPlacementAvailable(Ad::Placement::RubyChest); }
    void PlayRubyAd(GameBuilding* chest) override { PlayAd(m_rubyPlacement, chest); }

    // The start
    void RequestInfo(std::function<void()> then);
    void OnUserAccepted(const std::string& userId);
    void StartSdk(const std::string& userId);
    void FetchWhenNeeded();
    bool HasSdk(const char* warning) const;

    // Fetching
    bool HaveAdPlacement() const;
    void OnSomethingChanged();
    void SetNewDeferredKey();
    void PostponePrepareAd();
    void ScheduleDelay(std::function<void()> function, const char* name, float seconds);
    bool IsDelayScheduled() const;

    // Playing
    void SendCommand(Ad::Placement placement, const GameBuilding& building);
    void OnCommand(Ad::Placement placement, const JsonValue& answer);
    void OnPlaybackDone();
    void SetCooldown();
    void EarnReward();
    void ClaimReward();

    GameProtocol* m_protocol;
    Rules m_rules;
    std::unique_ptr<Ads> m_impl; // made after the first delay
    Ad::State m_state = Ad::State::NoAd;
    Ad::Placement m_rubyPlacement = Ad::Placement::No;
    bool m_userIdConflict = false; // the SDK runs for another player
    bool m_acceleratesAvailable = false;
    bool m_cooldownActive = false;
    bool m_delayActive = false;

    std::string m_deferredKey;                 // of the video fetched last
    DeferredRequest m_request;                 // sent last
    std::optional<DeferredRequest> m_accepted; // last; its reward may be reported after the next video was fetched
    std::optional<DeferredRequest> m_unpaid;   // watched, and the server hasn't answered
    AdRewardWait m_rewardWait;

    bool m_offerwallEnabled = false;
    int32_t m_offerwallAdvertisedInterval = 10; // seconds of a stay after which the player may expect rubies
    int64_t m_offerwallAppearTime = 0;          // by the device's clock
    AdLog m_log;

    ScheduleContainer m_newDay; // brings new accelerations
    ScopedConnection m_castleWaitConnection;
    ScopedConnection m_consentWaitConnection;
    std::optional<std::array<ScopedConnection, 5>> m_updateConnections; // none while another player is there
    Subscriptions m_subscriptions;
};
