#include "top_event/gifts/TopEventGiftsCarouselItem.h"

#include "common/utils/Schedule.h"
#include "common/utils/StringUtils.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/Screen.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectStats.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "dialogs/vorlaith/widgets/CarouselHelper.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "schemas/rewards_generated.h"
#include "schemas/units_generated.h"
#include "script/ScriptHandlers.h"
#include "top_event/TopEventManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"

#include <algorithm>

using engine::Node;
using Lib::RewardType;
using std::to_string;

CCB_CLASS(TopEventGiftsCarouselItem);

namespace
{
constexpr float c_paragraphGap = 15;
constexpr float c_buttonGap = 18;

/// Empty when the key has no text.
std::string OptionalText(const std::string& key)
{
    return Localization::Current()->HasText(key) ? tr(key) : "";
}

/// With its expressions worked out.
std::string Scripted(std::string text)
{
    Sl::Get<IScriptManager>()->ParseString(text);
    return text;
}

/// A unit that comes without a level has that of the player's own.
int UnitLevelOf(const TopEventRewardsAssortmentInfo& reward)
{
    return reward.level > 0 ? reward.level : Units().GetLevel(reward.id);
}

const Lib::Boost* FirstBoost(const std::vector<int32_t>& ids)
{
    return ids.empty() ? nullptr : BoostTable().GetBoost(ids.front());
}

/// "+5% Sharp blades"
std::string DescribeBoost(const Lib::Boost* boost)
{
    return boost ? bundles::FormatBoost(*boost) + TextFor("T_BOOST_", boost->templateId) : "";
}

/// Puts a node below another one; both hang from their upper edge. An empty one above takes no room.
void PlaceBelow(Node& node, const Node& above, bool isAboveEmpty, float gap)
{
    const float room = isAboveEmpty ? 0 : above.boundingBox().height + gap * utils::GetResolutionScale();
    node.setPositionY(above.positionY() - room);
}

void ShowStat(ProgressbarItem& bar, const InfoProgressbar::Stat& stat)
{
    using enum InfoProgressbar::Type;
    const auto type = stat.type == Health ? ProgressbarItem::HitPoints
                      : stat.type == Heal ? ProgressbarItem::Healing
                                          : ProgressbarItem::Damage;
    bar.SetInfo(type, stat.current, 0, stat.maximum);
}

void ShowRelic(int relicId)
{
    const auto open = [=](float) {
        if (RelicsMainDialog* relics = RelicsMainDialog::ShowDialog("relics", true))
            relics->ScrollToItem(relicId, true);
    };
    ScheduleOnce(open, gc(), 0.1f, "TopEventGiftsCarousel::showRelics");
    Dialogs().CloseAllDialogs();
}
} // namespace

void TopEventGiftsCarouselItem::OnLoaded()
{
    m_abilityX = m_spriteAbility->positionX();
    m_nodeForSprite->setClippingRegion({engine::Vec2::Zero, m_nodeForSprite->contentSize()});
    m_unitDescription = ReplaceWithRichText(m_labelUnitDescriptionOrig.GetNode());
    m_skillDescription = ReplaceWithRichText(m_labelUnitAbilityDescOrig.GetNode());
    m_spellDescription = ReplaceWithRichText(m_labelSpellDescriptionOrig.GetNode());
    m_artefactDescription = ReplaceWithRichText(m_labelArtifactDescriptionOrig.GetNode());
    Cleanup();
}

void TopEventGiftsCarouselItem::Cleanup()
{
    m_nodeForSprite->removeAllChildren();
    m_nodeForBonus->removeAllChildren();
    m_labelTitle->setString("");
    ShowFrame(Frame::None);
    for (Node* part :
         std::initializer_list<Node*>{m_nodeBonus.GetNode(), m_nodeUnitInfo.GetNode(), m_nodeSpellInfo.GetNode(),
                                      m_nodeSpellDamage.GetNode(), m_nodeArtifactInfo.GetNode(), m_nodeButton.GetNode(),
                                      m_spriteGift.GetNode(), m_spriteAbility.GetNode(), m_skillDescription})
        part->setVisible(false);
    m_buttonCallback = nullptr;
}

void TopEventGiftsCarouselItem::OnButton()
{
    if (m_buttonCallback)
        m_buttonCallback();
}

void TopEventGiftsCarouselItem::SetData(const Reward& reward, bool showLevel, int64_t windowId)
{
    Cleanup();
    if (reward.type == RewardType::Resource && reward.id == TopEvent().GetBonusResourceId())
        return ShowBonus(reward.id);
    if (const auto context = Sl::Get<IScriptManager>()->GetContext(windowId))
        context->SetInt("lvl", reward.level);

    const bool isForArmy = reward.type == RewardType::Unit || reward.type == RewardType::Spell;
    m_spriteGift->setVisible(reward.isGift && isForArmy);
    ShowFrame(reward.isGoldFrame ? Frame::Gold : Frame::Gray); // some kinds choose another
    const Face face = ShowDetails(reward);
    const bool namesLevel = showLevel && isForArmy && !face.title.empty();
    UpdateLabel(m_labelTitle, namesLevel ? WithLevel(face.title, reward.level) : face.title);
    utils::image::StretchImageIntoNode(m_nodeForSprite.GetNode(), face.picture);
}

