/*
 * Draws one reward and, where it came from a conversion, plays the change from what it was.
 * PearlShopInnerItem turns a subtype and id into a look, pictures and texts: SetInfo clears the
 * icon nodes, and Present switches the state nodes and returns the name and description.
 * PearlShopRewardItem wraps one such item and keeps a second, m_origin, until FinishConvert
 * removes it. The gift must be set first; PlayReward then stores the beat that PlayConvert and
 * PlayHideInfo use. Texts start hidden, and the animations show them in turn.
 */
#include "dialogs/vorlaith/rewards/PearlShopRewardItem.h"

#include "common/ccb/Layout.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "schemas/units_generated.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"

using namespace engine;
using motion::After;
using std::to_string;
using Subtype = Lib::RewardSubtype;

CCB_CLASS(PearlShopInnerItem);
CCB_CLASS(PearlShopRewardItem);

/// The states of m_stateNodeItem.
enum PearlShopInnerItem::Look : int
{
    TileLook,
    ResourceLook,
    ArtefactLook,
    IconLook,
    ShardLook,
    RandomLook
};

namespace
{
/// The states of m_stateNodeIcons.
enum TileGround
{
    ForBuilding,
    ForArmy,
    WithAbility
};

/// The resources that the layout has a picture for.
constexpr struct
{
    int id;
    int state; // of m_stateNodeResources
    bool isDescribed;
} c_pictured[] = {{c_resourceGold, 0, false},
                  {c_resourceFood, 1, false},
                  {c_resourceSand, 2, false},
                  {277, 4, true},
                  {320, 6, true},
                  {333, 7, false},
                  {50, 8, false}};
// Missing from the table because this picture is chosen by the Starmoney subtype and not by a
// resource id.
constexpr int c_rubiesState = 3;

constexpr float c_amountRise = 20;

const Lib::ResourceType& ResourceTypeOf(int id)
{
    return Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(id);
}

/// 0 for a unit that is no hero.
int TierOf(int unitId)
{
    const auto* type = UnitTable().GetUnitType(unitId);
    // An id that the table doesn't know counts as tier 0 too.
    return type && type->hero() ? type->hero()->tier() : 0;
}

std::string FormatAmount(Subtype subtype, int64_t amount)
{
    // A single thing needs no number. Otherwise 5 becomes "x5" or, as a share of the storage, "5%
    // " with the translated words.
    if (amount < 2)
        return {};
    return subtype == Subtype::ResourcePercent ? to_string(amount) + "% " + tr("T_STORAGE_PERCENT")
                                               : "x" + FormatGrouped(amount);
}

/// Lets a hidden node appear.
Action* Appear(Node* node, float delay, float duration)
{
    // Takes effect as soon as the action is built, so the node can't flash up when Show turns it
    // visible after the delay.
    node->setOpacity(0);
    return After(delay, Sequence::create(Show::create(), FadeIn::create(duration)));
}
} // namespace

// The reward itself

PearlShopInnerItem* PearlShopInnerItem::Create()
{
    return Dialogs().CreatePart<PearlShopInnerItem>(PearlShopRewardItem::c_model, "PearlShopInnerItem");
}

PearlShopInnerItem::PearlShopInnerItem()
{
    SFLI::FrameLoader::Instance().LoadFile(PearlShopRewardItem::c_frames);
}

void PearlShopInnerItem::OnLoaded()
{
    // Kept before anything moves the label; PlayReward starts below this height and ShowAmount
    // returns to it.
    m_amountLabelY = m_labelRewardAmount->positionY();
    RemoveAnimations();
}

void PearlShopInnerItem::SetInfo(Subtype subtype, int id, int64_t amount, bool showCart, bool showMax)
{
    // HasImage counts the children of these nodes, so pictures of an earlier reward must not stay.
    m_nodeForIcon->removeAllChildren();
    m_nodeForHeroIcon->removeAllChildren();
    m_spriteCart->setVisible(showCart);
    // Artefacts and buildings show no amount at all. The others leave 0 and 1 blank through
    // FormatAmount, though the line for the maximum is added even then.
    const bool isCounted = subtype != Subtype::Artefact && subtype != Subtype::BuildingResource;
    m_labelRewardAmount->SetText(isCounted ? FormatAmount(subtype, amount) + (showMax ? "<br/>" + tr("T_MAX") : "")
                                           : "");
    const Texts texts = Present(subtype, id, showCart);
    m_labelRewardName->setString(texts.name);
    m_labelRewardDescription->setString(texts.description);
}

