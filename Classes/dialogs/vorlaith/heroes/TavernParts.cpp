/*
 * Gathers what the tavern's windows share: what a stone is for, what hinders the next level, and
 * helpers for pictures, bars, flashes and hints. Stone::Find turns a resource id into a Stone with
 * its hero, kind and two totals; GetObstacle and DescribeNextLevel then start from that hero and
 * kind. The small widgets at the end show a resource, a portal's reward and the portal's gate.
 */
#include "dialogs/vorlaith/heroes/TavernParts.h"

#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXObject.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "engine/action/Actions.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/layout/Reader.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/heroes/HeroInfoHelper.h"
#include "game_logic/village/BuildingManager.h"
#include "schemas/buildings_generated.h"
#include "schemas/rewards_generated.h"
#include "schemas/units_generated.h"
#include "top_event/TopEventManager.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

#include <algorithm>

using std::to_string;

CCB_CLASS(TavernShopResourceItem);
static const CCBClass<TavernPortaRewardlItem> s_classTavernPortaRewardlItem("TavernPortalRewardItem");
CCB_CLASS(HeroPortalAnim);
CCB_CLASS(HeroPortalAnimSmall);
CCB_CLASS(HeroPortalAnimBig);

namespace tavern
{
// Goes from the resource's type to a hero. A hero's stone has his id as its usage; a skill's stone
// has the skill's id there, and the skill table gives the hero. The result is empty for any other
// group, and when the usage or the hero's id isn't above 0.
std::optional<Stone> Stone::Find(int resourceId)
{
    using enum Lib::RewardSubtype;
    const auto& type = Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(resourceId);
    const bool isHeros = type.group == HeroShard;
    if (type.usage <= 0 || (!isHeros && type.group != HeroFirstSkillShard && type.group != HeroSecondSkillShard))
        return {};
    Stone stone;
    stone.heroId = isHeros ? type.usage : HeroSkillTable().GetHeroForSkill(type.usage);
    if (stone.heroId <= 0)
        return {};

    const HeroInfoHelper heroes;
    const HeroInfoHelper::HeroInfo& hero = heroes.GetHeroInfo(stone.heroId);
    if (isHeros)
    {
        // A negative cost counts as 0, so that the way to the next level isn't stretched: from -1
        // to 10 it is 10 stones, not 11.
        stone.reached = std::max<int64_t>(hero.currentLevelCost.amount, 0);
        stone.needed = hero.nextLevelCost.amount;
        return stone;
    }
    // The skill is told by the resource that its next level costs, not by the resource's group.
    const bool isFirst = hero.firstSkill.nextCost.resourceId == resourceId;
    const HeroInfoHelper::HeroSkillInfo& skill = isFirst ? hero.firstSkill : hero.secondSkill;
    stone.kind = isFirst ? ForFirstSkill : ForSecondSkill;
    stone.skillId = skill.skillId;
    stone.reached = std::max<int64_t>(skill.currentCost.amount, 0);
    stone.needed = skill.nextCost.amount;
    return stone;
}

// Reads the hero anew, so the answer fits his present level even when the Stone was found earlier.
// The highest level is checked first, since beyond it there is no next level to name a condition
// for.
std::string Stone::GetObstacle() const
{
    const HeroInfoHelper heroes;
    const HeroInfoHelper::HeroInfo& hero = heroes.GetHeroInfo(heroId);
    if (kind == ForHero)
    {
        if (hero.level >= hero.maxLevel)
            return tr("T_HERO_MAX_LEVEL");
        // When the buildings allow level 3, a hero of level 2 has no obstacle, while one of level
        // 3 gets the building for level 4.
        const bool allowed = hero.level < Buildings().GetMaxAvailableUnitLevel(heroId);
        return allowed ? std::string() : DescribeBuildingFor(heroId, hero.level + 1);
    }
    const HeroInfoHelper::HeroSkillInfo& skill = kind == ForFirstSkill ? hero.firstSkill : hero.secondSkill;
    if (skill.level >= skill.maxLevel)
        return tr("T_SKILL_MAX_LEVEL");
    return skill.nextRequiredHeroLevel > hero.level ? DescribeHeroLevel(skill.nextRequiredHeroLevel) : std::string();
}

std::string Stone::DescribeNextLevel(bool hasEnough) const
{
    // Missing stones go before any other obstacle; that is named only once there are enough.
    if (!hasEnough)
        return tr("T_FOR_NEXT_LEVEL");
    const std::string obstacle = GetObstacle();
    return obstacle.empty() ? tr("T_NEXT_LEVEL_AVAILABLE") : obstacle;
}

std::string DescribeHeroLevel(int level)
{
    // Level 1 or less only means that he must be hired, so no number is named.
    return level > 1 ? tr("T_REQUIRED_HERO_LEVEL", level) : tr("T_HERO_TO_BE_HIRED");
}

// Checks the skill's stones first, then whether the hero is high enough already. If he isn't, he
// must still be able to rise: the stones for the required level must be held and the festival's
// level must suffice for it.
bool CanStillLearn(int heroId, const CostPair& stones, int heroLevel)
{
    if (Held(stones.resourceId) < stones.amount)
        return false;
    if (heroLevel <= HeroInfoHelper().GetHeroInfo(heroId).level)
        return true;
    const auto* festival = Sl::Get<TopEventManager>();
    const CostPair rise = Units().GetHeroLevelRequiredResource(heroId, heroLevel);
    const int building = festival->GetUnlockBuildingLevelForHero(heroId, heroLevel);
    // A building level of 0 or less counts as no way to rise. If 3 is needed, an event level of 3
    // is enough and 2 is not.
    return Held(rise.resourceId) >= rise.amount && building > 0 && building <= festival->GetTopEventInfo().level;
}

std::string DescribeBuildingFor(int heroId, int level)
{
    std::pair<int, int> building;
    // Fills the pair with the building and its level; false means that no building unlocks this
    // one.
    if (!BuildingTable().GetLocker(Lib::Buildings::UnlockType::Unit, heroId, level, building))
        return {};
    // A level below 2 takes a wording of its own, as the building's first level.
    return DescribeNeed(building.second < 2 ? "T_CONDITION_BUILDING_FIRST" : "T_CONDITION_BUILDING", building.first,
                        building.second);
}

int64_t Held(int resourceId)
{
    return Resources().GetResource(resourceId);
}

int GetScrollId()
{
    return HeroPortalTable().GetScrollId();
}

int GetTier(int heroId)
{
    const Lib::Units::Type* type = UnitTable().GetUnitType(heroId);
    // Yields 0 for an unknown id as well as for a unit without a hero part.
    return type && type->hero() ? type->hero()->tier() : 0;
}

void ShowHero(engine::Node* holder, int heroId)
{
    // Clears the holder first, so that one used again doesn't pile up pictures.
    holder->removeAllChildren();
    utils::image::ClipImageIntoNode(holder, "HeroesPortraits/" + Units().GetPrototypeAssetIfNeeded(heroId));
}

void ShowSkill(engine::Node* holder, int skillId)
{
    holder->removeAllChildren();
    utils::image::ClipImageIntoNode(holder, "SkillIcons/HeroSkill_" + to_string(skillId));
}

void ShowBar(RSX::StateNode& bar, int64_t have, int64_t total)
{
    // Having nothing gives an empty bar, even if nothing is asked for; otherwise a total below 1
    // gives a full one. The cap keeps a surplus within the last state.
    const double share = have < 1 ? 0 : total < 1 ? 1 : std::min(double(have) / double(total), 1.0);
    // Rounds to the nearest state: with 11 states, 3 of 8 is 0.375, which makes 4.25 and so state
    // 4.
    bar.SetState(int(share * (bar.GetStateCount() - 1) + 0.5));
}

void Play(RSX::StateNode& node, bool looped)
{
    node.Play(0, RSX::StateNode::c_lastState, looped, 30);
}

void Flash(engine::Label& label, const std::function<void()>& then)
{
    // Keeps two tints from working on one label. A `then` that an earlier flash hasn't reached yet
    // is dropped with it.
    label.stopAllActions();
    engine::Action* flash = RSX::Action::create({"Dialogs/TavernDialog/TavernHeroInfo.rsa", "TintLvlUp"});
    if (flash)
        label.runAction(then ? engine::Sequence::create(flash, engine::Call::create(then)) : flash);
}

void PlaySound(const char* file)
{
    SoundHelper::GetDension()->PlaySound(file);
}

void ListenForHints(NodeTouches& touches, engine::Node& owner, engine::Node* hint,
                    std::function<bool(const engine::Touch*)> place)
{
    constexpr float c_slack = 6; // layout units that the finger may slip
    hint->setVisible(false);
    // An empty node, high in the owner's order, carries the listener, so the owner's other
    // children stay as they are.
    auto* front = engine::make<engine::Node>();
    owner.addChild(front, 999);
    engine::OneByOneListener& listener = touches.Add(*front, false);
    // Returns whether there is a hint to show, so a touch on a spot without one isn't claimed.
    // `place` moves into the listener because it is needed after this call has returned.
    listener.began = [hint, place = std::move(place)](engine::Touch* touch, engine::Event*) {
        hint->setVisible(place(touch));
        return hint->isVisible();
    };
    listener.moved = [hint](engine::Touch* touch, engine::Event*) {
        // Measured from where the finger first came down, not from the last move. At a scale of 2
        // it may slip 12 units; beyond that the hint stays hidden until the next touch.
        if (touch->startLocation().distance(touch->location()) > c_slack * engine::Reader::resolutionScale)
            hint->setVisible(false);
    };
    listener.ended = listener.cancelled = [hint](engine::Touch*, engine::Event*) { hint->setVisible(false); };
}
} // namespace tavern

