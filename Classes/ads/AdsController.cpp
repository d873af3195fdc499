#include "ads/AdsController.h"

#include "account/GdprManager.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "common/utils/Time.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/ThanksDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "engine/base/Clock.h"
#include "engine/base/Scheduler.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "network/GameProtocol.h"
#include "platform/DeviceInfoManager.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

using Ad::Event;
using Ad::State;

namespace
{
constexpr const char* c_category = "AdsController";
constexpr const char* c_delayTimer = "fyber_request_delay";

void Note(decltype(ILogger::Debug) severity, const char* line)
{
    LoggerDoLog(severity, c_category, "%s", line);
}

int CastleLevel()
{
    return Buildings().GetCastleLevel();
}

/// The time when the next day begins, and a little more, so that the server has surely begun it too.
int64_t NextDay()
{
    constexpr int64_t c_day = 24 * 3600, c_slack = 5;
    const int64_t now = gc()->GetTime(0);
    return now - now % c_day + c_day + c_slack;
}
} // namespace

Ads::Factory Ads::s_factory = nullptr;

std::unique_ptr<AdController> AdController::create(GameProtocol* protocol)
{
    return std::make_unique<AdsController>(protocol);
}

AdController* Ad::Controller()
{
    return Sl::Get<AdController>();
}

AdsController::AdsController(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    if (!Sl::TryGet<IRubyChestAds>())
        Sl::Lend<IRubyChestAds>(this);
}

AdsController::~AdsController()
{
    if (Sl::TryGet<IRubyChestAds>() == this)
        Sl::Lend<IRubyChestAds>(nullptr);
    engine::Scheduler::instance().unscheduleAll(this);
}

void AdsController::OnGotLibData(const JsonValue& root)
{
    using namespace JsonHelper;
    const JsonValue& rule = GetValue(root, "rule");
    const JsonValue& videos = GetValue(GetValue(rule, "ads"), "ads");
    m_rules = {};
    ReadBool(videos, "enabled", m_rules.enabled);
    ReadInt(videos, "castleLevel", m_rules.castleLevel);
    LoggerDoLog(ILogger::Info, c_category, "Ads %s, castle level %d", m_rules.enabled ? "enabled" : "disabled",
                m_rules.castleLevel);

    Ad::FineTuneOptions& tune = m_rules.fineTune;
    const JsonValue& fineTune = GetValue(videos, "fineTune");
    ReadInt(fineTune, "firstDelay", tune.firstDelay);
    ReadInt(fineTune, "nextDelay", tune.nextDelay);
    ReadInt(fineTune, "cooldown", tune.cooldown);
    ReadInt(fineTune, "skipTime", tune.skipTime);
    ReadInt(fineTune, "minTimeLeft", tune.minTimeLeft);
    ReadInt(GetValue(rule, "adDeferredAction"), "accelerationTime", tune.skipTime);
    LoggerDoLog(ILogger::Info, c_category,
                "Ads fine tune first delay %.2f, next delay %.2f, cooldown %.2f, skip time %d", double(tune.firstDelay),
                double(tune.nextDelay), double(tune.cooldown), int(tune.skipTime));

    const JsonValue& citizen = GetValue(GetValue(rule, "ads"), "rubyCitizen");
    ReadInt(citizen, "minCastleLevel", m_rules.rubyCitizenMinCastleLevel);
    ReadInt(citizen, "maxCastleLevel", m_rules.rubyCitizenMaxCastleLevel);

    DoForVal(rule, "offerwall", [this](const JsonValue& offerwall) {
        ReadBool(offerwall, "enabled", m_offerwallEnabled);
        ReadInt(offerwall, "intervalBeforeConsiderAdvertised", m_offerwallAdvertisedInterval);
        LoggerDoLog(ILogger::Info, c_category, "offerwall %s", m_offerwallEnabled ? "enabled" : "disabled");
    });
}

// The start

bool AdsController::IsEnabled() const
{
    return !m_userIdConflict && m_rules.enabled && !tutor::Enabled() && CastleLevel() >= m_rules.castleLevel;
}