void TopEventGiftsCarouselItem::ShowFrame(Frame frame)
{
    m_nodeForSprite->setClippingEnabled(frame != Frame::None);
    m_layerGray->setVisible(frame == Frame::Gray || frame == Frame::Fragment);
    m_spriteFrameGray->setVisible(frame == Frame::Gray);
    m_layerGold->setVisible(frame == Frame::Gold);
    m_spriteFrameGold->setVisible(frame == Frame::Gold);
    m_spriteFrameFragment->setVisible(frame == Frame::Fragment);
}

void TopEventGiftsCarouselItem::ShowInfo(const std::string& boost, const std::string& description,
                                         const std::string& button)
{
    m_nodeArtifactInfo->setVisible(true);
    m_labelArtifactBoost->setString(boost);
    m_artefactDescription->SetText(description);
    PlaceBelow(*m_artefactDescription, *m_labelArtifactBoost, boost.empty(), c_paragraphGap);
    if (!m_buttonCallback || button.empty())
        return;
    UpdateLabel(m_labelButton, button);
    m_nodeButton->setVisible(true);
    PlaceBelow(*m_nodeButton, *m_artefactDescription, description.empty(), c_buttonGap);
}

void TopEventGiftsCarouselItem::ShowBonus(int resourceId)
{
    m_nodeBonus->setVisible(true);
    UpdateLabel(m_labelTitle, tr("T_BONUS_GIFT"));
    UpdateLabel(m_labelBonusTitle, tr("T_SUPER_CHANCE"));
    UpdateLabel(m_labelBonusAmount, "+10%");
    ShowInfo("", Scripted(TextFor("T_RESOURCE_DESCRIPTION_", resourceId)));
    if (resourceId > 0)
        utils::image::StretchIntoNode(m_nodeForBonus.GetNode(), getResourceSprite(resourceId, ResourceSpriteSize::Big));
}

auto TopEventGiftsCarouselItem::ShowDetails(const Reward& reward) -> Face
{
    switch (reward.type)
    {
    case RewardType::Unit:
        return ShowUnit(reward);
    case RewardType::Spell:
        return ShowSpell(reward);
    case RewardType::Artefact:
        return ShowArtefact(reward.id);
    case RewardType::Resource:
        return ShowResource(reward);
    case RewardType::Consumable:
        return ShowConsumable(reward.id);
    case RewardType::Random:
        return ShowRandom(reward);
    default:
        ShowFrame(Frame::None);
        return {};
    }
}

auto TopEventGiftsCarouselItem::ShowUnit(const Reward& reward) -> Face
{
    ShowUnitFigures(reward);
    m_unitDescription->SetText(Scripted(OptionalText("T_UNIT_DESCRIPTION_" + to_string(reward.id))));
    if (HeroSkillTable().HasSkillIcon(reward.id, UnitLevelOf(reward)))
        ShowSkill(reward);
    return {TextFor("T_UNIT_", reward.id), Units().GetPrototypeAssetIfNeeded(reward.id) + "_128x128.png"};
}

void TopEventGiftsCarouselItem::ShowUnitFigures(const Reward& reward)
{
    const Lib::Units::Info* info = UnitTable().GetUnitInfo(reward.id);
    const Lib::Units::Stats* stats = info && info->type() ? info->type()->stats() : nullptr;
    if (!stats || !info->levels() || info->levels()->size() == 0)
        return;
    m_nodeUnitInfo->setVisible(true);
    m_labelUnitRange->setString(tr("T_ATTACK_PARAM_RANGE") + " " + to_string(stats->range()));
    m_labelUnitSpeed->setString(tr("T_ATTACK_PARAM_SPEED") + " " + FormatDecimal(stats->speed()));
    m_labelUnitSize->setString(tr("T_ATTACK_PARAM_FAVOR_GOAL") + " " + DescribePriority(stats->priority()));
    m_labelUnitDamage->setString(tr(stats->healer() ? "T_EFFECT_HEAL" : "T_ATTACK_POWER_PROGRESS"));

    const Stats bars = UnitStats(reward.id, std::clamp(UnitLevelOf(reward), 1, int(info->levels()->size())), false);
    ShowStat(*m_ccbUnitHealth, bars[0]);
    ShowStat(*m_ccbUnitDamage, bars[1]);
}

void TopEventGiftsCarouselItem::ShowSkill(const Reward& reward)
{
    m_spriteAbility->setVisible(true);
    m_spriteAbility->setPositionX(m_spriteGift->isVisible() ? m_abilityX : m_spriteGift->positionX());
    m_skillDescription->setVisible(true);
    m_skillDescription->SetText(Scripted(OptionalText("T_UNIT_SKILLS_DESC_" + to_string(reward.id))));
    PlaceBelow(*m_skillDescription, *m_unitDescription, m_unitDescription->IsEmpty(), 0);
}