PearlShopInnerItem::Texts PearlShopInnerItem::Present(Subtype subtype, int id, bool showCart)
{
    const std::string number = to_string(id);
    const std::string icon = "icon_resource_" + number + "_big.png";
    switch (subtype)
    {
    case Subtype::Unit:
        ShowPictures(TileLook, {ArmyTile::GetAsset(id, false) + "_128x128.png"});
        m_stateNodeIcons->SetState(HeroSkillTable().HasSkillIcon(id) ? WithAbility : ForArmy);
        return {tr("T_UNIT_" + number), tr("T_UNIT")};
    case Subtype::Spell:
        ShowPictures(TileLook, {ArmyTile::GetAsset(id, true) + "_128x128.png"});
        m_stateNodeIcons->SetState(ForArmy);
        return {tr("T_SPELL_" + number), tr("T_SPELL")};
    case Subtype::Artefact:
        return PresentArtefact(id);
    case Subtype::Resource:
    // Both are drawn alike; only FormatAmount tells them apart.
    case Subtype::ResourcePercent:
        return PresentResource(id, showCart);
    case Subtype::Consumable:
        ShowPictures(IconLook, {Consumable::GetIconNameByType(id, Consumable::Big)});
        return {tr("T_CONSUMABLE_" + number), tr("T_CONSUMABLE_" + number + "_DESC")};
    case Subtype::Starmoney:
        m_stateNodeItem->SetState(ResourceLook);
        m_stateNodeResources->SetState(c_rubiesState);
        return {tr("T_STARMONEY")};
    case Subtype::BuildingResource:
        return PresentBuilding(id);
    case Subtype::HeroShard:
        // What usage holds depends on the group: a hero here, a skill for the two below, a
        // building type in PresentBuilding.
        return PresentHeroShard(ResourceTypeOf(id).usage);
    case Subtype::HeroFirstSkillShard:
        return PresentSkillShard(ResourceTypeOf(id).usage, 1);
    case Subtype::HeroSecondSkillShard:
        return PresentSkillShard(ResourceTypeOf(id).usage, 2);
    case Subtype::DiamondUnit:
        // Later pictures are laid over earlier ones, so the background goes first.
        ShowPictures(IconLook, {"DiamondResBGUnitBig.png", icon});
        return {tr("T_RESOURCE_" + number)};
    case Subtype::DiamondBuilding:
        ShowPictures(IconLook, {"DiamondResBGBuildingBig.png", icon});
        return {tr("T_RESOURCE_" + number)};
    case Subtype::DiamondPuzzle:
        ShowPictures(IconLook, {icon});
        return {tr("T_RESOURCE_" + number)};
    case Subtype::Random_DiamondTome:
        // The numbers 0 to 4 are states of m_stateNodeRandomImg, so they must follow the order in
        // the layout.
        return PresentRandom(0, "T_DIAMOND_RESOURCE");
    case Subtype::Random_DiamondPuzzle:
        return PresentRandom(1, "T_DIAMOND_UNLOCK_RESOURCE");
    case Subtype::Random_ConsumableSkip:
        return PresentRandom(2, "T_CONSUMABLE_RND_SKIP");
    case Subtype::Random_ConsumableUpgrade:
        return PresentRandom(3, "T_CONSUMABLE_RND_UPGRADE");
    case Subtype::Random_ConsumableBoost:
        return PresentRandom(4, "T_CONSUMABLE_RND_BOOST");
    case Subtype::Random_HeroShard:
        // No hero is passed, as the id here only picks the description; ShowShard then takes its
        // general picture.
        ShowShard(0);
        return {tr("T_HERO_STONES_DESC"), tr("T_PORTAL_REWARD_HERO_" + number)};
    case Subtype::Random_HeroFirstSkillShard:
        ShowShard(1);
        return {tr("T_SKILL_STONES_DESC"), tr("T_PORTAL_REWARD_SKILL1_" + number)};
    case Subtype::Random_HeroSecondSkillShard:
        ShowShard(2);
        return {tr("T_SKILL_STONES_DESC"), tr("T_PORTAL_REWARD_SKILL2_" + number)};
    default:
        QX_ASSERT(false, "Unknown reward");
        return {};
    }
}

