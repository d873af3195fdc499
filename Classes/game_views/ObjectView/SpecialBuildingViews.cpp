/*
 * Chooses the picture of buildings whose look depends on events, the tutorial, the clan or
 * rewards. The common base keeps a state id: UpdateStateId stores a new one and redraws through
 * the virtual UpdateView, while UpdateState takes in the map object and keeps the id. Some views
 * work out the id themselves, in signal handlers or before the base's UpdateState; others get it
 * from their caller. The event building is different: it replaces the level it is drawn with, not
 * the id.
 */
#include "game_views/ObjectView/SpecialBuildingViews.h"

#include "Crusade/CrusadeManager.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/base/Utf8.h"
#include "engine/render/Sprite.h"
#include "engine/text/Label.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "top_event/TopEventManager.h"

#include "schemas/objects_generated.h"

using namespace engine;

RSXAspectControlledView* RSXAspectControlledView::Create(const GameBuilding& building)
{
    return MakeView<RSXAspectControlledView>(building);
}

void RSXAspectControlledView::UpdateStateId(int stateId)
{
    // The exchange comes first, so the id is stored even when a ruin or a building site skips the
    // redraw; the next UpdateState then draws with it. An id equal to the old one costs no redraw.
    if (std::exchange(m_stateId, stateId) != stateId && m_state != Lib::ObjectState::Destroyed &&
        m_state != Lib::ObjectState::Appearing)
        UpdateView();
}

void RSXAspectControlledView::UpdateState(const GameObject& object)
{
    // Whatever Follow does to the id, the one set from outside is put back before UpdateView
    // draws.
    const int stateId = m_stateId;
    Follow(object);
    m_stateId = stateId;
    UpdateView();
}

// The gift

GiftBuildingView* GiftBuildingView::Create(const GameBuilding& building)
{
    return CreateIfAnimated<GiftBuildingView>(building);
}

GiftBuildingView::GiftBuildingView(const GameBuilding& building) : RSXAspectControlledView(building)
{
    // The building is captured by reference, so the test of parent() must stay ahead of
    // GetStateId. The open argument list lets one handler serve both signals.
    const auto follow = [this, &building](const auto&...) {
        if (parent()) // off the map it may outlast its building
            UpdateStateId(GetStateId(building));
    };
    m_connections.AddConnection(Sl::Get<GiftBuildingsManager>()->GetPromoSignal().Connect(follow));
    m_connections.AddConnection(Sl::Get<GiftBuildingsManager>()->GetFarmSignal().Connect(follow));
}

int GiftBuildingView::GetStateId(const GameBuilding& building)
{
    // The event goes before the farmed flag: while it runs, even an emptied gift gets 0.
    if (Sl::Get<GiftBuildingsManager>()->IsPromoEventActive())
        return 0;
    return GiftBuildingsManager::IsBuildingFarmed(&building) ? 2 : 1;
}

void GiftBuildingView::UpdateState(const GameObject& object)
{
    // Only a building may be cast. The id must be set before the base call, which carries it past
    // Follow and draws it.
    if (object.GetType() == GameObject::Type::Building)
        m_stateId = GetStateId(static_cast<const GameBuilding&>(object));
    RSXAspectControlledView::UpdateState(object);
}

// The port

CrusadePortView* CrusadePortView::Create(const GameBuilding& building)
{
    return CreateIfAnimated<CrusadePortView>(building);
}

CrusadePortView::CrusadePortView(const GameBuilding& building) : RSXAspectControlledView(building)
{
    if (tutor::Enabled())
    {
        // In the tutorial the port is hidden and no signal is connected, so neither events nor
        // tutorial actions change its id from here.
        if (m_player)
            m_player->setVisible(false);
        return;
    }
    const auto follow = [this](const auto&...) { UpdateEventState(); };
    m_connections.AddConnection(IPromoEvents::Get().GetNotifySignal().Connect(follow));
    m_connections.AddConnection(BuildingManager::GetCastleUpgradedSignal().Connect(follow));
    m_connections.AddConnection(
        Voyage().GetCrusadeTutorConnection().Connect(std::bind_front(&CrusadePortView::OnTutor, this)));
    // The signals tell only of later changes, so the first id is worked out here.
    UpdateEventState();
}

void CrusadePortView::UpdateEventState()
{
    const CrusadeManager& crusade = Voyage();
    UpdateStateId(crusade.IsActive() && crusade.CheckTHLevel() ? 0 : 1);
}

void CrusadePortView::OnTutor(CrusadeTutorAction action)
{
    // This relies on the enum's order: actions after StartWindowDone change nothing.
    if (action > CrusadeTutorAction::StartWindowDone)
        return;
    // UpdateView draws nothing while the flag is set, so it is cleared before the new id goes in
    // and set again only afterwards. StartWindowDone leaves it cleared.
    m_isTutorPlaying = false;
    if (action == CrusadeTutorAction::StartWindowDone)
        return UpdateEventState();
    UpdateStateId(action == CrusadeTutorAction::StartPortAnim ? 2 : 1);
    m_isTutorPlaying = true;
}