auto TopEventGiftsCarouselItem::ShowSpell(const Reward& reward) -> Face
{
    m_nodeSpellInfo->setVisible(true);
    m_spellDescription->SetText(Scripted(TextFor("T_SPELL_DESCRIPTION_", reward.id)));
    if (!QX_ASSERT(SpellTable().GetSpellInfo(reward.id), "Spell(%i) not found in lib", reward.id))
        return {};

    const SpellManager& spells = Spells();
    const Stats bars = SpellStats(reward.id, reward.level > 0 ? reward.level : spells.GetSpellLevel(reward.id), false);
    m_nodeSpellDamage->setVisible(!bars.empty());
    if (!bars.empty())
        ShowStat(*m_ccbSpellDamage, bars[0]);
    return {TextFor("T_SPELL_", reward.id), spells.GetPrototypeAssetIfNeeded(reward.id) + "_128x128.png"};
}

auto TopEventGiftsCarouselItem::ShowArtefact(int id) -> Face
{
    const ArtefactInfo* artefact = Artefacts().GetArtefactById(id);
    ShowInfo(artefact ? DescribeBoost(FirstBoost(artefact->boosts)) : "", OptionalText("T_ARTEFACT_DESC_DEFAULT"));
    return {TextFor("T_ARTEFACT_NAME_", id), utils::ArtefactFilter::GetArtefactIconName(id)};
}

auto TopEventGiftsCarouselItem::ShowResource(const Reward& reward) -> Face
{
    if (const int typeId = TopEvent().GetBuildingTypeIdByResourceId(reward.id))
        return ShowDecor(reward, typeId);
    if (ArtefactsManager::IsShard(reward.id))
        return ShowShard(reward.id);
    if (reward.id == c_resourceRuneArtefact)
    {
        DialogAtlasLoader::LoadLists("PearlRewards");
        ShowInfo("", tr("T_ROULETTE_REWARD_RUNES_DESC"));
        return {tr("T_ROULETTE_REWARD_RUNES"), "citadel_runes_bag_128.png"};
    }
    ShowInfo("", TextFor("T_RESOURCE_DESCRIPTION_", reward.id));
    return {TextFor("T_RESOURCE_", reward.id), "icon_resource_" + to_string(reward.id) + "_big.png"};
}

auto TopEventGiftsCarouselItem::ShowDecor(const Reward& reward, int typeId) -> Face
{
    Gift gift;
    gift.type = reward.type;
    gift.id = reward.id;
    ShowInfo(DescribeBoost(bundles::GetDecorBoost(gift)), TextFor("T_BUILDING_DESCRIPTION_", typeId));
    if (GuiBuildingView* view = CompositeViewFactory::CreateForGUI(typeId, 1, nullptr))
    {
        m_nodeForSprite->addChild(view);
        view->InscribeInNode(m_nodeForSprite.GetNode(), 1, 2 * utils::GetResolutionScale(), 0);
    }
    return {TextFor("T_BUILDING_", typeId), ""};
}

auto TopEventGiftsCarouselItem::ShowShard(int resourceId) -> Face
{
    ShowFrame(Frame::Fragment);
    const std::string description = TextFor("T_SHARD_EVENT_DESC_", resourceId);
    const RelicInfo* relic = Artefacts().GetRelicInfoByShardId(resourceId);
    if (!relic)
    {
        ShowInfo("", description);
        return {};
    }
    const RelicInfo::Level* first = relic->GetLevel(1);
    const Lib::Boost* boost = first ? FirstBoost(first->boosts) : nullptr;
    m_buttonCallback = [id = relic->id] { ShowRelic(id); };
    ShowInfo(boost ? TextFor("T_BOOST_DESC_LONG_", boost->templateId) : "", description, tr("T_SHOW_RELIC"));
    return {tr("T_POPUP_OPENEDCHEST_PIECE_NAME", TextFor("T_ARTEFACT_NAME_", relic->id)),
            "relics/" + relic->assetKey + ".png"};
}

auto TopEventGiftsCarouselItem::ShowConsumable(int typeId) -> Face
{
    const std::string key = "T_CONSUMABLE_" + to_string(typeId);
    ShowFrame(Frame::None);
    ShowInfo("", tr(key + "_DESC"));
    return {tr(key), Consumable::GetIconNameByType(typeId, Consumable::IconType::Big)};
}

auto TopEventGiftsCarouselItem::ShowRandom(const Reward& reward) -> Face
{
    const auto show = [this](const std::string& key, const char* picture) -> Face {
        m_nodeSpellInfo->setVisible(true);
        m_spellDescription->SetText(Scripted(tr(key + "_DESCRIPTION")));
        return {tr(key), picture};
    };
    if (reward.subtype == Lib::RewardSubtype::Random_DiamondTome)
        return show("T_RANDOM_TOME", "unknown_diamond_128.png");
    if (reward.subtype == Lib::RewardSubtype::Random_Artefact)
        return show("T_RANDOM_ARTEFACT", "random_artefact_128.png");
    if (reward.subtype == Lib::RewardSubtype::Random_HeroShard)
        return show("T_RANDOM_STONES", "random_stones_128.png");
    return show("T_RANDOM_GIFT", "random_gift_128.png");
}
