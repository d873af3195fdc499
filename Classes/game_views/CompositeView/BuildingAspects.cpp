/*
 * Keeps the views of buildings up to date with the game state. Some aspects turn a value into a
 * state number for ShowStateId or hand data to the view, and those that listen to a signal connect
 * in their constructor. Others add a node to the view, for an acceleration or for loot. A wall
 * must be in the shared set before its neighbours are updated, or they show no joint to it.
 */
#include "game_views/CompositeView/BuildingAspects.h"

#include "flat/RSXFlatPlayer.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingStateAspects.h"
#include "game_logic/village/HomeMapController.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/SpecialBuildingViews.h"
#include "game_views/effects/ViewEffects.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "utils/ResourceSprites.h"

namespace
{
constexpr int c_rowStep = 1000; // between the keys of two cells that are neighbours in y
} // namespace

// Registers the cell as x + 1000 * y, so a wall at (12, 7) becomes 7012. The keys stay distinct
// while x is from 0 to 999.
WallViewAspect::WallViewAspect(const GameObject& wall, std::shared_ptr<WallViewControllerBattleData> walls)
    : m_cell(int(wall.GetIsoPos().x) + c_rowStep * int(wall.GetIsoPos().y)),
      m_walls(std::move(walls))
{
    m_walls->insert(m_cell);
}

void WallViewAspect::Update()
{
    using enum WallStateAspect::Joint;
    // Each neighbour in the set adds its own flag: for the wall 7012, walls at 7011 and 8012 give
    // PreviousX | NextY.
    int joints = 0;
    for (const auto& [step, joint] :
         {std::pair(-c_rowStep, PreviousY), {-1, PreviousX}, {1, NextX}, {c_rowStep, NextY}})
        joints |= m_walls->contains(m_cell + step) ? joint : 0;
    ShowStateId(joints, "No view!");
}

ClanHouseAspect::ClanHouseAspect()
    : m_isOwn(true),
      m_connection(Alliance().GetClanChangedConnection().Connect([this] { Update(); }))
{
}

void ClanHouseAspect::Update()
{
    // Only the own house follows the clan, with empty texts when there is none; another one shows
    // the title and icon it already holds.
    if (m_isOwn)
    {
        const std::shared_ptr<ClanInfo> clan = gc()->GetGameInfo().GetClanInfo();
        m_title = clan ? clan->title : "";
        m_icon = clan ? clan->icon : "";
    }
    auto* clanHouseView = dynamic_cast<ClanHouseView*>(GetParent()->GetObjectView());
    if (QX_ASSERT(clanHouseView, "No view!"))
        clanHouseView->SetClanInfo(m_title, m_icon);
}

TrapHomeViewAspect::TrapHomeViewAspect(const GameObject& trap) : m_trap(trap)
{
    m_connection = Traps().GetTrapChargeChangedConnection().Connect([this](int serverId) {
        if (serverId <= 0 || serverId == m_trap.GetServerId()) // all, or this one
            Update();
    });
}

void TrapHomeViewAspect::Update()
{
    const bool isEmpty = Traps().GetTrapCharge(m_trap.GetServerId()) < 1;
    ShowStateId(isEmpty ? 1 : 0, "Not a trapView!");
}

ArsenalHomeViewAspect::ArsenalHomeViewAspect()
    : m_connection(Traps().GetAmountChangedConnection().Connect([this] { Update(); }))
{
}

void ArsenalHomeViewAspect::Update()
{
    const TrapManager& traps = Traps();
    // Multiplying by 10 compares with a tenth without dividing: of 100 slots, 9 used count as
    // nearly empty and 10 don't. Having no slots at all counts too.
    const bool isNearlyEmpty = traps.GetMaxSlots() == 0 || traps.GetUsedSlots() * 10 < traps.GetMaxSlots();
    ShowStateId(isNearlyEmpty ? 1 : 0, "Not a trapView!");
}

AccelerateAspect::AccelerateAspect(const GameObject& building) : m_building(building)
{
    m_connection = Home().GetOnAccelerateSignal().Connect([this](const GameObject* object) { OnAccelerate(object); });
}

void AccelerateAspect::OnAccelerate(const GameObject* object)
{
    constexpr const char* c_name = "AccelerateAnimationAspect";
    if (!QX_ASSERT(object, "Invalid object!") || object->GetServerId() != m_building.GetServerId())
        return;
    engine::Node* view = GetParent()->GetObjectView();
    // The name marks a running animation, so a repeated signal doesn't stack a second one. The
    // player removes itself at the end, and the next signal can start it again.
    if (!QX_ASSERT(view, "Invalid view!") || view->childByName(c_name))
        return;

    RSX::FlatPlayer* player = RSX::FlatPlayer::Create("rsx/anims/Acceleration.rsaf", "Symbol1");
    if (!player)
        return;
    player->setScale(object->GetIsoSize().width / 2);
    view->addChild(player, 0, c_name);
    player->PlayCurrentAnimation(RSX::Player::OnceThenRemove, 0);
}

BuildingLootViewController::BuildingLootViewController(const GameObject& object, Battle::IEvents& events)
{
    // The id is copied into the handler, which then needn't read the object when loot comes. Basic
    // resources get no popup here.
    m_connection = events.OnLoot().Connect([this, id = object.GetServerId()](const Battle::LootData& loot) {
        if (loot.objectId != id || IsBasicResource(loot.resourceType) || !GetParent()->GetObjectView())
            return;
        if (engine::Node* popup = CreateLootPopup(loot.resourceType, loot.amount))
            GetParent()->GetObjectView()->addChild(popup);
    });
}