void AdsController::SetUserId(const std::string& userId)
{
    m_userIdConflict = m_impl && m_impl->GetUserId() != userId;
    m_castleWaitConnection.Disconnect();
    m_consentWaitConnection.Disconnect();
    if (m_state == State::Starting) // the server's consent was lost with the line: no video has played
    {
        m_request = {.key = m_request.key};
        SetState(Event::PlaybackAborted, State::Ready);
    }
    if (m_unpaid && !m_userIdConflict) // else it waits for whoever has watched
        ClaimReward();
    if (CastleLevel() < m_rules.castleLevel)
    {
        m_castleWaitConnection = BuildingManager::GetCastleUpgradedSignal().Connect([this, userId](int level) {
            if (level >= m_rules.castleLevel)
                SetUserId(std::string(userId));
        });
        return;
    }
    if (tutor::Enabled() || !m_rules.enabled)
        return;

    GdprManager* gdpr = Sl::Get<GdprManager>();
    if (gdpr->GetConsent())
        return RequestInfo([this, userId] { OnUserAccepted(userId); });
    m_consentWaitConnection = gdpr->GetUpdateSignal().Connect([this, gdpr, userId] {
        if (gdpr->GetConsent())
            SetUserId(std::string(userId));
    });
}

void AdsController::RequestInfo(std::function<void()> then)
{
    m_acceleratesAvailable = false;
    m_subscriptions.Add("deferredActionInfo", [this, then = std::move(then)](const JsonValue& answer) {
        int count = 0;
        JsonHelper::ReadInt(answer, "acceleratesAvailable", count);
        LoggerDoLog(ILogger::Debug, c_category, "skip available %d", count);
        m_acceleratesAvailable = count > 0;
        if (!m_acceleratesAvailable)
            m_newDay.Schedule([this] { RequestInfo([this] { OnSomethingChanged(); }); }, NextDay());
        SetState(Event::AvailabilityChanged, m_state);
        then();
    });
    m_protocol->AddRequestToBatch("deferredActionInfo", "deferredActionInfo", false);
}

void AdsController::OnUserAccepted(const std::string& userId)
{
    m_delayActive = false;
    if (!m_impl)
        return ScheduleDelay([this, userId] { StartSdk(userId); }, "first delay", m_rules.fineTune.firstDelay);

    if (m_userIdConflict)
    {
        Note(ILogger::Info, "userId conflict, disable ads");
        m_updateConnections.reset();
    }
    else if (!m_updateConnections) // he has played another village meanwhile
        FetchWhenNeeded();
}

void AdsController::StartSdk(const std::string& userId)
{
    Note(ILogger::Info, "first delay expired, init impl");
    m_impl = Ads::Create(*this);
    if (!m_impl)
        return;
    m_impl->SetUserId(userId);
    SendLog(Ad::Log::SdkInit, Ad::Format::None, "");
    FetchWhenNeeded();
}

void AdsController::FetchWhenNeeded()
{
    const auto check = [this] { OnSomethingChanged(); };
    m_updateConnections = std::array<ScopedConnection, 5>{
        Sl::Get<ChestManager>()->GetUpdateSignal().Connect(check),
        BuildingManager::GetUpdateSignal().Connect(check),
        Armies().GetChangedConnection().Connect(check),
        Sl::Get<ResearchManager>()->GetUpdateSignal().Connect(check),
        Heroes().GetUpdateSignal().Connect(check),
    };
    check();
}

bool AdsController::HasSdk(const char* warning) const
{
    if (!m_impl)
        Note(ILogger::Warning, warning);
    return m_impl != nullptr;
}

// Fetching

bool AdsController::HaveAdPlacement() const
{
    return Sl::Get<ChestManager>()->IsRubyChestReady() || Buildings().GetBuildersInUse() > 0 ||
           !Sl::Get<ResearchManager>()->GetAllResearch().empty() || Heroes().IsAnyHurt() ||
           Armies().GetActiveQueueTime() >= m_rules.fineTune.minTimeLeft;
}

void AdsController::OnSomethingChanged()
{
    if (!m_userIdConflict && m_state == State::NoAd && !m_delayActive && HaveAdPlacement())
        PrepareAd();
}

void AdsController::PrepareAd()
{
    if (m_delayActive)
        return;
    Note(ILogger::Debug, "prepare ad");
    if (!IsEnabled())
        return Note(ILogger::Warning, "disabled");
    if (!m_acceleratesAvailable && !Sl::Get<ChestManager>()->IsRubyChestReady()) // that isn't limited
        return Note(ILogger::Debug, "limit reached");
    if (IsDelayScheduled())
        return Note(ILogger::Debug, "delay active");
    if (!HasSdk("ads impl not initialized"))
        return;
    if (m_state == State::Starting)
        return Note(ILogger::Warning, "starting already");
    if (m_state == State::Ready)
        return Note(ILogger::Info, "ready already");
    if (!HaveAdPlacement())
        return Note(ILogger::Info, "no placement for ad");

    SetNewDeferredKey();
    m_impl->PrepareAd();
}

