#include "game_logic/heroes/HeroManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/heroes/TavernHeroBoughtDialog.h"
#include "engine/base/Scheduler.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/heroes/HeroRules.h"
#include "game_logic/perks/PerksManager.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include <algorithm>
#include <cinttypes>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace
{
constexpr const char* c_listIdent = "getHeroesList";
constexpr const char* c_healTimer = "HeroManager::Heal";
constexpr const char* c_welcomeTimer = "HeroManager::Welcome";

int64_t TimeLeft(const HeroInfo& hero)
{
    return gc()->GetTimeLeft(hero.availableTimestamp);
}

/// Null when nobody is injured.
const HeroInfo* FirstToRecover(const HeroManager::Heroes& heroes, std::optional<bool> eventHeroes = {})
{
    const HeroInfo* first = nullptr;
    for (const auto& [id, hero] : heroes)
    {
        if (TimeLeft(hero) > 0 && (!first || hero.availableTimestamp < first->availableTimestamp) &&
            (!eventHeroes || HeroRules::IsOfKind(id, *eventHeroes)))
            first = &hero;
    }
    return first;
}

/// Tells the player when he can't.
bool CanPay(const CostPair& cost, const char* purpose, int id)
{
    if (!cost.HasCost())
        return false;
    const int64_t held = Resources().GetResource(cost.resourceId);
    if (QX_ASSERT(held >= cost.amount,
                  "HeroManager: Not enough resources to %s (%d). Has(%" PRId64 "), Need(%" PRId64 "), resId(%d)",
                  purpose, id, held, cost.amount, cost.resourceId))
        return true;
    gc()->AddNotification(tr("T_ERROR_NOT_ENOUGH_RESOURCES"));
    return false;
}

bool IsStale(const HeroInfoHelper::HeroInfo& shown, const HeroInfo& hero)
{
    const auto differs = [&](const HeroInfoHelper::HeroSkillInfo& skill) {
        const int* level = utils::Find(hero.abilities, skill.skillId);
        return level && *level != skill.level;
    };
    return shown.level != hero.level || differs(shown.firstSkill) || differs(shown.secondSkill);
}
} // namespace

HeroManager::HeroManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add(c_listIdent, this, &HeroManager::OnHeroesList);
    m_subscriptions.Add("hero_tavern_getSlots", this, &HeroManager::OnTavernSlots);
    m_subscriptions.Add("hero_levelUp", this, &HeroManager::OnHeroRaised);
    m_subscriptions.Add("hero_abilityLevelUp", this, &HeroManager::OnHeroRaised);
    m_subscriptions.Add("heroesUnlock", this, &HeroManager::OnHeroBought);
    m_subscriptions.Add("heroesAccelerate", this, &HeroManager::OnHeroAccelerated);
    m_subscriptions.Add("hero_portalOpen", this, &HeroManager::OnHeroPortalOpened);
}

HeroManager::~HeroManager()
{
    engine::Scheduler::instance().unscheduleAll(this);
}

void HeroManager::Send(const char* call, const JVal& args)
{
    m_orders.Send(call, args);
    m_protocol->AddStateRequest();
}

void HeroManager::GetHeroesList()
{
    m_protocol->AddRequestToBatch(c_listIdent, "heroesGetList", false);
}

void HeroManager::OnHeroesList(const JsonValue& answer)
{
    if (!JsonHelper::HasArray(answer, "heroes"))
        return;
    if (!m_orders.AreKnown())
        return GetHeroesList();
    Heroes heroes;
    JsonHelper::EnumerateArr(answer, "heroes", [&](uint64_t, const JsonValue& value) {
        int id = 0;
        if (ReadInt(value, "id", id) && QX_ASSERT(ReadInt<int>(GetValue(value, "level")) >= 1, "bad hero level"))
            heroes.try_emplace(id, value);
    });
    OnDataArrived(std::move(heroes));
}

void HeroManager::OnDataArrived(Heroes heroes)
{
    m_heroes.swap(heroes);
    for (const auto& [id, before] : heroes)
    {
        const HeroInfo* hero = utils::Find(m_heroes, id);
        if (hero && hero->level > before.level)
            Perks().OnUnitUpgrade(id, hero->level);
        // The list may have taken back what was shown.
        UpdateCachedHeroInfo(id);
        if (hero && hero->availableTimestamp != before.availableTimestamp)
            SignalHeroInfoChanged(id);
    }
    CheckInjured();
    m_updated.Call();
    m_notify.Call();
    EventBus::Instance()->m_accelerationChanged.Call();
}

void HeroManager::AddHero(int heroId)
{
    if (m_heroes.try_emplace(heroId, heroId).second)
        UpdateCachedHeroInfo(heroId);
}

bool HeroManager::IsUnlocked(int heroId) const
{
    QX_ASSERT(Units().IsHero(heroId), "not hero");
    return m_heroes.contains(heroId);
}