PearlShopInnerItem::Texts PearlShopInnerItem::PresentResource(int id, bool showCart)
{
    if (id == c_resourceRuneArtefact)
    {
        ShowPictures(TileLook, {"citadel_runes_bag_128.png"});
        m_stateNodeIcons->SetState(ForBuilding);
        return {tr("T_ROULETTE_REWARD_RUNES"), tr("T_ROULETTE_REWARD_RUNES_DESC")};
    }
    // The id is read from the table at run time, so it can't stand in the constant c_pictured.
    if (id == HeroPortalTable().GetScrollId()) // it comes in place of stones
    {
        ShowPictures(IconLook, {"icon_resource_" + to_string(id) + "_big.png"});
        return {tr("T_RESOURCE_" + to_string(id))};
    }
    const auto known = std::ranges::find_if(c_pictured, [id](const auto& each) { return each.id == id; });
    // The check doubles as the condition: a resource outside the table still gets whatever picture
    // the sprite helpers can find, but no texts. If they find none, HasImage returns false.
    if (!QX_ASSERT(known != std::end(c_pictured), "Unsupported reward resource id=%d", id))
    {
        m_stateNodeItem->SetState(IconLook);
        if (Sprite* base = GetResourceSpriteBase(id, ResourceSpriteSize::Big))
            Layout::AddAndCenterInParent(m_nodeForIcon.GetNode(), base);
        else if (SpriteFrame* frame = getResourceSpriteFrame(id, ResourceSpriteSize::Big))
            Layout::AddAndCenterInParent(m_nodeForIcon.GetNode(), Sprite::createWithFrame(frame));
        return {};
    }
    m_stateNodeItem->SetState(ResourceLook);
    m_stateNodeResources->SetState(known->state);
    if (known->isDescribed)
        return {.description = tr("T_RESOURCE_" + to_string(id) + "_DESC")};
    return {.description = showCart && IsBasicResource(id) ? tr("T_RES_GOES_TO_CART") : ""};
}

PearlShopInnerItem::Texts PearlShopInnerItem::PresentArtefact(int id)
{
    ShowPictures(ArtefactLook, {utils::ArtefactFilter::GetArtefactIconName(id)});
    return {tr("T_ARTEFACT_NAME_" + to_string(id)), bundles::DescribeArtefactBoost(id)};
}

PearlShopInnerItem::Texts PearlShopInnerItem::PresentBuilding(int resourceId)
{
    const int typeId = ResourceTypeOf(resourceId).usage;
    m_stateNodeItem->SetState(TileLook);
    m_stateNodeIcons->SetState(ForBuilding);
    CompositeViewFactory::CreateForGUI(typeId, 1, m_nodeForIcon.GetNode(), false);
    const Lib::Boost* boost =
        bundles::GetDecorBoost({Lib::RewardType::Resource, Subtype::BuildingResource, resourceId, 1});
    return {tr("T_BUILDING_" + to_string(typeId)), boost ? bundles::DescribeBoost(*boost) : ""};
}

PearlShopInnerItem::Texts PearlShopInnerItem::PresentHeroShard(int heroId)
{
    ShowShard(0, heroId);
    // An id other than 0 that is no hero gets no portrait, and HasImage then returns false.
    if (TierOf(heroId) > 0)
        utils::image::ClipImageIntoNode(m_nodeForHeroIcon.GetNode(),
                                        "HeroesPortraits/" + ArmyTile::GetAsset(heroId, false));
    return {tr("T_UNIT_" + to_string(heroId)), tr("T_HERO_STONES_DESC")};
}

