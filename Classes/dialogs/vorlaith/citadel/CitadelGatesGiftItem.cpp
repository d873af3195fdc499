/*
 * Turns a gift of the gates into a small picture with ground, amount, name and marks. The gift's
 * type and id are first translated into a face, a picture and a name, and SetItem then fills the
 * layout that Create chose by size. Whether the main reward was given already affects only the
 * small items: the relic loses its gold, and the main rewards turn grey.
 */
#include "dialogs/vorlaith/citadel/CitadelGatesGiftItem.h"

#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/citadel/CitadelEvent.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "game_logic/citadel/CitadelGatesManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

using Lib::RewardSubtype;
using Lib::RewardType;
using std::to_string;

CCB_CLASS(CitadelGatesGiftItem);

namespace
{
// Indexed by GatesGiftSize, so the order must match that enum.
constexpr const char* c_layouts[] = {"citadel_gates_gift_small.ccbi", "citadel_gates_gift_big.ccbi",
                                     "citadel_gates_gift_green_shade.ccbi"};
constexpr int64_t c_longestAmount = 100000; // from here on there is no room for it

struct Face
{
    std::string picture;
    std::string name;
};

// Only for gifts of type Resource, since the id is looked up among the resources.
const Lib::ResourceType& ResourceTypeOf(const Gift& gift)
{
    return Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(gift.id);
}

Face FaceOfResource(const Gift& gift)
{
    const Lib::ResourceType& type = ResourceTypeOf(gift);
    const std::string picture = "icon_resource_" + to_string(gift.id) + "_big.png";
    // Tomes are recognised by their group, and their usage is the id of the building or unit they
    // are for. The name takes two lines, the kind of tome and then its subject.
    if (type.group == RewardSubtype::DiamondBuilding)
        return {picture, tr("T_DIAMOND_BUILDING_TOME") + "\n" + tr("T_BUILDING_" + to_string(type.usage))};
    if (type.group == RewardSubtype::DiamondUnit)
        return {picture, tr("T_DIAMOND_UNIT_TOME") + "\n" + tr("T_UNIT_" + to_string(type.usage))};
    if (gift.id == c_resourceRuneArtefact)
        return {"citadel_runes_bag_128.png", tr("T_ROULETTE_REWARD_RUNES")};
    // Has a picture but no name, so its label stays blank in every size.
    if (gift.id == c_resourceStarMoney)
        return {"icon_resource_0_bag.png", ""};
    return {picture, tr("T_RESOURCE_" + to_string(gift.id))};
}

Face FaceOfRandom(const Gift& gift)
{
    if (gift.subtype == RewardSubtype::Random_DiamondTome)
        return {"unknown_diamond_128.png", tr("T_CITADEL_RANDOM_BOOK")};
    if (gift.subtype == RewardSubtype::Random_Artefact)
        return {"random_artefact_128.png", tr("T_CITADEL_RANDOM_RELIC")};
    // An empty face, which is not the same as none: SetItem goes on and still sets ground, amount
    // and marks.
    return {};
}

/// None for what the gates don't give.
std::optional<Face> FaceOf(const Gift& gift, CitadelGatesGiftItem::GatesGiftSize size)
{
    const std::string id = to_string(gift.id);
    switch (gift.type)
    {
    case RewardType::Unit: {
        // Only units have a picture of their own for the green shade; other gifts look the same in
        // each size.
        const char* kind = size == CitadelGatesGiftItem::GreenShade ? "_green_shade.png" : "_128x128.png";
        return Face{ArmyTile::GetAsset(gift.id, false) + kind, tr("T_UNIT_" + id)};
    }
    case RewardType::Artefact:
        return Face{utils::ArtefactFilter::GetArtefactIconName(gift.id), tr("T_ARTEFACT_NAME_" + id)};
    case RewardType::Spell:
        return Face{ArmyTile::GetAsset(gift.id, true) + "_128x128.png", tr("T_SPELL_" + id)};
    case RewardType::Resource:
        return FaceOfResource(gift);
    case RewardType::Random:
        return FaceOfRandom(gift);
    default:
        return {};
    }
}

/// The glow behind a tome; none behind other things.
std::string GroundOfTome(const Gift& gift, CitadelGatesGiftItem::GatesGiftSize size)
{
    const RewardSubtype group = gift.type == RewardType::Resource ? ResourceTypeOf(gift).group : RewardSubtype{};
    // The name is put together from kind and size: a unit's tome in a small item gives
    // DiamondResBGUnitMedium.png, in the other sizes DiamondResBGUnitBig.png.
    const char* kind = group == RewardSubtype::DiamondUnit       ? "Unit"
                       : group == RewardSubtype::DiamondBuilding ? "Building"
                                                                 : nullptr;
    const char* sizeName = size == CitadelGatesGiftItem::Small ? "Medium.png" : "Big.png";
    return kind ? std::string("DiamondResBG") + kind + sizeName : "";
}

/// What is given no more once the main reward was. Gates give small amounts of runes besides.
bool IsMainReward(const Gift& gift)
{
    const CitadelPromoEventData* event = citadel::GetEventData();
    // If the event's amount is 100, a gift of 100 runes is the main reward and one of 20 isn't.
    // Without an event there is nothing to compare with, and any amount of these runes counts.
    return gift.type == RewardType::Resource
               ? gift.id == c_resourceRuneArtefact && (!event || gift.amount >= event->artefactRunesCount)
               : gift.type == RewardType::Random && gift.subtype == RewardSubtype::Random_Artefact;
}
} // namespace

