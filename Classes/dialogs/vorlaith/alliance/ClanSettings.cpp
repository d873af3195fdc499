/*
 * Fills in, checks and sends the form for a clan's name, emblem, description, privacy and least
 * score. Loading reads the player's rights first, then makes the fields and at last greys those he
 * may not change. A typed name goes through the states of ShowNameState: an edit makes it
 * unchecked, a return sends it to the server, and the answer accepts or refuses it. OnButtonGreen
 * gathers the values and either founds a clan or modifies the present one.
 */
#include "dialogs/vorlaith/alliance/ClanSettings.h"

#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "engine/action/Actions.h"
#include "engine/render/SpriteFrame.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"

CCB_CLASS(ClanIcon);
CCB_CLASS(ClanSettings);

using std::to_string;
using Action = AllianceManager::RoleAction;

namespace
{
// Begins both the icon string that is sent with the clan and the file name of the emblem's
// picture, so the two have to change together.
constexpr const char* c_iconPrefix = "clan";
constexpr int c_scoreDigits = 5;

// Shows a text in a DisconnectedDialog that is given an info picture, an empty callback and
// closing by a tap. While such a dialog is the current one, no second one is opened.
void Explain(const char* key)
{
    if (Dialogs().IsCurrent<DisconnectedDialog>())
        return;
    auto* dialog = DisconnectedDialog::CreateForMessage(tr(key));
    if (!dialog)
        return;
    dialog->SetPicture("icon_info.png");
    dialog->SetCallback([] {});
    dialog->SetCloseOnTap();
    Dialogs().PushDialog(dialog);
}

// Turns a clan's icon string back into an emblem's number. With 20 emblems, "clan7" gives 7, while
// "clan21" is out of range and gives 1, as does a string without the prefix.
int NumberOfIcon(const std::string& icon)
{
    const std::string prefix = c_iconPrefix;
    const int number = icon.starts_with(prefix) ? utils::string::toNumber<int>(icon.substr(prefix.size())) : 1;
    return number >= 1 && number <= Alliance().GetAllianceIconNumber() ? number : 1;
}
} // namespace

// The emblems

void ClanIcon::SetNumber(int number)
{
    m_number = number;
    // Number 3 loads "clan3.png". If no sprite can be made, the node stays as it was.
    if (engine::Sprite* emblem = utils::image::CreateSpriteWithId(c_iconPrefix + to_string(number) + ".png"))
        InstallSprite(m_icon.GetNode(), emblem);
}

bool ClanIcon::isTouchInsideControl(engine::Touch* touch)
{
    return IsTouchInBB(touch, this);
}

void ClanIcon::onClick(engine::Touch*)
{
    // The cell doesn't mark itself: the form does, as it also has to unmark the emblem chosen
    // before.
    m_form->SetIcon(m_number);
}

void ClanSettings::SetIcon(int number)
{
    m_selectedIcon = number;
    // Cells are stored in the order of their numbers, which start at 1, so index 0 holds emblem 1.
    // Going through all of them leaves at most one marked.
    for (int i = 0; i < std::ssize(m_iconCells); ++i)
        m_iconCells[size_t(i)]->SetEnabled(i + 1 == number);
}

// The form

void ClanSettings::OnLoaded()
{
    const GameInfo& player = gc()->GetGameInfo();
    const bool isMember = player.IsInClan();
    // A player without a clan is founding one, so no role limits him.
    m_mayName = !isMember || Alliance().DoesMemberHasAccess(Action::ModifyIconTitle);
    m_mayParams = !isMember || Alliance().DoesMemberHasAccess(Action::ModifyParams);
    const ClanInfo* clan = player.GetClanInfo().get();

    SetTexts(isMember);
    FillName(clan);
    FillIcons(clan);
    FillParameters(clan);
    m_validated = Alliance().GetValidateNameSignal().Connect(
        [this](const std::string& name, bool valid) { OnValidate(name, valid); });
    // Has to come after the fields are filled, because it turns off the scroll view that FillIcons
    // makes.
    LockFields();
}

void ClanSettings::SetTexts(bool isMember)
{
    m_labelTitle->setString(tr(isMember ? "T_ALLIANCE_SETTINGS" : "T_CREATE_ALLIANCE_WINDOW"));
    m_labelNameTitle->setString(tr("T_ALLIANCE_CHANGE_TITLE"));
    m_labelBadName->setString(tr("T_ALLIANCE_NAME_NOT_ALLOWED"));
    m_labelIconTitle->setString(tr("T_ALLIANCE_CHANGE_ICON"));
    m_labelDescriptionTitle->setString(tr("T_ALLIANCE_CHANGE_DESCRIPTION"));
    m_labelPrivacyTitle->setString(tr("T_ALLIANCE_CHANGE_PRIVATE_SETTINGS"));
    m_labelOpen->setString(tr("T_OPENED"));
    m_labelOpenText->setString(tr("T_OPENED_DESCRIPTION"));
    m_labelClose->setString(tr("T_CLOSED"));
    m_labelCloseText->setString(tr("T_CLOSED_DESCRIPTION"));
    m_labelRequirementTitle->setString(tr("T_ALLIANCE_CHANGE_LIMIT_SETTINGS"));
    // Measured after the caption is set, as its width depends on the translated text. A caption at
    // x 100 with width 80 puts the lock at 184 when the scale is 1.
    const engine::Rect caption = m_labelClose->boundingBox();
    m_spriteLock->setPositionX(caption.x + caption.width + 4 * utils::GetResolutionScale());
}

