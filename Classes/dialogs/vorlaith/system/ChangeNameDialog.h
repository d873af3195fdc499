#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/ccb/IEditBoxHolder.h"
#include "common/utils/label/BLLabel.h"

/// Renames the village in two steps: the player types a name, and then agrees to its price.
class ChangeNameDialog final : public CCBDialog, private IEditBoxHolder
{
public:
    /// Null away from home, and when it is on top already.
    static ChangeNameDialog* Show();

private:
    CCB_BUTTON(OnButton);

    void OnLoaded() override;
    void OnStarted() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_stateNode.GetNode()); }
    void AddEditBox();
    void OnNameSelected();
    void SetConfirmForm();
    void ShowPrice(int cost);
    void Rename();

    void editBoxEditingDidBegin(engine::EditBox*) override;
    void editBoxTextChanged(engine::EditBox*, const std::string& text) override;
    void editBoxEditingDidEnd(engine::EditBox*) override;

    CCB_MEMBER(engine::Sprite, m_spriteBG);
    CCB_MEMBER(RSX::StateNode, m_stateNode);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelText1);
    CCB_MEMBER(label::BLLabel, m_labelText2);
    CCB_MEMBER(label::BLLabel, m_labelText3);
    CCB_MEMBER(label::BLLabel, m_labelHint);
    CCB_MEMBER(label::BLLabel, m_labelError);
    CCB_MEMBER(engine::Node, m_nodeForEditBox);
    CCB_MEMBER(engine::Label, m_labelForEditBox);
    CCB_MEMBER(engine::ControlButton, m_button_OnButton);
    CCB_MEMBER(label::BLLabel, m_labelButton);
    CCB_MEMBER(engine::Sprite, m_spriteRuby);

    engine::EditBox* m_editBox = nullptr; // a child
    std::string m_newName;
    bool m_isEditing = false;
};