const HeroInfo& HeroManager::GetHeroInfo(int heroId) const
{
    static const HeroInfo c_nobody = [] {
        HeroInfo nobody;
        nobody.level = 0;
        return nobody;
    }();
    return QX_ASSERT(IsUnlocked(heroId), "don't have this hero, must unlock first") ? m_heroes.at(heroId) : c_nobody;
}

int HeroManager::GetLevel(int heroId) const
{
    return IsUnlocked(heroId) ? m_heroes.at(heroId).level : 0;
}

int HeroManager::GetHeroSkillLevel(int heroId, int skillId) const
{
    return utils::FindOrDefault(utils::FindOrDefault(m_heroes, heroId).abilities, skillId);
}

int HeroManager::GetTotalSlots() const
{
    int slots = 0;
    for (const auto& [id, hero] : m_heroes)
        slots += Units().GetSlots(id);
    return slots;
}

bool HeroManager::CheckAndBuyHero(int heroId)
{
    if (!QX_ASSERT(!m_heroes.contains(heroId),
                   "HeroManager::CheckAndBuyHero: You already have this hero(%d). Use CheckAndLevelUpHero for lvlup",
                   heroId))
        return CheckAndLevelUpHero(heroId);
    if (!CanPay(Units().GetHeroLevelRequiredResource(heroId, 1), "buy hero", heroId))
        return false;
    AddHero(heroId);
    Send("heroesUnlock", Args{{"id", heroId}});
    return true;
}

bool HeroManager::CheckAndLevelUpHero(int heroId)
{
    if (!QX_ASSERT(m_heroes.contains(heroId), "HeroManager::CheckAndLevelUpHero: You have to BuyHero(%d) first",
                   heroId))
        return CheckAndBuyHero(heroId);
    const UnitManager& units = Units();
    int& level = m_heroes.at(heroId).level;
    if (!QX_ASSERT(level < units.GetMaxLevel(heroId),
                   "HeroManager::CheckAndLevelUpHero: Hero(%d) already has max level(%d)", heroId, level) ||
        !CanPay(units.GetHeroLevelRequiredResource(heroId, level + 1), "levelUp hero", heroId))
        return false;
    ++level;
    Send("hero_levelUp", Args{{"heroId", heroId}});
    UpdateCachedHeroInfo(heroId);
    return true;
}

bool HeroManager::CheckAndUpgradeSkill(int heroId, int skillId)
{
    if (!QX_ASSERT(m_heroes.contains(heroId), "HeroManager::CheckAndUpgradeSkill: Hero(%d) not unlocked", heroId) ||
        !QX_ASSERT(m_heroes.at(heroId).abilities.contains(skillId),
                   "HeroManager::CheckAndUpgradeSkill: Hero(%d) has no Skill(%d)", heroId, skillId))
        return false;
    int& level = m_heroes.at(heroId).abilities.at(skillId);
    if (!QX_ASSERT(level < HeroSkillTable().GetMaxSkillLevel(skillId),
                   "HeroManager::CheckAndUpgradeSkill: Skill(%d) already has max level(%d)", skillId, level))
        return false;
    const auto price = HeroRules::GetSkillPrice(skillId, level + 1);
    if (!QX_ASSERT(price, "HeroManager::CheckAndUpgradeSkill: Skill(%d) level(%d) not found", skillId, level + 1) ||
        !CanPay(price->cost, "upgrade skill", skillId))
        return false;
    ++level;
    Send("hero_abilityLevelUp", Args{{"heroId", heroId}, {"abilityId", skillId}});
    UpdateCachedHeroInfo(heroId);
    return true;
}

void HeroManager::OnHeroBought(const JsonValue& answer)
{
    const int heroId = ReadInt<int>(GetValue(answer, "heroId"));
    if (!QX_ASSERT(heroId >= 1 && JsonHelper::ReadBool(GetValue(answer, "result")), "Impossibru"))
    {
        m_heroes.erase(heroId);
        UpdateCachedHeroInfo(heroId);
        return OnRefused();
    }

    Boosts().ClearCache(); // nothing could strengthen somebody who wasn't there
    const engine::Rect portal = SaleBundleTable().GetPortalRect();
    gc()->AddHero({.kind = UnitBreeder::AtPosition, .unitId = heroId, .count = 1, .x = portal.x, .y = portal.y});
    Sl::Get<GuiSignals>()->m_lookAtPortal.Call(0);
    constexpr float c_arrival = 2; // seconds in which he steps out of it
    ScheduleOnce([heroId](float) { TavernHeroBoughtDialog::ShowSoon(heroId); }, this, c_arrival, c_welcomeTimer);
    m_notify.Call();
}

void HeroManager::OnHeroRaised(const JsonValue& answer)
{
    const JsonValue& hero = GetValue(answer, "result");
    int heroId = 0;
    if (!ReadInt(hero, "id", heroId))
        return OnRefused();
    if (m_orders.AreKnown()) // else he has learnt more since
        m_heroes[heroId].FromJson(hero);
    Perks().OnUnitUpgrade(heroId, ReadInt<int>(GetValue(hero, "level")));
    UpdateCachedHeroInfo(heroId);
    m_notify.Call();
}

