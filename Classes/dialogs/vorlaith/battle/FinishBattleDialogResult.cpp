// What the window says of a battle.

#include "Crusade/CrusadeManager.h"
#include "battle_logic/BattleResultWrapper.h"
#include "common/ccb/StackLayout.h"
#include "common/utils/Logger.h"
#include "common/utils/Random.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/battle/DeployItemViews.h"
#include "dialogs/vorlaith/battle/FinishBattleDialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/mail/BattleMessage.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>

using namespace engine;
using Battle::BattleType;
using utils::GetResolutionScale;

namespace
{
constexpr Color3B c_amountColour{255, 238, 186};
constexpr int c_resourceScore = 17; // has the icon for it

enum PackType
{
    UnitPack = 1,
    SpellPack,
    HeroPack
};

ResourceMap ToResources(const Battle::Amounts& amounts)
{
    return {amounts.begin(), amounts.end()};
}

bool UsedAnything(const BattleDefenseResult& result)
{
    return result.clanFlagDeployed || !result.spells.empty() || !result.usedArmySpells.empty() ||
           !result.usedUnits.empty() || !result.usedArmyUnits.empty() || !result.usedHeroes.empty();
}

Sprite* CreateAwardIcon(int resourceId)
{
    if (resourceId == c_resourceStarMoney)
        return utils::image::CreateSpriteWithId("action_ruby_icon.png");
    const bool isBig = IsBasicResource(resourceId) || resourceId == c_resourceScore;
    return getResourceSprite(resourceId, isBig ? ResourceSpriteSize::Big : ResourceSpriteSize::Medium);
}

/// The tiles of what went into a battle, in the order in which they stand.
class SpentTiles
{
public:
    std::vector<Node*> tiles;

    void AddPacks(std::vector<BattleAttackResult::Pack> packs)
    {
        const auto rank = [](const auto& pack) {
            return pack.packType == SpellPack ? 0 : pack.packType == HeroPack ? 1 : 2;
        };
        std::ranges::stable_sort(packs, {}, rank);
        for (const auto& pack : packs)
            if (DeployItemFlat* tile = Add())
                tile->SetBattleResult(pack.typeId, 0, pack.packType == SpellPack);
    }

    void AddArmy(const BattleDefenseResult& result, bool inBastion)
    {
        AddSpells(result.usedArmySpells, false);
        AddUnits(result.usedArmyUnits, false, false);
        AddSpells(result.spells, true);
        for (const int heroId : result.usedHeroes)
            if (DeployItemFlat* tile = Add())
                tile->SetBattleResult(heroId, 0, false);
        if (DeployItemFlat* tile = result.clanFlagDeployed ? Add() : nullptr)
            tile->SetBattleResultClanFlag();
        AddUnits(result.usedUnits, true, inBastion);
    }

private:
    void AddSpells(const Battle::Amounts& spells, bool outsideArmies)
    {
        for (const auto& [typeId, amount] : spells)
        {
            if (DeployItemFlat* tile = amount > 0 ? Add() : nullptr)
            {
                tile->SetBattleResult(typeId, amount, true);
                tile->SetIcons(outsideArmies, false, false);
            }
        }
    }

    void AddUnits(const BattleDefenseResult::Units& units, bool outsideArmies, bool inBastion)
    {
        for (const auto& [typeId, unit] : units)
        {
            if (DeployItemFlat* tile = unit.amountSpawned > 0 ? Add() : nullptr)
            {
                tile->SetBattleResult(typeId, unit.amountSpawned, false);
                tile->SetIcons(outsideArmies, ArmyTile::HasSkillMark(typeId, unit.level), inBastion);
            }
        }
    }

    DeployItemFlat* Add()
    {
        DeployItemFlat* tile = DeployItemFlat::CreateItem();
        if (tile)
            tiles.push_back(tile);
        return tile;
    }
};
} // namespace

