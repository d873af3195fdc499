/*
 * Fills the panels of the two sides in a battle or a replay and keeps them current from the
 * battle's events. InitWithBattle connects the events, then brings the counters to their starting
 * state by sending zero amounts through OnLoot, which later takes the real loot too. The own side
 * shows what has been taken, the other side what is left of m_battleResources. In a live battle
 * against a player with boosts, the other side's labels first show the unboosted amounts, and
 * CorrectResourceLabels counts them up when the comparison closes or its icon lands.
 * PrepareOrientationAdapter relies on rows being shown or hidden already.
 */
#include "dialogs/vorlaith/battle/BattleGuiParticipants.h"

#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXModel.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/Random.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/battle/BattleBoostProgress.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/ProgressbarItem.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/player/BattleDialogShowModeManager.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/BuildingManager.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "top_event/TopEventManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

using namespace engine;
using Battle::BattleType;
using motion::After;
using utils::GetResolutionScale;

CCB_CLASS(BattleGuiParticipants);

namespace
{
constexpr int c_basicResources[] = {c_resourceGold, c_resourceFood, c_resourceSand};
constexpr int c_victimsWithoutOpening = 4; // who has seen the boosts compared that often is spared its opening
constexpr const char* c_boostTimer = "BattleGuiLayer::BoostComparation";

// Each tag marks one kind of motion. RunAlone replaces a motion of the same kind, while different
// kinds run side by side on one node, as the count and the tint do on a label.
enum Tag
{
    TintTag = 1,
    ValueTag,
    PulseTag,
    FlyingLootTag
};

bool IsAgainstPlayer(BattleType type)
{
    return type == BattleType::Pvp || type == BattleType::Revenge;
}

// The running motion with this tag is stopped even when the action is null, so a clip that could
// not be created leaves the node without an outdated one.
void RunAlone(Node* node, Action* action, Tag tag)
{
    node->stopActionsByTag(tag);
    if (!action)
        return;
    action->tag = tag;
    node->runAction(action);
}

void Pulse(Node* icon)
{
    // Both steps scale to fixed values, not relative ones, so a pulse that interrupts another
    // still ends at the right size. At a resolution scale of 2 the icon goes to 2.6 and back to 2,
    // three times.
    const float scale = GetResolutionScale();
    Action* beat = Sequence::create(ScaleTo::create(0.05f, 1.3f * scale), ScaleTo::create(0.08f, scale));
    RunAlone(icon, Repeat::create(beat, 3), PulseTag);
}

Vec2 MiddleOnScreen(const Node& node)
{
    return node.toWorld({node.contentSize().width / 2, node.contentSize().height / 2});
}

Action* BoostAction(const char* clip)
{
    return RSX::Action::create({"BattleBoostProgress.rsa", clip});
}

/// "+12.5%", green; a loss is red.
Label* CreateBonusText(float percent)
{
    // A tiny remainder of the float division counts as no bonus and gets the neutral colour
    // instead of green or red.
    const bool isNone = std::abs(percent) < 0.0004f;
    const std::string number = isNone ? "0" : (percent > 0 ? "+" : "") + FormatDecimal(percent, 3);
    const Color3B colour = isNone ? Color3B{236, 233, 199} : percent > 0 ? Color3B{143, 189, 19} : Color3B{222, 64, 53};
    Label* label = CostGuiHelper{.m_textColor = Color3B::White}.CreateCostLabel(number + "%", false);
    label->setTextColor({colour.r, colour.g, colour.b, 255}); // its motion sets the node's colour
    return label;
}

/// Keeps the rows of one side out of the screen's cut-outs; the row above one that must move gives way by half. The
/// names, which come first, also keep clear of the round corner.
void KeepClear(GuiOrientationAdapter& adapter, const std::vector<Node*>& rows, Orientation edge)
{
    const ScreenOffset& insets = utils::screen::GetOffset();
    std::vector<float> left(rows.size()), right(rows.size()); // parts of the zone's depth, for each orientation
    // A row that is hit moves by the full depth. The one above takes half, unless it already moves
    // or the one above it does. With four rows and just the third hit, the parts are 0, 0.5, 1, 0;
    // with the second and third hit, 0.5, 1, 1, 0. This needs the rows to be ordered and visited
    // from the top.
    const auto giveWay = [](std::vector<float>& parts, size_t row) {
        parts[row] = 1;
        if (row > 0 && parts[row - 1] == 0 && (row == 1 || parts[row - 2] == 0))
            parts[row - 1] = 0.5f;
    };
    for (size_t row = 0; row < rows.size(); ++row)
    {
        bool hitLeft = false, hitRight = false;
        GuiOrientationAdapter::GetShiftsBool(rows[row], edge, hitLeft, hitRight);
        if (hitLeft)
            giveWay(left, row);
        if (hitRight)
            giveWay(right, row);
    }
    const bool isLeft = edge == Orientation::Left;
    for (size_t row = 0; row < rows.size(); ++row)
    {
        const auto shift = [&](float depth, float part) {
            // Rows on the left move right, those on the right move left. A depth of 80 and a part
            // of 0.5 give 40. The first row moves by at least half of minSideInset, even when its
            // part is 0.
            return Vec2((isLeft ? 1.0f : -1.0f) * std::max(depth * part, row == 0 ? insets.minSideInset / 2 : 0), 0);
        };
        adapter.AddElementShift(rows[row], shift(isLeft ? insets.zone0Depth : insets.zone1Depth, left[row]),
                                shift(isLeft ? insets.zone1Depth : insets.zone0Depth, right[row]));
    }
}
} // namespace

