/*
 * Fills the info body for a building, for the reward cart and for a trap with its charge.
 * SetBuilding is the main path: it stores the building's ids through BeginBuilding, draws the
 * picture, then goes by class to SetEventBuilding, SetTrap or SetPlainBuilding, and last starts
 * the countdown of a building that expires. The bars come from BuildingStats, and text lines from
 * the attack data follow them. BeginBuilding has to run first, because the later steps read
 * m_objectId, m_level and m_serverId. A false result means that the window should not be shown.
 */
#include "common/utils/Assert.h"
#include "common/utils/Schedule.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/info/InfoDialogObject.h"
#include "dialogs/vorlaith/info/ObjectStats.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/battle/DemoReplayLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "game_views/OverlayView/OverlayText.h"
#include "schemas/buildings_generated.h"
#include "top_event/TopEventManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using namespace engine;
using Lib::Buildings::AttackData;
using Lib::Buildings::Class;
using Lib::Buildings::Level;
using utils::string::toString;
using Bar = InfoProgressbar::Type;

namespace
{
constexpr int c_mortar = 100; // its damage is that of a whole shot, and always hits an area
// In seconds. Up to and including this much time left, WatchExpiry writes the countdown with
// formatTimeHMS.
constexpr int64_t c_day = 86400;

std::string DescribeTarget(Lib::Buildings::TargetType target)
{
    using enum Lib::Buildings::TargetType;
    // None gives an empty text, Any has a text of its own, and the rest build their key from the
    // enum's name. Renaming a TargetType value therefore changes the key that is looked up.
    if (target == None)
        return "";
    return target == Any ? tr("T_BATTLE_TARGET_ANY") : tr("T_BATTLE_OBJECT_" + std::string(EnumNameTargetType(target)));
}

Node* CreateChargeBubble(int chargeId)
{
    // Charge ids start at 1, so 0 and negative ids mean an empty trap and get a caption instead of
    // an animation. Either branch can return null, which SetBuildingView checks for.
    if (chargeId < 1)
    {
        OverlayTextBase* caption = OverlayTextBase::CreateOverlay(false, "T_NO_CHARGE");
        if (caption)
            caption->Set5PartImage("babble_left_fill_center_fill_right.png", 10, 8);
        return caption;
    }
    // The animation is chosen by name: charge 3 plays "BubbleCharged3", so each new charge needs
    // its animation in this file.
    auto* bubble = RSX::FlatPlayer::Create("rsx/bullets/TrapCharges.rsaf", "BubbleCharged" + std::to_string(chargeId));
    if (bubble)
        bubble->PlayCurrentAnimation(RSX::Player::Looped, 0);
    return bubble;
}

/// A trap's range and damage, with what the charge adds as their gains. None for a charge that is unknown.
Stats AddCharge(Stats stats, int typeId, int chargeId)
{
    // The stats come in with next equal to current, and the charge's share is written into next,
    // so the bar draws it as a gain. Range is added to, and any other figure is multiplied: 40
    // damage with a charge attack of 1.5 gives next 60, shown as 40 and +20. The maximum is
    // changed in the same way, so that the bar keeps a comparable scale.
    const Lib::TrapLib& traps = *Lib::Loc::Get<Lib::TrapLib>();
    const Lib::TrapLib::Charges* charges = traps.GetChargesForBuilding(typeId);
    const Lib::TrapLib::Data* charge = charges && !charges->empty() ? traps.GetChargeType(chargeId) : nullptr;
    if (!charge)
        return {};
    for (InfoProgressbar::Stat& stat : stats)
    {
        const auto charged = [&](int64_t value) {
            return stat.type == Bar::Range ? value + charge->range : int64_t(float(value) * charge->attack);
        };
        stat.maximum = charged(stat.maximum);
        stat.next = charged(stat.current);
    }
    return stats;
}
} // namespace

// A level below 1 is raised to 1, so a building of level 0 is described by the figures of level 1.
void InfoDialogObject::BeginBuilding(int typeId, int level, int serverId)
{
    Begin(Subject::Building, typeId, std::max(level, 1));
    m_serverId = serverId;
}