engine::EditBox* ClanSettings::MakeField(bool editable, const CCBMember<engine::Node>& place,
                                         const CCBMember<engine::Label>& label, int maxLength, const std::string& text)
{
    // The label is emptied where a box takes its place, or the text would stand there twice.
    label->setString(editable ? "" : text);
    engine::EditBox* box = editable ? CreateEditBox(place.GetNode(), label.GetNode(), maxLength) : nullptr;
    if (box)
        box->setText(text);
    return box;
}

void ClanSettings::FillName(const ClanInfo* clan)
{
    m_editName =
        MakeField(m_mayName, m_inputName, m_labelName, Alliance().GetAllianceMaxTitleLength(), clan ? clan->title : "");
    if (m_editName)
        m_editName->setDelegate(this);
    // The name starts unchecked, even a clan's present one; OnAdded decides whether it counts as
    // valid.
    ShowNameState(NameState::Typed);
}

void ClanSettings::FillIcons(const ClanInfo* clan)
{
    const engine::Size room = m_nodeScroll->contentSize();
    m_iconScroll = engine::ScrollView::create(room);
    m_iconScroll->setDirection(engine::ScrollView::Direction::Horizontal);
    m_nodeScroll->addChild(m_iconScroll);
    float x = 0;
    for (int number = 1; number <= Alliance().GetAllianceIconNumber(); ++number)
    {
        auto* cell = Dialogs().Create<ClanIcon>("clan_icon.ccbi");
        // Ends the row at the first cell that can't be created; the emblems made so far remain.
        if (!cell)
            break;
        cell->SetNumber(number);
        cell->SetDelegate(this);
        const engine::Size size = cell->boundingBox().size();
        // Centres the cell in the height of the row: a cell 80 high in a room of 100 sits at y 10.
        cell->setPosition(x, (room.height - size.height) / 2);
        x += size.width;
        m_iconScroll->addChild(cell);
        m_iconCells.push_back(cell);
    }
    m_iconScroll->setContentSize({x, room.height});
    // The cells must exist by now, since SetIcon marks one of them. A new clan starts with emblem
    // 1.
    SetIcon(clan ? NumberOfIcon(clan->icon) : 1);
}

void ClanSettings::FillParameters(const ClanInfo* clan)
{
    m_editDescription = MakeField(m_mayParams, m_inputDescription, m_labelDescription,
                                  Alliance().GetAllianceMaxDescriptionLength(), clan ? clan->description : "");
    if (m_editDescription)
        m_editDescription->setInputMode(engine::EditBox::InputMode::Any);
    // The box takes five characters, so the highest score that can be typed is 99999.
    m_editMinScore =
        MakeField(m_mayParams, m_inputBD, m_labelBD, c_scoreDigits, to_string(clan ? clan->minPvpScore : 0));
    if (m_editMinScore)
        m_editMinScore->setInputMode(engine::EditBox::InputMode::Numeric);

    m_privacyGroup.SetRadioButton(m_spriteSelect.GetNode());
    m_privacyGroup.AddChild(m_nodeOpenBg.GetNode());
    m_privacyGroup.AddChild(m_nodeCloseBg.GetNode());
    // The bool becomes the index of the choice: false is 0, open, and true is 1, closed. A new
    // clan therefore starts open.
    m_privacyGroup.SetValue(clan && !clan->isOpen);
}

void ClanSettings::LockFields()
{
    const auto lock = [](const CCBMember<engine::Node>& field, const CCBMember<engine::ControlButton>& info) {
        renderGrey(field.GetNode(), true);
        info->setEnabled(false);
    };
    if (!m_mayName)
    {
        lock(m_nameContainer, m_infoName);
        lock(m_logoContainer, m_infoLogo);
        // Grey is only a look; without this the emblems could still be scrolled and tapped.
        m_iconScroll->setTouchEnabled(false);
    }
    if (!m_mayParams)
    {
        lock(m_descContainer, m_infoDesc);
        lock(m_privateContainer, m_infoPrivate);
        lock(m_bdContainer, m_infoBd);
        m_privacyGroup.SetEnabled(false);
    }
}

