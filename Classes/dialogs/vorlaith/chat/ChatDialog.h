#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/widgets/NewItemsPopup.h"

#include <array>

namespace engine
{
class ProgressNode;
}

/// The chat's panel. It waits right of the screen, and slides in over the village: the chat of all players and that of
/// the clan, with the buttons to write, to ask for soldiers, and to see the clan and its daily quest.
class ChatDialog final : public CCBLayer
{
public:
    /// Null when there is no layout for it.
    static ChatDialog* Create();

    void OnOpen();
    void OnHide();
    /// The back key hides an open one. False when it isn't open.
    bool GoBack();
    bool IsOpen() const { return m_isOpen; }
    /// Puts the panel out of sight, where it begins.
    void HideFirst();
    /// Shows or hides the panel together with its button. An open panel closes at once when it is hidden.
    void setVisible(bool visible) override;

    /// Shows the number of unread lines on the panel's button. What is on the screen counts as read.
    void UpdateUnreadMessages();
    /// Shifts the button that opens the panel.
    void MoveButtonY(float by) { m_nodeWithButtons->setPositionY(m_nodeWithButtons->positionY() + by); }

    std::string GetWindowName() const override { return "ChatDialog"; }
    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;

private:
    enum Tab
    {
        None,
        Everybody,
        Clan
    };

    CCB_BUTTON(OnSendMessage);
    CCB_BUTTON(OnSendRequest);
    CCB_BUTTON(OnClan);
    CCB_BUTTON(OnChest);

    std::function<void()> FindHandler(const std::string& selector) override;
    void OnLoaded() override;
    void OnAdded() override;
    bool OnWheel() override { return m_isOpen; }
    void Subscribe();

    // The panel
    void Slide(float x, float delay);
    void CloseInstant();
    void ShowOpenButton(bool show);
    float GetOpenX() const;

    // Pages
    void ActivateTab(Tab tab);
    engine::Node* GetPage(Tab tab);
    void OnClanChanged();
    void UpdateMessages(Tab changed);
    void UpdateScrollPosition();

    // Writing
    void StretchWriteButton();
    void WaitForInput(bool waits);
    bool SendMessage(const std::string& text, bool confirmed);
    void ShowOwnLine();

    // What the buttons show
    void UpdateGui();
    void UpdateHelpButton();
    void UpdateClanButton();
    void UpdateChest();

    // Cut-outs of the screen
    void PrepareOrientationData();
    float GetInset(Orientation orientation) const { return m_insets[size_t(orientation)]; }
    void MoveStrip(float inset, float delay, float duration);

    CCB_MEMBER(engine::Node, m_nodeWithButtons);
    CCB_MEMBER(engine::ControlButton, m_openButton);
    CCB_MEMBER(engine::ControlButton, m_hideButton);
    CCB_MEMBER(NewItemsPopup, m_newItemsPopup);
    CCB_MEMBER(engine::Node, m_nodeForPages);
    CCB_MEMBER(engine::Label, m_labelTime);
    CCB_MEMBER(engine::Sprite, m_spriteTime);
    CCB_MEMBER(engine::Label, m_labelTimeText);
    CCB_MEMBER(engine::Node, m_nodeTimer);
    CCB_MEMBER(engine::Node, m_nodeBuyText);
    CCB_MEMBER(engine::Node, m_nodeBuyRequest);
    CCB_MEMBER(engine::Label, m_labelBuyRequest);
    CCB_MEMBER(engine::Label, m_labelRequestCost);
    CCB_MEMBER(engine::Label, m_labelSendRequest);
    CCB_MEMBER(engine::Label, m_labelWrite);
    CCB_MEMBER(engine::Sprite, m_spriteRequestCost);
    CCB_MEMBER(engine::ControlButton, m_buttonSendRequest);
    CCB_MEMBER(engine::Node, m_nodeInactiveTab1);
    CCB_MEMBER(engine::Label, m_labelInactiveTab1);
    CCB_MEMBER(engine::Node, m_nodeInactiveTab2);
    CCB_MEMBER(engine::Label, m_labelInactiveTab2);
    CCB_MEMBER(engine::Node, m_nodeActiveTab1);
    CCB_MEMBER(engine::Label, m_labelActiveTab1);
    CCB_MEMBER(engine::Node, m_nodeActiveTab2);
    CCB_MEMBER(engine::Label, m_labelActiveTab2);
    CCB_MEMBER(engine::Node, m_layerBack);
    CCB_MEMBER(engine::Node, m_nodeBottom);
    CCB_MEMBER(engine::ControlButton, m_buttonSendMessage);
    CCB_MEMBER(engine::Node, m_nodeMessage);
    CCB_MEMBER(engine::Node, m_nodeRequest);
    CCB_MEMBER(engine::Node, m_nodePopup); // menus stand on it; always as large as the page
    CCB_MEMBER(engine::Node, m_nodeOutside);
    CCB_MEMBER(engine::Node, m_nodeForClanIcon);
    CCB_MEMBER(engine::Label, m_labelBrotherhood);
    CCB_MEMBER(engine::ControlButton, m_buttonChest);
    CCB_MEMBER(engine::Sprite, m_spriteProgress);
    CCB_MEMBER(engine::Node, m_nodeForChestIcon);
    CCB_MEMBER(engine::Label, m_labelMission);

    std::array<engine::RefPtr<engine::Node>, 4> m_pages; // both chats, then what stands for a closed one
    Tab m_tab = None;
    bool m_isOpening = false; // in this frame
    bool m_isOpen = false;
    bool m_waitsForInput = false;
    bool m_showsCooldown = false;
    std::string m_unsentText;
    std::string m_clanIcon;
    engine::ProgressNode* m_chestProgress = nullptr; // a child of the chest's button

    // As laid out
    float m_pagesY = 0;
    float m_pagesHeight = 0;
    float m_outsideY = 0;
    float m_stripX = 0;
    engine::Size m_writeSize; // layout units

    std::array<float, 2> m_insets{}; // of the strip, by orientation
    ScopedConnection m_turned;
    ConnectionContainer m_connections;
};