/// Takes back what the screen shows and the server didn't do.
void HeroManager::OnRefused()
{
    m_protocol->ReportRefusal();
    GetHeroesList();
    m_notify.Call();
}

bool HeroManager::IsReady(int heroId) const
{
    return TimeLeft(GetHeroInfo(heroId)) < 1 && m_heroes.contains(heroId);
}

bool HeroManager::IsAnyReady() const
{
    return std::ranges::any_of(m_heroes, [](const auto& entry) { return TimeLeft(entry.second) < 0; });
}

bool HeroManager::IsAnyHurt() const
{
    return std::ranges::any_of(m_heroes, [](const auto& entry) { return TimeLeft(entry.second) >= 0; });
}

int HeroManager::GetInjuredHeroId(bool eventHeroes) const
{
    const HeroInfo* hero = FirstToRecover(m_heroes, eventHeroes);
    return hero ? hero->id : 0;
}

int HeroManager::GetConvalescent() const
{
    const HeroInfo* hero = FirstToRecover(m_heroes);
    return hero ? hero->id : 0;
}

int64_t HeroManager::GetMinRecoverTime(bool eventHeroes) const
{
    const HeroInfo* hero = FirstToRecover(m_heroes, eventHeroes);
    return hero ? TimeLeft(*hero) : 0;
}

void HeroManager::CheckInjured()
{
    const HeroInfo* hero = FirstToRecover(m_heroes);
    if (!hero)
        return Unschedule(c_healTimer, this);
    m_healEndTime = hero->availableTimestamp;
    const auto tick = [this](float) {
        if (gc()->GetTimeLeft(m_healEndTime) < 0)
        {
            m_notify.Call();
            CheckInjured();
        }
        return false;
    };
    ScheduleUntil(tick, this, 1, 0, c_healTimer);
}

bool HeroManager::CheckAndAccelerateHero(int heroId)
{
    if (!QX_ASSERT(m_heroes.contains(heroId), "HeroManager::AccelerateHero: Hero(%d) is not unlocked", heroId))
        return false;
    HeroInfo& hero = m_heroes.at(heroId);
    if (!QX_ASSERT(TimeLeft(hero) > 0, "HeroManager::AccelerateHero: Hero(%d) is not injured", heroId))
        return false;
    const int price = ShopController::TimeToStarmoney(TimeLeft(hero));
    const auto again = [this, heroId] {
        if (m_heroes.contains(heroId) && TimeLeft(m_heroes.at(heroId)) > 0)
            CheckAndAccelerateHero(heroId);
    };
    if (!Shop().CheckStarmoney(price, again, WantedContentPacker::Create(WantedActionType::HealHero, heroId)))
        return false;

    Send("heroesAccelerate", Args{{"id", heroId}, {"useAdColony", false}});
    hero.availableTimestamp = 0;
    ResourceManager* resources = Sl::Get<ResourceManager>();
    resources->SetStarMoney(resources->GetStarMoney() - price);
    SignalHeroInfoChanged(heroId);
    gc()->UpdateGui();
    return true;
}

void HeroManager::OnHeroAccelerated(const JsonValue& answer)
{
    int heroId = 0;
    if (!ReadInt(answer, "heroId", heroId))
        ReadInt(answer, "id", heroId);
    const auto hero = m_heroes.find(heroId);
    if (!JsonHelper::ReadBool(GetValue(answer, "result")))
        return OnRefused();
    if (hero == m_heroes.end())
        return;
    hero->second.availableTimestamp = 0;
    m_notify.Call();
    EventBus::Instance()->m_accelerationChanged.Call();
}

void HeroManager::DecHeroInfoHelperRef()
{
    if (QX_ASSERT(m_heroHelperRefCounter > 0, "HeroManager::DecRef() m_heroHelperRefCounter == 0"))
        --m_heroHelperRefCounter;
    if (m_heroHelperRefCounter == 0)
        m_cachedHeroInfo.clear();
}

const HeroInfoHelper::HeroInfo& HeroManager::GetCachedHeroInfo(int heroId)
{
    return m_cachedHeroInfo.try_emplace(heroId, heroId).first->second;
}

void HeroManager::UpdateCachedHeroInfo(int heroId)
{
    const auto* shown = utils::Find(m_cachedHeroInfo, heroId);
    const HeroInfo* hero = utils::Find(m_heroes, heroId);
    if (!shown || !(hero ? IsStale(*shown, *hero) : shown->level > 0))
        return;
    m_cachedHeroInfo.erase(heroId);
    SignalHeroInfoChanged(heroId);
}

void HeroManager::SignalHeroInfoChanged(int heroId)
{
    if (m_heroHelperRefCounter > 0)
        m_heroInfoChanged.Call(heroId);
}

GAME_MANAGER(HeroManager);
GAME_SYNC(Heroes, [] { Heroes().GetHeroesList(); });
GAME_SYNC(Tavern, [](wiring::Sync sync) { Heroes().GetHeroesShop(sync == wiring::Sync::Changing); });
GAME_STATE_PART("heroes", [](const JsonValue& answer) { Heroes().OnHeroesList(answer); });
