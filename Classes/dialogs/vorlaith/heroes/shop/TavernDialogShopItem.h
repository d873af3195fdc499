#pragma once

#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"
#include "game_logic/heroes/HeroInfo.h"
#include "game_logic/heroes/HeroInfoHelper.h"

/// One of the tavern's offers: stones or scrolls. It follows its slot, except while the window that sells it is open.
class TavernDialogShopItem final : public CCBLayer
{
public:
    static TavernDialogShopItem* create() { return tavern::Create<TavernDialogShopItem>(); }

    /// Sets which of the manager's slots is shown.
    void SetIndex(size_t index);
    void update(float elapsed) override;

private:
    /// A run of states, shown at 30 a second. The one without states puts the new offer in place of the old one.
    struct Step
    {
        int from = 0;
        int to = 0;

        bool Swaps() const { return from == to; }
        int GetDuration() const { return (to - from) * 1000 / 30; }
    };

    void OnLoaded() override;
    CCB_BUTTON(OnBuy);

    void Follow();
    void UpdateSlot();
    void Animate(std::vector<Step> steps);
    std::vector<Step> GetSwap(const HeroShopSlot& slot);
    void ShowSlot();
    void ShowStone();
    void UpdateStones();

    CCB_MEMBER(RSX::StateNode, m_stateNodeItem);
    CCB_MEMBER(engine::ControlButton, m_button_OnBuy);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Label, m_labelResource);
    CCB_MEMBER(engine::Label, m_labelScroll);
    CCB_MEMBER(engine::Label, m_labelSold);
    CCB_MEMBER(engine::Node, m_nodeForImage);
    CCB_MEMBER(RSX::StateNode, m_stateFrame);
    CCB_MEMBER(RSX::StateNode, m_stateCrystal);
    CCB_MEMBER(LinearLayoutNode, m_costLayout);

    size_t m_index = 0;
    HeroShopSlot m_slot; // as shown; libId 0: nothing yet
    bool m_isScroll = false;
    int m_resourceId = -1;
    bool m_soundsWhenSold = false; // the player has just been buying
    std::vector<Step> m_steps;     // the next one first
    int64_t m_stepStart = 0;       // ms
    HeroInfoHelper m_heroes;
    ScopedConnection m_shopConnection;
    ScopedConnection m_closeConnection;
    ScopedConnection m_resourceConnection;
    ScopedConnection m_heroConnection;
};