BattleGuiParticipants* BattleGuiParticipants::CreateFromCCB()
{
    return Dialogs().Create<BattleGuiParticipants>("battle_menu_participants.ccbi");
}

// Builds the element names from the resource and the side. For gold on the own side these are
// m_coinsMineNode, m_spriteMyCoinsIcon, m_coinsMineLabel, m_coinsMineSprite and m_myGoldBar. The
// names must match the layout, or the lookup yields no counter.
std::optional<BattleGuiParticipants::Counter> BattleGuiParticipants::GetCounter(int resourceId, Side side) const
{
    const std::string whose = side == Mine ? "Mine" : "His", my = side == Mine ? "My" : "His";
    const auto label = [this](const std::string& name) { return dynamic_cast<Label*>(GetElement(name)); };
    const auto withBar = [&](const std::string& row, const char* icon, const char* bar) {
        const std::string stem = "m_" + row + whose;
        return Counter{GetElement(stem + "Node"), GetElement("m_sprite" + my + icon + "Icon"), label(stem + "Label"),
                       GetElement(stem + "Sprite"), GetElement((side == Mine ? "m_my" : "m_his") + std::string(bar))};
    };
    Counter counter{};
    if (resourceId == c_resourceGold)
        counter = withBar("coins", "Coins", "GoldBar");
    else if (resourceId == c_resourceFood)
        counter = withBar("food", "Bread", "BreadBar");
    else if (resourceId == c_resourceSand)
        counter = withBar("sand", "Sand", "SandBar");
    else if (resourceId == c_resourceStarMoney || resourceId == c_resourceRuneCitadel)
        counter = {GetElement("m_node" + my + "Rune"), GetElement("m_nodeForSprite" + my + "Rune"),
                   label("m_label" + my + "Rune")};
    // A resource without a branch above leaves the counter empty and gives nullopt. The filling
    // and the bar are not part of the test, because the counter for star money and runes has
    // neither; whoever uses them has to allow for that.
    return counter.row && counter.icon && counter.label ? std::optional(counter) : std::nullopt;
}

// Must come before InitWithBattle, which reads the flag to decide what it shows. The shift adds to
// the current position, so a second call would move the names again.
void BattleGuiParticipants::SetReplayMode()
{
    m_isReplay = true;
    if (utils::screen::GetOffset().state < 1)
        return;
    m_nodeMyNames->setPositionX(m_nodeMyNames->positionX() + 40);
    m_nodeHisNames->setPositionX(m_nodeHisNames->positionX() - 40);
}

