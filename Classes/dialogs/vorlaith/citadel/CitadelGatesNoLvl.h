#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/widgets/CarouselHelper.h"

/// Shown in place of the citadel's window while the castle is too low for it: what there is to win, and the way there.
class CitadelGatesNoLvl final : public CCBDialog
{
protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;

private:
    void Populate();
    engine::Node* AddGift(const Gift& gift);
    float AnimateGifts();

    CCB_BUTTON(OnButton);
    CCB_BUTTON(OnClose);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelPossibleGifts);
    CCB_MEMBER(engine::Node, m_nodeGiftsList);
    CCB_MEMBER(engine::Label, m_labelText);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::NineSlice, m_spriteBg);
    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::Node, m_nodeButton);
    CCB_MEMBER(engine::ControlButton, m_btnButton);

    CarouselHelperInsert m_carousel;
};
