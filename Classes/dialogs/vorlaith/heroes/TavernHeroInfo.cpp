#include "dialogs/vorlaith/heroes/TavernHeroInfo.h"

#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/heroes/TavernDialog.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "engine/input/Touch.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/heroes/HeroRules.h"
#include "schemas/units_generated.h"
#include "top_event/TopEventManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using engine::HAlign;
using std::to_string;
using utils::string::replace;
using utils::timeFormat::formatTime;
using utils::timeFormat::formatTimeHMS;

CCB_CLASS(TavernHeroInfo);

namespace
{
constexpr const char* c_healTimer = "TavernHeroInfo::TimerUpdate";

/// The player has him, or could hire him now.
bool IsWithinReach(const HeroInfoHelper::HeroInfo& hero)
{
    return hero.level > 0 || tavern::Held(hero.nextLevelCost.resourceId) >= hero.nextLevelCost.amount;
}

/// His time at the festival is over.
bool HasLeft(int heroId)
{
    const HeroInfoHelper heroes;
    return HeroRules::IsOfKind(heroId, true) && IsWithinReach(heroes.GetHeroInfo(heroId)) &&
           TopEvent().GetEventBuildingExpireTimestamp() > 0 &&
           gc()->GetTimeLeft(TopEvent().GetEventBuildingExpireTimestamp()) <= 0;
}

bool IsInside(const engine::Node& node, const engine::Touch& touch)
{
    const engine::Rect area({0, 0}, node.contentSize());
    return area.contains(node.toNode(touch.location())) && area.contains(node.toNode(touch.startLocation()));
}
} // namespace

// Opening and closing

void TavernHeroInfo::Show(int heroId, bool closeCurrent, TavernDialog* tavern)
{
    if (!QX_ASSERT(heroId >= 1, "TavernHeroInfo::SetHeroTypeId: Incorrect hero id(%d)", heroId) || HasLeft(heroId))
        return;
    // The texts of skills are worked out for the window on top.
    auto* page = Dialogs().PushDialog(tavern::CreateWindow<TavernHeroInfo>(),
                                      closeCurrent ? DialogAction::CloseCurrent : DialogAction::None);
    if (!page)
        return;
    page->m_heroUpgradeButton->SetParentTavernDialog(tavern);
    page->m_skillUpgradeButton->SetParentTavernDialog(tavern);
    page->SetHero(heroId);
}

void TavernHeroInfo::OnLoaded()
{
    m_labelBoosts->setString(tr("T_BOOSTS"));
    m_labelHeroNotReady->setString(tr("T_HERO_NOT_READY"));
    m_labelWillBeReadyIn->setString(tr("T_WILL_BE_READY_IN"));
    m_labelCompleteHeal->setString(tr("T_HERO_FINISH"));
    m_labelSaleTitle->setString(tr("T_SALE"));
    m_labelBuyHeroNow->setString(tr("T_BUY_HERO_NOW"));
    m_labelSaleTimeLeftText->setString(tr("T_SALE_TIME_LEFT"));
    m_labelHire->setString(tr("T_HIRE"));
    m_labelHeroSkillTitle->setString(tr("T_HERO_SKILLS"));
    const std::tuple<engine::Label*, LinearLayoutNode*, const char*> c_figures[] = {
        {m_labelHeroTypeTitle.GetNode(), m_layoutParamType.GetNode(), "T_ATTACK_PARAM_TYPE"},
        {m_labelHeroTargetTitle.GetNode(), m_layoutParamTarget.GetNode(), "T_ATTACK_PARAM_FAVOR_GOAL"},
        {m_labelHeroRangeTitle.GetNode(), m_layoutParamRange.GetNode(), "T_ATTACK_PARAM_RANGE"},
        {m_labelHeroSpeedTitle.GetNode(), m_layoutParamSpeed.GetNode(), "T_ATTACK_PARAM_SPEED"},
        {m_labelHeroHealTimeTitle.GetNode(), m_layoutParamHealTime.GetNode(), "T_ATTACK_PARAM_HEAL_TIME"}};
    for (const auto& [title, row, key] : c_figures)
    {
        if (!title || !row)
            continue;
        title->setString(tr(key));
        row->UpdateLayout(HAlign::Left);
    }
}

