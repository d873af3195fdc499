#pragma once

#include "common/ccb/CCBElement.h"

/// One of the chests that the player chooses from.
class ChestsDialogItem final : public CCBLayer
{
public:
    /// In place of standing there, it drops in after that time, and its lid will swing. Needs "chest_anim_pkm.sfli".
    void SetUseAnimation(float delay);
    /// Not while it drops.
    bool IsReady() const;
    /// Once. Without a picture it holds rubies; one that wasn't chosen turns grey.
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
