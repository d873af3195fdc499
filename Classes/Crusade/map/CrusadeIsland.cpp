/*
 * Runs one island of the crusade's map, whatever its kind. A Set method fills it in: each calls
 * Init first, which stores type, id and lock, and then adds caption, prizes and callback as the
 * kind needs. Later the map calls OnMoveOrScale, which picks how much of the menu shows and rests
 * or hides animations, and Unlock, which opens the island. A press ends in OnAttack, which acts by
 * kind. While the tutorial still needs the island, OnTutor listens for its signals and counts down
 * until it can disconnect.
 */
#include "Crusade/map/CrusadeIsland.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/map/CrusadeIslandInfoDialog.h"
#include "Crusade/map/CrusadeMapLayer.h"
#include "Crusade/windows/CrusadeShopDialog.h"
#include "Crusade/windows/CrusadeTourneyDialog.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/scene/Director.h"
#include "flat/RSXFlatPlayerRemapped.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/NumberFormat.h"

using Crusade::IslandType;
using engine::Node;
using engine::Rect;
using engine::Vec2;
using utils::GetResolutionScale;

namespace
{
constexpr float c_fadeTime = 0.2f;

// Scales of the map, for a resolution scale of 1. Between two limits things stay as they are.
constexpr float c_fullMenuFrom = 0.85f;
constexpr float c_smallMenuBelow = 0.8f;
constexpr float c_starsOnlyBelow = 0.45f;
constexpr float c_playFrom = 0.7f;
constexpr float c_restBelow = 0.5f;
constexpr float c_smallestBubble = 0.35f;
constexpr float c_menuMargin = 80; // to the edges of the screen
constexpr float c_smallestStars = 0.6f;

const Lib::CrusadeLib::CrusadeMap& MapRules(int mapId)
{
    return CrusadeTable().GetMap(mapId);
}

Rect Screen()
{
    return {Vec2(), engine::Director::instance().visibleSize()};
}

// Fades a node out and then hides it. A hidden node has nothing to fade and is left as it is.
void Hide(Node* node)
{
    node->stopAllActions();
    if (node->isVisible())
        node->runAction(engine::Sequence::create(engine::FadeOut::create(c_fadeTime), engine::Hide::create()));
}

void Show(Node* node)
{
    // Must come first: a fade-out still running would end by hiding the node again.
    node->stopAllActions();
    // Only a hidden node starts from nothing; one caught halfway through fading goes on from the
    // opacity it has.
    if (!node->isVisible())
        node->setOpacity(0);
    node->setVisible(true);
    node->runAction(engine::FadeIn::create(c_fadeTime));
}
} // namespace

CrusadeIsland* CrusadeIsland::CreateIsland()
{
    return Dialogs().CreatePart<CrusadeIsland>("Dialogs/Crusade/IslandMenu.rsa", "IslandMenu");
}

void CrusadeIsland::OnLoaded()
{
    // Measured before anything is moved: how far the row of prizes lies from the bottom node.
    // MoveButtonUp puts the button at this height.
    m_rowOffset = m_stateNodeResources->position() - m_nodeBot->position();
}

// The kinds

void CrusadeIsland::Init(IslandType type, int id, bool locked, int index, CrusadeMapLayer& layer)
{
    m_islandType = type;
    m_islandId = id;
    m_unlocked = !locked;
    const bool isBattle = type == IslandType::Map;
    // Runs before the rest of each Set method, because ShowMapInfo, GetRewardsAfter and others
    // read the type and id stored here. Kinds other than battles start with no stars, name, level
    // or prizes.
    m_nodeMapStars->setVisible(isBattle);
    m_stateNodeStarsCount->setVisible(false);
    if (!isBattle)
    {
        m_labelIslandName->setString("");
        m_labelTHLevel->SetText("");
        SetResources({});
    }
    CreateAnims(index, layer);
    if (!locked)
        return;
    // Set directly, without a fade. Unlock later leads through OnMoveOrScale to SetMenuState,
    // which sees that the state differs and fades the parts in.
    m_menuState = MenuVisibilityState::Hidden;
    for (Node* part : {m_nodeTop.GetNode(), m_nodeBot.GetNode(), static_cast<Node*>(m_stateNodeResources.GetNode())})
        part->setVisible(false);
}

