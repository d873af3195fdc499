#pragma once

#include "common/ccb/CCBElement.h"

/// One of the chests that the player chooses from.
class ChestsDialogItem final : public CCBLayer
{
public:
    /// Lets the chest drop in after `delay` seconds, and its lid swing when it opens. Needs "chest_anim_pkm.sfli".
    void SetUseAnimation(float delay);
    /// Whether the chest can be opened. False while it drops.
    bool IsReady() const;
    /// Opens the chest, once only, and shows what it holds. Without a picture: rubies. A chest that wasn't chosen turns
    /// grey.
    void Open(const std::string& text, engine::Sprite* picture, float delay, bool chosen);

private:
    void Reveal(engine::Sprite& reward, bool chosen);

    CCB_MEMBER(engine::Node, m_nodeStatic);
    CCB_MEMBER(engine::Node, m_nodeClosed);
    CCB_MEMBER(engine::Node, m_nodeOpen);
    CCB_MEMBER(engine::Sprite, m_chestOpen);
    CCB_MEMBER(engine::Node, m_nodeDynamic);
    CCB_MEMBER(engine::Sprite, m_spriteDrop);
    CCB_MEMBER(engine::Sprite, m_spriteOpen);
    CCB_MEMBER(engine::Sprite, m_spriteRubies);
    CCB_MEMBER(engine::Sprite, m_spriteBorder); // of a given picture
    CCB_MEMBER(engine::Label, m_labelReward);
};