void BattleGuiParticipants::InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle)
{
    if (!QX_ASSERT(battle && battle->IsReady(), "battle is not ready"))
        return;
    m_battle = battle;
    Battle::IEvents& events = battle->GetEvents();
    AddConnection(
        events.OnLoot().Connect([this](const Battle::LootData& loot) { OnLoot(loot.resourceType, loot.amount); }));
    // Zero amounts are dropped here because OnLoot would still make the icon pulse for them.
    AddConnection(events.OnLootStarsResource().Connect([this](int, int resourceId, int amount) {
        if (amount > 0)
            OnLoot(resourceId, amount);
    }));
    AddConnection(events.OnPvpScore().Connect([this](int attacker, int defender) { OnPvpScore(attacker, defender); }));

    const Battle::BattleData& data = battle->GetData();
    m_battleResources = data.initialResources;
    // Must be asked before the OnLoot calls below: their operator[] adds a missing resource with
    // 0, and contains would then find sand in a battle that has none. A replay shows sand even
    // when the player's own village doesn't have it yet.
    if (!m_battleResources.contains(c_resourceSand) || !(m_isReplay || Buildings().IsSandAvailable()))
        HideSand();
    // A zero amount changes no total but writes labels and bars. With 5000 gold at stake the own
    // side starts at 0 and the other at 5000.
    for (const int resourceId : c_basicResources)
        OnLoot(resourceId, 0);
    if (!m_isReplay)
    {
        ShowTopEvent();
        // Set after the zero-amount calls above, so that they can't set off the drop, which is
        // meant for real loot.
        m_pseudoStarmoneyId = Heroes().GetPseudoStarmoneyId();
    }

    const auto* mission = gc()->GetGameLib()->GetMission(std::to_string(battle->GetInfo().targetId));
    // Comes after HideSand, which may have moved the score's row up: a mission's prize copies that
    // row's position and so closes the gap as well.
    if (data.type == BattleType::Bastion)
        ShowPrize(c_resourceRuneCitadel);
    else if (data.type == BattleType::Mission && mission && mission->reward.contains(c_resourceStarMoney))
        ShowPrize(c_resourceStarMoney);
    m_currentPvpMineNode->setVisible(IsAgainstPlayer(data.type));
    m_currentPvpHisNode->setVisible(IsAgainstPlayer(data.type));

    ShowNames();
    UpdateLeagueIcons();
    ShowBoostCompareProgress();
}

void BattleGuiParticipants::ShowTopEvent()
{
    const int resourceId = TopEvent().GetEventResourceId();
    const auto atStake = m_battleResources.find(resourceId);
    if (resourceId < 1 || atStake == m_battleResources.end() || atStake->second < 1)
        return;
    // Must be set before the OnLoot call below, which writes the event's line just for the
    // resource with this id.
    m_eventResourceId = resourceId;
    utils::image::StretchIntoNode(m_nodeTopEventIcon.GetNode(),
                                  getResourceSprite(resourceId, ResourceSpriteSize::Small));
    m_currentTopEventNode->setVisible(true);
    OnLoot(resourceId, 0);
}

/// The rows below it close up.
void BattleGuiParticipants::HideSand()
{
    // The event row takes the score's place before the score moves into that of the sand. In the
    // other order both would end up on the same spot.
    m_currentTopEventNode->setPosition(m_currentPvpMineNode->position());
    for (const Side side : {Mine, His})
    {
        if (const auto sand = GetCounter(c_resourceSand, side))
        {
            sand->row->setVisible(false);
            (side == Mine ? m_currentPvpMineNode : m_currentPvpHisNode)->setPosition(sand->row->position());
        }
    }
}

/// A bastion has nothing but its runes; a mission's rubies take the row that the score has against players.
void BattleGuiParticipants::ShowPrize(int resourceId)
{
    for (const Side side : {Mine, His})
    {
        // Star money and runes share one set of elements, so a battle can show one of the two as
        // its prize.
        const auto prize = GetCounter(resourceId, side);
        if (!prize)
            continue;
        prize->row->setVisible(true);
        utils::image::StretchIntoNode(prize->icon, getResourceSprite(resourceId, ResourceSpriteSize::Medium));
        if (resourceId == c_resourceStarMoney)
            prize->row->setPosition((side == Mine ? m_currentPvpMineNode : m_currentPvpHisNode)->position());
        else
            for (const int basic : c_basicResources)
                if (const auto counter = GetCounter(basic, side))
                    counter->row->setVisible(false);
    }
    OnLoot(resourceId, 0);
}