void CrusadeIsland::SetMap(bool locked, int mapId, int index, MapFortType fort, CrusadeMapLayer& layer)
{
    m_fortType = fort;
    m_starsAmount = Voyage().GetStars(mapId);
    Init(IslandType::Map, mapId, locked, index, layer);
    // Needs the id from Init to look up the prizes. It may run for a locked island too, since the
    // nodes around stay hidden.
    ShowStarsAmount(m_starsAmount);
    SetButtonCb(layer);
    // A locked island keeps its name and level to itself until Unlock calls this.
    if (!locked)
        ShowMapInfo();
    if (index == 0 && !Crusade::IsTutorStepCompleted(Crusade::MapIntro))
        AwaitTutor();
}

void CrusadeIsland::ShowMapInfo()
{
    const Lib::CrusadeLib::CrusadeMap& map = MapRules(m_islandId);
    m_labelIslandName->setString(map.GetCaption());
    m_labelTHLevel->SetText(FormatLevel(map.townhallLevel));
    SetCaption("T_CRUSADE_ATTACK");
    // With three stars nothing is left to win, so the button goes.
    ShowButton(m_button_OnAttack, m_starsAmount < 3);
}

void CrusadeIsland::SetShop(bool locked, const Lib::CrusadeLib::ShopLot& offer, int index, CrusadeMapLayer& layer)
{
    Voyage().SetShopLocked(locked);
    Init(IslandType::Shop, offer.id, locked, index, layer);
    MoveButtonUp();
    SetCaption("T_TO_CRUSADE_SHOP");
    SetButtonCb(layer);
    // Both the shop and the player's state can change what is free, so either signal refreshes the
    // lot.
    m_shopConnection = Voyage().GetShopSignal().Connect([this] { ShowFreeLot(); });
    m_stateConnection = Voyage().GetStateConnection().Connect([this] { ShowFreeLot(); });
}

void CrusadeIsland::SetTavern(bool locked, CrusadeMapLayer& layer)
{
    Init(IslandType::Tavern, 0, locked, 0, layer);
    MoveButtonUp();
    SetCaption("T_TO_CRUSADE_TAVERN");
    SetButtonCb(layer);
}

void CrusadeIsland::SetTotem(bool locked, const Lib::CrusadeLib::EnergyPoint& point, int index, CrusadeMapLayer& layer)
{
    Init(IslandType::Totem, point.id, locked, index, layer);
    // Init has already cleared the prizes, so a totem that was taken shows neither prizes nor
    // button.
    if (Voyage().IsEnergyCollected(point.id))
        return ShowButton(m_button_OnAttack, false);
    SetResources(point.rewards);
    SetCaption("T_COLLECT_TOTEM");
    SetButtonCb(layer);
}

void CrusadeIsland::SetSkelet(bool locked, const Lib::CrusadeLib::RewardChest& chest, int index, CrusadeMapLayer& layer)
{
    Init(IslandType::Skelet, chest.id, locked, index, layer);
    MoveButtonUp();
    SetCaption("T_COLLECT_SKELET");
    // The first chest may wait for two steps and then calls AwaitTutor twice; OnTutor needs as
    // many signals before it disconnects. No callback is set for chests, as their branch in
    // OnAttack doesn't use one.
    if (index == 0 && !Crusade::IsTutorStepCompleted(Crusade::ToSkelet))
        AwaitTutor();
    if (!Crusade::IsTutorStepCompleted(Crusade::MapIntro))
        AwaitTutor();
    const int stars = Voyage().GetAllStars();
    // A chest opens once, and its stars are a threshold over all islands: with 12 needed, 11 stars
    // show "11/12" and no button, while 12 show the button.
    const bool isReady = !Voyage().IsRewardCollected(chest.id) && stars >= chest.stars;
    ShowButton(m_button_OnAttack, isReady);
    if (isReady || Voyage().IsRewardCollected(chest.id))
        return;
    m_stateNodeStarsCount->setVisible(true);
    m_stateNodeStarsCount->SetState(0);
    UpdateLabel(m_labelUnlockStars, std::to_string(stars) + "/" + std::to_string(chest.stars));
    m_layoutStartsUnlock->UpdateLayout();
}

void CrusadeIsland::SetCave(bool locked, CrusadeMapLayer& layer)
{
    Init(IslandType::Cave, 0, locked, 0, layer);
    MoveButtonUp();
    SetCaption("T_CRUSADE_ATTACK_CAVE");
    SetButtonCb(layer);
}