void FinishBattleDialog::SetMessage(const BattleMessage& report)
{
    m_leaveBattleOnClose = false;
    BattleInfo info;
    info.battleId = report.GetBattleId();
    info.defender.villageCaption = report.GetEnemyName();
    info.defender.alliance = {report.GetEnemyClanName(), report.GetEnemyClanIcon()};
    info.defender.pvpScore = report.GetEnemyPvp();

    BattleAttackResult result;
    if (const BattleDefenseResult* stored = report.GetResult().GetResult())
        static_cast<BattleDefenseResult&>(result) = *stored;
    for (const auto& [type, typeIds] :
         {std::pair(SpellPack, &result.spellsPacks), std::pair(UnitPack, &result.unitsPacks),
          std::pair(HeroPack, &result.heroesPacks)})
        for (const int typeId : *typeIds)
            result.packs.push_back({type, typeId, true});

    Battle::BattleData data;
    data.type = BattleType::Pvp;
    if (report.GetMessageType() == MessageTypes::MESSAGE_TYPE_CRUSADE_BATTLE_LOG)
    {
        data.type = BattleType::Crusade;
        info.targetId = utils::string::toNumber<int>(report.GetEnemyId());
        info.defender.villageCaption = CrusadeTable().GetMap(info.targetId).GetCaption();
    }
    SetResult(info, result, data);
    if (IsCrusade())
        PrepareCommit();
    OnGameFinished();
}

void FinishBattleDialog::PrepareCommit() const
{
    Voyage().PrepareCommit(m_battleId, m_mapId, m_result.stars, ToResources(m_result.attackerSpentResources),
                           ToResources(m_result.attackerResources), false);
}

void FinishBattleDialog::SetResult(const BattleInfo& info, const BattleAttackResult& result,
                                   const Battle::BattleData& data)
{
    LoggerDoLog(ILogger::Debug, "FinishBattleDialog", "battle id %s", info.battleId.c_str());
    m_battleId = info.battleId;
    m_result = result;
    m_type = data.type;
    m_hasAnyLoot = !IsMission() || !data.initialResources.empty();
    if (!IsPvp())
        m_mapId = info.targetId;
    m_commitPending = IsCrusade() && ((m_leaveBattleOnClose && result.stars >= 3) ||
                                      Voyage().ShouldCommit(m_mapId, result.stars, !result.attackerResources.empty()));

    m_nodeSharedAnim->setVisible(m_leaveBattleOnClose && gc()->GetGameInfo().IsInClan() && !IsMission() &&
                                 m_type != BattleType::Unknown && UsedAnything(result));
    if (const auto& bonus = result.topEventReward; bonus && bonus->resourceId > 0)
        utils::image::StretchIntoNode(m_nodeBonusImage.GetNode(),
                                      getResourceSprite(bonus->resourceId, ResourceSpriteSize::Big));
    SetOutcome();
    SetEnemy(info);
    SetSpentInfo();
    SetAwards();
    SetCost();
    SetButtons();
    ScheduleEndCommit();
}

void FinishBattleDialog::SetOutcome()
{
    for (const motion::Target part : std::initializer_list<motion::Target>{m_winBg, m_winLabel, m_percent})
        part->setVisible(IsWon());
    for (const motion::Target part : std::initializer_list<motion::Target>{m_loseBg, m_loseLabel, m_star0})
        part->setVisible(!IsWon());
    if (!IsWon())
        return;
    m_percent->setString(std::to_string(m_result.progress) + "%");
    SoundHelper::GetDension()->PlaySoundForce("sound/BattleWin.mp3"); // the last blow has just been heard
    SetStars();
}

/// The first picture has the ribbon and the empty places of the others too.
void FinishBattleDialog::SetStars()
{
    const std::string style = IsBastion() ? "red" : IsCrusade() ? "crusade" : IsMission() ? "green" : "blue";
    const std::pair<motion::Target, const char*> stars[] = {
        {m_nodeStar1, "victory_shape_"}, {m_nodeStar2, "victory_star_2_"}, {m_nodeStar3, "victory_star_3_"}};
    int number = 0;
    for (const auto& [holder, picture] : stars)
    {
        holder->setVisible(++number <= m_result.stars);
        holder->removeAllChildren();
        utils::image::StretchImageIntoNode(holder, picture + style + ".png");
    }
}

