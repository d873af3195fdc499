#include "dialogs/vorlaith/heroes/TavernDialogItem.h"

#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Schedule.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/village/BuildingManager.h"
#include "schemas/units_generated.h"
#include "utils/Localization.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using tavern::Held;

CCB_CLASS(TavernDialogItem);

namespace
{
constexpr const char* c_healTimer = "TavernDialogItem::UtimerUpdate";

bool HasStones(const HeroInfoHelper::HeroSkillInfo& skill)
{
    return skill.level < skill.maxLevel && Held(skill.nextCost.resourceId) >= skill.nextCost.amount;
}

bool CanLearnNow(const HeroInfoHelper::HeroInfo& hero)
{
    const auto isNext = [&](const HeroInfoHelper::HeroSkillInfo& skill) {
        return HasStones(skill) && hero.level >= skill.nextRequiredHeroLevel;
    };
    return isNext(hero.firstSkill) || isNext(hero.secondSkill);
}

bool CanRiseNow(const HeroInfoHelper::HeroInfo& hero, int heroId)
{
    return hero.level < hero.maxLevel && Held(hero.nextLevelCost.resourceId) >= hero.nextLevelCost.amount &&
           hero.level < Buildings().GetMaxAvailableUnitLevel(heroId);
}

int GetRecoverTime(int heroId)
{
    const Lib::Units::Type* type = UnitTable().GetUnitType(heroId);
    return type && type->hero() ? int(type->hero()->recoverTime()) : 0;
}
} // namespace

TavernDialogItem* TavernDialogItem::CreateItem(int heroId)
{
    if (!QX_ASSERT(heroId >= 1, "TavernDialogItem::SetHeroTypeId: Incorrect hero id(%d)", heroId))
        return nullptr;
    auto* item = tavern::Create<TavernDialogItem>();
    if (item)
        item->SetHeroTypeId(heroId);
    return item;
}

void TavernDialogItem::OnLoaded()
{
    m_labelSale->setString(tr("T_SALE"));
    m_labelLevelUp->setString(tr("T_HERO_LEVEL_UP"));
    m_labelUpgradeGreen->setString(tr("T_UPGRADE_SKILL"));
    m_labelHire->setString(tr("T_HIRE_UNIT"));
    m_labelHealTitle->setString(tr("T_HEALING_PROGRESS"));
    m_nodeSaleSeal->setVisible(false);
}

void TavernDialogItem::SetHeroTypeId(int heroId)
{
    m_heroId = heroId;
    m_labelName->setString(TextFor("T_UNIT_", heroId));
    tavern::ShowHero(m_nodeHeroIcon.GetNode(), heroId);
    const int tier = tavern::GetTier(heroId);
    m_stateNodeFrames->SetState(tier == 2 || tier == 3 ? tier - 2 : 2);

    Update();
    m_heroConnection = m_heroes.GetHeroInfoChangedConnection().Connect([this](int changed) {
        if (changed == m_heroId)
            Update();
    });
    m_buildingConnection = BuildingManager::GetUpdateSignal().Connect([this] { Update(); });
    m_resourceConnection = Resources().GetResourceChangedConnection().Connect([this](int) {
        UpdateStones();
        if (m_stateNodeButton->GetState() == NothingNew && m_nodeUpgradeArrow->isVisible())
            Update();
    });
}

void TavernDialogItem::Update()
{
    const Look look = ChooseLook();
    m_stateNodeButton->SetState(look);
    m_nodeCrystalResource->setVisible(look == ForHire);
    if (look == ForHire)
        renderGrey(m_nodeHeroIcon.GetNode(), true);
    else
        renderNormal(m_nodeHeroIcon.GetNode(), true);

    Unschedule(c_healTimer, this);
    if (look == Healing)
    {
        ScheduleUntil(
            [this](float) {
                UpdateHealing();
                return false;
            },
            this, 1, 0, c_healTimer, !isRunning());
        UpdateHealing();
    }
    UpdateStones();
}

