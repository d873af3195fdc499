#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"

/// A bubble that tells what the player touches. Its position is the point that its arrow shows to.
class CrusadeTextPopup final : public CCBNode
{
public:
    /// Null without the layout.
    static CrusadeTextPopup* create();
    CrusadeTextPopup();

    /// May have markup. The bubble takes its size.
    void SetText(const std::string& text);
    // To which side of the point the bubble lies.
    void SetLeft() { SetSide(false); }
    void SetRight() { SetSide(true); }
    bool IsRight() const;
    /// Moves the bubble up or down into the screen. Call it once the position is set.
    void AlignInScreen();

private:
    void SetSide(bool right);

    CCB_MEMBER(engine::NineSlice, m_spritePopup);
    CCB_MEMBER(label::BLLabel, m_labelPopup);
    CCB_MEMBER(engine::Sprite, m_spritePointer);
};