void BattleGuiParticipants::ShowNames()
{
    const BattleInfo& info = m_battle->GetInfo();
    const GameInfo& player = gc()->GetGameInfo();
    // The own side is the attacker. In a replay the names come from the recorded battle, not from
    // the player who is watching.
    m_nameLabelMine->setString(m_isReplay ? info.attacker.villageCaption : player.GetVillageCaption());
    m_clanNameLabelMine->setString(m_isReplay          ? info.attacker.alliance.title
                                   : player.IsInClan() ? player.GetClanInfo()->title
                                                       : "");
    const BattleType type = m_battle->GetData().type;
    // Against a bastion or a mission the name is a text found by its number, such as T_MISSION_12
    // for target 12, and the clan label is left untouched.
    if (type == BattleType::Bastion || type == BattleType::Mission)
        return m_nameLabelHis->setString(
            tr((type == BattleType::Bastion ? "T_BASTION_" : "T_MISSION_") + std::to_string(info.targetId)));
    m_nameLabelHis->setString(info.defender.villageCaption);
    m_clanNameLabelHis->setString(info.defender.alliance.title);
}

/// Shows the players' leagues. Without an icon the names take its place.
void BattleGuiParticipants::UpdateLeagueIcons()
{
    const auto show = [](const auto& holder, const BattleUserInfo& user) {
        if (Sprite* icon = Leagues().GetLeagueSmallIcon(user.leagueTypeId))
            utils::image::StretchIntoNode(holder.GetNode(), icon);
    };
    const BattleType type = m_battle->GetData().type;
    // The two sides are decided separately. A battle that is neither a mission, a bastion nor
    // against a player shows the own league, while the names on the other side still move into the
    // empty place. The move is relative, so it adds to the one made for a replay.
    if (type == BattleType::Mission || type == BattleType::Bastion)
        m_nodeMyNames->setPositionX(m_nodeMyNames->positionX() - m_nodeForMineLeague->contentSize().width);
    else
        show(m_nodeForMineLeague, m_battle->GetInfo().attacker);
    if (IsAgainstPlayer(type))
        show(m_nodeForHisLeague, m_battle->GetInfo().defender);
    else
        m_nodeHisNames->setPositionX(m_nodeHisNames->positionX() + m_nodeForHisLeague->contentSize().width);
}

void BattleGuiParticipants::OnPvpScore(int attacker, int defender)
{
    m_currentPvpMine->setString(FormatGrouped(attacker));
    m_currentPvpHis->setString(FormatGrouped(defender));
}

void BattleGuiParticipants::OnLoot(int resourceId, int64_t amount)
{
    // The amount is added to a running total, and operator[] starts a resource not seen before at
    // 0.
    const int64_t looted = m_looted[resourceId] += amount;
    const int64_t atStake = m_battleResources[resourceId];
    for (const Side side : {Mine, His})
    {
        const auto counter = GetCounter(resourceId, side);
        if (!counter)
            continue;
        // With 5000 at stake and 1200 taken, another 300 makes the own side show 1500 and the
        // other 3500.
        const int64_t shown = side == Mine ? looted : atStake - looted;
        counter->label->stopActionsByTag(ValueTag); // the boost's count would end on what was there before
        counter->label->setString(FormatGrouped(shown));
        if (counter->filling)
            ProgressbarItem::SetProgressBar(counter->filling, shown, atStake, true);
        Pulse(counter->icon);
    }
    if (resourceId > 0 && resourceId == m_eventResourceId)
    {
        m_currentTopEvent->setString(std::to_string(looted) + "/" + std::to_string(atStake));
        Pulse(m_nodeTopEventIcon.GetNode());
    }
    if (resourceId > 0 && resourceId == m_pseudoStarmoneyId)
        ShowPseudoStarmoneyDrop();
}

