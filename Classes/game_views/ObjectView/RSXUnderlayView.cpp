/*
 * Draws the layer beneath an object with the same clip selection as the object itself, but from
 * the underlay set of the design data. Create leaves the view without a clip until the first
 * UpdateState, whereas the views for windows start their default clip at once. The player can be
 * gone while the view lives on, so the methods that use it directly test it first.
 */
#include "game_views/ObjectView/RSXUnderlayView.h"

#include "flat/RSXFlatPlayer.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_views/ObjectView/HeroRune.h"

#include "schemas/units_generated.h"

using namespace engine;

RSXUnderlayView* RSXUnderlayView::Create(const GameObject& object)
{
    if (object.GetType() == GameObject::Type::Unit)
    {
        const Lib::Units::Type* type = UnitTable().GetUnitType(object.GetTypeId());
        if (!type)
            return nullptr;
        // Heroes branch off before the underlay set is looked at, so a hero needs no underlay in
        // the design data.
        if (type->hero())
            return HeroRune::Create(object);
    }
    auto* view = MakeView<RSXUnderlayView>();
    return view->InitWithGameObject(object, true) ? view : nullptr;
}

RSXUnderlayView* RSXUnderlayView::CreateBuildingUnderlayForGui(int typeId, int level)
{
    return CreateForGui(GameObject::Type::Building, typeId, level);
}

RSXUnderlayView* RSXUnderlayView::CreateUnitUnderlayForGui(int typeId)
{
    return CreateForGui(GameObject::Type::Unit, typeId, 1);
}

RSXUnderlayView* RSXUnderlayView::CreateForGui(GameObject::Type type, int typeId, int level)
{
    auto* view = MakeView<RSXUnderlayView>();
    // Init only finds the animations and starts nothing, so the level can still be set after it.
    // It must be set before the default clip starts, whose name may contain it.
    if (!view->Init(type, typeId, true))
        return nullptr;
    view->m_level = level;
    view->ChangeToDefaultAnimation();
    return view;
}

void RSXUnderlayView::UpdateState(const GameObject& object)
{
    Follow(object);
    UpdateAnimationForCurrentState();
}

Rect RSXUnderlayView::GetArea() const
{
    // A hidden player counts as no area at all, just like a missing one.
    return m_player && m_player->isVisible() ? m_player->boundingBox() : Rect();
}

void RSXUnderlayView::SetTransparent(bool transparent)
{
    if (m_player)
        m_player->setOpacity(transparent ? 100 : 255);
}

void RSXUnderlayView::PauseAnim()
{
    if (m_player)
        m_player->PauseAnimation();
}

void RSXUnderlayView::ResumeAnim()
{
    if (m_player)
        m_player->ResumeAnimation();
}

void RSXUnderlayView::SetPlaybackSpeed(float speed)
{
    // The speed goes straight to the player and isn't remembered here.
    if (m_player)
        m_player->SetSpeed(speed);
}

void RSXUnderlayView::setColor(const Color3B& color)
{
    ViewNode::setColor(color);
    if (m_player)
        m_player->setColor(color);
}

void RSXUnderlayView::setColors(uint8_t opacity, const Color3B& color, const Color4B& added)
{
    ViewNode::setColors(opacity, color, added);
    if (m_player)
        m_player->setColors(opacity, color, added);
}