void TavernHeroInfo::OnStarted()
{
    FillBackgound(m_spriteBg.GetNode());
    gc()->GetStatManager()->Event("TavernHeroInfo", {{"action", "open"}});
}

void TavernHeroInfo::OnCloseInternal()
{
    Report("close");
}

void TavernHeroInfo::Report(const char* action, int skillId) const
{
    StatManager::Parameters parameters{{"action", action}, {"heroId", to_string(m_heroId)}};
    if (skillId > 0)
        parameters["skillId"] = to_string(skillId);
    gc()->GetStatManager()->Event("HeroInfo", parameters);
}

// The hero

void TavernHeroInfo::SetHero(int heroId)
{
    m_heroId = heroId;
    m_isOfEvent = HeroRules::IsOfKind(heroId, true);
    Report("open");
    ShowHero();
    FollowEvent();
    AwaitBoosts();
    m_heroUpgradeButton->SetHero(heroId, m_isOfEvent);
    m_heroSkillItemLeft->SetSkill(heroId, true);
    m_heroSkillItemRight->SetSkill(heroId, false);
    ShowSkill(true);
    Update(false);
    m_heroConnection = m_heroes.GetHeroInfoChangedConnection().Connect([this](int changed) {
        if (changed == m_heroId)
            Update(true);
    });
}

TavernHeroInfo* TavernHeroInfo::ShowStaticHero(int heroId, int level, const Skill& first, const Skill& second)
{
    if (Dialogs().IsCurrent<TavernHeroInfo>() ||
        !QX_ASSERT(heroId >= 1, "TavernHeroInfo::SetHeroTypeId: Incorrect hero id(%d)", heroId))
        return nullptr;
    auto* page = Dialogs().PushDialog(tavern::Create<TavernHeroInfo>());
    if (page)
        page->SetStaticHero(heroId, level, first, second);
    return page;
}

void TavernHeroInfo::SetStaticHero(int heroId, int level, const Skill& first, const Skill& second)
{
    m_heroId = heroId;
    m_isStatic = true;
    Report("open");
    ShowHero();
    FollowEvent();
    m_heroUpgradeButton->Rest(tr("T_HERO_ONLY_LENT"));
    m_skillUpgradeButton->Rest(tr("T_SKILL_ONLY_LENT"));
    m_stateNodeBoosts->setVisible(false);
    m_layoutParamHealTime->setVisible(false);
    m_stateNodeHeroCard->SetState(m_front);
    m_labelTitle->setString(TextFor("T_UNIT_", heroId));
    m_labelHeroLevel->setString(FormatLevel(level));
    ShowFigures(level, false, false);

    for (const auto& [item, skill] :
         {std::pair{m_heroSkillItemLeft.GetNode(), first}, std::pair{m_heroSkillItemRight.GetNode(), second}})
    {
        item->setVisible(skill.id > 0);
        if (skill.id > 0)
            item->SetStaticSkill(skill.id, skill.level);
    }
    ShowSkill(true);
}

/// Shows what is the same at every level.
void TavernHeroInfo::ShowHero()
{
    const Lib::Units::Type* type = UnitTable().GetUnitType(m_heroId);
    if (!type || !type->stats() || !type->hero())
        return;
    tavern::ShowHero(m_nodeHeroPicture.GetNode(), m_heroId);
    const int frame = std::clamp(type->hero()->tier() - 1, 0, 2);
    m_stateNodeFrame->SetState(frame);
    m_stateNodeFullFrame->SetState(frame);

    const Lib::Units::Stats& stats = *type->stats();
    m_labelHeroDescription->SetText(TextFor("T_HERO_DESCRIPTION_", m_heroId));
    m_labelHeroTypeValue->setString(tr(stats.airUnit() ? "T_BATTLE_OBJECT_AIRUNIT" : "T_BATTLE_OBJECT_GROUNDUNIT"));
    m_labelHeroTargetValue->setString(DescribePriority(stats.priority()));
    m_labelHeroRangeValue->setString(to_string(stats.range()));
    m_labelHeroSpeedValue->setString(FormatDecimal(stats.speed()));
    m_labelHeroHealTimeValue->setString(formatTime(type->hero()->recoverTime()));
}

