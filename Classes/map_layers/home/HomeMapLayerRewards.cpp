/*
 * Shows the things a player can collect on the village map, and the portal. A tap on remains
 * passes from GetRemainsFromTouch through CheckCustomTouchEnd to one of the two farming methods,
 * which report it and let TakeRemains update the views and the map. The clover methods throw a
 * reward out of the building last collected from and wait for a tap on the node itself. Icons and
 * rewards are put in the effects layer, above no particular owner: each removes itself or is
 * removed by its tap.
 */
#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/TouchableSprite/TouchHandler.h"
#include "common/utils/Random.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/render/Sprite.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/village/HomeMapController.h"
#include "map_layers/home/HomeMapLayer.h"
#include "top_event/TopEventManager.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/StatManager.h"

using namespace engine;
using TouchablePlayer = TouchHandler<RSX::FlatPlayer>;

namespace
{
/// Throws a reward up out of a building, growing, and lets it fall beside it with a bounce.
void ThrowOut(Node& reward, const GameBuilding& building, float topScale, float endScale)
{
    // Two cells further along both axes: a building at (10, 10) drops its reward at (12, 12).
    const Vec2 ground = Isometry::PositionForIsoAt(building.GetIsoPos() + Vec2(2, 2));
    reward.setScale(0);
    // The reward rises 200 units in one second while growing from nothing to topScale, then falls
    // for another second. The change to endScale takes 0.75 seconds, so it is over before the fall
    // is.
    reward.runAction(Sequence::create(
        Spawn::create(easeOut(MoveBy::create(1, {0, 200}), 3), easeOut(ScaleTo::create(1, topScale), 3)),
        Spawn::create(easeBounceOut(easeIn(MoveTo::create(1, ground), 3)), ScaleTo::create(0.75f, endScale))));
}

Node* CreateClover(const std::string& name, const GameBuilding& building)
{
    // An empty name means the plain icon, which needs ThrowOut to move it. A named clover has its
    // own "Drop" clip and is not thrown.
    if (name.empty())
    {
        auto* icon = TouchHandler<Sprite>::Create(std::string("roll_icon.png"));
        ThrowOut(*icon, building, 1.5f, 0.85f);
        return icon;
    }
    // The frames are loaded before the animation that is set up from them. For the name "X" the
    // files are CloverX_pkm.sfli and CloverX.sfli.
    for (const char* ending : {"_pkm.sfli", ".sfli"})
        SFLI::FrameLoader::Instance().LoadFile("Clover" + name + ending);
    auto* player = TouchablePlayer::Create();
    if (player->InitWithAnimation("rsx/anims/CloverDrop" + name + ".rsaf", "Drop"))
        player->PlayCurrentAnimation(RSX::Player::Once, 0);
    return player;
}
} // namespace

// Remains

const HomeMapLayer::Remains* HomeMapLayer::GetRemainsFromTouch() const
{
    // Needs a touch in progress, since the pointer is dereferenced unchecked. The current zoom is
    // part of the lookup.
    const Vec2 cell = CellOf(*m_mapState.touch);
    return m_map->GetRemainsAtPos(int(cell.x), int(cell.y), scale());
}

bool HomeMapLayer::CheckCustomTouchEnd()
{
    // The remains are looked up again where the finger is lifted, so a touch that has slid off to
    // an empty cell collects nothing.
    const Remains* remains = m_mapState.touchKind == TouchKind::Custom ? GetRemainsFromTouch() : nullptr;
    if (!remains)
        return false;
    // The type is read before anything is farmed, because TakeRemains clears these remains from
    // the map. Every type other than Cemetery is treated as a daily gift.
    if (remains->type == Remains::Type::Cemetery)
        FarmRemains();
    else
        FarmTopEventDailyGifts();
    return true;
}

void HomeMapLayer::FarmRemains()
{
    SoundHelper::GetDension()->PlaySoundForce("sound/FarmResource2.mp3");
    // No answer is awaited; the remains leave the map within this same call.
    Home().RpcRemainsFarm();
    TakeRemains(Remains::Type::Cemetery, c_resourceFood);
}

void HomeMapLayer::FarmTopEventDailyGifts()
{
    SoundHelper::GetDension()->PlaySound("sound/ClickMetall.mp3");
    TopEvent().FarmEventVillageObjects();
    // Without an event resource, that is with an id of 0 or less, the gifts fade out and no icon
    // rises.
    TakeRemains(Remains::Type::DailyGift, TopEvent().GetEventResourceId());
}

/// Fades out all remains of this type. A resource rises out of each, if its id is above 0.
void HomeMapLayer::TakeRemains(Remains::Type type, int resourceId)
{
    // The predicate also starts the fade. The list forgets each view at once, while the node stays
    // in the scene for another 0.3 seconds and then removes itself.
    std::erase_if(m_remainsViews, [&](Node* view) {
        if (view->tag() == int(type))
            view->runAction(Sequence::create(FadeOut::create(0.3f), RemoveSelf::create()));
        return view->tag() == int(type);
    });
    // Has to run before ClearRemains, as cells and amounts are read from the map. Adding 0.5 gives
    // the middle of the cell: remains at (7, 4) send their icon up from (7.5, 4.5).
    for (const Remains& remains : m_map->GetRemains())
        if (remains.type == type && resourceId > 0)
            SpawnFarmedResource(resourceId, remains.amount,
                                Isometry::PositionForIsoAt({remains.x + 0.5f, remains.y + 0.5f}));
    m_map->ClearRemains(type);
    // Follows the clearing, so that the cells and then the bounds are worked out without the
    // remains just taken.
    m_map->RecalculateCells();
    GenerateBounds();
}

