/*
 * Turns a reward into what the player sees of it: a name, a hint, a picture or building view, and
 * a mark when he has it already. TopEventRewardFace picks the texts and the picture by the
 * reward's kind, ShowTopEventReward fills a node, and the tiles add amount and tooltip. A gift
 * tile gets its reward through SetItem, which stores it, and then its level through
 * SetRequiredLevel, whose ShowMark reads the stored reward. Marks and locks hold the state of the
 * moment they were set.
 */
#include "top_event/gifts/TopEventItems.h"

#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "dialogs/vorlaith/upgrade/UpgradeUnlockBlock.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "schemas/rewards_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

using Lib::RewardType;
using std::to_string;

CCB_CLASS(TopEventRSXSmallItem);

namespace
{
constexpr uint8_t c_dim = 127;
constexpr float c_largestDecor = 2; // times its size on the map

/// "T_BOOST_DESC_…" for the first of some boosts; empty without one.
std::string DescribeBoost(const char* key, const std::vector<int32_t>& boosts)
{
    // Only the first boost is described, and the list is checked before front(), which must not be
    // called on an empty one.
    const Lib::Boost* boost = boosts.empty() ? nullptr : BoostTable().GetBoost(boosts.front());
    return boost ? TextFor(key, boost->templateId) : "";
}

std::string DescribeRelic(const char* key, const RelicInfo& relic)
{
    // The text is that of level 1, whatever level the player's relic has.
    const RelicInfo::Level* first = relic.GetLevel(1);
    return first ? DescribeBoost(key, first->boosts) : "";
}
} // namespace

// The order of the cases matters. A resource may stand for decor or for a relic's shards, so both
// are tried before the plain resource, which would otherwise take them all. A reward that fits no
// case keeps three empty strings.
TopEventRewardFace::TopEventRewardFace(const Gift& reward)
{
    const ArtefactsManager& treasures = Artefacts();
    if (reward.type == RewardType::Unit || reward.type == RewardType::Spell)
    {
        const bool isSpell = reward.type == RewardType::Spell;
        name = TextFor(isSpell ? "T_SPELL_" : "T_UNIT_", reward.id);
        picture = ArmyTile::GetAsset(reward.id, isSpell) + "_128x128.png";
    }
    else if (reward.type == RewardType::Artefact)
    {
        name = TextFor("T_ARTEFACT_NAME_", reward.id);
        picture = utils::ArtefactFilter::GetArtefactIconName(reward.id);
        // Relics are asked for first; an id that is neither a relic nor an artefact keeps its name
        // and picture but gets no hint.
        if (const RelicInfo* relic = treasures.GetRelicInfoById(reward.id))
            hint = DescribeRelic("T_BOOST_DESC_SHORT_", *relic);
        else if (const ArtefactInfo* artefact = treasures.GetArtefactById(reward.id))
            hint = DescribeBoost("T_BOOST_DESC_SHORT_", artefact->boosts);
    }
    else if (reward.type == RewardType::Consumable)
    {
        name = TextFor("T_CONSUMABLE_", reward.id);
        hint = tr("T_CONSUMABLE_" + to_string(reward.id) + "_DESC");
        picture = Consumable::GetIconNameByType(reward.id, Consumable::Big);
    }
    else if (const int typeId = utils::gift::GetBuildingType(reward))
    {
        name = TextFor("T_BUILDING_", typeId);
        if (const Lib::Boost* boost = bundles::GetDecorBoost(reward))
            hint = bundles::DescribeBoost(*boost);
    }
    else if (const RelicInfo* relic = treasures.GetRelicInfoByShardId(reward.id);
             relic && reward.type == RewardType::Resource)
    {
        name = TextFor("T_ARTEFACT_NAME_", relic->id);
        hint = DescribeRelic("T_BOOST_DESC_LONG_", *relic);
        picture = "relics/" + relic->assetKey + ".png";
    }
    else if (reward.type == RewardType::Resource)
    {
        name = TextFor("T_RESOURCE_", reward.id);
        const bool isPremium = reward.subtype == Lib::RewardSubtype::Starmoney;
        picture = "icon_resource_" + to_string(reward.id) + (isPremium ? "_bag.png" : "_big.png");
    }
}

bool ShowTopEventReward(engine::Node* node, const Gift& reward)
{
    // Without this a node used twice would show the new reward over the old one.
    node->removeAllChildren();
    if (const int typeId = utils::gift::GetBuildingType(reward))
    {
        GuiBuildingView* view = CompositeViewFactory::CreateForGUI(typeId, 1, nullptr);
        node->addChild(view);
        view->InscribeInNode(node, 1, c_largestDecor * utils::GetResolutionScale(), 0);
        return true;
    }
    return utils::image::StretchImageIntoNode(node, TopEventRewardFace(reward).picture);
}