TavernDialogItem::Look TavernDialogItem::ChooseLook()
{
    const auto* heroes = Sl::Get<HeroManager>();
    if (!heroes->IsUnlocked(m_heroId))
        return ForHire;
    if (!heroes->IsReady(m_heroId))
        return Healing;

    const HeroInfoHelper::HeroInfo& hero = m_heroes.GetHeroInfo(m_heroId);
    if (CanRiseNow(hero, m_heroId))
        return CanRise;
    if (CanLearnNow(hero))
        return CanLearn;

    const bool isComplete = hero.level >= hero.maxLevel && hero.firstSkill.level >= hero.firstSkill.maxLevel &&
                            hero.secondSkill.level >= hero.secondSkill.maxLevel;
    m_labelUpgradeOrange->setString(tr(isComplete ? "T_SHOW_HERO_INFO" : "T_UPGRADE_SKILL"));
    return NothingNew;
}

void TavernDialogItem::UpdateStones()
{
    const HeroInfoHelper::HeroInfo& hero = m_heroes.GetHeroInfo(m_heroId);
    const int64_t reached = std::max<int64_t>(hero.currentLevelCost.amount, 0);
    const int64_t have = Held(hero.nextLevelCost.resourceId);
    m_labelResourceAmount->setString(std::to_string(have - reached) + "/" +
                                     std::to_string(hero.nextLevelCost.amount - reached));
    if (hero.level < 1)
    {
        m_nodeUpgradeArrow->setVisible(false);
        if (have < hero.nextLevelCost.amount || Buildings().GetMaxAvailableUnitLevel(m_heroId) < 1)
            m_stateNodeHireButton->SetState(0);
        else if (!m_stateNodeHireButton->IsPlaying())
            m_stateNodeHireButton->Play(1, RSX::StateNode::c_lastState, true, 30); // the first state is at rest
        return;
    }
    m_nodeUpgradeArrow->setVisible(CanRiseNow(hero, m_heroId) || CanLearnNow(hero));
}

void TavernDialogItem::UpdateHealing()
{
    const int64_t left = gc()->GetTimeLeft(Heroes().GetHeroInfo(m_heroId).availableTimestamp);
    const int whole = GetRecoverTime(m_heroId);
    const double share = whole >= 1 ? std::clamp(1 - double(left) / whole, 0.0, 1.0) : 0;
    m_stateNodeHealProgress->SetState(int(share * (m_stateNodeHealProgress->GetStateCount() - 1)));
    m_labelHealTime->setString(utils::timeFormat::formatTime(std::max<int64_t>(left, 0)));
    if (left <= 0)
        Update();
}

engine::Node* TavernDialogItem::GetZoomedPart() const
{
    engine::Node* const parts[] = {m_nodeLvlUpZoom.GetNode(), m_nodeOrangeZoom.GetNode(), m_nodeUgradeZoom.GetNode(),
                                   m_stateNodeHireButton.GetNode(), m_nodeHealZoom.GetNode()};
    const auto look = size_t(m_stateNodeButton->GetState());
    return look < std::size(parts) ? parts[look] : nullptr;
}

void TavernDialogItem::ZoomIn()
{
    constexpr float c_zoom = 1.1f;
    if (m_zoomed)
        return;
    m_zoomed = GetZoomedPart();
    if (!m_zoomed)
        return;
    m_zoomedScale = {m_zoomed->scaleX(), m_zoomed->scaleY()};
    m_zoomed->setScaleX(m_zoomedScale.x * c_zoom);
    m_zoomed->setScaleY(m_zoomedScale.y * c_zoom);
}

void TavernDialogItem::ZoomOut()
{
    if (!m_zoomed)
        return;
    m_zoomed->setScaleX(m_zoomedScale.x);
    m_zoomed->setScaleY(m_zoomedScale.y);
    m_zoomed = nullptr;
}