void FinishBattleDialog::SetEnemy(const BattleInfo& info)
{
    const BattleUserInfo& enemy = info.defender;
    const std::string mapId = std::to_string(m_mapId);
    m_enemyLabel->setString(IsMission()   ? tr("T_MISSION_" + mapId)
                            : IsBastion() ? tr("T_BASTION_" + mapId)
                                          : enemy.villageCaption);
    m_enemyClanLabel->setString(enemy.alliance.title);
    m_enemyClanIcon = enemy.alliance.icon;
    AddClanIcon(m_enemyClanIconSprite.GetNode(), m_enemyClanIcon, true);
    m_enemyPvpLabel->setString(FormatGrouped(enemy.pvpScore));
    m_pvpNode->setVisible(IsPvp());
}

void FinishBattleDialog::SetSpentInfo()
{
    SpentTiles spent;
    IsCrusade() ? spent.AddPacks(m_result.packs) : spent.AddArmy(m_result, IsBastion());
    m_unitItems = std::move(spent.tiles);
    if (m_unitItems.empty())
        m_armyLabel->setString(tr("T_ARMY_NOTHING_SPENT"));
    else if (IsCrusade()) // packs that stayed aboard are among them
        m_armyLabel->setString(tr("T_CRUSADE_ARMY"));

    const float scale = GetResolutionScale();
    Node* row = Node::create();
    Layout::StackLayoutFree layout;
    for (Node* tile : m_unitItems)
    {
        tile->setScale(scale);
        row->addChild(tile);
        layout.AddItem(tile);
    }
    layout.SetRegularOffset(6 * scale, 6 * scale);
    layout.DoLayout();
    row->setContentSize(layout.GetSize());
    row->setScale(std::min(1.0f, m_unitsParent->contentSize().width / std::max(layout.GetSize().width, 1.0f)));
    Layout::AddAndPositionInParent(m_unitsParent.GetNode(), row, {0.5f, 0}, {0.5f, 0});
}

/// The loot to be listed, with a 0 for what this kind of battle could have brought.
Battle::Amounts FinishBattleDialog::GetListedLoot() const
{
    Battle::Amounts loot = m_result.attackerResources;
    const bool hasRubies = loot.contains(c_resourceStarMoney);
    if (const auto* mission = gc()->GetGameLib()->GetMission(std::to_string(m_mapId));
        IsMission() && mission && !hasRubies)
        for (const auto& reward : mission->reward)
            loot.try_emplace(reward.first);
    if (IsPvp() && !hasRubies)
        loot.insert({{c_resourceGold, 0}, {c_resourceFood, 0}});
    if (IsPvp() && Buildings().IsSandAvailable())
        loot.try_emplace(c_resourceSand);
    if (IsBastion())
        loot.try_emplace(c_resourceRuneCitadel);
    return loot;
}

void FinishBattleDialog::SetAwards()
{
    Battle::Amounts loot = GetListedLoot();
    if (const auto& bonus = m_result.topEventReward; bonus && bonus->resourceId > 0)
    {
        loot.erase(bonus->resourceId);
        AddAward(getResourceSprite(bonus->resourceId, ResourceSpriteSize::Medium), bonus->amount);
    }
    if (const auto rubies = loot.extract(Heroes().GetPseudoStarmoneyId()))
        AddAward(CreateAwardIcon(c_resourceStarMoney), rubies.mapped());
    for (const auto& [resourceId, amount] : loot)
        AddAward(CreateAwardIcon(resourceId), amount);
    if (IsPvp() && m_result.myScore != 0)
        AddAward(CreateAwardIcon(c_resourceScore), m_result.myScore);
    SortAwards();

    const bool isEmptyCrusade = IsCrusade() && m_awards.empty();
    if (isEmptyCrusade)
        m_emptyLabel->setString(tr("T_CRUSADE_LOSE_TOOLTIP_" + std::to_string(RandRange(1, 5))));
    m_emptyLabel->setVisible(isEmptyCrusade || !m_hasAnyLoot);
    m_awardSprites->setVisible(!m_emptyLabel->isVisible());
}

