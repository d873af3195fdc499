#pragma once

#include "common/ccb/CCBElement.h"
#include "common/ccb/IEditBoxHolder.h"
#include "common/utils/Signals.h"
#include "dialogs/vorlaith/widgets/touch/RadioGroup.h"
#include "engine/ui/ScrollView.h"

#include <vector>

class ClanSettings;
struct ClanInfo;

/// One emblem to choose.
class ClanIcon final : public CCBLayer, public engine::ScrollItem
{
public:
    void SetNumber(int number);
    void SetDelegate(ClanSettings* form) { m_form = form; }
    /// Marks it as the chosen one.
    void SetEnabled(bool enabled) { m_marker->setVisible(enabled); }

    bool isTouchInsideControl(engine::Touch* touch) override;
    void onClick(engine::Touch*) override;

private:
    CCB_MEMBER(engine::Node, m_marker);
    CCB_MEMBER(engine::Node, m_icon);

    int m_number = 0;
    ClanSettings* m_form = nullptr;
};

/// The form with which the player founds a clan or changes his own. What his role doesn't allow is grey. The server has
/// to accept a new name before the form can be sent.
class ClanSettings final : public CCBLayer, private IEditBoxHolder
{
public:
    /// The button that sends the form; it rests while the name isn't accepted.
    void SetButtonGreen(engine::ControlButton* button) { m_greenButton = button; }
    void OnButtonGreen(bool create);
    void SetIcon(int number);

    bool onTouchBegan(engine::Touch*, engine::Event*) override { return false; }

private:
    enum class NameState
    {
        Typed,
        Checking,
        Accepted,
        Refused
    };

    CCB_BUTTON(OnInfoName);
    CCB_BUTTON(OnInfoIcon);
    CCB_BUTTON(OnInfoDescription);
    CCB_BUTTON(OnInfoPrivacy);
    CCB_BUTTON(OnInfoRequirement);

    void OnLoaded() override;
    void OnAdded() override;
    void SetTexts(bool isMember);
    void FillName(const ClanInfo* clan);
    void FillIcons(const ClanInfo* clan);
    void FillParameters(const ClanInfo* clan);
    /// Makes a box in which the player changes a text. Null without the right to do so; the label shows the text then.
    engine::EditBox* MakeField(bool editable, const CCBMember<engine::Node>& place,
                               const CCBMember<engine::Label>& label, int maxLength, const std::string& text);
    void LockFields();

    void editBoxTextChanged(engine::EditBox* box, const std::string&) override;
    void editBoxReturn(engine::EditBox* box) override;
    void OnValidate(const std::string& name, bool valid);
    void ShowNameState(NameState state);
    void EnableGreenButton(bool enable);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelNameTitle);
    CCB_MEMBER(engine::Node, m_inputName);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelBadName);
    CCB_MEMBER(engine::Sprite, m_spriteCorrectName);
    CCB_MEMBER(engine::Node, m_nodeInfoName);
    CCB_MEMBER(engine::Label, m_labelIconTitle);
    CCB_MEMBER(engine::Node, m_nodeScroll);
    CCB_MEMBER(engine::Label, m_labelDescriptionTitle);
    CCB_MEMBER(engine::Node, m_inputDescription);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelPrivacyTitle);
    CCB_MEMBER(engine::Node, m_nodeOpenBg);
    CCB_MEMBER(engine::Node, m_nodeCloseBg);
    CCB_MEMBER(engine::Node, m_spriteSelect);
    CCB_MEMBER(engine::Label, m_labelOpen);
    CCB_MEMBER(engine::Label, m_labelOpenText);
    CCB_MEMBER(engine::Label, m_labelClose);
    CCB_MEMBER(engine::Sprite, m_spriteLock);
    CCB_MEMBER(engine::Label, m_labelCloseText);
    CCB_MEMBER(engine::Label, m_labelRequirementTitle);
    CCB_MEMBER(engine::Node, m_inputBD);
    CCB_MEMBER(engine::Label, m_labelBD);
    CCB_MEMBER(engine::Node, m_nameContainer);
    CCB_MEMBER(engine::Node, m_logoContainer);
    CCB_MEMBER(engine::Node, m_descContainer);
    CCB_MEMBER(engine::Node, m_privateContainer);
    CCB_MEMBER(engine::Node, m_bdContainer);
    CCB_MEMBER(engine::ControlButton, m_infoName);
    CCB_MEMBER(engine::ControlButton, m_infoLogo);
    CCB_MEMBER(engine::ControlButton, m_infoDesc);
    CCB_MEMBER(engine::ControlButton, m_infoPrivate);
    CCB_MEMBER(engine::ControlButton, m_infoBd);

    bool m_mayName = true; // name and emblem
    bool m_mayParams = true;
    engine::ControlButton* m_greenButton = nullptr;
    engine::EditBox* m_editName = nullptr; // children; null for what the player may not change
    engine::EditBox* m_editDescription = nullptr;
    engine::EditBox* m_editMinScore = nullptr;
    engine::ScrollView* m_iconScroll = nullptr;
    RadioGroup m_privacyGroup; // 0: open, 1: by request
    int m_selectedIcon = 1;
    std::vector<ClanIcon*> m_iconCells;
    std::string m_pendingName; // until the server has answered
    bool m_nameValid = false;
    ScopedConnection m_validated;
};
