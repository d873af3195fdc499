#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"

// The windows of the page of artefacts.

/// The frame of both windows of one artefact: its name, its picture, and what it gives.
class ArtefactDialog : public CCBDialog
{
protected:
    void ShowArtefact(const ArtefactData& artefact);

private:
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Sprite, m_spriteBG);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelDesc);
};

/// The window of an artefact that the player has.
class ArtefactInfoDialog final : public ArtefactDialog
{
public:
    static ArtefactInfoDialog* ShowForArtefact(const ArtefactData& artefact);
};

/// The window of an artefact that the player can make from runes or, during its event, win at the wheel of fortune.
class ArtefactCreateDialog final : public ArtefactDialog
{
public:
    static ArtefactCreateDialog* ShowForArtefact(const ArtefactData& artefact);

private:
    void OnLoaded() override;
    void UpdatePrice();
    void UpdateWinButton();

    CCB_BUTTON(OnBuy);
    CCB_BUTTON(OnWin);

    CCB_MEMBER(engine::Node, m_nodeForBuy);
    CCB_MEMBER(engine::Label, m_labelMyRunesTitle);
    CCB_MEMBER(engine::Label, m_labelMyRunesAmount);
    CCB_MEMBER(engine::Label, m_labelBuyTitle);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Sprite, m_spriteCostRune);
    CCB_MEMBER(engine::Node, m_nodeForWin);
    CCB_MEMBER(engine::Label, m_labelWinTitle);
    CCB_MEMBER(engine::Label, m_labelWin);
    CCB_MEMBER(engine::Label, m_labelWinDesc);

    ArtefactData m_artefact;
    ConnectionContainer m_connections;
};

/// Sells all runes for premium currency.
class ArtefactRunesSaleDialog final : public CCBDialog
{
public:
    static ArtefactRunesSaleDialog* Show();

private:
    void OnLoaded() override;

    CCB_BUTTON(OnSell);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDesc);
    CCB_MEMBER(engine::Label, m_labelAmountRunes);
    CCB_MEMBER(engine::Label, m_labelAmountRuby);
    CCB_MEMBER(engine::Label, m_labelSell);
    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
};
