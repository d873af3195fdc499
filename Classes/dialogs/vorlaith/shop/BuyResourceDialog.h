#pragma once

#include "common/ccb/CCBDialog.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/economy/WantedContent.h"

/// Offers the resources that an action lacks for premium currency.
class BuyResourceDialog final : public CCBDialog
{
public:
    /// Null, and nothing shown, without a packer or when one is on top already.
    static BuyResourceDialog* ShowDialog(std::function<void()> buy, const ResourceMap& missing,
                                         const WantedContentPacker::Ptr& packer);

    void SetData(const ResourceMap& missing);
    void SetCallback(std::function<void()> buy) { m_buyCallback = std::move(buy); }

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnBuy);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelResourcesCount);
    CCB_MEMBER(engine::Label, m_labelBuy);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Node, m_nodeHolderIcons);
    CCB_MEMBER(engine::ControlButton, m_buttonBuy);
    CCB_MEMBER(engine::ControlButton, m_closeButton);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);
    CCB_MEMBER(engine::Sprite, m_spriteRuby);

    std::function<void()> m_buyCallback;
};
