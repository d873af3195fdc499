#pragma once

#include "common/ccb/CCBElement.h"

struct Gift;

/// One gift of the citadel's gates: its picture, on gold when it is precious, and its amount.
class CitadelGatesGiftItem final : public CCBNode
{
public:
    /// Each has a layout of its own.
    enum GatesGiftSize : int
    {
        Small, // pale when the main reward is given already; without a name
        Big,
        GreenShade // what a player may only look at; without an amount
    };

    /// Makes an item that shows a gift. Null when there is no layout for it.
    static CitadelGatesGiftItem* Create(const Gift& gift, GatesGiftSize size);

    /// False when the slot stays empty: the gates don't give such things, or there is no picture.
    bool SetItem(const Gift& gift, GatesGiftSize size);

protected:
    void OnLoaded() override;

private:
    void ShowGround(const Gift& gift, GatesGiftSize size, bool isMainGiven);
    void ShowAmount(int64_t amount);
    void ShowMarks(const Gift& gift);

    CCB_MEMBER(engine::ColorLayer, m_layerBack);
    CCB_MEMBER(engine::Sprite, m_layerGoldBack);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Sprite, m_spriteAbility);
    CCB_MEMBER(engine::Sprite, m_spriteGift);
    CCB_MEMBER(engine::Sprite, m_spriteShape);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::Label, m_labelName);

    float m_abilityX = 0;
};
