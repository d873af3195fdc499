/*
 * Fills the home map with citizens and soldiers, and keeps one extra citizen in step with the
 * special offer. ResetUnits clears the old units and, only when citizens are unlocked and enabled,
 * builds two controllers, listens for offer changes and creates the units. The controllers come
 * and go together, so a null check on one covers both, and without them updates and notices do
 * nothing. Citizens get their server ids from a counter that starts over with each clearing.
 */
#include "ads/AdController.h"
#include "ads/NativeOffers.h"
#include "common/utils/Logger.h"
#include "common/utils/Random.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/people/MilitaryController.h"
#include "platform/DeviceInfoManager.h"
#include "promo_actions/PromoActionsManager.h"

namespace
{
constexpr int c_firstCitizenId = 2000; // server ids; those of the soldiers follow
constexpr int c_lastCitizenId = 3999;
constexpr int c_citizens = 10;

// Unit types
constexpr int c_firstCitizen = 500;
constexpr int c_citizenTypes = 6;
constexpr int c_sheep = 509;

/// One sheep, and more on the day of fools for each of its missions that was won with three stars.
int CountSheep()
{
    const EventScheduleInfo* run = IPromoEvents::Get().GetCurrentEvent(PromoTypes::Fools);
    const auto* fools = run ? PromoCalendar().FindData<FoolsPromoEventData>(run->eventId) : nullptr;
    if (!fools)
        return 1;
    int sheep = 1;
    int won = 0;
    for (const auto& [count, missionId] : fools->missionByPvpTry)
        if (const MissionInfo* mission = gc()->GetMission(std::to_string(missionId));
            mission && mission->GetStars() == 3)
        {
            sheep += count;
            ++won;
        }
    // The sum is multiplied by the number of wins: two won missions with counts 2 and 3 give (1 +
    // 2 + 3) * 2 = 12. The max keeps the single sheep when none is won.
    return sheep * std::max(won, 1);
}
} // namespace

void HomeMapController::ResetUnits()
{
    ClearUnits();
    if (!Lib::Loc::Get<Lib::RulesLib>()->AreCitizensUnlocked() || !SimpleGuiElement::IsEnabled("HomeMap", "Citizens"))
        return;

    m_citizenController = std::make_unique<czc::CitizenController>();
    m_militaryController = std::make_unique<czc::MilitaryController>();
    // The generic parameters let one lambda serve all three signals, whatever they pass.
    const auto update = [this](auto...) { UpdateSpecialOfferUnit(); };
    m_offerConnections = {
        OfferNetwork().GetOfferReceivedConnection().Connect(update),
        OfferNetwork().GetHideOfferConnection().Connect(update),
        DeviceInfoManager::Instance().GetAdTrackingSignal().Connect(update),
    };
    // Called once by hand, since an offer may be visible before any signal comes. It needs the
    // citizen controller made above, and does nothing without it.
    UpdateSpecialOfferUnit();
    CreateCitizens();
    m_militaryController->UpdateUnits();
}

void HomeMapController::ClearUnits()
{
    m_map->ClearUnits();
    m_citizenController.reset();
    m_militaryController.reset();
    m_citizenServerId = c_firstCitizenId;
}

void HomeMapController::CreateCitizens()
{
    // The upper end of RandRange is left out, so the types run from 500 to 505.
    for (int i = 0; i < c_citizens; ++i)
        CreateCitizen(c_firstCitizen + RandRange(0, c_citizenTypes));
    if (UnitTable().GetUnitInfo(c_sheep))
        for (int i = CountSheep(); i > 0; --i)
            CreateCitizen(c_sheep);
    CreateCitizen(c_rubyCitizen);
}

void HomeMapController::CreateCitizen(int typeId)
{
    // Ids of units that leave are not used again. Once 3999 is given out, no more citizens are
    // created until ClearUnits sets the counter back.
    if (m_citizenController && QX_ASSERT(m_citizenServerId <= c_lastCitizenId, "Too much citizens"))
        m_citizenController->AddUnit(typeId, m_citizenServerId++, 1);
}

void HomeMapController::UpdateSpecialOfferUnit()
{
    if (!m_citizenController)
        return;
    if (!OfferNetwork().IsSpecialOfferVisible())
        return m_map->RemoveUnitsByType(c_offerCitizen);
    // Signals can repeat while the offer stays visible. Leaving here keeps it to one such citizen,
    // and to one logged impression for each time he appears.
    if (m_map->GetUnitByType(c_offerCitizen))
        return;
    LoggerDoLog(ILogger::Info, "HomeMapController", "UpdateSpecialOffererUnit typeId=%d m_citizenServerId=%d",
                c_offerCitizen, m_citizenServerId);
    Ad::Controller()->SendLog(Ad::Log::Impression, Ad::Format::Offerwall, "mapNative");
    CreateCitizen(c_offerCitizen);
}

void HomeMapController::UpdateCitizens(float dt)
{
    if (!m_citizenController)
        return;
    m_citizenController->Update(dt);
    m_militaryController->Update(dt);
}

void HomeMapController::UnitRemoving(const GameObject& object)
{
    // The citizen controller is asked first; the military one hears of the unit only when the
    // answer is false.
    if (m_citizenController && object.GetType() == GameObject::Type::Unit &&
        !m_citizenController->OnRemoveUnitFromMap(object.GetServerId()))
        m_militaryController->OnRemoveUnitFromMap(object.GetServerId());
}

const czc::HQMilitaryGroup* HomeMapController::GetStaffController(int buildingId)
{
    return m_militaryController ? m_militaryController->GetStaffController(buildingId) : nullptr;
}

void HomeMapController::StaffChanged(const GameBuilding& building)
{
    if (m_militaryController)
        m_militaryController->UpdateStaff(building);
}
