/*
 * Lets several buildings be handled as if they were one view. It draws nothing itself: placing,
 * touches, colour, transparency, pausing and speed are passed on to the views given to AddObject.
 * The group shares ownership of those views but holds bare pointers to the buildings.
 */
#include "game_views/ObjectView/GameGroupView.h"

#include "game_logic/village/GameBuilding.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"

using namespace engine;

void GameGroupView::AddObject(const std::shared_ptr<CompositeGameObjectView>& view, const Vec2& offset,
                              const GameBuilding* building)
{
    if (!view)
        return;
    view->SetTransparent(false);
    m_members.push_back({view, offset, building});
}

void GameGroupView::NotifyObjects()
{
    // Each member is given its own building, which must still exist; UpdateState instead hands one
    // object to them all.
    for (const Member& member : m_members)
        member.view->UpdateState(*member.building);
}

void GameGroupView::PlaceView(const Vec2& pos, const Size& size, int zOffset, const Vec2&)
{
    // The position is the group's corner. With a group of 4 by 4 at (10, 10), an offset of (-1, 0)
    // puts the member at (11, 12).
    for (const Member& member : m_members)
        member.view->PlaceView(pos + Vec2(size) / 2 + member.offset, {}, zOffset, {});
}

void GameGroupView::UpdateState(const GameObject& object)
{
    for (const Member& member : m_members)
        member.view->UpdateState(object);
}

bool GameGroupView::IsTouchInView(const Vec2& point) const
{
    return std::ranges::any_of(m_members, [&](const Member& member) { return member.view->IsTouchInView(point); });
}

void GameGroupView::SetTransparent(bool transparent)
{
    for (const Member& member : m_members)
        member.view->SetTransparent(transparent);
}

void GameGroupView::PauseAnim()
{
    for (const Member& member : m_members)
        member.view->PauseView();
}

void GameGroupView::ResumeAnim()
{
    for (const Member& member : m_members)
        member.view->ResumeView();
}

void GameGroupView::SetPlaybackSpeed(float speed)
{
    for (const Member& member : m_members)
        member.view->SetPlaybackSpeed(speed);
}

void GameGroupView::setColor(const Color3B& color)
{
    GameObjectView::setColor(color);
    for (const Member& member : m_members)
        member.view->SetViewColor(color);
}
