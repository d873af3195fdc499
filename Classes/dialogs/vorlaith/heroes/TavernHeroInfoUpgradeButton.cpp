#include "dialogs/vorlaith/heroes/TavernHeroInfoUpgradeButton.h"

#include "common/RSX/RSXAction.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/heroes/TavernDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/village/BuildingManager.h"
#include "top_event/TopEventManager.h"
#include "top_event/gifts/TopEventGifts.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

#include <cmath>

using std::to_string;
using tavern::Held;

CCB_CLASS(TavernHeroInfoUpgradeButton);

namespace
{
constexpr const char* c_celebrateTimer = "PCA";
constexpr const char* c_unlockTimer = "UB";
constexpr int c_ribbons = 3;        // the icon of what the festival's hero asks for
constexpr float c_rest = 1.7f;      // seconds that the button rests after a tap
constexpr float c_countTime = 1.6f; // for a whole bar
constexpr float c_fadeTime = 0.17f;
} // namespace

TavernHeroInfoUpgradeButton::TavernHeroInfoUpgradeButton() = default;
TavernHeroInfoUpgradeButton::~TavernHeroInfoUpgradeButton() = default;

void TavernHeroInfoUpgradeButton::SetParentTavernDialog(TavernDialog* tavern)
{
    m_tavern = tavern;
}

void TavernHeroInfoUpgradeButton::Serve(tavern::Stone::Kind kind, int heroId, bool ofEvent)
{
    m_heroId = heroId;
    m_kind = kind;
    m_isOfEvent = ofEvent;
    m_stateNodeResourceIcon->SetState(ofEvent ? c_ribbons : kind);
    setVisible(true);
    Update();
    m_heroConnection = m_heroes.GetHeroInfoChangedConnection().Connect([this](int changed) {
        if (changed == m_heroId)
            Update();
    });
    m_buildingConnection = BuildingManager::GetUpdateSignal().Connect([this] {
        const int look = m_stateNodeParent->GetState();
        if (IsHeros() && (look == CollectingBelow || look == CompleteBelow)) // it may have been what he waited for
            Update();
    });
    if (ofEvent)
        m_buildingConnection = TopEvent().GetUpdateSignal().Connect([this] { Update(); });
    m_resourceConnection = Resources().GetResourceChangedConnection().Connect([this](int) { OnResourceChanged(); });
}

void TavernHeroInfoUpgradeButton::Rest(const std::string& reason)
{
    for (ScopedConnection* connection : {&m_buildingConnection, &m_heroConnection, &m_resourceConnection})
        connection->Disconnect();
    Block(reason);
}

TavernHeroInfoUpgradeButton::Step TavernHeroInfoUpgradeButton::GetStep() const
{
    const HeroInfoHelper::HeroInfo& hero = m_heroes.GetHeroInfo(m_heroId);
    if (IsHeros())
        return {hero.level, hero.maxLevel, 0, 0, hero.currentLevelCost, hero.nextLevelCost};
    const auto& skill = m_kind == tavern::Stone::ForFirstSkill ? hero.firstSkill : hero.secondSkill;
    return {skill.level, skill.maxLevel, skill.skillId, skill.nextRequiredHeroLevel, skill.currentCost, skill.nextCost};
}

// What it shows

void TavernHeroInfoUpgradeButton::Update()
{
    m_isUpdateDue = !m_button_OnUpgrade->isEnabled();
    if (m_isUpdateDue)
        return;
    unschedule(c_celebrateTimer);
    ShowButton(m_button_OnPlus, !m_isOfEvent || (!IsHeros() && TopEvent().IsEnabled()));
    const Step step = GetStep();
    StatManager::Parameters report{{"action", IsHeros() ? "upgradeHero" : "upgradeSkill"},
                                   {"heroId", to_string(m_heroId)}};
    if (!IsHeros())
        report["skillId"] = to_string(step.skillId);
    gc()->GetStatManager()->Event("HeroUpgrade", report);
    if (IsHeros())
        UpdateHero(step);
    else
        UpdateSkill(step);
}

void TavernHeroInfoUpgradeButton::Block(const std::string& reason)
{
    m_labelRedRequirementsBig->setString(reason);
    SetLook(Blocked);
}

