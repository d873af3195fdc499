#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/shop/ShopTabs.h"
#include "engine/ui/ScrollView.h"

#include <vector>

class ShopDialogTabElement;

/// One category of the shop: a strip of cards above what the player holds. It stands in the shop's window.
class ShopDialogTab final : public CCBLayer, private engine::ScrollDelegate
{
public:
    using TabType = ShopTab;

    /// Makes the tab. The card with that id, if there is one, is in view. `source` is for analytics.
    static ShopDialogTab* CreateTab(const std::string& source, TabType type, int elementId);
    /// Marks the new buildings of the category as seen.
    ~ShopDialogTab() override;

    void SetType(TabType type);
    void ScrollToElement(int id);

    /// Fired when the category closes and the shop stays open.
    Connectable<>& GetOnBackSignal() { return m_backSignal; }
    void OnParentClose(Connectable<>& parentClosed);

    std::string GetWindowName() const override { return "ShopDialogTab"; }
    void onKeyBackPressed() override;

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;

private:
    void FillBuildings();
    void FillResources();
    void FillProtection();
    ShopDialogTabElement* FindCard(int id) const;
    void scrollViewDidScroll(engine::ScrollView* view) override;

    void UpdateResources();
    void OnActionCanceled(int typeId);
    void ReplaceSaleCard(int typeId);
    void OnBoostMismatch();
    void Report(const char* action, std::map<std::string, std::string> parameters = {}) const;

    CCB_BUTTON(OnBack);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelResourcesCaption);
    CCB_MEMBER(engine::Label, m_labelNoContent);
    CCB_MEMBER(engine::Node, m_nodeResourcesHolder);
    CCB_MEMBER(engine::ControlButton, m_backButton);
    CCB_MEMBER(engine::ScrollView, m_itemsScroll);
    CCB_MEMBER(engine::Sprite, m_spriteMoreLeft);
    CCB_MEMBER(engine::Sprite, m_spriteMoreRight);

    TabType m_type = TabType::Resources;
    std::string m_source;
    std::vector<engine::RefPtr<ShopDialogTabElement>> m_cards; // from the left
    bool m_closedByBack = false;
    Signal<> m_backSignal;
    ConnectionContainer m_connections;
    ConnectionContainer m_cardConnections; // of the present cards
};