CitadelGatesGiftItem* CitadelGatesGiftItem::Create(const Gift& gift, GatesGiftSize size)
{
    auto* item = Dialogs().Create<CitadelGatesGiftItem>(c_layouts[size]);
    // The result of SetItem is not passed on, so a caller gets an item even when its slot stays
    // empty.
    if (item)
        item->SetItem(gift, size);
    return item;
}

void CitadelGatesGiftItem::OnLoaded()
{
    // Kept because ShowMarks may move the mark and has to find the way back.
    m_abilityX = m_spriteAbility->positionX();
}

bool CitadelGatesGiftItem::SetItem(const Gift& gift, GatesGiftSize size)
{
    const std::optional<Face> face = FaceOf(gift, size);
    // Leaves before anything is touched, whereas a missing picture is noticed only after the texts
    // and the ground are set.
    if (!face)
        return false;
    const bool isMainGiven = size == Small && Gates().IsMainRewardGiven();
    if (size != GreenShade)
    {
        ShowGround(gift, size, isMainGiven);
        ShowAmount(gift.amount);
    }
    m_labelName->setString(size == Small ? "" : face->name);
    ShowMarks(gift);

    engine::Sprite* picture = utils::image::CreateSpriteWithId(face->picture);
    if (!picture)
        return false;
    // The glow of a tome went into the same node in ShowGround. The picture has to come after it
    // to lie on top.
    utils::image::StretchIntoNode(m_nodeForIcon.GetNode(), picture);
    if (isMainGiven && IsMainReward(gift))
        renderGrey(picture);
    picture->setOpacity(m_nodeForIcon->opacity());
    return true;
}

void CitadelGatesGiftItem::ShowGround(const Gift& gift, GatesGiftSize size, bool isMainGiven)
{
    const std::string tome = GroundOfTome(gift, size);
    // The glow replaces both grounds, but only if its image could really be placed; otherwise gold
    // or the plain ground shows. So exactly one of the three is seen.
    const bool hasGlow = !tome.empty() && utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), tome);
    // An artefact is on gold in any case, a random relic only until the main reward is given, and
    // a resource not at all.
    const bool isGold = gift.type == RewardType::Random ? !isMainGiven && gift.subtype == RewardSubtype::Random_Artefact
                                                        : gift.type == RewardType::Artefact;
    m_layerGoldBack->setVisible(isGold && !hasGlow);
    m_layerBack->setVisible(!isGold && !hasGlow);
    m_spriteShape->setVisible(!isGold && !hasGlow);
}

void CitadelGatesGiftItem::ShowAmount(int64_t amount)
{
    // A single piece needs no number. 2 and 99999 are shown, 1 and 100000 are not.
    const bool isShown = amount >= 2 && amount < c_longestAmount;
    m_labelAmount->setVisible(isShown);
    UpdateLabel(m_labelAmount, isShown ? FormatShort(amount) : "");
}

void CitadelGatesGiftItem::ShowMarks(const Gift& gift)
{
    const bool isForArmy = gift.type == RewardType::Unit || gift.type == RewardType::Spell;
    m_spriteGift->setVisible(isForArmy);
    // Needs a unit that also has a skill icon; a spell gets the gift mark alone.
    m_spriteAbility->setVisible(gift.type == RewardType::Unit && HeroSkillTable().HasSkillIcon(gift.id));
    m_spriteAbility->setPositionX(isForArmy ? m_abilityX : m_spriteGift->positionX());
}