bool InfoDialogObject::SetBuilding(const GameBuilding& building, CCBLayer* host)
{
    // Set before anything else, as WatchExpiry below may already close the host during this call.
    m_host = host;
    // The ids of another village mean other things at home.
    BeginBuilding(building.GetTypeId(), building.GetLevel(), IsAtHome(building) ? building.GetServerId() : -1);
    m_labelDescription->setString(TextFor("T_BUILDING_DESCRIPTION_", m_objectId));
    ShowButton(m_button_OnPlayDemo, Lib::Loc::Get<Lib::DemoReplayLib>()->GetDemoForBuilding(m_objectId) != nullptr);
    // A building without library data still counts as shown. It keeps its description and has
    // neither picture nor bars.
    const Lib::Buildings::Info* info = BuildingTable().GetBuildingInfo(m_objectId);
    if (!info || !info->type())
        return true;

    const Lib::Buildings::Type& type = *info->type();
    SetBuildingView(type.buildingClass() == Class::Trap);
    // The child count keeps a second filling of the same body from adding another button.
    if (type.buildingClass() == Class::Gift && m_nodeLootbox->childCount() == 0)
        LootboxButton::CreateInside(m_nodeLootbox.GetNode(), "giftBuilding");
    if (type.buildingClass() == Class::TopEvent)
    {
        // The body is filled before the expiry check, and the check stands first in the return, so
        // the countdown is set up even when filling has failed.
        const bool isFilled = SetEventBuilding();
        return WatchExpiry(TopEvent().GetEventBuildingExpireTimestamp()) && isFilled;
    }

    const Level* level = Lib::AtLevel(info->levels(), m_level);
    const bool isFilled = type.buildingClass() == Class::Trap ? SetTrap(type, level) : SetPlainBuilding(type, level);
    // A lifetime of 0 means that the building does not expire; WatchExpiry then gets 0 instead of
    // the time of construction. Otherwise the end is construction plus lifetime: built at 1000
    // with a lifetime of 600, it expires at 1600.
    const int lifetime = level ? level->lifetime() : 0;
    return WatchExpiry(lifetime ? building.GetBuildingInfo().GetConstructedTimestamp() + lifetime : 0) && isFilled;
}

/// Counts down to that time, unless it is 0. False when it is past.
bool InfoDialogObject::WatchExpiry(int64_t time)
{
    m_labelExpiration->setVisible(time > 0);
    // Returns true once the time is past, which ends the schedule. Exactly 0 seconds left is not
    // past yet: the label shows zero and the window stays open until the next negative reading.
    const auto update = [this, time](float) {
        using namespace utils::timeFormat;
        const int64_t left = gc()->GetTimeLeft(time);
        const std::string text = left <= c_day ? formatTimeHMS(std::max<int64_t>(left, 0)) : formatTime(left);
        m_labelExpiration->setString(tr("T_BUILDING_EXPIRES_IN", text));
        if (left < 0 && m_host)
            m_host->Close();
        return left < 0;
    };
    if (time <= 0)
        return true;
    // Run once by hand, so that the label has its text from the start and an expired building is
    // turned down before anything is scheduled.
    if (update(0))
        return false;
    ScheduleUntil(update, static_cast<Node*>(this), 1, 0, "building_info_expire");
    return true;
}

bool InfoDialogObject::SetEventBuilding()
{
    // Takes the nearest level that the table has, where other buildings need their exact level.
    const Level* level = BuildingTable().GetNearestBuildingLevel(m_objectId, m_level);
    if (!QX_ASSERT(level, "InfoDialogObject::SetBuilding: lib building not found type(%d), level(%d)", m_objectId,
                   m_level))
        return false;
    // Maximum and current are the same figure, so this bar stands full and has no gain.
    ShowBars({{Bar::Health, level->hitpoints(), level->hitpoints()}});
    return true;
}