bool HasDecor(int resourceId)
{
    const int typeId = TopEvent().GetBuildingTypeIdByResourceId(resourceId);
    // Decor counts as owned while it is in stock, and also with a stock of 0 once the village can
    // take no more of that building. The test for type 0 keeps out resources that aren't decor.
    return typeId != 0 && (Resources().GetResource(resourceId) > 0 || !Buildings().CanHaveMoreBuildings(typeId));
}

bool HasTopEventReward(const Gift& reward)
{
    if (reward.type == RewardType::Artefact)
        return Artefacts().HasArtefact(reward.id);
    // Of the other types only resources can count as had, so units, spells and consumables never
    // get a checkmark.
    if (reward.type != RewardType::Resource)
        return false;
    if (reward.id == TopEvent().GetBonusResourceId())
        return Resources().GetResource(reward.id) > 0;
    // Shards count only at the cap: with a cap of 100, 99 are not enough and 100 are. IsShard
    // comes first, so the cap is looked up for shards alone.
    return HasDecor(reward.id) ||
           (ArtefactsManager::IsShard(reward.id) &&
            Resources().GetResource(reward.id) >= Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(reward.id).cap);
}

// Any tile

bool TopEventDialogItemBase::SetItem(const TopEventRewardInfo& reward)
{
    const TopEventRewardFace face(reward);
    m_name = face.name;
    m_hint = face.hint;
    UpdateAmount(reward.amount);
    return ShowTopEventReward(m_nodeForIcon.GetNode(), reward);
}

void TopEventDialogItemBase::UpdateAmount(int64_t amount)
{
    m_labelAmount->setString(amount > 1 ? FormatShort(amount) : "");
}

bool TopEventDialogItemBase::IsTouchInside(const engine::Touch& touch) const
{
    return NodeTouches::IsInside(this, &touch);
}

void TopEventDialogItemBase::ShowTooltip(UpgradeUnlockTooltip& tooltip) const
{
    // The point goes through world space because tile and tooltip may have different parents. A
    // tile of 100 by 120 gives (50, 120), the middle of its upper edge. The tooltip must already
    // have a parent.
    const engine::Vec2 top = toWorld({contentSize().width / 2, contentSize().height});
    tooltip.setPosition(tooltip.parent()->toNode(top));
    tooltip.ShowLabelHint(m_name, m_hint);
    tooltip.setVisible(true);
}

// Gifts

TopEventRSXSmallItem* TopEventRSXSmallItem::Create()
{
    return Dialogs().CreatePart<TopEventRSXSmallItem>(TopEventModel("TopEventItems"), "TopEventRSXSmallItem");
}

void TopEventRSXSmallItem::OnLoaded()
{
    m_nodeLocked->setVisible(false);
    m_spriteCheckmark->setVisible(false);
}

bool TopEventRSXSmallItem::SetItem(const TopEventRewardInfo& reward)
{
    // The base goes first, since it writes the name and amount that the bonus replaces below.
    const bool hasPicture = TopEventDialogItemBase::SetItem(reward);
    const bool isResource = reward.type == RewardType::Resource;
    const bool isBonus = isResource && reward.id == TopEvent().GetBonusResourceId();
    m_reward = reward;
    if (isBonus || (isResource && ArtefactsManager::IsShard(reward.id)))
        m_stateNodeFrame->SetState(isBonus ? Bonus : Shard);
    if (isBonus)
        m_name = tr("T_BONUS_GIFT");
    if (isBonus && reward.amount == 0)
        m_labelAmount->setString(tr("T_EVENT_BONUS"));
    const bool isUnit = reward.type == RewardType::Unit;
    m_spriteAbility->setVisible(isUnit && HeroSkillTable().HasSkillIcon(reward.id));
    m_spriteGift->setVisible(isUnit || reward.type == RewardType::Spell);
    return hasPicture;
}

void TopEventRSXSmallItem::UseGoldFrame(bool gold)
{
    // Only Plain and Gold change places, so the frames that SetItem gave to shards and the bonus
    // survive.
    if (const int frame = m_stateNodeFrame->GetState(); frame == Plain || frame == Gold)
        m_stateNodeFrame->SetState(gold ? Gold : Plain);
}

void TopEventRSXSmallItem::SetRequiredLevel(int level)
{
    // Reaching the level is enough: at level 5 a gift for 5 is open and one for 6 is locked.
    // Calling this again opens a locked tile.
    const bool isLocked = TopEvent().GetTopEventInfo().level < level;
    m_nodeLocked->setVisible(isLocked);
    ShowMark();
    m_labelAmount->setVisible(!isLocked);
    m_labelLevel->setString(tr("T_EVENT_GIFT_LEVEL", level));
    RecursiveSetOpacity(m_nodeForIcon.GetNode(), isLocked ? c_dim : 255);
}

void TopEventRSXSmallItem::ShowMark()
{
    m_spriteCheckmark->setVisible(HasTopEventReward(m_reward));
}
