#pragma once

#include "common/ccb/CCBElement.h"
#include "engine/ui/TableView.h"

#include <memory>

class ChatDataSource;

/// The lines of one of the two chats, with arrows that lead to the requests for soldiers that wait for the player.
class ChatTab final : public CCBNode, private engine::TableDelegate
{
public:
    /// Makes the page of a chat. Menus are added to `popupNode`. Null when there is no layout for it.
    static ChatTab* CreateTab(bool isGlobal, engine::Node* popupNode);
    ~ChatTab() override;

    /// Takes new lines. Scrolls to them if the last ones were in sight, or on demand; else the player keeps his place.
    void RebuildUnitedDataSource(bool toEnd);
    /// The part of the page that the lines may take, in pixels.
    void SetScrollHeight(float height);

private:
    CCB_BUTTON(OnButtonUp);
    CCB_BUTTON(OnButtonDown);

    void OnAdded() override;
    void OnRemoved() override;
    bool IsEndInView() const;
    void ShowEnd();
    void UpdateNavigationButtons();
    /// How far the middle of a row is above the lower edge of the view.
    float HeightOfRow(int row) const;
    void ScrollTo(float offset, float duration);

    void scrollViewDidScroll(engine::ScrollView*) override { UpdateNavigationButtons(); }
    void tableCellTouched(engine::TableView*, engine::TableCell* cell, engine::Touch* touch) override;
    void tableCellWillRecycle(engine::TableView*, engine::TableCell* cell) override;

    CCB_MEMBER(engine::TableView, m_messages);
    CCB_MEMBER(engine::Label, m_labelEmpty);
    CCB_MEMBER(engine::Node, m_nodeButtonUp);
    CCB_MEMBER(engine::ControlButton, m_buttonUp);
    CCB_MEMBER(engine::ControlButton, m_buttonDown);

    std::unique_ptr<ChatDataSource> m_source;
    float m_upArrowOffset = 0; // from the top of the view
};

/// The page of a chat that is closed to the player: why it is, and what he can do about it.
class ChatStub final : public CCBNode
{
public:
    /// Null when there is no layout for it.
    static ChatStub* CreateTab(bool isGlobal);

private:
    CCB_BUTTON(OnButton);

    void Fill();
    void OnAdded() override;

    CCB_MEMBER(engine::Label, m_labelContent);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::Node, m_nodeForBuilding);
    CCB_MEMBER(engine::ControlButton, m_button);

    bool m_isGlobal = false;
};