bool InfoDialogObject::SetPlainBuilding(const Lib::Buildings::Type& type, const Level* level)
{
    if (!QX_ASSERT(level, "InfoDialogObject::SetBuilding: lib building not found type(%d), level(%d)", m_objectId,
                   m_level))
        return false;
    Stats stats = BuildingStats(m_objectId, m_level, false);
    // BuildingStats knows nothing of the mortar, so its attack bar is renamed here, before the
    // bars are made.
    for (InfoProgressbar::Stat& stat : stats)
        if (m_objectId == c_mortar && stat.type == Bar::Attack)
            stat.type = Bar::TotalDamage;
    ShowBars(stats);
    // BuildingStats drops health and attack bars whose maximum is 0, so an empty list means that
    // there is nothing to hit and nothing that hits.
    if (stats.empty())
        AddInfoLine(tr("T_INFO_NEVER_ATTACKED"), "");

    // A turret's attack data describes its shots. For other plain buildings the same data carries
    // a boost, which AddEffectLines reads.
    if (type.attack() && type.buildingClass() == Class::Turret)
        AddTurretLines(*type.attack(), *level);
    else if (type.attack())
        AddEffectLines(*type.attack());
    return true;
}

void InfoDialogObject::AddTurretLines(const AttackData& attack, const Level& level)
{
    AddInfoLine(tr("T_ATTACK_PARAM_FAVOR_GOAL"), DescribeTarget(attack.targetType()));
    AddInfoLine(tr("T_ATTACK_PARAM_ATTACK_TYPE"),
                DescribeAttackType(m_objectId == c_mortar || level.splashRadius() > 0));
    AddInfoLine(tr("T_ATTACK_PARAM_RANGE"), FormatDecimal(attack.range()));
}

/// What the building does for those around it.
void InfoDialogObject::AddEffectLines(const AttackData& attack)
{
    // The effect is read for level 1 whatever level the building has. Without an effect or its
    // boost, no line is added.
    const Lib::Buildings::AttackEffect* effect = Lib::AtLevel(attack.effects(), 1);
    const Lib::Boost* boost = effect ? BoostTable().GetBoost(effect->boostId()) : nullptr;
    if (!boost)
        return;
    AddInfoLine(tr("T_EFFECT_PARAM_RANGE"), FormatDecimal(effect->range()));
    // The modifier is a factor, written as its difference from 1 in percent: 1.25 becomes 25, and
    // 0.9 becomes -10.
    AddInfoLine(tr("T_ATTACK_PARAM_EFFECT"),
                FormatSigned((boost->modifierValue - 1) * 100) + "% " + TextFor("T_BOOST_", boost->templateId));
}

bool InfoDialogObject::SetTrap(const Lib::Buildings::Type& type, const Level* level)
{
    if (!QX_ASSERT(type.attack(), "InfoDialogObject::SetTrap: trap(%d) has no attack data", m_objectId) ||
        !QX_ASSERT(level, "InfoDialogObject::SetTrap: lib building not found type(%d), level(%d)", m_objectId, m_level))
        return false;

    const int charge = Traps().GetTrapCharge(m_serverId);
    const Stats stats = BuildingStats(m_objectId, m_level, false);
    // Only the player's own trap is greyed for want of a charge. Another player's trap keeps the
    // plain look, since its charge is not known here: its server id was replaced by -1.
    m_isGrey = charge < 1 && IsOwn();
    if (charge < 1)
        ShowBars(stats, m_isGrey ? InfoProgressbar::Look::IdleTrap : InfoProgressbar::Look::Plain);
    else
        ShowBars(AddCharge(stats, m_objectId, charge), InfoProgressbar::Look::Trap);

    AddInfoLine(tr("T_ATTACK_PARAM_TRAP_RANGE"), FormatDecimal(type.attack()->range()));
    AddInfoLine(tr("T_ATTACK_PARAM_FAVOR_GOAL"), DescribeTarget(type.attack()->targetType()));
    // A negative duration stands for no stun and gets no line, while 0 does get one.
    if (const float stun = BuildingTable().GetStunDurtion(m_objectId, m_level); stun >= 0)
        AddInfoLine(tr("T_ATTACK_PARAM_STUN_DURATION"), FormatDecimal(stun, 1));
    return true;
}

