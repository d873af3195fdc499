#pragma once

#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/heroes/shop/TavernDialogShopItem.h"
#include "dialogs/vorlaith/heroes/shop/TavernShopItem.h"
#include "engine/ui/ScrollView.h"

class TavernDialogItem;

/// The tavern: its heroes on one tab; on the other what it sells for them, and portals.
class TavernDialog final : public CCBDialog
{
public:
    /// Opens the tavern, or a window that asks for a higher castle while it is closed to the player.
    static void Show(bool closeCurrent);

    // Where the player comes from is for the statistics.
    void SelectHeroesTab(const char* source);
    void SelectShopTab(const char* source, int id);

    ~TavernDialog() override;

    void update(float elapsed) override;
    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void onTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void onTouchCancelled(engine::Touch*, engine::Event*) override { Press(nullptr); }

private:
    enum Tab
    {
        Heroes,
        Shop
    };

    void OnLoaded() override;
    void OnStarted() override;
    void OnCloseInternal() override;
    CCB_BUTTON(OnTabInactive);

    void AddHeroes();
    void AddResources();
    void SelectTab(Tab tab);
    void UpdateCounter();
    void UpdateResources();
    void UpdateShopTimer();
    /// Shows that the player holds all that is sold here.
    void ShopFull(bool animated);
    TavernDialogItem* FindItem(const engine::Vec2& place) const;
    void Press(TavernDialogItem* item);

    CCB_MEMBER(engine::Label, m_labelTabInactive);
    CCB_MEMBER(engine::Label, m_labelTabActive);
    CCB_MEMBER(engine::ControlButton, m_button_OnTabInactive);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::ScrollView, m_scrollView);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBody);
    CCB_MEMBER(RSX::StateNode, m_stateNodePlashka);
    CCB_MEMBER(engine::Sprite, m_spriteScrollLeft);
    CCB_MEMBER(engine::Sprite, m_spriteScrollRight);
    CCB_MEMBER(engine::Sprite, m_spriteBlackBg);
    CCB_MEMBER(engine::Node, m_nodeShopResourcesLayout);
    CCB_MEMBER(engine::Node, m_nodeForShopResources);
    CCB_MEMBER(engine::Label, m_labelShopResourcesTitle);
    CCB_MEMBER(TavernDialogShopItem, m_shopItem1);
    CCB_MEMBER(TavernDialogShopItem, m_shopItem2);
    CCB_MEMBER(TavernDialogShopItem, m_shopItem3);
    CCB_MEMBER(TavernShopItem, m_tavernShopItem1);
    CCB_MEMBER(TavernShopItem, m_tavernShopItem2);
    CCB_MEMBER(TavernShopItem, m_tavernShopItem3);
    CCB_MEMBER(RSX::StateNode, m_stateNodePortals);
    CCB_MEMBER(label::BLLabel, m_labelShopTimer);
    CCB_MEMBER(label::BLLabel, m_labelFull);
    CCB_MEMBER(engine::Node, m_nodeCounter);
    CCB_MEMBER(engine::Label, m_labelCounter);
    CCB_MEMBER(engine::NineSlice, m_spriteCounterBg);

    std::vector<std::pair<int, engine::RefPtr<TavernDialogItem>>> m_heroItems; // by hero, as they stand
    std::map<int, TavernShopResourceItem*> m_resourceItems;
    TavernDialogItem* m_pressedItem = nullptr;
    engine::Size m_counterSize;
    bool m_isShopFull = false;
    uint64_t m_fullSince = 0; // ms; 0 once the change is over
    int64_t m_shownTimeLeft = -1;
    ScopedConnection m_resourceConnection;
    ScopedConnection m_heroesConnection;
    ScopedConnection m_buildingConnection;
};
