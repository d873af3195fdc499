#include "consumables/SaleDayManager.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "promo_actions/PromoActionsManager.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

namespace
{
constexpr const char* c_category = "SaleDay";

bool HasOneBuilder()
{
    return Buildings().GetBuilders() == 1;
}
} // namespace

SaleDayManager::SaleDayManager()
{
    m_connections.AddConnection(UserSettings().GetSyncSignal().Connect([this] { OnGotSettings(); }));
    m_connections.AddConnection(EventBus::Instance()->m_gameReady.Connect([this] { UpdateState(); }));
    m_connections.AddConnection(EventBus::Instance()->m_buildingCompleted.Connect([this](const GameBuilding* building) {
        if (building && GameBuildingHelpers::BuildingHasClass(*building, Lib::Buildings::Class::Builder))
            m_saleStart.Call();
    }));
    m_connections.AddConnection(PromoCalendar().GetNotifySignal().Connect([this](int, const std::string& promoType) {
        if (promoType == PromoTypes::BuilderDiscount)
            m_saleStart.Call();
    }));
}

void SaleDayManager::OnGotLibData(const JsonValue& root)
{
    const JsonValue& rule = JsonHelper::GetValue(JsonHelper::GetValue(root, "rule"), "saleDay");
    JsonHelper::ReadInt(rule, "duration", m_duration);
    JsonHelper::ReadInt(rule, "cooldown", m_cooldown);
}

void SaleDayManager::OnGotSettings()
{
    const UserSettingsManager& settings = UserSettings();
    m_secondBuilderStart = settings.GetIntSetting(UserSettingKeys::SecondBuilderSaleStart, 0);
    m_promoStart = settings.GetIntSetting(UserSettingKeys::BuilderPromoStart, 0);
    m_promoIdent = settings.GetStringSetting(UserSettingKeys::BuilderPromoIdent, "");
    m_settingsReceived = true;
    UpdateState();
}

void SaleDayManager::UpdateState()
{
    if (!m_settingsReceived)
        return;
    if ((HasOneBuilder() && GetSaleState(m_secondBuilderStart) == SaleState::Active) || IsBuilderPromoActive())
        m_saleStart.Call();
}

SaleDayManager::SaleState SaleDayManager::GetSaleState(int64_t saleStart) const
{
    const long long left = gc()->GetTimeLeft(saleStart + m_duration);
    if (left >= 0)
    {
        LoggerDoLog(ILogger::Debug, c_category, "active for %lld sec", left);
        return SaleState::Active;
    }
    if (left + m_cooldown >= 0)
    {
        LoggerDoLog(ILogger::Debug, c_category, "cooldown for %lld sec", left + m_cooldown);
        return SaleState::Cooldown;
    }
    LoggerDoLog(ILogger::Debug, c_category, "available");
    return SaleState::Available;
}

const EventScheduleInfo* SaleDayManager::GetActiveBuilderSaleInfo() const
{
    const std::vector<EventScheduleInfo>* runs = PromoCalendar().GetCurrentEvents(PromoTypes::BuilderDiscount);
    if (!runs)
        return nullptr;
    const auto open = std::ranges::find_if(*runs, [](const EventScheduleInfo& run) {
        return PromoCalendar().GetEventOf(&run)->GetData()->MeetsRequirements();
    });
    return open != runs->end() ? &*open : nullptr;
}

const BuilderSalePromoEventData* SaleDayManager::GetActiveBuilderSaleData() const
{
    const EventScheduleInfo* run = GetActiveBuilderSaleInfo();
    return run ? PromoCalendar().FindData<BuilderSalePromoEventData>(run->eventId) : nullptr;
}

bool SaleDayManager::IsBuilderPromoActive()
{
    const EventScheduleInfo* run = m_settingsReceived ? GetActiveBuilderSaleInfo() : nullptr;
    if (!run)
        return false;
    const std::string& ident = PromoCalendar().GetEventOf(run)->GetIdent();
    if (m_promoIdent != ident || m_promoStart < run->start)
    {
        UserSettingsManager& settings = UserSettings();
        if (!settings.IsUserSettingsReady())
            return false; // they are being asked for again, and will start it
        m_promoStart = gc()->GetTime(0);
        m_promoIdent = ident;
        settings.SetSetting(UserSettingKeys::BuilderPromoStart, m_promoStart);
        settings.SetSetting(UserSettingKeys::BuilderPromoIdent, m_promoIdent);
    }
    return GetPromoTimeLeft() >= 0;
}

bool SaleDayManager::IsBuilderSaleActive()
{
    return m_settingsReceived && HasOneBuilder() ? GetBuilderSaleTime() >= 0 : IsBuilderPromoActive();
}

int64_t SaleDayManager::GetBuilderSaleTime() const
{
    return HasOneBuilder() ? gc()->GetTimeLeft(m_secondBuilderStart + m_duration) : GetPromoTimeLeft();
}

int64_t SaleDayManager::GetPromoTimeLeft() const
{
    const EventScheduleInfo* run = GetActiveBuilderSaleInfo();
    return run ? gc()->GetTimeLeft(std::min(m_promoStart + GetActiveBuilderSaleData()->duration, run->end)) : 0;
}

GAME_MANAGER(SaleDayManager);
