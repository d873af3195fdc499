#pragma once

#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/system/GuiConnectionDialog.h"

#include <memory>
#include <vector>

class CCBDialog;
class GuiOrientationAdapter;
class StashStrip;

/// The GUI of the layout editor: the strip of stashed buildings, the buttons for a line of walls, and the ways out.
class GuiEditLayer final : public GuiLayerBase
{
public:
    GuiEditLayer();
    ~GuiEditLayer() override;

    void ShowPopupMenu(const GameBuilding* building) override;
    void HidePopupMenu() override { ShowPopupMenu(nullptr); }
    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnRemoved() override;
    bool GoBack() override;

private:
    /// What slides in from the edges.
    struct Group
    {
        engine::Node* node;
        engine::Vec2 shown;
        engine::Vec2 hidden;
    };

    CCB_BUTTON(OnReturn); // saves
    CCB_BUTTON(OnCancel);
    CCB_BUTTON(OnRemoveAll);
    CCB_BUTTON(OnSelectRow);
    CCB_BUTTON(OnRotateRow);

    void PrepareOrientationAdapter();
    void OnItemStashed();
    /// Whether no button may act now. Asks the player for patience while the server has yet to answer.
    bool IsBusy() const;
    void Save();
    void AwaitAnswer(bool awaits);
    void OnSaved(bool isTaken);
    void Discard();
    void AnimatedClose();
    CCBDialog* AskToDiscard(std::function<void()> discard);
    bool MayCloseWindow();

    CCB_MEMBER(engine::Node, m_nodeTopLeft);
    CCB_MEMBER(engine::Node, m_nodeTopRight);
    CCB_MEMBER(engine::Node, m_nodeBottomLeft);
    CCB_MEMBER(engine::Node, m_nodeBottomRight);
    CCB_MEMBER(engine::Node, m_nodeBottom);
    CCB_MEMBER(engine::Node, m_nodeTable);
    CCB_MEMBER(engine::Node, m_nodeSelectRow);
    CCB_MEMBER(engine::Node, m_nodeRotateRow);
    CCB_MEMBER(engine::Label, m_labelSelectRow);
    CCB_MEMBER(GuiConnectionDialog, m_connectionMessage);

    std::unique_ptr<StashStrip> m_strip;
    std::vector<Group> m_groups;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;
    bool m_isChanged = false;
    bool m_isSaving = false; // until the server has answered
    bool m_isLeaving = false;
    ConnectionContainer m_editorConnections;
};
