/*
 * Passes requests made of an object's view on to the parts that can answer them: the main picture,
 * the underlay, the overlay and the battle effects. The first three are components that are looked
 * up afresh on each call, so a missing one is mostly just skipped. Changes of looks go through one
 * helper that visits both pictures, while placing and visibility reach the overlay as well. The
 * effects belong to a controller that the view owns and that refers back to it, to find the
 * pictures its effects hang on.
 */
#include "game_views/CompositeView/CompositeGameObjectView.h"

#include "game_views/CompositeView/CompositeViewBaseAspects.h"
#include "game_views/CompositeView/EffectsViewController.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/ObjectView/RSXUnderlayView.h"
#include "game_views/OverlayView/ObjectOverlayAspect.h"
#include "game_views/OverlayView/OverlayText.h"

#include "schemas/objects_generated.h"

using namespace engine;

// The controller just stores the reference, so it can be given a view that is still being built
// and has no components yet.
CompositeGameObjectView::CompositeGameObjectView() : m_effects(std::make_unique<EffectsViewController>(*this)) {}

// Defined here because the header only declares EffectsViewController, and a unique_ptr can't
// delete an incomplete type.
CompositeGameObjectView::~CompositeGameObjectView() = default;

GameObjectView* CompositeGameObjectView::GetObjectView() const
{
    const auto* aspect = GetComponent<ObjectViewAspect>();
    return aspect ? aspect->GetView() : nullptr;
}

RSXUnderlayView* CompositeGameObjectView::GetUnderlayView() const
{
    const auto* aspect = GetComponent<ObjectUnderlayAspect>();
    return aspect ? aspect->GetView() : nullptr;
}

ViewNode* CompositeGameObjectView::GetOverlayView() const
{
    const auto* aspect = GetComponent<ObjectOverlayAspect>();
    return aspect ? aspect->GetView() : nullptr;
}

// The function meets two different types. A generic lambda is compiled once for each and may call
// what both merely have by the same name; a lambda that takes ViewNode or Node uses their common
// base.
template <class Function>
void CompositeGameObjectView::ForPictures(Function function) const
{
    if (GameObjectView* view = GetObjectView())
        function(*view);
    if (RSXUnderlayView* underlay = GetUnderlayView())
        function(*underlay);
}

void CompositeGameObjectView::PlaceView(const Vec2& pos, const Size& size, int zOffset, const Vec2& offset)
{
    if (ViewNode* overlay = GetOverlayView())
        overlay->PlaceView(pos, size, zOffset, offset);
    ForPictures([&](ViewNode& view) { view.PlaceView(pos, size, zOffset, offset); });
}

void CompositeGameObjectView::UpdatePosition(const GameObject& object)
{
    if (ViewNode* overlay = GetOverlayView())
        overlay->UpdatePosition(object.GetIsoPos(), object.GetIsoSize(), {});
    // No extra offsets are passed here; a caller that needs them for the pictures uses PlaceView.
    ForPictures([&](ViewNode& view) { view.PlaceView(object.GetIsoPos(), object.GetIsoSize()); });
}

void CompositeGameObjectView::UpdateState(const GameObject& object)
{
    ForPictures([&](auto& view) { view.UpdateState(object); });
    // Comes after the pictures, so the main view handed over already shows the new state. That
    // view may be null.
    if (auto* overlay = GetComponent<ObjectOverlayAspect>())
        overlay->UpdateState(object, GetObjectView());
    // Runs again on each update of a destroyed object, so ending the effects has to stand being
    // repeated.
    if (object.GetState() == Lib::ObjectState::Destroyed)
    {
        m_effects->OnObjectDied();
        if (GameObjectView* view = GetObjectView())
            view->ClearEffects();
    }
    // Only stores the level and direction for animations that start later; running ones don't turn
    // with the object.
    m_effects->UpdateState(object);
}

bool CompositeGameObjectView::IsTouchInView(const Vec2& point) const
{
    if (const GameObjectView* view = GetObjectView(); view && view->IsTouchInView(point))
        return true;
    // The underlay's area is in its own space, so the point is converted before the test.
    const RSXUnderlayView* underlay = GetUnderlayView();
    return underlay && underlay->GetArea().contains(underlay->toNode(point));
}

bool CompositeGameObjectView::IsTouchOnCaption(const Vec2& point) const
{
    const auto* overlay = GetComponent<ObjectOverlayAspect>();
    // The cast gives null both for no overlay and for one that isn't text, so either counts as no
    // caption.
    const auto* caption = overlay ? dynamic_cast<OverlayTextBase*>(overlay->GetOverlay()) : nullptr;
    return caption && caption->IsAt(point);
}

void CompositeGameObjectView::SetVisible(bool visible)
{
    if (ViewNode* overlay = GetOverlayView())
        overlay->setVisible(visible);
    ForPictures([&](Node& view) { view.setVisible(visible); });
}

void CompositeGameObjectView::Hide()
{
    // The nodes are only made invisible and stay on the map until the view goes.
    SetVisible(false);
    m_effects->OnObjectDied();
}

void CompositeGameObjectView::SetTransparent(bool transparent)
{
    ForPictures([&](auto& view) { view.SetTransparent(transparent); });
}

void CompositeGameObjectView::SetViewColors(uint8_t opacity, const Color3B& tint, const Color4B& added)
{
    ForPictures([&](Node& view) { view.setColors(opacity, tint, added); });
}

void CompositeGameObjectView::SetViewColor(const Color3B& tint)
{
    ForPictures([&](Node& view) { view.setColor(tint); });
}

Color3B CompositeGameObjectView::GetViewColor() const
{
    if (const GameObjectView* view = GetObjectView())
        return view->color();
    // Unlike the other calls, this one needs a main picture. White, the neutral tint, stands in
    // for the missing colour.
    QX_ASSERT(false, "No view for gameObject");
    return Color3B::White;
}

void CompositeGameObjectView::ApplyShader(const utils::shader::Picker& picker, bool recursive)
{
    ForPictures([&](Node& view) { utils::shader::applyShader(&view, recursive, picker); });
}

void CompositeGameObjectView::PauseView()
{
    ForPictures([](auto& view) { view.PauseAnim(); });
}

void CompositeGameObjectView::ResumeView()
{
    ForPictures([](auto& view) { view.ResumeAnim(); });
}

void CompositeGameObjectView::SetPlaybackSpeed(float speed)
{
    ForPictures([&](auto& view) { view.SetPlaybackSpeed(speed); });
}

void CompositeGameObjectView::SkillCounter(float seconds, int value, bool flash)
{
    if (RSXUnderlayView* underlay = GetUnderlayView())
        underlay->SkillCounter(seconds, value, flash);
}

void CompositeGameObjectView::ApplyEffects(const ViewEffects& effects)
{
    if (GameObjectView* view = GetObjectView())
        view->ApplyEffects(effects);
}

void CompositeGameObjectView::ObjectEffectsStarted(int instanceId, int effectId, const MapLayers& layers)
{
    m_effects->OnEffectsStarted(instanceId, effectId, layers);
}

void CompositeGameObjectView::ObjectEffectsEnded(int instanceId)
{
    m_effects->OnEffectsEnded(instanceId);
}

// Neither PlaceView nor UpdatePosition calls this, so whoever moves the picture calls it
// afterwards.
void CompositeGameObjectView::ObjectViewPositionMoved()
{
    m_effects->OnObjectMoved();
}