void TavernHeroInfo::ShowFigures(int level, bool withGains, bool animated)
{
    const Lib::Units::Info* unit = UnitTable().GetUnitInfo(m_heroId);
    const auto* levels = unit ? unit->levels() : nullptr;
    if (!levels || levels->size() == 0)
        return;
    const auto index = std::min(levels->size(), unsigned(std::max(level, 1))) - 1;
    const Lib::Units::Level* now = levels->Get(index);
    const Lib::Units::Level* next = withGains && index + 1 < levels->size() ? levels->Get(index + 1) : now;
    const int health = int(now->hitPoints()), healthGain = int(next->hitPoints()) - health;
    const int attack = int(now->attack()), attackGain = int(next->attack()) - attack;
    if (animated)
    {
        constexpr float c_delay = 0.73f; // after the card's own flash
        m_layoutHealth->LvlUpAnimated(c_delay, health, healthGain);
        m_layoutAttack->LvlUpAnimated(c_delay, attack, attackGain);
        return;
    }
    m_layoutHealth->SetInfo("icon_progressbar_health.png", tr("T_HEALTH_PROGRESS"), health, healthGain);
    m_layoutAttack->SetInfo("icon_progressbar_attack.png", tr("T_ATTACK_POWER_PROGRESS"), attack, attackGain);
}

void TavernHeroInfo::Update(bool animated)
{
    const HeroInfoHelper::HeroInfo& hero = m_heroes.GetHeroInfo(m_heroId);
    const auto* heroes = Sl::Get<HeroManager>();
    const bool isOwned = heroes->IsUnlocked(m_heroId);
    const bool hasRisen = isOwned && animated && m_shownLevel >= 1 && m_shownLevel < hero.level;
    const std::string name = TextFor("T_UNIT_", m_heroId);
    m_shownLevel = hero.level;
    m_labelHeroLevel->setString(FormatLevel(hero.level));
    m_labelTitle->setString(isOwned ? name : replace(TextFor("T_HIRE_HERO_", m_heroId), "%param%", name));

    unschedule(c_healTimer);
    m_front = !isOwned ? NotHired : heroes->IsReady(m_heroId) ? Ready : Healing;
    if (m_front == Healing)
    {
        schedule([this](float) { UpdateHealing(); }, c_healTimer, 1);
        UpdateHealing();
    }
    if (m_stateNodeHeroCard->GetState() != Back)
        TurnToFront();

    if (hasRisen)
        ShowRise();
    ShowFigures(hero.level, isOwned && CanUpgradeHero(), hasRisen);
    UpdateSkillLines();
}

void TavernHeroInfo::ShowRise()
{
    tavern::PlaySound("sound/Dialog/TavernDialog/upgrade_hero.mp3");
    tavern::Play(*m_stateNodeCardLvlUpAnim);
    tavern::Flash(*m_labelHeroLevel);
    AwaitBoosts();
}

/// Whether the hero has a next level to show. After the festival its hero needs the stones and the building for that.
bool TavernHeroInfo::CanUpgradeHero() const
{
    const HeroInfoHelper::HeroInfo& hero = m_heroes.GetHeroInfo(m_heroId);
    if (hero.level >= hero.maxLevel)
        return false;
    if (!m_isOfEvent || TopEvent().IsEnabled())
        return true;
    const int building = TopEvent().GetUnlockBuildingLevelForHero(m_heroId, hero.level + 1);
    return tavern::Held(hero.nextLevelCost.resourceId) >= hero.nextLevelCost.amount && building > 0 &&
           TopEvent().GetEventBuilding() && building <= TopEvent().GetTopEventInfo().level;
}

void TavernHeroInfo::UpdateHealing()
{
    const int64_t left = gc()->GetTimeLeft(Heroes().GetHeroInfo(m_heroId).availableTimestamp);
    m_labelHealTimer->setString(formatTimeHMS(std::max<int64_t>(left, 0)));
    m_labelCompleteHealCost->setString(FormatGrouped(ShopController::TimeToStarmoney(std::max<int64_t>(left, 0))));
    m_layoutHealButtonText->UpdateLayout();
    if (left <= 0)
        Update(false);
}

// Buttons

void TavernHeroInfo::OnInfo()
{
    utils::sound::PlayClickSound();
    Report("info");
    m_stateNodeHeroCard->SetState(Back);
    m_stateNodeBoosts->setVisible(false);
}

void TavernHeroInfo::OnFlip()
{
    utils::sound::PlayClickSound();
    TurnToFront();
}