PearlShopInnerItem::Texts PearlShopInnerItem::PresentSkillShard(int skillId, int kind)
{
    ShowShard(kind, HeroSkillTable().GetHeroForSkill(skillId));
    utils::image::ClipImageIntoNode(m_nodeForHeroIcon.GetNode(), "SkillIcons/HeroSkill_" + to_string(skillId));
    return {tr("T_SKILL_" + to_string(skillId)), tr("T_SKILL_STONES_DESC")};
}

PearlShopInnerItem::Texts PearlShopInnerItem::PresentRandom(int picture, const std::string& key)
{
    m_stateNodeItem->SetState(RandomLook);
    m_stateNodeRandomImg->SetState(picture);
    return {tr(key), tr(key + "_DESC")};
}

void PearlShopInnerItem::ShowPictures(Look look, std::initializer_list<std::string> pictures)
{
    m_stateNodeItem->SetState(look);
    for (const std::string& picture : pictures)
        utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), picture);
}

void PearlShopInnerItem::ShowShard(int kind, int heroId)
{
    // Two sets of nodes take turns: m_stateShardType for a general shard, m_stateNodeShard with a
    // hero frame for a certain hero. All three are set each time, since an earlier call may have
    // shown the other set.
    const bool isKnown = heroId != 0;
    m_stateNodeItem->SetState(ShardLook);
    m_stateShardType->setVisible(!isKnown);
    m_stateNodeShard->setVisible(isKnown);
    m_stateNodeHeroFrame->setVisible(isKnown);
    (isKnown ? m_stateNodeShard : m_stateShardType)->SetState(kind);
    // Tier 1 gives frame 0 and tier 3 gives frame 2, while tier 0 and anything above 3 go to the
    // nearest end.
    if (isKnown)
        m_stateNodeHeroFrame->SetState(std::clamp(TierOf(heroId) - 1, 0, 2));
}

bool PearlShopInnerItem::HasImage() const
{
    // Answers for the last SetInfo. The resource and random looks are drawn by state nodes
    // themselves; the tile, artefact and icon looks need a child in the icon node.
    switch (m_stateNodeItem->GetState())
    {
    case ShardLook:
        return m_stateShardType->isVisible() || m_nodeForHeroIcon->childCount() > 0;
    case ResourceLook:
    case RandomLook:
        return true;
    default:
        return m_nodeForIcon->childCount() > 0;
    }
}

Node* PearlShopInnerItem::GetFrame() const
{
    // A shard is drawn on a node of its own, so that one is measured.
    return m_stateNodeItem->GetState() == ShardLook ? m_nodeHeroShards.GetNode() : m_stateNodeItem.GetNode();
}

bool PearlShopInnerItem::IsTouchInside(const Touch* touch) const
{
    return IsTouchInBB(touch, GetFrame());
}

void PearlShopInnerItem::PlayReward(float beat)
{
    // Lowered first, so that the rise by the same distance ends at the laid-out height.
    m_labelRewardAmount->setPositionY(m_amountLabelY - c_amountRise);
    m_labelRewardAmount->runAction(Appear(m_labelRewardAmount.GetNode(), 11 * beat, 2 * beat));
    m_labelRewardAmount->runAction(After(11 * beat, easeOut(MoveBy::create(beat, {0, c_amountRise}), 1.5f)));
    // The labels come in the same way after a flight as after a conversion, from beat 9 to 12.
    PlayConvert(beat);
}

void PearlShopInnerItem::PlayConvert(float beat)
{
    m_nodeLabels->runAction(Appear(m_nodeLabels.GetNode(), 9 * beat, 3 * beat));
}

void PearlShopInnerItem::PlayHideLabels(float beat)
{
    // Three beats in, so the old texts are gone six beats before PlayConvert brings the new ones.
    motion::Restart(m_nodeLabels, After(3 * beat, Hide::create()));
}

