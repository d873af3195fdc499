/*
 * Animates one chest, which is drawn either as a static picture or, after SetUseAnimation, from
 * animation frames. Which of the two applies is read from the visibility of m_nodeDynamic
 * throughout. Open sets the contents at once but leaves showing them to Reveal, which runs after
 * the delay, swaps the closed chest for the open one and lets the reward pop up.
 */
#include "dialogs/vorlaith/sales/ChestsDialogItem.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "utils/ResourceSprites.h"

#include <numbers>

using namespace engine;
using motion::After;

CCB_CLASS(ChestsDialogItem);

void ChestsDialogItem::SetUseAnimation(float delay)
{
    m_nodeStatic->setVisible(false);
    m_nodeDynamic->setVisible(true);
    // The fall starts half the height of the item above the place that the layout gives the chest.
    const Vec2 above = m_spriteDrop->position() + Vec2(0, contentSize().height / 2);
    m_spriteDrop->runAction(
        After(delay, Spawn::create(Call::create([] { SoundHelper::GetDension()->PlaySound("sound/chest_fall01.mp3"); }),
                                   easeIn(motion::MoveBack(m_spriteDrop, above, 0.15f), 2),
                                   CreateAnimationWithRange("ChestDrop_%.4d.png", 0, 20, 0.015f))));
}

bool ChestsDialogItem::IsReady() const
{
    // The wait before the drop is part of the same action, so a chest that has yet to fall isn't
    // ready either. One that never drops is ready from the start.
    return m_spriteDrop->runningActionCount() == 0;
}

void ChestsDialogItem::Open(const std::string& text, Sprite* picture, float delay, bool chosen)
{
    UpdateLabel(m_labelReward, text);
    if (chosen)
        runAction(ScaleTo::create(0.1f, scaleX() + 0.15f));
    if (picture)
    {
        picture->setScale(0.52f);
        picture->setPosition(Vec2(m_spriteBorder->contentSize()) / 2);
        m_spriteBorder->addChild(picture);
    }
    // Just a chest that opens without delay is heard, so the later ones stay silent.
    if (delay == 0)
        SoundHelper::GetDension()->PlaySound("sound/chest_open_02.mp3");

    Sprite* reward = (picture ? m_spriteBorder : m_spriteRubies).GetNode();
    // A static chest waits 0.2 seconds longer than asked.
    runAction(After(m_nodeDynamic->isVisible() ? delay : delay + 0.2f, [=, this] { Reveal(*reward, chosen); }));
}

void ChestsDialogItem::Reveal(Sprite& reward, bool chosen)
{
    const bool animated = m_nodeDynamic->isVisible();
    if (!chosen)
    {
        renderDesaturated((animated ? m_spriteOpen : m_chestOpen).GetNode());
        renderDesaturated(&reward);
        // A given picture hangs below the border as its child, so it is greyed along with it.
        for (const RefPtr<Node>& picture : reward.children())
            renderDesaturated(picture.get());
        m_labelReward->setTextColor(Color4B(Desaturated(Color3B(m_labelReward->textColor()), 0.8f)));
    }
    m_nodeClosed->setVisible(false);
    m_nodeOpen->setVisible(true);
    m_spriteDrop->setVisible(false);
    if (animated)
        m_spriteOpen->runAction(CreateAnimationWithRange("ChestOpen2_%.4d.png", 0, 34, 0.03f));

    // With the animation, the reward waits 0.6 seconds for the lid to swing, and comes out before
    // its last frames. A static chest shows it at once.
    const auto pop = [delay = animated ? 0.6f : 0.0f](Node* node, float period) {
        node->setVisible(true);
        node->runAction(After(delay, easeElasticOut(motion::ScaleBack(node, 0, 0.5f), period)));
    };
    pop(&reward, std::numbers::pi_v<float> / 4);
    // Half the period of the picture makes the text bounce faster.
    pop(m_labelReward.GetNode(), std::numbers::pi_v<float> / 8);
}
