#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/citadel/CitadelGatesDed.h"
#include "dialogs/vorlaith/widgets/CarouselHelper.h"

class CitadelGatesOpen;
class LootboxButton;

/// A page of the citadel's window: runes open its gates, once or as often as they last, and battles win more of them.
/// While the gates open the page refuses everything else.
class CitadelGates final : public CitadelGatesDed
{
public:
    ~CitadelGates() override;

    bool GatesOpening() const { return m_openingSteps > 0; }
    /// Brings the panels at the sides nearer to the middle, by that factor.
    void Unscale(float factor);

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnRemoved() override;

private:
    // What is to be had
    void Populate();
    void AddGift(Gift gift);
    void ShowCarousel(int index);
    void ShowLootbox();

    void ShowResources();
    void ShowPrices(const CostPair& cost);
    void SetTries();

    // An opening. It waits for its movement and for the gifts; whichever comes last shows them.
    void OpenGates(bool multiple, bool animate);
    void AnimateOpening();
    void OnGatesGifts(const std::vector<Gift>& gifts);
    void FinishStep();
    void ShowGifts();
    void ShowNoRunes();
    void Reset();

    CCB_BUTTON(GoBattle);
    const CCBButtonHandler m_openOnce{this, "OpenGates", [this] { OpenGates(false, true); }};
    const CCBButtonHandler m_openMany{this, "OpenGates10", [this] { OpenGates(true, true); }};

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeTokensGroup);
    CCB_MEMBER(engine::Label, m_labelYourTokens);
    CCB_MEMBER(engine::Node, m_nodeTokens);
    CCB_MEMBER(engine::Label, m_labelToBattle);
    CCB_MEMBER(engine::Node, m_nodeOpen);
    CCB_MEMBER(engine::Label, m_labelOpen);
    CCB_MEMBER(engine::Node, m_nodeOpenPrice);
    CCB_MEMBER(engine::Node, m_nodeOpen10);
    CCB_MEMBER(engine::Label, m_labelOpen10);
    CCB_MEMBER(engine::Node, m_nodeOpenPrice10);
    CCB_MEMBER(engine::Label, m_labelGifts);
    CCB_MEMBER(engine::Node, m_nodeDedTarget);
    CCB_MEMBER(engine::Node, m_nodeLower);
    CCB_MEMBER(engine::Node, m_nodeGiftsList);
    CCB_MEMBER(engine::NineSlice, m_spriteTokensBg);
    CCB_MEMBER(engine::Node, m_nodeBattle);
    CCB_MEMBER(engine::Label, m_labelTries);
    CCB_MEMBER(engine::Label, m_labelTriesTime);
    CCB_MEMBER(engine::NineSlice, m_spriteTries);
    CCB_MEMBER(engine::ControlButton, m_buttonOpen);
    CCB_MEMBER(engine::ControlButton, m_buttonOpen10);
    CCB_MEMBER(engine::ControlButton, m_buttonToBattle);
    CCB_MEMBER(engine::Sprite, m_spriteToBattle);
    CCB_MEMBER(engine::Node, m_nodeLootbox);
    CCB_MEMBER(engine::Node, m_nodeLootboxBase);

    ScopedConnection m_giftsConnection;
    ScopedConnection m_answersLost;      // while the gates open
    ScopedConnection m_windowConnection; // the window that an opening ends with
    ScopedConnection m_resourcesConnection;
    LootboxButton* m_lootboxButton = nullptr; // in its node
    // As laid out
    float m_lootboxY = 0;
    engine::Vec2 m_dedPosition;
    float m_tokensGroupX = 0;
    float m_battleX = 0;
    float m_openY = 0;
    float m_tokensBgHeight = 0;

    int m_gatesCount = 1; // of this opening
    int64_t m_shownRunes = -1;
    int m_openingSteps = 0; // 0: idle
    engine::RefPtr<CitadelGatesOpen> m_openScreen;
    CarouselHelper m_carousel;
};