void InfoDialogObject::SetBuildingView(bool isTrap)
{
    GuiBuildingView* view = CompositeViewFactory::CreateForGUI(m_objectId, m_level, nullptr);
    view->PlaceInNode(m_nodeForPicture.GetNode(), m_level, GuiBuildingView::c_defaultBasePosY, 1.5f);
    // The charge bubble belongs to the player's own traps; for everything else the object stays
    // null and the bubble is skipped.
    const GameObjectView* object = isTrap && IsOwn() ? view->GetObjectView() : nullptr;
    if (Node* bubble = object ? CreateChargeBubble(Traps().GetTrapCharge(m_serverId)) : nullptr)
    {
        // The health bar's position is in the unscaled units of the view, so it is multiplied by
        // the view's scale before it is added to the view's position in the picture.
        bubble->setPosition(view->position() + object->GetHpBarPosition(m_level) * view->scaleY());
        m_nodeForPicture->addChild(bubble);
    }
}

void InfoDialogObject::OnPlayDemo()
{
    // The same lookup decides in SetBuilding whether the button is shown; it is repeated here
    // because the demo itself is not kept.
    const auto demo = Lib::Loc::Get<Lib::DemoReplayLib>()->GetDemoForBuilding(m_objectId);
    if (!demo)
        return;
    const bool started = Scenes().TryStartDemo(demo->id, std::make_shared<OpenInfoDialogAction>(m_serverId));
    QX_ASSERT(started, "Demo(%d) not found", demo->id);
}

bool InfoDialogObject::SetBundleRewardCart()
{
    // Closes the dialog and passes false on, for the cases in which there is no cart or nothing to
    // draw.
    const auto giveUp = [this] {
        Close();
        return false;
    };
    const std::vector<BuildingInfo> carts = Buildings().GetBuildingsOfClass(Class::RewardCart);
    if (!QX_ASSERT(!carts.empty(), "Reward cart info dialog is opened, but there is no reward cart on home map"))
        return giveUp();
    // The first cart stands for all of them, and its id is a real one because the carts are from
    // the home map.
    BeginBuilding(carts[0].GetTypeId(), carts[0].GetLevel(), carts[0].GetId());
    m_labelDescription->setString(tr("T_REWARD_CART_DESCRIPTION"));
    SetBuildingView(false);

    const auto contents = SaleBundles().GetRewardCartResources();
    // Without capacities the contents serve as capacities, so each resource is measured against
    // its own amount. With neither, the dialog closes.
    auto capacities = SaleBundleTable().GetRewardCartCapacityVector();
    if (!QX_ASSERT(capacities, "Dont show this dialog for permanently empty bundle reward cart"))
        capacities = contents;
    if (!QX_ASSERT(capacities, "Dont show this dialog for permanently empty bundle reward cart with no resources"))
        return giveUp();

    ResourceMap held;
    // Only resources are gathered. If an id comes twice, emplace keeps the first amount and
    // ignores the later one.
    for (const Gift& gift : contents ? *contents : std::vector<Gift>())
        if (gift.type == Lib::RewardType::Resource)
            held.emplace(gift.id, gift.amount);
    Stats stats;
    // The capacities decide which bars appear, so a resource that is held but has no capacity
    // entry is not shown.
    for (const Gift& room : *capacities)
    {
        const int64_t amount = utils::gift::GetResourceValue(held, room.id);
        // Star money that is held has no upper limit, so its own amount becomes the maximum: 500
        // held against a room of 200 shows a full bar of 500. With none held, the room's 200
        // remains the maximum.
        const bool isUnlimited = room.id == c_resourceStarMoney && held.contains(room.id);
        if (room.type == Lib::RewardType::Resource)
            stats.push_back({Bar::RewardCart, isUnlimited ? amount : room.amount, amount, 0, room.id});
    }
    ShowBars(stats);
    return true;
}