void CrusadeIsland::SetLightHouse(CrusadeMapLayer& layer)
{
    Init(IslandType::LightHouse, 0, false, 0, layer);
    MoveButtonUp();
    SetCaption("T_HOME");
    SetButtonCb(layer);
    // Until the introduction to the map is completed the way home is closed; OnTutor brings the
    // button back on RewardsAdviserDone.
    if (Crusade::IsTutorStepCompleted(Crusade::MapIntro))
        return;
    ShowButton(m_button_OnAttack, false);
    AwaitTutor();
}

// Tells which kinds can bar the way at all; IsNextLocked tells whether this one does so now.
bool CrusadeIsland::IsLocker() const
{
    return m_islandType == IslandType::Map || m_islandType == IslandType::Totem;
}

bool CrusadeIsland::IsNextLocked() const
{
    // A single star on a battle island is enough to open the way, and so is collecting a totem.
    // The other kinds never bar it.
    return m_islandType == IslandType::Map     ? m_starsAmount == 0
           : m_islandType == IslandType::Totem ? !Voyage().IsEnergyCollected(m_islandId)
                                               : false;
}

void CrusadeIsland::Unlock()
{
    if (m_islandType == IslandType::LightHouse)
        return;
    // Set before the calls below, since OnMoveOrScale leaves the menu of a locked island alone.
    // Calling Unlock again skips this block but still starts the path's animation.
    if (!std::exchange(m_unlocked, true))
    {
        if (m_islandType == IslandType::Map)
            ShowMapInfo();
        if (m_islandType == IslandType::Shop)
            Voyage().SetShopLocked(false);
        OnMoveOrScale();
    }
    if (m_pathAnim)
        m_pathAnim->PlayCurrentAnimation(RSX::Player::Looped, 0);
}

// Stars and what can still be won

void CrusadeIsland::ShowStarsAmount(int stars)
{
    // Each star has an empty and a filled picture, of which one shows: two stars fill the first
    // two and leave the third empty.
    for (int star = 1; star <= 3; ++star)
    {
        SetElementVisible("m_spriteStar" + std::to_string(star), star > stars);
        SetElementVisible("m_spriteFilledStar" + std::to_string(star), star <= stars);
    }
    SetResources(GetRewardsAfter(stars));
}

// Collects the prizes for the stars still missing: one star leaves those of the third and second,
// three stars leave none.
std::vector<Gift> CrusadeIsland::GetRewardsAfter(int stars) const
{
    const Lib::CrusadeLib::CrusadeMap& map = MapRules(m_islandId);
    std::vector<Gift> rewards;
    if (stars <= 2)
        rewards = map.reward3;
    if (stars < 2)
        AddGifts(rewards, map.reward2);
    if (stars < 1)
        AddGifts(rewards, map.reward1);
    return rewards;
}

void CrusadeIsland::SetResources(std::vector<Gift> gifts)
{
    // Sorting comes before the cut to four items: it may remove a gift, and it decides which ones
    // are dropped when there are too many.
    Crusade::SortReward(gifts);
    const std::array items = GetResourceItems();
    const size_t count = std::min(gifts.size(), items.size());
    // The state is the number of items, from 0 to 4.
    m_stateNodeResources->SetState(int(count));
    for (size_t i = 0; i < count; ++i)
        items[i]->SetResource(gifts[i].id, gifts[i].amount);
}

std::array<CrusadeIslandResourceItem*, 4> CrusadeIsland::GetResourceItems() const
{
    return {m_resourceItem1.GetNode(), m_resourceItem2.GetNode(), m_resourceItem3.GetNode(), m_resourceItem4.GetNode()};
}

// The button

void CrusadeIsland::SetButtonCb(CrusadeMapLayer& layer)
{
    // The layer is held by reference, so it must outlive the button. Each kind whose branch in
    // OnAttack calls m_buttonCb needs this set first.
    m_buttonCb = [this, &layer] { layer.OnIslandButton(this); };
}

void CrusadeIsland::SetCaption(const char* key)
{
    m_labelAttack->SetText(tr(key));
}

/// To where others show what can be won.
void CrusadeIsland::MoveButtonUp()
{
    m_button_OnAttack->setPositionY(m_rowOffset.y);
}

