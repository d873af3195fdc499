#pragma once

#include "ads/Offer.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/scene/RemoteImagesManager.h"
#include "engine/ui/TableView.h"

/// One offer of the ad network: its picture from the web, its texts, and a button that leads to its page.
class SpecialOfferItem final : public CCBNode
{
public:
    /// Sets what loads the pictures. To be called before SetData; `images` must exist as long as offers are set.
    void SetRemoteImagesManager(RemoteImagesManager* images) { m_images = images; }
    /// The currency is what the network calls its rewards.
    void SetData(const Offer& offer, const std::string& currency);

private:
    void OnRemoteImageSignal(const std::string& url, engine::SpriteFrame* picture);

    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Sprite, m_spriteLoader);
    CCB_MEMBER(engine::ControlButton, m_button);

    RemoteImagesManager* m_images = nullptr;
    Offer m_offer;
    ScopedConnection m_imageConnection;
};

/// The ad network's offers, one on each page.
class SpecialOfferDialog final : public CCBDialog, private engine::TableSource, private engine::TableDelegate
{
public:
    static void Show();

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;

private:
    int Count() const { return int(m_offers.size()); }
    void OnOffersChanged();
    engine::Vec2 OffsetOfPage() const;
    void ShowCurrentItem();
    void Turn(int by, const char* direction);

    engine::Size cellSizeForTable(engine::TableView* table) override { return table->viewSize(); }
    int numberOfCellsInTableView(engine::TableView*) override { return Count(); }
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void scrollViewDidScroll(engine::ScrollView* view) override;

    CCB_BUTTON(OnLeft);
    CCB_BUTTON(OnRight);
    CCB_BUTTON(OnOfferwall);
    CCB_MEMBER(engine::Label, m_labelToOfferwall);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Sprite, m_spriteLoader);
    CCB_MEMBER(engine::ControlButton, m_buttonLeft);
    CCB_MEMBER(engine::ControlButton, m_buttonRight);
    CCB_MEMBER(engine::ControlButton, m_buttonOfferwall);
    CCB_MEMBER(engine::Node, m_nodeOfferwall);
    CCB_MEMBER(engine::TableView, m_tableViewOffers);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);

    std::vector<Offer> m_offers;
    int m_page = 0;
    RemoteImagesManager m_images;
    ScopedConnection m_offersReceived;
    ScopedConnection m_offerwallClosed;
};