void HomeMapLayer::SpawnFarmedResource(int resourceId, int amount, const Vec2& position)
{
    Sprite* icon = getResourceSprite(resourceId, ResourceSpriteSize::Medium);
    // An amount of 0 shows the bare icon without a number.
    if (amount != 0)
    {
        Label* label = Label::createWithTTF("+" + FormatGrouped(amount), c_labelFont, 20);
        label->setPosition(icon->contentSize().width / 2, 0);
        icon->addChild(label);
    }
    icon->setAnchor({0.5f, 0});
    icon->setPosition(position);
    // Lets the label fade together with its icon.
    icon->setCascadeOpacity(true);
    icon->setOpacity(0);
    GetLayer(MapZOrder::Effects)->addChild(icon);
    // The random delay keeps several icons from rising in step. Each is invisible again 0.15
    // seconds before its climb of 1.5 seconds ends.
    icon->runAction(Sequence::create(Delay::create(RandF()), FadeIn::create(0.15f),
                                     Spawn::create(MoveBy::create(1.5f, {0, 100}), FadeOut::create(1.35f)),
                                     RemoveSelf::create()));
}

// Clovers

const GameBuilding* HomeMapLayer::GetLastFarmedBuilding() const
{
    // May be null; both clover methods then show nothing.
    return m_map->GetBuildingByServerId(gc()->GetLastFarmedBuildingId());
}

void HomeMapLayer::RunNewbieCloverAnimation()
{
    SFLI::FrameLoader::Instance().LoadFile("chest_anim_pkm.sfli");
    const GameBuilding* building = GetLastFarmedBuilding();
    auto* key = TouchablePlayer::Create();
    // The key has no parent yet, so leaving here puts nothing on the map.
    if (!building || !key->InitWithAnimation("rsx/chests/GoldenKey.rsaf", "ChestKeyAnim2"))
        return;

    key->setPosition(Isometry::PositionForIsoAt(building->GetIsoPos()));
    GetLayer(MapZOrder::Effects)->addChild(key);
    key->PlayCurrentAnimation(RSX::Player::Looped, 0);
    ThrowOut(*key, *building, 2.5f, 1.5f);
    key->GetClickedSignal().Connect([this, key] {
        CleanTempObjects();
        key->removeFromParent();
        Sl::Get<GuiSignals>()->m_goldenKey.Call();
    });
}

void HomeMapLayer::RunEventCloverAnimation(std::function<void()> onTap, const std::string& cloverName)
{
    const GameBuilding* building = GetLastFarmedBuilding();
    if (!building)
        return;
    Node* clover = CreateClover(cloverName, *building);
    clover->setPosition(Isometry::PositionForIsoAt(building->GetIsoPos()));
    GetLayer(MapZOrder::Effects)->addChild(clover);
    gc()->GetStatManager()->Event("clover.bonus.show", {{"asset", cloverName}});

    // Captures copies of the callback and the name, since the tap comes long after this method has
    // returned. The cast throws for a node that is no ITouchHandler, so whatever CreateClover
    // returns must be a TouchHandler.
    dynamic_cast<ITouchHandler&>(*clover).GetClickedSignal().Connect([=, this] {
        gc()->GetStatManager()->Event("clover.bonus.farm", {{"asset", cloverName}});
        CleanTempObjects();
        clover->removeFromParent();
        if (onTap)
            onTap();
    });
}

// The portal

void HomeMapLayer::OpenPortal(const Vec2& cell)
{
    using enum ViewNode::MapLayerOrder;
    // One clip is sorted among the objects and the other beneath them. If one can't be created,
    // the other still plays.
    for (const auto& [clip, order] : {std::pair{"AnimPortal", Objects}, {"AnimGround", Underlay}})
    {
        RSX::FlatPlayer* player = RSX::FlatPlayer::Create("rsx/anims/BundlePortal.rsaf", clip);
        if (!player)
            continue;
        PlaceObject_v2(player, cell, {}, order);
        GetLayer(MapZOrder::Objects)->addChild(player);
        player->PlayCurrentAnimation(RSX::Player::OnceThenRemove, 0);
    }
    // An open dialog keeps the portal silent, though the animation plays all the same.
    if (!Dialogs().GetCurrentDialog())
        SoundHelper::GetDension()->PlaySound("sound/Dialog/TavernDialog/portal_open.mp3");
}

void HomeMapLayer::LookAtPortal()
{
    // Place and zoom come from the sale bundle table, whereas OpenPortal is told its cell by the
    // caller.
    const Lib::SaleBundleLib& lib = SaleBundleTable();
    LookAtIsoAndZoomAction(lib.GetPortalRect().center(), ScaleOfZoom(lib.GetPortalZoom()), 0.5f);
}