void AdsController::SetNewDeferredKey()
{
    const int64_t now = engine::clock::microseconds();
    m_deferredKey = std::to_string(now / 1'000'000) + "." + std::to_string(now % 1'000'000);
    LoggerDoLog(ILogger::Info, c_category, "set deferred key to \"%s\"", m_deferredKey.c_str());
}

void AdsController::PostponePrepareAd()
{
    Note(ILogger::Info, "postpone prepare ad");
    if (IsDelayScheduled())
        return Note(ILogger::Debug, "omit, prepare already postponed");
    ScheduleDelay([this] { PrepareAd(); }, "nextDelay", m_rules.fineTune.nextDelay);
}

void AdsController::ScheduleDelay(std::function<void()> function, const char* name, float seconds)
{
    if (m_delayActive)
        return;
    LoggerDoLog(ILogger::Debug, c_category, "%s activated", name);
    m_delayActive = true;
    const auto expire = [this, name, function = std::move(function)](float) {
        LoggerDoLog(ILogger::Debug, c_category, "%s expired", name);
        Unschedule(c_delayTimer, this);
        m_delayActive = false;
        function();
    };
    ScheduleOnce(expire, this, seconds, c_delayTimer);
}

bool AdsController::IsDelayScheduled() const
{
    return engine::Scheduler::instance().isScheduled(c_delayTimer, this);
}

// Playing

bool AdsController::IsPlacementAvailable(Ad::Placement placement) const
{
    return HasSdk("ads impl not initialized") && m_impl->IsPlacementAvailable(Ad::GetPlacementName(placement));
}

bool AdsController::IsRubyCitizenEnabled() const
{
    return IsEnabled() && CastleLevel() >= m_rules.rubyCitizenMinCastleLevel &&
           CastleLevel() <= m_rules.rubyCitizenMaxCastleLevel && m_state == State::Ready;
}

bool AdsController::CanBeAccelerated(const GameBuilding* building) const
{
    return IsEnabled() && m_acceleratesAvailable && !m_cooldownActive && building &&
           (m_state == State::Ready || m_state == State::Starting) && !building->IsWall() &&
           !Buildings().GetBuildingsOfType(building->GetTypeId()).empty() &&
           HasJobForAd(*building, m_rules.fineTune.minTimeLeft);
}

void AdsController::PlayAd(Ad::Placement placement, const GameBuilding* building)
{
    Note(ILogger::Debug, "play ad");
    if (!IsEnabled())
        return Note(ILogger::Debug, "disabled");
    if (!m_impl)
        return Note(ILogger::Debug, "ads not initialized");
    if (m_state == State::Starting)
        return Note(ILogger::Warning, "can't play: starting");
    if (m_state == State::NoAd)
        return Note(ILogger::Warning, "can't play: no ad");
    if (building && (building->GetTypeId() == Ad::c_rubyChestType || CanBeAccelerated(building)))
        return SendCommand(placement, *building);

    Note(ILogger::Warning, "building can't be accelerated");
    gc()->AddNotification(tr("T_AD_CANNOT_BE_REWARDED"));
    EventBus::Instance()->m_accelerationChanged.Call();
}

void AdsController::SendCommand(Ad::Placement placement, const GameBuilding& building)
{
    std::optional<DeferredRequest> request = DeferredRequest::For(building);
    if (!request)
        return Note(ILogger::Debug, "empty command, can't play ad");
    if (m_deferredKey.empty()) // the SDK has offered a video unasked
        SetNewDeferredKey();
    m_request = std::move(*request);
    m_request.key = m_deferredKey;

    LoggerDoLog(ILogger::Debug, c_category, "Send command \"%s\" for %d", m_request.GetCommand(), m_request.id);
    m_subscriptions.Add("deferredCommand",
                        [this, placement](const JsonValue& answer) { OnCommand(placement, answer); });
    m_protocol->AddRequestToBatch(Args{{m_request.GetIdName(), m_request.id}, {"deferredKey", m_request.key}},
                                  "deferredCommand", m_request.GetCommand(), false);
    m_request.SendStatEvent("ad.starting", m_request.description);
    SetState(Event::PlaybackStarting, State::Starting);
}

void AdsController::OnCommand(Ad::Placement placement, const JsonValue& answer)
{
    if (!JsonHelper::IsNull(answer))
    {
        m_accepted = m_request;
        return m_impl->PlayAd(Ad::GetPlacementName(placement));
    }

    Note(ILogger::Debug, "Ad refused, will request new ad");
    Tell(tr("T_AD_CANNOT_BE_REWARDED"));
    m_request.SendStatEvent("ad.aborted", {{"reason", "server_refused"}});
    SetState(Event::PlaybackAborted, State::Ready);
}