void ClanSettings::OnAdded()
{
    m_privacyGroup.OnAdded();
    // A member who may rename begins with the title his clan already has, so he can send other
    // changes without having the name checked first.
    m_nameValid = gc()->GetGameInfo().IsInClan() && m_mayName;
    if (!m_nameValid && m_editName && !m_editName->text().empty())
        editBoxReturn(m_editName); // it may have been taken since
}

// The name

void ClanSettings::editBoxTextChanged(engine::EditBox*, const std::string&)
{
    // Forgets the name under check, so that an answer still on its way can't accept a text that
    // has changed since.
    m_pendingName.clear();
    ShowNameState(NameState::Typed);
}

void ClanSettings::editBoxReturn(engine::EditBox* box)
{
    m_pendingName = box->text();
    const std::shared_ptr<ClanInfo> clan = gc()->GetGameInfo().GetClanInfo();
    // The clan's own title is accepted on the spot, without a question to the server.
    if (clan && clan->title == m_pendingName)
        return OnValidate(m_pendingName, true);
    ShowNameState(NameState::Checking);
    Alliance().ValidateAllianceName(m_pendingName);
}

void ClanSettings::OnValidate(const std::string& name, bool valid)
{
    // Only the answer to the latest question counts: if "Wolf" was sent and then "Bear", the
    // answer for "Wolf" is dropped. An empty name can be refused but is never accepted.
    if (name != m_pendingName || (name.empty() && valid))
        return;
    ShowNameState(valid ? NameState::Accepted : NameState::Refused);
    m_pendingName.clear();
}

// The one place that keeps the flag, the green button, the warning and the mark beside the name in
// step. Change the state through it, not by setting single parts.
void ClanSettings::ShowNameState(NameState state)
{
    m_nameValid = state == NameState::Accepted;
    EnableGreenButton(m_nameValid);
    m_labelBadName->setVisible(state == NameState::Refused);
    m_nodeInfoName->setVisible(state == NameState::Typed);
    m_spriteCorrectName->setVisible(state != NameState::Typed);
    // The loader turns forever, so each change of state has to stop it and set the mark upright
    // again.
    m_spriteCorrectName->stopAllActions();
    m_spriteCorrectName->setRotation(0);
    if (state == NameState::Checking)
        m_spriteCorrectName->runAction(engine::RepeatForever::create(engine::RotateBy::create(0.33f, 360)));
    const char* frame = state == NameState::Checking  ? "loader.png"
                        : state == NameState::Refused ? "incorrect_icon.png"
                                                      : "correct_icon.png";
    m_spriteCorrectName->setFrame(frame);
}

void ClanSettings::EnableGreenButton(bool enable)
{
    // The dialog hands over its button later than the form loads, and FillName already leads here
    // during loading.
    if (!m_greenButton)
        return;
    m_greenButton->setEnabled(enable);
    // Only the picture of the disabled state is greyed, so enabling has nothing to undo.
    if (!enable)
        renderGrey(m_greenButton->backgroundForState(engine::ControlState::Disabled));
}

// Sending it

void ClanSettings::OnButtonGreen(bool create)
{
    // Without the right to rename, no accepted name is needed, as the present title is sent.
    if (!m_nameValid && m_mayName)
        return;
    const GameInfo& player = gc()->GetGameInfo();
    const std::shared_ptr<ClanInfo> clan = player.GetClanInfo();
    // The player may have joined or left a clan while the form was open. Founding goes on only
    // without a clan, and changing only with one.
    if (create == player.IsInClan())
        return;
    // A null box means that the player may not change this value, so the clan's present one is
    // sent back.
    const std::string title = m_editName ? m_editName->text() : clan->title;
    const std::string description = m_editDescription ? m_editDescription->text() : clan->description;
    const int minScore = m_editMinScore ? utils::string::toNumber<int>(m_editMinScore->text()) : int(clan->minPvpScore);
    const std::string icon = c_iconPrefix + to_string(m_selectedIcon);
    const bool isOpen = m_privacyGroup.GetValue() == 0;
    // All values are copied into locals before this, since closing the dialogs can destroy the
    // form and its boxes. Nothing below may use a member.
    Dialogs().CloseAllDialogs();
    if (create)
        Shop().CreateAlliance(title, description, icon, isOpen, minScore);
    else
        Alliance().AllianceModify(title, description, icon, isOpen, minScore);
}

// What the fields mean

void ClanSettings::OnInfoName()
{
    Explain("T_CHOOSE_BROTHERHOOD_NAME_INFO");
}

void ClanSettings::OnInfoIcon()
{
    Explain("T_CHOOSE_BROTHERHOOD_ICON_INFO");
}

void ClanSettings::OnInfoDescription()
{
    Explain("T_DESCRIBE_BROTHERHOOD_INFO");
}

void ClanSettings::OnInfoPrivacy()
{
    Explain("T_OPEN_CLOSED_BROTHERHOOD_INFO");
}

void ClanSettings::OnInfoRequirement()
{
    Explain("T_BROTHERHOOD_REQUIREMENTS_INFO");
}
