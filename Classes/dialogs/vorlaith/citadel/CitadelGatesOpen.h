#pragma once

#include "common/ccb/CCBElement.h"
#include "game_logic/economy/Gift.h"

#include <functional>
#include <vector>

/// What the opened gates gave: it flies out of them, great things above small ones. From here they can be opened again.
class CitadelGatesOpen final : public CCBLayer
{
public:
    using Callback = std::function<void()>;

    /// Shows the gifts, and what opening `count` gates costs next time. One of the callbacks is called as the player
    /// leaves.
    void SetGifts(const std::vector<Gift>& gifts, int count, Callback onOpen, Callback onClose);
    /// Forgets the callbacks. To be called when their owner goes.
    void ClearCallbacks();

    void onKeyBackPressed() override;

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;

private:
    using Items = std::vector<engine::RefPtr<engine::Node>>;

    void AddGifts(const std::vector<Gift>& gifts);
    void AddItem(const Gift& gift, bool isBig);
    void ShowPrice(int count);
    void LaunchGifts();
    void OnButtonsShown();
    void OnItemsShown();
    void Hide(bool opensAgain);

    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnShare);
    CCB_BUTTON(OnOpen);
    CCB_MEMBER(engine::Node, m_nodeShare);
    CCB_MEMBER(engine::Node, m_nodeBuy);
    CCB_MEMBER(engine::Node, m_nodeStartPos);
    CCB_MEMBER(engine::Node, m_nodeDestPos);
    CCB_MEMBER(engine::Node, m_nodeCostHolder);
    CCB_MEMBER(engine::Node, m_nodeItems);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::NineSlice, m_spriteBg);
    CCB_MEMBER(engine::Label, m_labelGrats);
    CCB_MEMBER(engine::Label, m_labelShare);
    CCB_MEMBER(engine::Label, m_labelBuy);
    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::ControlButton, m_buttonShare);
    CCB_MEMBER(engine::ControlButton, m_buttonBuy);

    engine::Vec2 m_sharePosition;
    engine::Vec2 m_buyPosition;
    Callback m_onOpen;
    Callback m_onClose;
    Items m_bigItems;
    Items m_smallItems;
    bool m_buttonsShown = false; // before that it can't be hidden
    bool m_backPressed = false;
};

/// A popup that shows only what its layout holds.
class CitadelGatesNoResources final : public CCBLayer
{
protected:
    void OnAdded() override;
};
