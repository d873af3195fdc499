#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/sales/SaleBundleItems.h"
#include "engine/ui/ScrollView.h"

namespace Lib
{
struct BundleColor;
struct StoreLot;
} // namespace Lib

/// Sells a bundle, or a big one, for real money. It closes when that is bought or its time is up.
class SaleBundleDialog final : public CCBDialog
{
public:
    // Both open the window. Null when it is the current window already and, after a report, when the offer can't be
    // shown. `source` is for analytics.

    static SaleBundleDialog* ShowBundleDialog(int bundleId, const std::string& source);
    static SaleBundleDialog* ShowBigBundleDialog(const std::string& type, const std::string& source);

    /// Makes the window without filling or showing it.
    static SaleBundleDialog* CreateEmpty();
    /// Fills the window. To be called once, this or SetBigBundle. False, after a report, when the offer can't be shown.
    bool SetBundle(int bundleId);
    bool SetBigBundle(const std::string& type);
    /// Takes what is to follow a purchase, for the window that comes in place of this one. Empty when nothing was
    /// bought.
    std::function<void()> TakeNextStep();

private:
    using Rank = std::function<int(const Gift&)>;

    void OnLoaded() override;
    SaleBundleDialog* Open(const std::string& source);
    bool IsBig() const { return !m_bigBundleType.empty(); }
    void Report(const char* action, std::map<std::string, std::string> details = {}) const;

    void InitWithColor(const Lib::BundleColor& color, int decorIndex);
    bool Fill(const Lib::StoreLot& lot, std::vector<Gift> rewards, const Rank& rank, int64_t endTime);
    void SetSortedReward(const std::vector<Gift>& rewards);
    bool IsOnOffer() const;

    void CheckTransactionInProgress();
    void OnBundleBought(bool success);
    void DoNextStep();
    static void AnimateFarm(const SaleBundleItemBase& tile);

    CCB_BUTTON(OnBuy);
    CCB_BUTTON(OnClose);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelBenefitText);
    CCB_MEMBER(engine::Label, m_labelBenefitValue);
    CCB_MEMBER(engine::Label, m_labelBestDealText);
    CCB_MEMBER(engine::Label, m_labelScrollHint);
    CCB_MEMBER(engine::Label, m_labelTimerValue);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::Sprite, m_spriteShine);
    CCB_MEMBER(engine::ControlButton, m_buttonBuy);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::ScrollView, m_scrollView);
    CCB_MEMBER(engine::Node, m_nodeWait);
    CCB_MEMBER(engine::Sprite, m_spriteWait);
    CCB_MEMBER(SaleBundleItemFirst, m_saleBundleItemFirst);

    int m_bundleId = -1; // -1 for a big bundle
    std::string m_bigBundleType;
    std::string m_storeProductId;
    engine::Color3B m_itemColor = engine::Color3B::White;
    std::vector<SaleBundleItemBase*> m_items; // the first tile too
    bool m_isWaiting = false;                 // for the end of a purchase
    bool m_isResultDue = false;               // the store has answered; this window follows in the next frame
    ScopedConnection m_lotBoughtConnection;
};
