/*
 * Tells whether a spell may be dropped at a point, and shows the answer by lighting the zone that
 * cancels it. OnStarted fits the shade to the screen and sets the cast limit that CanCast tests
 * later. Highlight changes the zone's scale, which IsClearOfZone reads in turn, so one answer
 * influences the next.
 */
#include "dialogs/vorlaith/battle/SpellAimGui.h"

#include "common/utils/scene/GuiOrientationAdapter.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"
#include "engine/scene/Director.h"
#include "game_logic/village/map/Isometry.h"

using namespace engine;

CCB_CLASS(SpellAimGui);

SpellAimGui* SpellAimGui::CreateFromRSA()
{
    auto* gui = Dialogs().CreateFromModel<SpellAimGui>("Dialogs/GUI/SpellAimGui.rsa", "SpellAimGui");
    if (gui)
        gui->setPosition(0, 0);
    return gui;
}

void SpellAimGui::OnStarted()
{
    m_spriteAimShade->setOpacity(0);
    HideSpellDropZone();

    const Size screen = Director::instance().visibleSize();
    const Vec2 corner(screen.width, screen.height);
    // The position comes first because toNode depends on it. Unscaled and anchored in its corner,
    // the shade gets a size of 1002 by 602 on a screen of 1000 by 600, one point over at each
    // edge.
    m_spriteAimShade->setPosition(-1, -1);
    const Vec2 extent = m_spriteAimShade->toNode(corner);
    m_spriteAimShade->setContentSize({extent.x + 1, extent.y + 1});
    m_castLimit = corner - Vec2(170, 110) * utils::GetResolutionScale();
}

void SpellAimGui::ShowSpellDropZone()
{
    m_nodeSpellDrop->setVisible(true);
    // Clears the highlight that an earlier aim may have left.
    Highlight(false);
    FadeShade(200);
    m_stateNodeCancel->Play(0, RSX::StateNode::c_lastState, true, 30);
}

void SpellAimGui::HideSpellDropZone()
{
    m_nodeSpellDrop->setVisible(false);
    FadeShade(0);
    m_stateNodeCancel->Stop();
}

bool SpellAimGui::CanCast(const Vec2& point, const Vec2& cell)
{
    const bool canCast =
        Isometry::inField(cell.x, cell.y) && point.x < m_castLimit.x && point.y < m_castLimit.y && IsClearOfZone(point);
    // Lights up for a refusal of any kind, also for a cell outside the field far from the zone.
    Highlight(!canCast);
    return canCast;
}

/// The strips between the zone's corner and the screen's edges belong to it.
bool SpellAimGui::IsClearOfZone(const Vec2& point) const
{
    const Vec2 inZone = m_nodeSpellDrop->toNode(point);
    const Size& size = m_nodeSpellDrop->contentSize();
    // There is no lower bound, so points to the left of the zone or below it count as inside too.
    // The test is in the zone's own units: when lit, it reaches 1.1 times as far from its anchor.
    if (inZone.x <= size.width && inZone.y <= size.height)
        return false;
    // Keeps the left and lower limits close to where they are at scale 1. With the anchor 50
    // points in and a scale of 1.1, the limit moves from 0 to 5.
    const Vec2 unscaled = inZone - m_nodeSpellDrop->anchorInPoints() * (m_nodeSpellDrop->scale() - 1);
    return unscaled.x > 0 && unscaled.y > 0;
}

void SpellAimGui::Highlight(bool on)
{
    m_nodeSpellDrop->setScale(on ? 1.1f : 1.0f);
    m_nodeSpellDrop->setColors(255, Color3B::White, on ? Color4B{128, 128, 128, 0} : Color4B{0, 0, 0, 0});
}

void SpellAimGui::FadeShade(uint8_t opacity)
{
    // Otherwise a quick change between showing and hiding would leave two fades working on the
    // same opacity.
    m_spriteAimShade->stopAllActions();
    m_spriteAimShade->runAction(FadeTo::create(0.5f, opacity));
}

void SpellAimGui::PrepareOrientationAdapter(GuiOrientationAdapter* adapter, const Vec2& shiftLeft,
                                            const Vec2& shiftRight, const Vec2& offset)
{
    if (!adapter || scale() <= 0)
        return;
    // Screen distances become this node's own units: at scale 2, an offset of 20 moves the zone by
    // 10. Each call adds the offset again.
    m_nodeSpellDrop->setPosition(m_nodeSpellDrop->position() + offset / scale());
    adapter->AddElementShift(m_nodeSpellDrop.GetNode(), shiftLeft / scale(), shiftRight / scale());
}