/// The icon stands on the row's line, and the amount hangs below it.
void FinishBattleDialog::AddAward(Node* icon, int64_t amount)
{
    constexpr float c_iconHeight = 64;
    if (!icon)
        return;
    icon->setAnchor({0.5f, 0});
    icon->setScale(GetResolutionScale() * c_iconHeight / std::max(icon->contentSize().height, 1.0f));
    Label* label =
        CostGuiHelper{.m_textColor = c_amountColour, .m_fontSize = 26}.CreateCostLabel(FormatShort(amount), false);
    label->setAnchor({0.5f, 1});
    m_awardSprites->addChild(icon);
    m_awardSprites->addChild(label);
    m_awards.push_back({icon, label, std::max(icon->boundingBox().width, label->boundingBox().width)});
}

/// Places the awards in equal steps about the middle; closer together when that takes too much room.
void FinishBattleDialog::SortAwards()
{
    constexpr float c_gap = 3;
    if (m_awards.empty())
        return;
    const float room =
        WillShowLootBonus() ? m_nodeForGettingWidth->contentSize().width : m_loseReward->boundingBox().width;
    const float count = float(m_awards.size());
    float packed = -c_gap, step = 0;
    for (const AwardData& award : m_awards)
    {
        packed += award.width + c_gap;
        step = std::max(step, award.width + c_gap);
    }
    const float even = (m_awards.front().width + m_awards.back().width) / 2 + step * (count - 1);
    const bool isEven = even <= room;
    const float extra = std::max((room - (isEven ? even : packed)) / (count + 2), 0.0f);

    float left = isEven ? -(step + extra) * count / 2 : -(packed + c_gap + extra * count) / 2;
    for (const AwardData& award : m_awards)
    {
        const float width = (isEven ? step : award.width + c_gap) + extra;
        award.icon->setPosition(left + width / 2, 0);
        award.label->setPosition(left + width / 2, 0);
        left += width;
    }
}

bool FinishBattleDialog::WillShowLootBonus() const
{
    return IsPvp() && m_type != BattleType::Revenge && IsWon() && m_result.progress > 0 &&
           Leagues().GetLeagueInfo().leagueTypeId > 0;
}

void FinishBattleDialog::SetCost()
{
    const ResourceMap cost = Voyage().GetWholeCost(ToResources(m_result.attackerSpentResources));
    if (!m_commitPending || cost.empty())
        return;
    m_nodeCost->setVisible(true);
    if (!m_emptyLabel->isVisible())
    {
        const auto lower = [](motion::Target node, float by) { node->setPositionY(node->positionY() - by); };
        const float height = m_nodeCost->contentSize().height;
        lower(m_reward, height);
        lower(m_nodeButtons, height / 3);
        lower(m_nodeShareReplay, height / 3);
    }

    // What a battle just fought costs was there when it began.
    m_canAcceptResources = m_leaveBattleOnClose || Resources().CheckResources(cost);
    const CostGuiHelper helper{.m_cost = &cost,
                               .m_textColor = c_amountColour,
                               .m_available = m_leaveBattleOnClose ? nullptr : PlayerResources()};
    float x = m_labelCost->positionX();
    for (Node* pair : helper.CreatePairs())
    {
        pair->setPositionX(++x); // the row keeps the order that it finds
        m_nodeCost->addChild(pair);
    }
    Layout::LinearLayoutChildrenInParentArea(m_nodeCost.GetNode(), 12 * GetResolutionScale(), true);
    RecursiveSetOpacity(m_nodeCost.GetNode(), 0);
}

void FinishBattleDialog::SetButtons()
{
    m_buttonLabel->setString(IsWon() && (!IsCrusade() || m_commitPending) ? tr("T_OK_GOOD") : tr("T_OK"));
    const bool asksToCommit = m_commitPending && (!m_leaveBattleOnClose || m_result.stars < 3);
    m_nodeCitadel->setVisible(asksToCommit || IsBastion());
    if (!m_nodeCitadel->isVisible())
        m_nodeOk->setAnchor({0.5f, 0.5f});
    if (!asksToCommit)
        return;
    SetButtonSprite(m_button.GetNode(), ButtonColor::Red);
    SetButtonSprite(m_buttonCitadel.GetNode(), ButtonColor::Green);
    m_buttonLabel->setString(tr("T_REJECT_BATTLE"));
    m_buttonCitadelLabel->setString(tr("T_ACCEPT_BATTLE"));
}