void PearlShopInnerItem::PlayHideInfo(float beat)
{
    motion::Restart(m_nodeLabels, Sequence::create(FadeTo::create(beat, 0), Hide::create()));
    // Only faded, not hidden: the amount is wanted again in the row, where ShowAmount restores its
    // height, opacity and visibility.
    motion::Restart(m_labelRewardAmount,
                    Spawn::create(FadeTo::create(beat, 0), easeIn(MoveBy::create(beat, {0, c_amountRise}), 1.5f)));
}

void PearlShopInnerItem::RemoveAnimations()
{
    for (Node* texts : std::initializer_list<Node*>{m_nodeLabels.GetNode(), m_labelRewardAmount.GetNode()})
    {
        texts->stopAllActions();
        texts->setVisible(false);
    }
}

void PearlShopInnerItem::ShowAmount()
{
    m_labelRewardAmount->stopAllActions();
    m_labelRewardAmount->setPositionY(m_amountLabelY);
    m_labelRewardAmount->setOpacity(255);
    m_labelRewardAmount->setVisible(true);
}

// With what it was converted from

PearlShopRewardItem* PearlShopRewardItem::Create()
{
    return Dialogs().CreatePart<PearlShopRewardItem>(c_model, "PearlShopRewardItem");
}

PearlShopRewardItem::PearlShopRewardItem()
{
    SFLI::FrameLoader::Instance().LoadFile(c_frames);
}

void PearlShopRewardItem::SetGift(const Gift& gift, bool showCart)
{
    m_innerItem->SetInfo(gift.subtype, gift.id, gift.amount, showCart, false);
    FinishConvert();
}

void PearlShopRewardItem::SetConvertedGift(const Gift& gift, const Converted& conversion, bool showCart)
{
    // Goes first, because its FinishConvert would throw away the origin.
    SetGift({gift.type, gift.subtype, gift.id, conversion.amount}, showCart);
    m_origin = PearlShopInnerItem::Create();
    if (!m_origin)
        return;
    m_origin->setCascadeOpacity(true);
    // What was converted is a resource, so its group serves as the subtype. The last argument adds
    // the line for the maximum.
    m_origin->SetInfo(ResourceTypeOf(conversion.fromId).group, conversion.fromId, conversion.fromAmount, showCart,
                      true);
    Layout::AddAndCenterInParent(m_nodeForConvertedItem.GetNode(), m_origin);
    m_stateNodeConvert->SetState(0);
    // PlayReward animates the origin alone and PlayConvert only the labels, so the amount would
    // otherwise be missing during the conversion.
    m_innerItem->ShowAmount();
}

void PearlShopRewardItem::PlayReward(float beat)
{
    // Kept for the later calls, which are given no beat.
    m_beat = beat;
    (m_origin ? *m_origin : GetInner()).PlayReward(beat);
}

void PearlShopRewardItem::PlayConvert(std::function<void()> onEnd)
{
    // Cut first, so that a callback from an earlier call can't answer for this one.
    m_convertEndConnection = {};
    m_stateNodeConvert->Play(0, RSX::StateNode::c_lastState, false, 30);
    m_convertEndConnection = m_stateNodeConvert->GetAnimationEndedConnection().Connect(std::move(onEnd));
    m_innerItem->PlayConvert(m_beat);
    // The origin stays in the tree when the animation ends; PlayHideInfo removes it through
    // FinishConvert.
    if (m_origin)
        m_origin->PlayHideLabels(m_beat);
}

void PearlShopRewardItem::FinishConvert()
{
    // Can be repeated, and works without an origin too. The callback is dropped before the jump to
    // the last state, so cutting the animation short doesn't report an end.
    m_convertEndConnection = {};
    m_stateNodeConvert->SetState(m_stateNodeConvert->GetStateCount() - 1);
    m_nodeForConvertedItem->removeAllChildren();
    m_origin = nullptr;
}

void PearlShopRewardItem::PlayHideInfo()
{
    m_innerItem->PlayHideInfo(m_beat);
    FinishConvert();
}

void PearlShopRewardItem::RemoveAnimations()
{
    m_innerItem->RemoveAnimations();
    // Also drops the end callback, so that skipping the show leaves no late change of step.
    FinishConvert();
}