void BattleGuiParticipants::FlyLoot(int resourceId, const Vec2& from)
{
    constexpr int c_mostInFlight = 24;
    const auto counter = GetCounter(resourceId, Mine);
    // A resource without a counter can still fly to the event's icon. If it has neither, or its
    // goal is hidden, nothing is launched.
    const Node* goal = counter                           ? counter->icon
                       : resourceId == m_eventResourceId ? m_nodeTopEventIcon.GetNode()
                                                         : nullptr;
    // Pieces in flight are counted by their tag among the children. RemoveSelf at the end of each
    // flight frees the place again, which keeps heavy looting from filling the screen with
    // sprites.
    const auto isFlying = [](const RefPtr<Node>& child) { return child->tag() == FlyingLootTag; };
    if (!goal || !IsVisibleRecursive(goal) || std::ranges::count_if(children(), isFlying) >= c_mostInFlight)
        return;

    const float scale = GetResolutionScale();
    Sprite* piece = getResourceSprite(resourceId, ResourceSpriteSize::Small);
    piece->setScale(scale);
    piece->setPosition(toNode(from));
    addChild(piece, 0, FlyingLootTag);
    // The piece first scatters upwards, then heads for the goal. The goal's position is taken now,
    // so a counter that moves during the flight is not followed. The amounts are not touched here;
    // OnLoot changes them.
    piece->runAction(
        Sequence::create(Spawn::create(motion::ScaleBack(piece, 0.3f, 0.25f),
                                       easeOut(MoveBy::create(0.25f, Vec2(RandF(70), 50 + RandF(30)) * scale), 2)),
                         easeIn(MoveTo::create(0.55f, toNode(MiddleOnScreen(*goal))), 2), RemoveSelf::create()));
}

void BattleGuiParticipants::ShowPseudoStarmoneyDrop()
{
    // Cleared first, so that further loot of this resource doesn't start the animation again.
    m_pseudoStarmoneyId = -1;
    SFLI::FrameLoader::Instance().LoadFile("PseudoStarmoneyDrop.sfli");
    auto* drop = RSX::FlatPlayer::Create("rsx/anims/PseudoStarmoneyDrop.rsaf", "Drop");
    if (!drop)
        return;
    const float scale = GetResolutionScale();
    drop->setScale(scale);
    drop->setPosition(300 * scale, contentSize().height - 350 * scale);
    addChild(drop);
    drop->PlayCurrentAnimation(RSX::Player::Once, 0);
}

void BattleGuiParticipants::ShowBoostCompareProgress()
{
    const Battle::BattleData& data = m_battle->GetData();
    if (m_isReplay || !IsAgainstPlayer(data.type))
        return;
    const Battle::VisualBoost &mine = data.attackerVisualBoost, &his = data.defenderVisualBoost;
    LoggerDoLog(ILogger::Debug, "BattleGuiLayer::VisualBoost",
                "AttackerBoost{ Resource=%f, Power=%f}, DefenderBoost{ Resource=%f, Power=%f}", double(mine.resource),
                double(mine.power), double(his.resource), double(his.power));
    if (std::max({mine.resource, mine.power, his.resource, his.power}) <= 0.0001f)
        return;
    const RefPtr<BattleBoostProgress> comparison = BattleBoostProgress::create();
    if (!comparison)
        return;

    // Comes after the early returns, since without a comparison nothing would later replace these
    // unboosted amounts by the boosted ones that OnLoot has written.
    for (const auto& [resourceId, base] : data.baseResources)
        if (IsBasicResource(resourceId))
            if (const auto counter = GetCounter(resourceId, His))
                counter->label->setString(FormatGrouped(base));
    comparison->setPosition(0, 0);
    m_nodeForBoostVisual->addChild(comparison.get());
    comparison->SetData(mine, his, BattleDialogMode().GetVictimsCounter() < c_victimsWithoutOpening);
    // Closing before the icon has set off cancels the flight and corrects the labels at once.
    m_boostClosedConnection = comparison->GetCloseSignal().Connect([this] {
        unschedule(c_boostTimer);
        CorrectResourceLabels();
        m_boostClosedConnection.Disconnect();
    });
    // The captured RefPtr keeps the comparison alive until the timer fires, even if it has been
    // taken off the screen by then; FlyBoostIcon checks for that through its parent.
    scheduleOnce([this, comparison](float) { FlyBoostIcon(*comparison); }, comparison->GetProgressAnimTime(),
                 c_boostTimer);
}

