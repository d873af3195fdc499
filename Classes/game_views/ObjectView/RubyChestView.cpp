/*
 * Shows the chest while the manager allows it, and flies a ruby from it to the HUD when the farm
 * signal comes. RunFarmSequence either starts the flight or, when there is nothing to fly or
 * nowhere to fly to, goes straight to FinishFarmSequence. The flight's last step calls that method
 * too, so the manager hears of the end in both cases. m_farming keeps the chest visible in
 * between.
 */
#include "game_views/ObjectView/RubyChestView.h"

#include "ads/AdController.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/treasures/ChestManager.h"
#include "game_logic/village/GameBuilding.h"

using namespace engine;

namespace
{
// Lets FinishFarmSequence find the ruby again among the window's children without keeping a
// pointer to it.
constexpr int c_rubyTag = 66;

/// The home screen's HUD, or null.
CCBLayer* FindHud()
{
    return Sl::Get<GuiAccessibilityManager>()->GetWindow("GuiLayer");
}
} // namespace

RubyChestView* RubyChestView::Create(const GameBuilding& building)
{
    return CreateIfAnimated<RubyChestView>(building);
}

RubyChestView::RubyChestView(const GameObject& building) : RSXObjectView(building)
{
    auto* chests = Sl::Get<ChestManager>();
    // Both callbacks hold a bare this, so the connections must not outlast the view.
    m_connections.AddConnection(chests->GetFarmRubySignal().Connect([this] { RunFarmSequence(); }));
    m_connections.AddConnection(chests->GetUpdateViewSignal().Connect([this] { UpdateVisibility(); }));
    UpdateVisibility();
}

void RubyChestView::UpdateVisibility()
{
    setVisible(m_farming || Sl::Get<ChestManager>()->IsRubyChestVisible(false));
    // Each call that finds the chest visible logs an impression, so additional calls add to the
    // count.
    if (isVisible())
        Ad::Controller()->SendLog(Ad::Log::Impression, Ad::Format::RewardedVideo, "ruby_chest");
}

void RubyChestView::RunFarmSequence()
{
    if (!parent())
        return FinishFarmSequence();
    m_farming = Sl::Get<ChestManager>()->CanBeFarmed();
    // The manager refused, so no farming has begun and FinishFarm isn't called.
    if (!m_farming)
        return UpdateVisibility();

    CCBLayer* hud = FindHud();
    Node* button = hud ? hud->GetElement("m_buttonAddMoneyPlus") : nullptr;
    // Each step needs the one before it, so a missing HUD or button also leaves the ruby null.
    Node* ruby = button ? Dialogs().CreateDialog("ruby_with_beams.ccbi", "Node") : nullptr;
    if (!ruby)
        return FinishFarmSequence();
    FlyRuby(*ruby, *hud, *button);
    SoundHelper::GetDension()->PlaySound("sound/chest_open_02_v2.mp3");
}

void RubyChestView::FlyRuby(Node& ruby, Node& window, Node& button)
{
    // Both ends are converted to the window's coordinates, because the ruby becomes its child.
    const Vec2 start = window.toNode(toWorld(Vec2::Zero));
    const Vec2 target = window.toNode(button.toWorld(Vec2(button.contentSize()) / 2));
    // The time grows with the distance: a full window width takes 1.3 seconds, half of it 0.65.
    const float time = (target - start).length() / Director::instance().winSize().width * 1.3f;
    window.addChild(&ruby, -1, c_rubyTag);
    ruby.setPosition(start);
    ruby.setScale(0);

    // The ruby pops up for 0.7 seconds, waits for 1 and then flies. Shrinking takes 1.5 times as
    // long as moving and so sets the length of the last part: over a full width that is 1.95
    // seconds, 3.65 in all.
    Sequence* flight = Sequence::create(
        Spawn::create(easeElasticOut(ScaleTo::create(0.7f, 1), 0.4f), easeOut(MoveBy::create(0.7f, {0, 50}), 1.5f)),
        Delay::create(1), Spawn::create(ScaleTo::create(time * 1.5f, 0.3f), easeIn(MoveTo::create(time, target), 2)),
        Call::create([self = RefPtr(this)] { self->FinishFarmSequence(); })); // the map may be rebuilt meanwhile
    ruby.runAction(flight);

    Node* purse = button.parent();
    // The swelling begins 0.1 seconds before the flight ends. Both target scales are computed now,
    // so the second one leads back to the present scale.
    purse->runAction(Sequence::create(Delay::create(flight->duration() - 0.1f),
                                      ScaleTo::create(0.1f, purse->scale() * 1.05f),
                                      ScaleTo::create(0.1f, purse->scale())));
}

void RubyChestView::FinishFarmSequence()
{
    const RefPtr<Node> self(this); // the flight may hold the last reference
    // Must come before UpdateVisibility, which would otherwise keep the chest on screen.
    m_farming = false;
    // The HUD is looked up anew, since it may have gone during the flight. There is no ruby when
    // the sequence ended before one was added.
    if (CCBLayer* hud = FindHud(); hud && hud->childByTag(c_rubyTag))
        hud->removeChildByTag(c_rubyTag);
    Sl::Get<ChestManager>()->FinishFarm();
    UpdateVisibility();
}