using tavern::Stone;

void TavernShopResourceItem::SetResource(int icon, int64_t amount)
{
    m_labelResourceValue->setDimensions({0, 0}); // as large as its text
    m_labelResourceValue->setString(FormatGrouped(amount));
    m_stateNodeReourceIcon->SetState(icon);
    // Read after the text is set. The right edge, unlike the label's width, also counts the room
    // to the left of the label.
    const float right = m_labelResourceValue->boundingBox().maxX();
    setContentSize({right, contentSize().height});
}

void TavernPortaRewardlItem::Fill(Stone::Kind kind, int tier, int amount)
{
    m_tier = tier;
    m_kind = kind;
    // Frames come in pairs, the first for a hero's stones and the second for a skill's. Tier 2
    // takes 2 and 3, tier 3 takes 4 and 5, and any other tier takes 0 and 1.
    const int frame = tier == 2 || tier == 3 ? 2 * (tier - 1) : 0;
    m_stateNodeFrame->SetState(frame + (kind != Stone::ForHero));
    m_stateNodeHeroResourceIcon->SetState(kind);
    m_labelValue->setString("x" + to_string(amount));
}

const char* TavernPortaRewardlItem::GetTypeString() const
{
    // Indexed by Stone::Kind, so the order must follow that enum.
    static constexpr const char* c_names[] = {"HERO", "SKILL1", "SKILL2"};
    return c_names[m_kind];
}

// Keeps the pointer `size` itself, not a copy, so the text must outlive the gate; the subclasses
// pass literals.
HeroPortalAnim::HeroPortalAnim(const char* size)
    : m_portalObject(RSX::Object::create("Dialogs/TavernDialog/PortalsAnimLink.rsa")),
      m_size(size)
{
    addChild(m_portalObject);
}

void HeroPortalAnim::SetPortalColorId(int colour)
{
    // Joined with the size this names the animation: colour 1 with "_58" plays "PortalGold_58".
    // Any colour other than 1 and 2 is silver.
    const std::string gate = colour == 2 ? "PortalBlack" : colour == 1 ? "PortalGold" : "PortalSilver";
    m_portalObject->PlayAnimation(gate + m_size, RSX::Player::Looped);
}