void CrusadeIsland::OnAttack()
{
    // The cave's checks stand before everything else, so that a refused press changes nothing on
    // the button and a blink goes on.
    const int portalMap = Voyage().GetNextPortalMap();
    if (m_islandType == IslandType::Cave)
    {
        if (!gc()->GetGameInfo().IsInClan())
            return gc()->AddNotification(tr("CRUSADE_PORTAL_NO_CLAN"));
        // Without a next battle the crusade's state is reset instead of opening a map with id 0.
        if (!QX_ASSERT(portalMap > 0, "Portal map is not inited"))
            return Voyage().Reset();
    }
    StopButtonBlink();
    switch (m_islandType)
    {
    case IslandType::Map:
        utils::sound::PlayOpenSound();
        // Battle, cave and lighthouse leave the scene, so the layer hears of the press only if
        // Sail succeeds. Shop and tavern open a dialog over the map and tell it afterwards, a
        // totem tells it before the energy is taken.
        return Sail([id = m_islandId] { return Scenes().OpenCrusadeVisitMap(id, true, true); });
    case IslandType::Cave:
        return Sail([portalMap] { return Scenes().OpenCrusadeVisitMap(portalMap, true, true); });
    case IslandType::LightHouse:
        return Sail([] { return Scenes().CrusadeToHome(nullptr); });
    case IslandType::Shop:
        CrusadeShopDialog::Show();
        return m_buttonCb();
    case IslandType::Tavern:
        CrusadeTourneyDialog::Show();
        return m_buttonCb();
    case IslandType::Totem:
        m_buttonCb();
        return FarmEnergy();
    case IslandType::Skelet:
        return FarmReward();
    }
}

/// Leaves the map. The button stays for another try when the way is refused.
void CrusadeIsland::Sail(const std::function<bool()>& leave)
{
    if (!leave())
        return;
    m_buttonCb();
    // Keeps a second press from leaving twice while the scene changes.
    m_button_OnAttack->setEnabled(false);
    renderGrey(m_labelAttack.GetNode(), true);
}

void CrusadeIsland::StartButtonBlink()
{
    // A button that can't be pressed must not draw the eye, so calling this for one does nothing.
    if (m_button_OnAttack->isVisible() && m_button_OnAttack->isEnabled())
        Crusade::SetBlinking(m_button_OnAttack.GetNode());
}

void CrusadeIsland::StopButtonBlink()
{
    Crusade::SetUnblinking(m_button_OnAttack.GetNode());
}

bool CrusadeIsland::IsButtonEnabled() const
{
    // The lock has to be asked as well: Init hides the nodes around the button of a locked island
    // but not the button itself.
    return m_unlocked && m_button_OnAttack->isVisible() && m_button_OnAttack->isEnabled();
}

// Place and zoom

void CrusadeIsland::setPosition(float x, float y)
{
    CCBNode::setPosition(x, y);
    // The island's picture and background are nodes of their own and have to follow by hand. They
    // may not exist yet, hence the check.
    for (Node* node : {m_islandNode, m_bgNode})
        if (node)
            node->setPosition(x, y);
}

Vec2 CrusadeIsland::GetAnchorage() const
{
    // The island's animation says where its anchorage lies; without one the position itself
    // serves.
    return position() + (m_islandAnim ? m_islandAnim->GetAimOffset() : Vec2());
}

void CrusadeIsland::SetMenuState(MenuVisibilityState state)
{
    // OnMoveOrScale asks for a state at every move, so without this check the fades would start
    // over each time.
    if (std::exchange(m_menuState, state) == state)
        return;
    // Init hides the top node of a locked island, and nothing else brings it back.
    m_nodeTop->setVisible(true);
    // Only the full menu has button, name and level; the prizes go only in StarsOnly. Hidden
    // belongs to Init and mustn't be passed here, as it would fade the prizes in.
    const auto show = state == MenuVisibilityState::Full ? Show : Hide;
    for (Node* part : {m_nodeBot.GetNode(), static_cast<Node*>(m_labelIslandName.GetNode()),
                       static_cast<Node*>(m_labelTHLevel.GetNode())})
        show(part);
    (state == MenuVisibilityState::StarsOnly ? Hide : Show)(m_stateNodeResources.GetNode());
}