void TavernHeroInfo::TurnToFront()
{
    // The open boosts take the place of the healing.
    m_stateNodeHeroCard->SetState(m_front == Healing && m_areBoostsOpen ? Ready : m_front);
    m_stateNodeBoosts->setVisible(m_hasBoosts);
}

void TavernHeroInfo::OnHeal()
{
    auto* heroes = Sl::Get<HeroManager>();
    if (heroes->IsUnlocked(m_heroId) && !heroes->IsReady(m_heroId))
    {
        if (!heroes->CheckAndAccelerateHero(m_heroId))
            return;
        tavern::PlaySound("sound/perks_collect.mp3");
    }
    Update(false);
}

void TavernHeroInfo::OnSaleHire()
{
    QX_ASSERT(false, "Hero sale disabled");
}

void TavernHeroInfo::onTouchEnded(engine::Touch* touch, engine::Event*)
{
    if (m_stateNodeBoosts->isVisible() && !m_stateNodeBoosts->IsPlaying())
    {
        const bool isOnPanel = IsInside(*m_spriteBoostsBg, *touch);
        if (m_areBoostsOpen ? !isOnPanel || IsInside(*m_nodeCloseBoostsPannelArrow, *touch) : isOnPanel)
            OpenBoosts(!m_areBoostsOpen);
    }
    const TavernHeroSkillItem& other = IsFirstShown() ? *m_heroSkillItemRight : *m_heroSkillItemLeft;
    if (other.isVisible() && IsInside(other, *touch))
        ChangeSkill(!IsFirstShown());
}

// The festival's hero

void TavernHeroInfo::FollowEvent()
{
    const bool follows = m_isOfEvent && !m_isStatic;
    for (engine::Node* node : std::initializer_list<engine::Node*>{
             m_labelEventStayTillText.GetNode(), m_layoutEventTimer.GetNode(), m_spriteTimerBg.GetNode()})
        node->setVisible(follows);
    if (!follows)
        return;
    m_labelEventTimeLeftText->SetText(tr("T_HERO_EXPIRES_IN"));
    UpdateStay();
    m_eventConnection = TopEvent().GetUpdateSignal().Connect([this] { UpdateStay(); });
}

void TavernHeroInfo::UpdateStay()
{
    const bool isHis = IsWithinReach(m_heroes.GetHeroInfo(m_heroId));
    const int64_t leaveTime = isHis ? TopEvent().GetEventBuildingExpireTimestamp() : 0;
    m_layoutEventTimer->setVisible(leaveTime > 0);
    m_labelEventStayTillText->setVisible(!isHis);
    m_spriteTimerBg->setVisible(!isHis || leaveTime > 0);
    if (!isHis)
        m_labelEventStayTillText->SetText(
            tr("T_HERO_WILL_STAY_TILL", formatTime(gc()->GetTimeLeft(TopEvent().GetEventBuildingShiftedDeathTime()))));
    if (leaveTime > 0)
        Countdown{.end = leaveTime,
                  .onEnd = [this] { Close(); },
                  .format = Countdown::ClockUpToADay,
                  .onShow = [this] { m_layoutEventTimer->UpdateLayout(); }}
            .Run(m_labelEventTimeLeftValue);
    else
        Countdown::Stop(m_labelEventTimeLeftValue.GetNode());
}

// Boosts

void TavernHeroInfo::AwaitBoosts()
{
    auto* boosts = Sl::Get<BoostManager>();
    m_boostsConnection = boosts->GetUnitBoostsConnectable().Connect([this](int unitId, BoostManager::BoostList list) {
        if (unitId == m_heroId)
            SetBoosts(list);
    });
    SetBoosts(boosts->RequestUnitBoosts(m_heroId));
}

void TavernHeroInfo::SetBoosts(const BoostManager::BoostList& boosts)
{
    m_hasBoosts = boosts && !boosts->empty();
    m_stateNodeBoosts->setVisible(m_hasBoosts && m_stateNodeHeroCard->GetState() != Back);
    if (m_hasBoosts)
        m_activeHeroBoosts->SetBoosts(m_heroId, boosts);
}

void TavernHeroInfo::OpenBoosts(bool open)
{
    utils::sound::PlayClickSound();
    m_areBoostsOpen = open;
    TurnToFront();
    if (open)
        tavern::Play(*m_stateNodeBoosts);
    else
        m_stateNodeBoosts->PlayReverse();
}