void BattleGuiParticipants::FlyBoostIcon(BattleBoostProgress& comparison)
{
    const auto gold = GetCounter(c_resourceGold, His);
    // If the comparison has left the screen, or there is no gold counter or no icon, the function
    // returns with the close connection intact, so closing can still correct the labels.
    ResourceIconAnim* icon = comparison.parent() && gold ? ResourceIconAnim::create() : nullptr;
    if (!icon)
        return;
    // From here on the landing of the icon corrects the labels. With the close connection still in
    // place, the count would be started a second time.
    m_boostClosedConnection.Disconnect();
    icon->setPosition(toNode(comparison.GetIconWorldPos()));
    addChild(icon);
    m_iconLandedConnection = icon->GetResourceIconLandedConnection().Connect([this] { CorrectResourceLabels(); });
    icon->PlayThenRemove(comparison.GetWinnerState(), toNode(MiddleOnScreen(*gold->bar)));
}

void BattleGuiParticipants::CorrectResourceLabels()
{
    // The counts start one after another: the first at once, the second after 0.3 seconds, the
    // third after 0.6. An entry with a positive base uses up its turn even if it has no counter.
    float delay = 0;
    for (const auto& entry : m_battle->GetData().baseResources)
    {
        const int resourceId = entry.first, base = entry.second;
        // Also protects CreateBoostCompareActions, which divides by the base.
        if (base < 1)
            continue;
        // The resource is part of the timer's key, so that each count keeps a timer of its own.
        // The counter is captured by value because the local one is gone when the timer fires.
        if (const auto counter = GetCounter(resourceId, His); counter && IsBasicResource(resourceId))
            scheduleOnce([=, this](float) { CreateBoostCompareActions(*counter, resourceId, base); }, delay,
                         "BattleGuiLayer::CorrectResourceLabels" + std::to_string(resourceId));
        delay += 0.3f;
    }
}

void BattleGuiParticipants::CreateBoostCompareActions(const Counter& counter, int resourceId, int base)
{
    RunAlone(counter.icon, BoostAction("ResourcePanelTintAction"), TintTag);
    RunAlone(counter.filling, BoostAction("ResourcePanelTintAction"), TintTag);

    const int boosted = m_battleResources[resourceId];
    if (boosted != base && m_looted[resourceId] == 0) // with the first loot the label has the true amount
    {
        Action* count = After(0.2f, NumberUp::create(0.3f, base, boosted));
        // The count and the tint have different tags, so the second call doesn't stop the first.
        RunAlone(counter.label, count, ValueTag);
        RunAlone(counter.label, BoostAction("ResourceValueAction"), TintTag);
    }

    // Checked before the label is made: the label starts fully transparent and is removed at the
    // end of this clip, so without the clip it would have no use.
    Action* show = BoostAction("BonusTextAction");
    if (!show)
        return;
    // A base of 1000 boosted to 1125 gives 100 * 125 / 1000, shown as +12.5%. With equal amounts
    // the text is 0%, and the label doesn't count.
    Label* bonus = CreateBonusText(100 * float(boosted - base) / float(base));
    bonus->setAnchor({1, 0.5f});
    // The anchor is the middle of the right edge, so a longer text grows to the left, away from
    // the bar.
    bonus->setPosition(counter.bar->boundingBox().minX() - 6 * GetResolutionScale(), counter.bar->positionY());
    bonus->setOpacity(0);
    counter.row->addChild(bonus);
    bonus->runAction(Sequence::create(show, RemoveSelf::create()));
}

// Call it once, after InitWithBattle: hidden rows are left out, and the block's shift downwards
// adds to its current position. A null adapter leaves everything in place.
void BattleGuiParticipants::PrepareOrientationAdapter(GuiOrientationAdapter* adapter)
{
    if (!adapter)
        return;
    for (const Side side : {Mine, His})
    {
        const auto& block = side == Mine ? m_nodeTopLeft : m_nodeTopRight;
        block->setPositionY(block->positionY() - utils::screen::GetOffset().minSideInset / 2);

        std::vector<Node*> rows; // from the top
        for (const RefPtr<Node>& row : block->children())
            if (row->isVisible())
                rows.push_back(row.get());
        // The order of the children need not be that on the screen. KeepClear takes the first row
        // for the names and the previous one for the row above, so the highest has to come first.
        std::ranges::sort(rows, std::greater(), &Node::positionY);
        KeepClear(*adapter, rows, side == Mine ? Orientation::Left : Orientation::Right);
    }
}