void CrusadeIsland::OnMoveOrScale()
{
    if (!parent())
        return;
    const float resolution = GetResolutionScale();
    const float mapScale = parent()->nodeToWorld().a;
    // Taking the resolution out makes the limits hold on all screens: a map scale of 1.5 at a
    // resolution scale of 2 counts as 0.75.
    const float scale = mapScale * scaleX() / resolution;
    // Comes before the check of the lock, since the bubble of a locked chest can be seen too.
    if (m_bubble)
        ScaleBubble(mapScale);
    if (!m_unlocked)
        return;

    using enum MenuVisibilityState;
    const Vec2 place = parent()->toWorld(position());
    const float margin = c_menuMargin * resolution;
    const Rect screen = Screen();
    // An island near the edge of the screen shows its stars alone, however large it is.
    const bool isInMiddle = Rect(margin, margin, screen.width - 2 * margin, screen.height - 2 * margin).contains(place);
    // In the middle, a scale of 0.4 shows the stars, 0.7 the prizes too and 0.9 everything. The
    // gap from 0.8 to 0.85 keeps the present state, so a small zoom to and fro doesn't make the
    // menu flicker.
    if (!isInMiddle || scale < c_starsOnlyBelow)
        SetMenuState(StarsOnly);
    else if (scale > c_fullMenuFrom)
        SetMenuState(Full);
    else if (scale < c_smallMenuBelow)
        SetMenuState(StarsAndResources);
    // Keeps the stars readable from afar: at a scale of 0.4 they grow by 1.5, so they look as they
    // do at 0.6. From there on they grow with the map.
    m_nodeTop->setScale(std::max(1.0f, c_smallestStars / scale));
    RestPlayers(scale);
    HidePlayersOffScreen(mapScale * scaleX());
}

/// From far away the sea rests.
void CrusadeIsland::RestPlayers(float scale)
{
    const bool rests = scale < c_restBelow;
    // Between 0.5 and 0.7 the players go on as they are, playing or resting.
    if (!rests && scale <= c_playFrom)
        return;
    for (RSX::FlatPlayer* player : {m_islandBgAnim, m_islandAnim, m_frontAnim, m_buildingAnim})
    {
        if (!player)
            continue;
        if (!rests)
            player->ResumeAnimation();
        else if (player != m_buildingAnim || player->IsLooped()) // what happens once goes on
            player->PauseAnimation();
    }
    if (m_pathAnim)
        m_pathAnim->SetSubclipsMapEnabled(rests);
}

void CrusadeIsland::HidePlayersOffScreen(float scale)
{
    const Vec2 place = parent()->toWorld(position());
    // An animation is drawn only where its box meets the screen. With the island at (500, 300), an
    // anchor of (200, 100), a size of 400 by 200 and a scale of 0.5, the box starts at (400, 250)
    // and measures 200 by 100.
    for (RSX::FlatPlayer* player : {m_islandBgAnim, m_islandAnim, m_frontAnim, m_buildingAnim, GetPath()})
    {
        if (!player)
            continue;
        const bool isAwaited = player == m_buildingAnim && !player->IsLooped(); // its markers come with its drawing
        player->setVisible(isAwaited || Screen().intersects(
                                            {place - player->anchorInPoints() * scale, player->contentSize() * scale}));
    }
}

RSX::FlatPlayer* CrusadeIsland::GetPath() const
{
    return m_pathAnim;
}

// The scroll

void CrusadeIsland::ShowScrollBubble(Node& above)
{
    // Shown only on an island with a building animation. The island's own animation must exist as
    // well, as it gives the place.
    RSX::FlatPlayer* bubble = m_buildingAnim ? RSX::FlatPlayer::Create("rsx/Crusade/TutorAnim.rsaf") : nullptr;
    if (!bubble)
        return;
    if (m_bubble)
        m_bubble->removeFromParent();
    m_bubble = bubble;
    above.addChild(bubble, 1);
    // Uses the island's own coordinates, so the node above must share the space of the island's
    // parent.
    bubble->setPosition(position() + m_islandAnim->GetHpBarPos() * scaleY());
    UpdateScrollBubble();
    // Gives the new bubble its size at once, without waiting for the next move of the map.
    OnMoveOrScale();
}

