#pragma once

#include "common/ccb/CCBElement.h"

/// The red badge on a button or tab: how many new things wait behind it, or "!".
class NewItemsPopup final : public CCBNode
{
public:
    /// Makes a badge for a button whose layout has none. Null when there is no layout for it.
    static NewItemsPopup* Create();

    /// Hidden below 1.
    void SetNumber(int number);
    /// Hidden without a text; "!" has a picture of its own.
    void SetText(const std::string& text);

protected:
    void OnLoaded() override { m_smallestWidth = m_spriteBg->preferredSize().width; }

private:
    CCB_MEMBER(engine::Label, m_labelNumber);
    CCB_MEMBER(engine::NineSlice, m_spriteBg);
    CCB_MEMBER(engine::Sprite, m_spriteBgAttention);

    float m_smallestWidth = 0;
};