void TavernHeroInfoUpgradeButton::UpdateHero(const Step& step)
{
    const bool isForHire = step.level < 1;
    const std::string caption = tr(isForHire ? "T_HIRE_HERO" : "T_UPGRADE_HERO");
    m_labelUpgradeDisabled->setString(caption);
    m_labelProgressHint->setString(tr(m_isOfEvent ? "T_COLLECT_RIBBONS"
                                      : isForHire ? "T_COLLECT_SHARDS_TO_HIRE"
                                                  : "T_COLLECT_SHARDS_TO_UPGRADE"));
    if (m_isOfEvent)
        return UpdateEventHero(step, caption);

    m_labelUpgrade->setString(caption);
    if (step.level >= step.maxLevel)
        return Block(tr("T_HERO_MAX_LEVEL"));
    const bool allowed = step.level < Buildings().GetMaxAvailableUnitLevel(m_heroId);
    if (!allowed)
    {
        const std::string building = tavern::DescribeBuildingFor(m_heroId, step.level + 1);
        if (building.empty())
        {
            LoggerDoLog(ILogger::Warning, "TavernHeroInfoUpgradeButton::UpdateHero()",
                        "Hero(%d) level(%d) is not reachable.", m_heroId, step.level + 1);
            return Block(tr("T_HERO_MAX_LEVEL"));
        }
        m_labelRedRequirements->setString(building);
    }
    UpdateStones(step, allowed);
}

void TavernHeroInfoUpgradeButton::UpdateEventHero(const Step& step, const std::string& caption)
{
    const int building = TopEvent().GetUnlockBuildingLevelForHero(m_heroId, step.level + 1);
    if (step.level >= step.maxLevel || building < 1)
        return Block(tr("T_HERO_MAX_LEVEL"));
    ShowStones(Held(step.next.resourceId) - step.GetReached(), step.GetSpan());
    const bool isUnlocked = building <= TopEvent().GetTopEventInfo().level;
    const bool isPaid = Held(step.next.resourceId) >= step.next.amount;
    m_labelUpgrade->setString(caption);
    if (isUnlocked && isPaid)
        return SetLook(Possible);
    if (!TopEvent().IsEnabled())
        return Block(tr("T_EVENT_HERO_LVLUP_LOCKED"));
    if (isUnlocked)
        return SetLook(Collecting);
    m_labelUpgrade->setString(tr("T_TO_THE_TENT"));
    m_labelRedRequirements->setString(tr("T_EVENT_LEVEL_REQUIRED_HERO", building));
    SetLook(EventBuilding);
}

void TavernHeroInfoUpgradeButton::UpdateSkill(const Step& step)
{
    if (step.level >= step.maxLevel)
        return Block(tr("T_SKILL_MAX_LEVEL"));
    const bool isUnknown = step.level < 1;
    const std::string caption = tr(isUnknown ? "T_LEARN_SKILL" : "T_UPGRADE_SKILL");
    m_labelUpgradeDisabled->setString(caption);
    m_labelUpgrade->setString(caption);
    m_labelProgressHint->setString(tr(m_isOfEvent ? "T_COLLECT_RIBBONS"
                                      : isUnknown ? "T_COLLECT_SHARDS_TO_CREATE"
                                                  : "T_COLLECT_SHARDS_TO_UPGRADE"));
    if (m_isOfEvent && !TopEvent().IsEnabled() && !tavern::CanStillLearn(m_heroId, step.next, step.heroLevel))
        return setVisible(false);

    const bool allowed = step.heroLevel <= m_heroes.GetHeroInfo(m_heroId).level;
    const std::string condition = tavern::DescribeHeroLevel(step.heroLevel);
    if (!allowed && isUnknown)
        return Block(condition);
    m_labelRedRequirements->setString(condition);
    UpdateStones(step, allowed);
}

// Stones

void TavernHeroInfoUpgradeButton::UpdateStones(const Step& step, bool allowed)
{
    const int64_t have = Held(step.next.resourceId);
    int64_t shown = Heroes().GetResourcePreviousAmount(step.next.resourceId);
    if (shown < step.GetReached() && have >= step.GetReached()) // he has never looked
        shown = step.GetReached();
    if (shown > have)
    {
        LoggerDoLog(ILogger::Warning, "TavernHeroInfoUpgradeButton", "cheater. Hero res goes down");
        shown = have;
    }
    if (shown >= step.next.amount)
    {
        ShowStones(have - step.GetReached(), step.GetSpan());
        return SetLook(allowed ? Possible : CompleteBelow);
    }
    SetLook(allowed ? Collecting : CollectingBelow);
    const float time = CountUp(have - shown, shown - step.GetReached(), step.GetSpan());
    if (have >= step.next.amount)
        scheduleOnce([this](float) { Celebrate(); }, time, c_celebrateTimer);
}