void CrusadeIsland::UpdateScrollBubble()
{
    if (!m_bubble)
        return;
    const bool isAnnounced = Crusade::IsTutorStepCompleted(Crusade::MapIntro);
    // Until the introduction is completed the bubble is there but invisible, which also keeps
    // IsTouchInBubble false. OnTutor makes it appear.
    m_bubble->setOpacity(isAnnounced ? 255 : 0);
    if (!isAnnounced)
        return;
    // Three cases in order: locked or short of stars, ready to collect, and what remains, a chest
    // already taken. Only the ready one loops.
    if (!m_unlocked || m_stateNodeStarsCount->isVisible())
        m_bubble->PlayAnimation("SkeletScrollOpened", RSX::Player::Once, 0);
    else if (m_button_OnAttack->isVisible() && m_button_OnAttack->isEnabled())
        m_bubble->PlayAnimation("SkeletScrollReady", RSX::Player::Looped, 0);
    else
        m_bubble->PlayAnimation("SkeletScrollClosed", RSX::Player::Once, 0);
}

/// It keeps its size on the screen until the map is very small.
void CrusadeIsland::ScaleBubble(float mapScale)
{
    // The bubble undoes the map's scale down to 0.35. For a resolution scale of 1, a map at 0.5
    // gives 2, so it shows at full size; a map at 0.2 gives about 2.86, so it shows at about 0.57.
    const float scale = GetResolutionScale() / std::max(mapScale, c_smallestBubble * GetResolutionScale());
    const float shown = mapScale * scale;
    const Vec2 place = m_bubble->parent()->toWorld(m_bubble->position());
    m_bubble->setVisible(
        Screen().intersects({place - m_bubble->anchorInPoints() * shown, m_bubble->contentSize() * shown}));
    // The scale of a bubble off the screen can wait, as this runs again when the map moves.
    if (m_bubble->isVisible())
        m_bubble->setScale(scale);
}

bool CrusadeIsland::IsTouchInBubble(const engine::Touch* touch) const
{
    return m_bubble && m_bubble->isVisible() && m_bubble->opacity() > 128 && IsTouchInBB(touch, m_bubble);
}

bool CrusadeIsland::OnBubble()
{
    // The dialog may outlast the map, so the callback keeps the island alive and acts only while
    // it is still in a running scene.
    const auto collect = [kept = engine::RefPtr<CrusadeIsland>(this)] {
        if (kept->isRunning())
            kept->OnAttack();
    };
    return CrusadeIslandInfoDialog::Show(m_islandId, !m_unlocked, collect) != nullptr;
}

// The tutorial

void CrusadeIsland::AwaitTutor()
{
    // Counts the steps waited for but connects once, or each signal would be handled twice.
    if (m_tutorWaitCount++ == 0)
        m_tutorConnection =
            Voyage().GetCrusadeTutorConnection().Connect(std::bind_front(&CrusadeIsland::OnTutor, this));
}

void CrusadeIsland::OnTutor(CrusadeTutorAction action)
{
    using enum CrusadeTutorAction;
    // The scrolls appear one after another by id: id 1 after 2.8 seconds, id 2 after 3.1.
    if (action == ZoomToRewards && m_bubble)
        scheduleOnce(
            [this](float) {
                m_bubble->setOpacity(255);
                m_bubble->PlayAnimation("SkeletApperBubble", RSX::Player::Once, 0);
            },
            float(m_islandId) * 0.3f + 2.5f, "tutor_scroll");
    // Only these two signals use up a wait; all others leave the count alone.
    if (action != SelectSkeleton && action != RewardsAdviserDone)
        return;

    if (action == RewardsAdviserDone && m_islandType == IslandType::LightHouse)
        ShowButton(m_button_OnAttack, true);
    // The introduction has to count as completed by now, or UpdateScrollBubble would make the
    // bubble invisible again.
    if (action == RewardsAdviserDone && m_islandType == IslandType::Skelet)
        UpdateScrollBubble();
    // SelectSkeleton points at the chests, RewardsAdviserDone at the battles. StartButtonBlink
    // passes over islands whose button can't be pressed.
    if (m_islandType == (action == SelectSkeleton ? IslandType::Skelet : IslandType::Map))
        StartButtonBlink();
    // Each of the two signals takes off one wait: an island that waits twice stays connected after
    // the first and leaves at the second. Disconnecting is the last step, since this runs inside
    // the signal's own call.
    if (--m_tutorWaitCount <= 0)
        m_tutorConnection.Disconnect();
}