void AdsController::SetState(Event event, State state)
{
    LoggerDoLog(ILogger::Debug, c_category, "event %s, state %s -> %s, %sskip available", Ad::GetEventName(event),
                Ad::GetStateName(m_state), Ad::GetStateName(state), m_acceleratesAvailable ? "" : "no ");
    m_state = state;
    m_stateSignal.Call(event, state);

    if (event == Event::PlaybackFinished)
    {
        OnPlaybackDone();
        m_request.SendStatEvent("ad.finished");
        SetCooldown();
    }
    else if (event == Event::PlaybackAborted)
    {
        OnPlaybackDone();
        m_request.SendStatEvent("ad.aborted");
        PostponePrepareAd();
    }
    else if (event == Event::RewardReceived)
        EarnReward();
}

void AdsController::OnPlaybackDone()
{
    Note(ILogger::Debug, "Playback done");
    if (m_request.kind == DeferredRequest::Kind::Chest)
        Sl::Get<ChestManager>()->RequestChests();
}

void AdsController::SetCooldown()
{
    LoggerDoLog(ILogger::Debug, c_category, "set cooldown %.2f sec", double(m_rules.fineTune.cooldown));
    m_cooldownActive = true;
    const auto expire = [this](float) {
        Note(ILogger::Debug, "cooldown expired");
        m_cooldownActive = false;
        EventBus::Instance()->m_accelerationChanged.Call();
    };
    ScheduleOnce(expire, this, m_rules.fineTune.cooldown, "fyber_skip_cooldown");
}

void AdsController::EarnReward()
{
    if (!m_accepted)
        return LoggerDoLog(ILogger::Debug, c_category, "No request found for key \"%s\"", m_deferredKey.c_str());

    m_accepted->SendStatEvent("ad.rewarded");
    LoggerDoLog(ILogger::Info, c_category, "earn reward key %s, cmd \"%s\"", m_accepted->key.c_str(),
                m_accepted->GetCommand());
    m_unpaid = m_accepted;
    if (m_accepted->kind == DeferredRequest::Kind::Chest)
        Sl::Get<ChestManager>()->OnAdWatched();
    ClaimReward();
}

/// Claims the reward of the video that was watched. Repeated after the next login when the answer is lost; the server
/// pays once for each key.
void AdsController::ClaimReward()
{
    m_subscriptions.Add("requestReward", [this, request = *m_unpaid](const JsonValue&) {
        m_unpaid.reset();
        RequestInfo([this] { PostponePrepareAd(); });
        m_rewardWait.Start(request, m_rules.fineTune.skipTime);
    });
    m_protocol->AddRequestToBatch(Args{{"key", m_unpaid->key}}, "requestReward", "gatelessDeferred_earnAction", false);
}

// The offerwall

bool AdsController::IsOfferwallEnabled() const
{
    return m_offerwallEnabled && !DeviceInfoManager::Instance().IsAdTrackingLimited() && IsEnabled();
}

bool AdsController::IsOfferwallAvailable() const
{
    return HasSdk("offerwall not initialized") && m_impl->IsOfferwallAvailable();
}

void AdsController::ShowOffers(Ad::Placement placement)
{
    if (HasSdk("offerwall not initialized"))
        m_impl->ShowOffers(Ad::GetPlacementName(placement));
}

void AdsController::OnOffersAvailable(bool available)
{
    LoggerDoLog(ILogger::Info, c_category, "offerwall %savailable", available ? "" : "not ");
    m_offerwallSignal.Call(available);
}

void AdsController::OnOfferwallAppear()
{
    m_offerwallAppearTime = TimeSeconds();
}

void AdsController::OnOfferwallDisappear()
{
    m_offerwallClosedSignal.Call();
    if (TimeSeconds() - m_offerwallAppearTime >= m_offerwallAdvertisedInterval)
        ScheduleOnce([](float) { WaitRubiesDialog::ShowDialog(); }, this, 0, "offerwall_wait_dialog");
}

// Analytics

void AdsController::SendLog(Ad::Log log, Ad::Format format, const std::string& placement,
                            const std::string& customParameter)
{
    m_log.Add({log, format, placement, customParameter});
}

std::string AdsController::GetBuildingBoostIntention(const GameBuilding* building) const
{
    return building ? NameJobForAd(*building) : "no building";
}

void AdsController::SetRubyPlacement(Ad::Placement placement)
{
    LoggerDoLog(ILogger::Debug, c_category, "AdLog: set ruby placement \"%s\"", Ad::GetPlacementName(placement));
    m_rubyPlacement = placement;
}

GAME_MANAGER_MADE_BY(AdController, [] { return AdController::create(wiring::Protocol()); });