void TavernHeroInfoUpgradeButton::OnResourceChanged()
{
    const Step step = GetStep();
    const int64_t have = Held(step.next.resourceId);
    const int look = m_stateNodeParent->GetState();
    const bool isCollecting = look == CollectingBelow || look == Collecting;
    const bool isPaid = have >= step.next.amount;
    if (look != Blocked && look != EventBuilding && isCollecting == isPaid)
        Update();
    else
        ShowStones(have - step.GetReached(), step.GetSpan());
}

void TavernHeroInfoUpgradeButton::ShowStones(int64_t have, int64_t need)
{
    m_labelResourceAmount->setString(to_string(std::max<int64_t>(have, 0)) + "/" + to_string(need));
    if (need >= 1)
        tavern::ShowBar(*m_stateNodeProgress, have, need);
}

float TavernHeroInfoUpgradeButton::CountUp(int64_t gained, int64_t from, int64_t total)
{
    m_stateNodeProgress->stopAllActions();
    if (gained <= 0 || total < 1 || from >= total)
    {
        ShowStones(from + gained, total);
        return 0;
    }
    ShowStones(from, total);
    const float time = std::min(float(std::min(total - from, gained)) / float(total), 1.f) * c_countTime;
    const auto step = [=, this](float share) { ShowStones(from + std::llround(double(gained) * share), total); };
    m_stateNodeProgress->runAction(FuncAnimation::create(step, time));
    return time;
}

void TavernHeroInfoUpgradeButton::Celebrate()
{
    m_flourishConnection.Disconnect();
    m_stateNodeProgressAnim->Stop();
    m_flourishConnection = m_stateNodeProgressAnim->GetAnimationEndedConnection().Connect([this] {
        m_flourishConnection.Disconnect();
        Update();
        if (auto* fade = RSX::Action::create({"Dialogs/TavernDialog/TavernHeroInfoUpgradeButton.rsa", "TintIn"}))
            m_stateNodeParent->runAction(fade);
    });
    tavern::Play(*m_stateNodeProgressAnim);
}

// Taps

void TavernHeroInfoUpgradeButton::OnUpgrade()
{
    m_button_OnUpgrade->setEnabled(false);
    scheduleOnce([this](float) { Unlock(); }, c_rest, c_unlockTimer);
    Act();
}

void TavernHeroInfoUpgradeButton::Act()
{
    HeroManager* heroes = Sl::Get<HeroManager>();
    if (m_stateNodeParent->GetState() == EventBuilding)
    {
        if (const GameBuilding* building = TopEvent().GetEventBuilding())
        {
            UpgradeDialog::ShowUpgradeDialog(building, DialogAction::CloseAll);
            return;
        }
        Dialogs().CloseAllDialogs();
        Shop2Dialog::ShowShopFind("eventHero", TopEvent().GetEventBuildingId());
        return;
    }
    const Step step = GetStep();
    if (IsHeros() && step.level < 1)
    {
        utils::sound::PlayClickSound();
        heroes->CheckAndBuyHero(m_heroId);
        return Dialogs().CloseAllDialogs();
    }
    const bool done =
        IsHeros() ? heroes->CheckAndLevelUpHero(m_heroId) : heroes->CheckAndUpgradeSkill(m_heroId, step.skillId);
    if (!done)
        Update();
}

void TavernHeroInfoUpgradeButton::Unlock()
{
    if (!m_isUpdateDue)
        return m_button_OnUpgrade->setEnabled(true);
    const auto update = [this] {
        m_button_OnUpgrade->setEnabled(true);
        Update();
    };
    runAction(engine::Sequence::create(RecursiveFadeTo::create(c_fadeTime, 0), engine::Call::create(update),
                                       RecursiveFadeTo::create(c_fadeTime, 255)));
}

void TavernHeroInfoUpgradeButton::OnPlus()
{
    utils::sound::PlayClickSound();
    if (m_isOfEvent)
    {
        TopEventGifts::Show(true); // they bring the stones of his skills
        return;
    }
    if (m_tavern)
    {
        if (IsHeros())
            m_tavern->SelectShopTab("hero", m_heroId);
        else
            m_tavern->SelectShopTab("ability", m_kind);
        return Dialogs().CloseCurrentDialog();
    }
    TavernDialog::Show(true);
}
