#pragma once

#include "common/ccb/CCBDialog.h"
#include "engine/ui/ScrollView.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/WantedContent.h"

/// What one shop of premium currency lists.
struct StarmoneyLots
{
    std::vector<LotViewData> lots;        // the dearest first
    IStoreController::LotAmounts amounts; // as the server has told them
};

/// A row in the shop of premium currency. Once it is scrolled out of sight, it shows another lot.
class StarmoneyShop2Item final : public CCBNode
{
public:
    static constexpr int c_freeRow = 0; // lots count from 1

    /// Sets the lots of the list, which the shop's window owns.
    void SetLotSource(const StarmoneyLots* source) { m_source = source; }
    void SetInfo(int index);
    /// Shows the lot anew. Hides the row while there is nothing at its index.
    void Refresh();
    /// Lets the bonus spring into view. Does nothing after the first time.
    void AnimateBonus(float delay);

protected:
    void OnLoaded() override;

private:
    const LotViewData* GetLot() const;
    void ShowPrice(const LotViewData& lot);
    void ShowAmounts(const LotViewData& lot);
    void ShowMarks(const LotViewData& lot);

    CCB_BUTTON(OnBuy);
    CCB_BUTTON(OnTapjoy);
    CCB_MEMBER(engine::NineSlice, m_spriteBackHighlight);
    CCB_MEMBER(engine::Node, m_nodeArrow);
    CCB_MEMBER(engine::Label, m_labelArrow);
    CCB_MEMBER(engine::Node, m_nodeInfo);
    CCB_MEMBER(engine::Node, m_nodePicture);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Label, m_labelAmount);
    CCB_MEMBER(engine::Node, m_nodeBonus);
    CCB_MEMBER(engine::Node, m_nodeBonusContainer);
    CCB_MEMBER(engine::Label, m_labelBonus);
    CCB_MEMBER(engine::Label, m_labelFree);
    CCB_MEMBER(engine::Sprite, m_spriteRubySmall);
    CCB_MEMBER(engine::Sprite, m_spriteRubySmallClover);
    CCB_MEMBER(engine::Node, m_nodeTapjoy);
    CCB_MEMBER(engine::Label, m_labelTapjoy);
    CCB_MEMBER(engine::ControlButton, m_buttonBuy);

    const StarmoneyLots* m_source = nullptr;
    int m_index = -1;
    bool m_bonusShown = false;
    bool m_isResting = false;    // after a tap
    engine::Color3B m_freeColor; // as laid out, like the next
    engine::Color3B m_bonusColor;
};

/// Sells premium currency for money.
class StarmoneyShop2 final : public CCBDialog, private engine::ScrollDelegate
{
public:
    /// Null when it is on top already, and while the store hasn't told its prices; the player is told so then.
    static StarmoneyShop2* ShowDialog(bool closeCurrent);
    /// False, after telling the player, while the store hasn't told its prices.
    static bool CheckStoreReady();
    /// Opens the shop for a player who lacked premium currency, and reports for what. `packer` may be null.
    static StarmoneyShop2* ShowDialogWithStatistics(const WantedContentPacker::Ptr& packer, bool closeCurrent);
    /// Opens the shop for a player who lacked premium currency. `action` goes on after a purchase.
    static void ShowForAction(std::function<void()> action, const WantedContentPacker::Ptr& packer, bool closeCurrent);

    /// The store's ids of the lots that the window lists.
    static std::vector<std::string> GetLotNames();

    void SetOnCloseCallback(std::function<void()> callback) { m_onClose = std::move(callback); }
    /// What the player came here for. The thanks for a purchase take it over.
    std::function<void()> TakeWantedAction() { return std::exchange(m_wantedAction, nullptr); }

protected:
    void OnLoaded() override;
    void OnStarted() override { UpdateClover(); }
    void AddTouchDelegate() override { AddDelegateWithClose(m_spriteFrame.GetNode()); }
    void OnCloseInternal() override;

private:
    void SelectLots();
    void SetUpOfferwallButton();
    void MakeRows();
    void scrollViewDidScroll(engine::ScrollView* view) override;
    void OnLotAmounts(const IStoreController::LotAmounts& amounts);
    void Refresh();
    void UpdateClover();

    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnTapjoy);
    CCB_MEMBER(engine::NineSlice, m_spriteFrame);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::ScrollView, m_scroll);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelTapjoy);
    CCB_MEMBER(engine::Node, m_nodeTapjoy);
    CCB_MEMBER(engine::ControlButton, m_buttonTapjoy);
    CCB_MEMBER(engine::Node, m_nodeClover);

    StarmoneyLots m_source;
    std::vector<StarmoneyShop2Item*> m_rows; // as many as fill the view, and two more; they stand in it
    int m_firstIndex = 1;
    int m_shownCloverId = 0;
    std::function<void()> m_onClose;
    std::function<void()> m_wantedAction;
    ConnectionContainer m_connections;
    ScopedConnection m_offerwallClosed;
};