void CrusadePortView::UpdateView()
{
    if (!m_isTutorPlaying)
        RSXAspectControlledView::UpdateView();
}

// The reward cart

RewardCartView* RewardCartView::Create(const GameBuilding& building)
{
    return CreateIfAnimated<RewardCartView>(building);
}

void RewardCartView::UpdateView()
{
    // The exchange gives false on the first call, so a new cart takes its state at once; later
    // changes are animated.
    UpdateVisibility(std::exchange(m_shownOnce, true));
    ChangeToDefaultAnimation();
}

void RewardCartView::UpdateVisibility(bool animated)
{
    const bool shown = m_stateId == 1;
    // m_isShown holds the goal, not the present look, so a second call during a fade doesn't start
    // it again.
    if (std::exchange(m_isShown, shown) == shown)
        return;

    const bool grows = animated && shown;
    // A fade still running must end here, or its closing Hide could hide a cart that has just
    // begun to grow.
    m_player->stopAllActions();
    m_player->setOpacity(grows ? 0 : 255);
    m_player->setScale(grows ? 0 : 1);
    // A cart that shrinks stays visible until Hide at the end of its sequence; without animation
    // it is hidden right here.
    m_player->setVisible(shown || animated);

    constexpr float c_time = 0.5f;
    if (grows)
        m_player->runAction(Spawn::create(FadeIn::create(c_time), easeBackOut(ScaleTo::create(c_time, 1))));
    else if (animated)
        m_player->runAction(Sequence::create(
            Spawn::create(FadeOut::create(c_time), easeBackIn(ScaleTo::create(c_time, 0))), Hide::create()));
}

// The clan house

ClanHouseView* ClanHouseView::Create(const GameBuilding& building)
{
    return CreateIfAnimated<ClanHouseView>(building);
}

ClanHouseView::ClanHouseView(const GameObject& building) : RSXAspectControlledView(building)
{
    m_markerConnection = m_player->GetMarkerSignal().Connect([this](const std::string& name, Node* marker) {
        if (name == "marker_icon" && marker)
            AddClanIcon(*marker);
    });
}

void ClanHouseView::SetClanInfo(const std::string& name, const std::string& emblem)
{
    const bool present = !name.empty() && !emblem.empty();
    if (present && m_stateId == 1 && (name != m_name || emblem != m_emblem))
        m_player->StopAnimation(); // the clip starts again, with a fresh marker
    // Both must be stored before UpdateView, for a marker that arrives as the clip starts makes
    // AddClanIcon read them.
    m_name = name;
    m_emblem = emblem;
    m_stateId = present ? 1 : 0;
    UpdateView();
}

std::string ClanHouseView::BreakName(const std::string& name)
{
    std::u32string letters = utf8::toUtf32(name);
    if (letters.size() <= 20)
        return name;
    // For 24 letters the middle is 12: the first space from index 6 on is replaced if it lies at
    // 16 or before, otherwise a break is inserted at 12. Over twenty letters, middle - 6 can't
    // fall below zero, and a failed find gives a huge index that fails the test.
    const size_t middle = letters.size() / 2;
    if (const size_t space = letters.find(U' ', middle - 6); space <= middle + 4)
        letters[space] = U'\n';
    else
        letters.insert(middle, 1, U'\n');
    return utf8::fromUtf32(letters);
}

void ClanHouseView::AddClanIcon(Node& marker) const
{
    if (!m_name.empty())
    {
        Label* label = Label::createWithTTF("", c_labelFont, 20);
        label->setAlignment(HAlign::Center, VAlign::Bottom);
        // Anchored at its bottom, the label grows upwards when the name takes two lines, away from
        // the emblem.
        label->setAnchor({0.5f, 0});
        label->setPositionY(24);
        label->setTextColor({255, 240, 200, 255});
        marker.addChild(label);

        const std::string text = BreakName(m_name);
        LabelConfig config;
        config.lineHeightFactor = text == m_name ? 1 : 0.8f;
        UpdateLabel(label, text, config);
    }
    if (Sprite* emblem = utils::image::CreateSpriteWithId(m_emblem))
    {
        emblem->setScale(0.8f);
        marker.addChild(emblem);
    }
}

// Others

TopEventBuildingView* TopEventBuildingView::Create(const GameBuilding& building)
{
    return CreateIfAnimated<TopEventBuildingView>(building);
}

void TopEventBuildingView::UpdateState(const GameObject& object)
{
    Follow(object);
    m_level = object.GetLevel();
    // Only the drawn level comes from the event, asked for anew at each update; m_level stays the
    // object's own.
    m_viewLevel = TopEvent().GetVisibleBuildingLevel(m_level);
    UpdateAnimationForCurrentState();
}

StaffView* StaffView::Create(const GameBuilding& building)
{
    return CreateIfAnimated<StaffView>(building);
}
