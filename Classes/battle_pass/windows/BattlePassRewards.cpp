/*
 * Turns a gift into what the battle pass shows of it: pictures, a name, a description and an
 * amount. FaceOf chooses the pictures and texts by the gift's type, going on to the subtype for
 * resources and random gifts, and the public functions take from that Face what they need: the
 * large layers for a card, the small ones and the texts for a popup entry. Decor has no layers, so
 * both drawing functions put a building's view in their place. The amount texts start from
 * SpecialAmount and then follow rules of their own.
 */
#include "battle_pass/windows/BattlePassRewards.h"

#include "battle_pass/BattlePassLib.h"
#include "battle_pass/windows/BattlePassParts.h"
#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

#include <cmath>

using engine::Label;
using engine::Node;
using engine::Size;
using Lib::BoostScope;
using Lib::RewardSubtype;
using Lib::RewardType;
using std::to_string;

namespace battle_pass
{
namespace
{
/// A picture, and the share of the place that it fills.
struct Layer
{
    std::string picture;
    float share = 1;
};

struct Face
{
    std::vector<Layer> large; // for cards, the last in front; none where a building's view stands
    std::vector<Layer> small; // for the popup
    std::string name;
    std::string description;
};

bool IsBankLevel(const Gift& gift)
{
    return gift.type == RewardType::Resource && gift.id == BattlePassTable().GetBankResource();
}

bool IsDecor(const Gift& gift)
{
    return gift.type == RewardType::Resource && gift.subtype == RewardSubtype::BuildingResource;
}

Face ArtefactFace(const std::string& picture)
{
    // The picture lies over the frame at 62% of its size. Name and description stay empty here,
    // for the caller to fill in.
    const std::vector<Layer> layers = {{"artefact_icon_small.png"}, {picture, 0.62f}};
    return {layers, layers};
}

/// Both pictures are named alike.
Face RandomFace(const std::string& large, const std::string& small, const std::string& key)
{
    // Pictures are passed without their extension, and the key serves twice: T_CONSUMABLE_RND_SKIP
    // is the name and T_CONSUMABLE_RND_SKIP_DESC the description.
    return {{{large + ".png"}}, {{small + ".png"}}, tr(key), tr(key + "_DESC")};
}

Face BoostFace(int id)
{
    const Lib::BoostTemplate* kind = BoostTable().GetBoostTemplateByBoost(id);
    // An unknown boost gets an empty face, for which ShowLayers draws nothing and the popup entry
    // has no texts.
    if (!kind)
        return {};
    const auto face = [](const char* picture, const std::string& key) -> Face {
        return {{{picture}}, {{picture}}, tr(key), tr(key + "_DESC")};
    };
    switch (kind->scope)
    {
    case BoostScope::BuildCost:
    case BoostScope::BuildTime:
        return face("BattlePassImg/bonusHammerUp.png", "T_BATTLEPASS_BOOST_BUILD");
    case BoostScope::ResearchCost:
    case BoostScope::ArmyResearchTime:
        return face("BattlePassImg/bonusAnvilUp.png", "T_BATTLEPASS_BOOST_RESEARCH");
    default:
        QX_ASSERT(false,
                  "BP boost reward must be have one of ths scopes (BuildTime, BuildCost, ResearchTime, ResearchCost)");
        return {};
    }
}

/// Only the basic resources are drawn in the style of the pass.
Face PlainResourceFace(int resourceId)
{
    // The basic look differs in the file name: s4 for the card and s3 for the popup, where other
    // resources use _big and _medium.
    const bool isBasic = IsBasicResource(resourceId);
    const std::string id = to_string(resourceId);
    const std::string key = "T_RESOURCE_" + id;
    return {{{isBasic ? "base_resource_s4_" + id + ".png" : "icon_resource_" + id + "_big.png"}},
            {{isBasic ? "base_resource_s3_" + id + ".png" : "icon_resource_" + id + "_medium.png"}},
            tr(key),
            Localization::Current()->HasText(key + "_DESC") ? tr(key + "_DESC") : ""};
}

Face ResourceFace(const Gift& gift)
{
    const std::string id = to_string(gift.id);
    // The bank's resource and the runes are told by their id, so they have to be caught before the
    // switch, which goes by subtype alone.
    if (IsBankLevel(gift))
    {
        const std::vector<Layer> picture = {{"BattlePassImg/BankLvl.png"}};
        return {picture, picture, tr("T_BATTLEPASS_BANK_LVLUP"), tr("T_BATTLEPASS_BANK_LVLUP_DESC")};
    }
    if (gift.id == c_resourceRuneArtefact)
    {
        const std::vector<Layer> picture = {{"citadel_runes_bag_128.png"}};
        return {picture, picture, tr("T_RESOURCE_" + id), tr("T_ROULETTE_REWARD_RUNES_DESC")};
    }

    const std::string big = "icon_resource_" + id + "_big.png";
    const std::string medium = "icon_resource_" + id + "_medium.png";
    // The resource's usage number completes the text keys below: a hero shard with usage 12 is
    // described by T_UNIT_12, a building resource with usage 12 is named by T_BUILDING_12.
    const std::string usage = to_string(Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(gift.id).usage);
    switch (gift.subtype)
    {
    case RewardSubtype::Resource:
    case RewardSubtype::RelicShard:
        return PlainResourceFace(gift.id);
    case RewardSubtype::Starmoney:
        return {{{"base_resource_s4_0.png"}}, {{"base_resource_s3_0.png"}}, tr("T_STARMONEY")};
    case RewardSubtype::BuildingResource: {
        const Lib::Boost* boost = bundles::GetDecorBoost(gift);
        // The layers are left empty on purpose: ShowDecor draws the building itself. Without a
        // boost the description is empty too, and the popup leaves it out.
        return {{}, {}, tr("T_BUILDING_" + usage), boost ? bundles::DescribeBoost(*boost) : ""};
    }
    case RewardSubtype::HeroShard:
        return {{{big}}, {{big}}, tr("T_HERO_STONE"), tr("T_UNIT_" + usage)};
    case RewardSubtype::HeroFirstSkillShard:
    case RewardSubtype::HeroSecondSkillShard:
        return {{{big}}, {{big}}, tr("T_SKILL_STONE_" + usage), tr("T_SKILL_STONES_DESC")};
    case RewardSubtype::DiamondUnit:
        return {
            {{"DiamondResBGUnitBig.png"}, {big}}, {{"DiamondResBGUnitMedium.png"}, {medium}}, tr("T_RESOURCE_" + id)};
    case RewardSubtype::DiamondBuilding:
        return {{{"DiamondResBGBuildingBig.png"}, {big}},
                {{"DiamondResBGBuildingMedium.png"}, {medium}},
                tr("T_RESOURCE_" + id)};
    case RewardSubtype::DiamondPuzzle:
        return {{{big}}, {{big}}, tr("T_RESOURCE_" + id)};
    default:
        QX_ASSERT(false, "Unsupported BP reward type(Resource) subType(%d)", int(gift.subtype));
        return {};
    }
}

Face RandomFace(const Gift& gift)
{
    // For random stones the gift's id is a tier, not a resource. With id 2 the hero stones get the
    // small picture BattlePassImg/shardHero_t2.png and the description T_PORTAL_REWARD_HERO_2,
    // while the large picture is the same for each tier.
    const auto stones = [tier = to_string(gift.id)](const char* kind, const char* name,
                                                    const std::string& key) -> Face {
        return {{{"BattlePassImg/randomHeroShard.png"}},
                {{std::string("BattlePassImg/") + kind + "_t" + tier + ".png"}},
                tr(name),
                tr(key + tier)};
    };
    switch (gift.subtype)
    {
    case RewardSubtype::Random_Artefact: {
        Face face = ArtefactFace("random_artefact_128.png");
        face.name = tr("T_BATTLEPASS_RANDOM_RELIC");
        return face;
    }
    case RewardSubtype::Random_DiamondTome:
        return RandomFace("unknown_diamond_128", "unknown_diamond_medium", "T_DIAMOND_RESOURCE");
    case RewardSubtype::Random_DiamondPuzzle:
        return RandomFace("unknown_puzzle_big", "unknown_puzzle_big", "T_DIAMOND_UNLOCK_RESOURCE");
    case RewardSubtype::Random_ConsumableSkip:
        return RandomFace("ConsumableSkipUnknown", "ConsumableSkipUnknownSmall", "T_CONSUMABLE_RND_SKIP");
    case RewardSubtype::Random_ConsumableUpgrade:
        return RandomFace("ConsumableFreeUnknown", "ConsumableFreeUnknownSmall", "T_CONSUMABLE_RND_UPGRADE");
    case RewardSubtype::Random_ConsumableBoost:
        return RandomFace("ConsumableBoostUnknown", "ConsumableBoostUnknownSmall", "T_CONSUMABLE_RND_BOOST");
    case RewardSubtype::Random_HeroShard:
        return stones("shardHero", "T_HERO_STONES_DESC", "T_PORTAL_REWARD_HERO_");
    case RewardSubtype::Random_HeroFirstSkillShard:
        return stones("shardSkill1", "T_SKILL_STONES_DESC", "T_PORTAL_REWARD_SKILL1_");
    case RewardSubtype::Random_HeroSecondSkillShard:
        return stones("shardSkill2", "T_SKILL_STONES_DESC", "T_PORTAL_REWARD_SKILL2_");
    default:
        return {};
    }
}

Face FaceOf(const Gift& gift)
{
    const std::string id = to_string(gift.id);
    switch (gift.type)
    {
    case RewardType::Unit:
    case RewardType::Spell: {
        const bool isSpell = gift.type == RewardType::Spell;
        const std::string portrait = ArmyTile::GetAsset(gift.id, isSpell) + "_128x128.png";
        const std::string kind = isSpell ? "T_SPELL" : "T_UNIT";
        // The card shows the bare portrait; in the popup it sits at 80% on a background.
        return {{{portrait}}, {{"unit_back_32x32.png"}, {portrait, 0.8f}}, tr(kind + "_" + id), tr(kind)};
    }
    case RewardType::Artefact: {
        Face face = ArtefactFace(utils::ArtefactFilter::GetArtefactIconName(gift.id));
        face.name = tr("T_ARTEFACT_NAME_" + id);
        face.description = bundles::DescribeArtefactBoost(gift.id);
        return face;
    }
    case RewardType::Resource:
        return ResourceFace(gift);
    case RewardType::ResourcePercent: {
        // Looks like the resource itself but drops its description; the percent sign comes from
        // SpecialAmount.
        Face face = PlainResourceFace(gift.id);
        face.description.clear();
        return face;
    }
    case RewardType::Consumable:
        return {{{Consumable::GetIconNameByType(gift.id, Consumable::Big)}},
                {{Consumable::GetIconNameByType(gift.id, Consumable::Small)}},
                tr("T_CONSUMABLE_" + id),
                tr("T_CONSUMABLE_" + id + "_DESC")};
    case RewardType::Boost:
        return BoostFace(gift.id);
    case RewardType::Random:
        return RandomFace(gift);
    default:
        return {};
    }
}

/// How much less time or cost a boost means.
std::string BoostPercent(int id)
{
    const Lib::Boost* boost = BoostTable().GetBoost(id);
    if (!boost)
        return {};
    // A modifier of 0.75 gives +25%, 1.2 gives -20% with the sign from to_string, and 1 gives 0%.
    // Rounding keeps a product such as 28.9999 from being cut to 28.
    const int percent = 100 - int(std::lround(boost->modifierValue * 100));
    return (percent > 0 ? "+" : "") + to_string(percent) + "%";
}

/// What both kinds of texts write alike; empty for other gifts.
std::string SpecialAmount(const Gift& gift)
{
    if (IsBankLevel(gift))
        return "+" + to_string(gift.amount) + " " + tr("T_LVL");
    if (gift.type == RewardType::ResourcePercent)
        return to_string(gift.amount) + "%";
    return gift.type == RewardType::Boost ? BoostPercent(gift.id) : "";
}

std::string FullAmount(const Gift& gift)
{
    // A boost ends here even when its text is empty. Without the type test an unknown boost would
    // go on and show its plain amount.
    if (const std::string special = SpecialAmount(gift); !special.empty() || gift.type == RewardType::Boost)
        return special;
    if (gift.type == RewardType::Artefact)
        return "1";
    if (IsDecor(gift))
        return {};
    // Ordinary resources are shortened, while shards, units and the like keep their digits, in
    // groups.
    const bool isPlain = gift.type == RewardType::Resource && gift.subtype == RewardSubtype::Resource;
    return isPlain ? FormatShort(gift.amount) : FormatGrouped(gift.amount);
}

/// Fills the place with the pictures, each in the middle. False when there was none.
bool ShowLayers(Node& place, const std::vector<Layer>& layers)
{
    bool shown = false;
    // The place needs its size before this call, since the parts are measured from it: a share of
    // 0.62 in a place 100 wide makes a part 62 wide.
    const Size& size = place.contentSize();
    for (const Layer& layer : layers)
    {
        Node* part = Node::create();
        // Lets a fade of the place pass through the part to the picture inside.
        part->setCascadeOpacity(true);
        part->setContentSize({size.width * layer.share, size.height * layer.share});
        part->setAnchor({0.5f, 0.5f});
        part->setPosition(size.width / 2, size.height / 2);
        place.addChild(part);
        // The operator does not short-circuit, so the layers behind a successful one are still
        // drawn. One that succeeds is enough for true.
        shown |= utils::image::StretchImageIntoNode(part, layer.picture);
    }
    return shown;
}

bool ShowDecor(const Gift& gift, Node& place)
{
    // A type id of 0 means that the gift has no building, and no view is created.
    const int typeId = utils::gift::GetBuildingType(gift);
    return typeId && CompositeViewFactory::CreateForGUI(typeId, 1, &place, false);
}

Label* MakeDescription(const std::string& text, float size)
{
    constexpr float c_widest = 600; // of the label's own units
    LabelConfig look;
    look.lineHeightFactor = 0.7f;
    Label* label = MakeText("", size);
    // The width is fixed for wrapping and the height left at 0; callers stack these labels by
    // their measured text size.
    label->setDimensions({c_widest, 0});
    UpdateLabel(label, text, look);
    return label;
}
} // namespace

bool IsShownReward(const Gift& gift)
{
    switch (gift.type)
    {
    case RewardType::Resource:
        // A resource of the pass itself is hidden at an amount of 1 and shown from 2 on. Other
        // resources show at 1 as well, and a bank level shows at whatever amount.
        return IsBankLevel(gift) || gift.amount > 1 || !BattlePassTable().IsBattlePassResource(gift.id);
    case RewardType::Boost: {
        const Lib::BoostTemplate* kind = BoostTable().GetBoostTemplateByBoost(gift.id);
        // BoostFace gives cost and time boosts of a kind the same face, so the cost ones are left
        // out here and a pair appears once.
        return kind && (kind->scope == BoostScope::BuildTime || kind->scope == BoostScope::ArmyResearchTime);
    }
    case RewardType::Wrong:
    case RewardType::EventBuildingUpgrade:
        return QX_ASSERT(false, "Incorect farmed reward type (%d)", int(gift.type));
    default:
        return true;
    }
}

bool FillRewardIcon(const Gift& gift, Node& node)
{
    // Clears the earlier picture, so that the same node can be filled again for another gift.
    node.removeAllChildren();
    // A bank level has a picture of its own, which must win even when its subtype is that of a
    // building.
    if (IsDecor(gift) && !IsBankLevel(gift))
        ShowDecor(gift, node);
    else
        ShowLayers(node, FaceOf(gift).large);
    // False for artefacts, known or random, whose face already brings a frame behind the picture.
    return gift.type != RewardType::Artefact && gift.subtype != RewardSubtype::Random_Artefact;
}

std::string GetRewardName(const Gift& gift)
{
    return FaceOf(gift).name;
}

std::string GetRewardAmountText(const Gift& gift)
{
    if (const std::string special = SpecialAmount(gift); !special.empty() || gift.type == RewardType::Boost)
        return special;
    if (gift.type != RewardType::Resource)
        return to_string(std::max<int64_t>(gift.amount, 1));
    // A single resource goes without a number; from 2 on it is written.
    if (gift.amount < 2)
        return {};
    // Here the resource's id decides on the short form, whereas FullAmount goes by the subtype.
    return IsBasicResource(gift.id) ? FormatShort(gift.amount) : FormatGrouped(gift.amount);
}

// Works in two passes. The first makes the parts and measures the picture column and the text
// column; the second places them, since the entry's height is that of the taller column and is not
// known before.
Node* BuildRewardDescription(const Gift& gift)
{
    constexpr float c_column = 60; // of the picture
    constexpr float c_picture = 54;
    constexpr float c_gap = 6;
    const Face face = FaceOf(gift);
    Node* entry = Node::create();

    Node* icon = Node::create();
    // Has to come before the drawing, which takes its measures from the icon's size.
    icon->setContentSize({c_picture, c_picture});
    entry->addChild(icon);
    float left = 0;
    float leftHeight = 0;
    Label* amount = nullptr;
    // When nothing could be drawn the left column keeps a width and height of 0, and the amount is
    // left out with it.
    if (IsDecor(gift) ? ShowDecor(gift, *icon) : ShowLayers(*icon, face.small))
    {
        left = c_column;
        leftHeight = c_picture;
        if (const std::string text = FullAmount(gift); !text.empty())
        {
            amount = MakeText(text, 20);
            entry->addChild(amount);
            // A long amount widens the column: one of 84 takes the place of 60, and the picture is
            // later centered at 42.
            left = std::max(left, WidthOf(*amount));
            // The text size is measured before scaling: a height of 40 at a scale of 0.5 adds 20.
            leftHeight += amount->textSize().height * amount->scaleY();
        }
    }

    float right = 0;
    float rightHeight = 0;
    std::vector<Label*> texts;
    for (const auto& [text, size] : {std::pair{face.name, 22.f}, {face.description, 20.f}})
    {
        if (text.empty())
            continue;
        Label* label = MakeDescription(text, size);
        entry->addChild(label);
        texts.push_back(label);
        right = std::max(right, WidthOf(*label));
        // The label is already in the list here, so the gap counts from the second one on: heights
        // of 24 and 40 make 24 + 40 + 6 = 70.
        rightHeight += label->textSize().height * label->scaleY() + (texts.size() > 1 ? c_gap : 0);
    }
    // The second color sets a description off from the name above it; a text that stands alone
    // keeps its own color.
    if (texts.size() == 2)
        texts.back()->setTextColor({255, 238, 186, 255});

    // Columns of 60 and 200 make a width of 266; heights of 74 and 70 make a height of 74.
    const Size size(left + c_gap + right, std::max(leftHeight, rightHeight));
    entry->setContentSize(size);
    icon->setAnchor({0.5f, 1});
    // Centers the column as a whole: 74 high in an entry of 100, the picture's top is at 87 and
    // the amount's bottom at 13.
    icon->setPosition(left / 2, (size.height + leftHeight) / 2);
    if (amount)
    {
        amount->setAnchor({0.5f, 0});
        amount->setPosition(left / 2, (size.height - leftHeight) / 2);
    }
    // Goes down from the top of the centered column: 70 high in an entry of 74, the first text
    // starts at 72 and the second at 72 - 24 - 6 = 42, ending at 2.
    float y = (size.height + rightHeight) / 2;
    for (Label* label : texts)
    {
        label->setAnchor({0, 1});
        label->setPosition(left + c_gap, y);
        y -= label->textSize().height * label->scaleY() + c_gap;
    }
    return entry;
}
} // namespace battle_pass
