/*
 * Lets the player choose between two villages and runs the callback of the chosen one. Create
 * stores both villages, OnLoaded makes a card for each, and a tap on a card or its button leads to
 * Choose. That only marks the choice: it updates both cards and warns about the village that would
 * be lost. The choice takes effect in onSelect, which sends a statistic, calls keep and closes the
 * window. Until then the player may change sides freely.
 */
#include "dialogs/vorlaith/system/VillageSyncDialog.h"

#include "common/RSX/RSXDialogLoader.h"
#include "common/ccb/CCBClass.h"
#include "common/utils/scene/NodeUtils.h"
#include "engine/action/Actions.h"
#include "game_logic/controller/GameController.h"
#include "network/CredentialsManager.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

namespace
{
constexpr float c_speed = 30; // states a second
// Last state of the part that hides the old warning. The part that shows the new one starts at the
// next state, 6.
constexpr int c_warningHidden = 5;
constexpr uint8_t c_dimming = 223;

void PlayAll(RSX::StateNode* node)
{
    node->Play(0, RSX::StateNode::c_lastState, false, c_speed);
}
} // namespace

CCB_CLASS(VillageSyncDialogItem);
CCB_CLASS(VillageSyncDialog);

VillageSyncDialogItem* VillageSyncDialogItem::Create(const VillageSyncData& village, std::function<void()> onSelect)
{
    auto* item = engine::make<VillageSyncDialogItem>();
    if (!RSX::DialogLoader::Instance().Load(item, "Dialogs/VillageSyncDialogItem.rsa", "VillageSyncDialogItem"))
        return nullptr;
    item->m_onSelect = std::move(onSelect);
    // A village's name may hold characters that the label would read as markup, so it is escaped.
    item->m_labelCaption->SetText(label::Escape(village.caption));
    item->m_labelLevel->SetText(std::to_string(village.level));
    item->m_labelThLevel->SetText(tr("T_SYNC_TH_LEVEL") + " " + std::to_string(village.townHallLevel));
    item->m_labelRubies->SetText(tr("T_SYNC_GEMS") + " " + FormatGrouped(village.starmoney));
    item->m_labelDebug->SetText(label::Escape(village.villageId + "\n" + village.source));
    return item;
}

void VillageSyncDialogItem::OnLoaded()
{
    setPosition(0, 0);
    setScale(1); // its window is scaled to the screen
    m_innerFrame->SetState(0);
    m_labelButtonText->SetText(tr("T_SYNC_CHOOSE_BTN"));
    m_labelSelected->SetText(tr("T_SYNC_CHOSEN_CITY"));
    m_labelDebug->setVisible(false);
}

void VillageSyncDialogItem::OnSelect()
{
    if (m_onSelect)
        m_onSelect();
}

/// The first change of a card looks different from the later ones.
void VillageSyncDialogItem::Select(bool selected)
{
    m_isSelected = selected;
    // Multi 0 means that the card has not yet left its first animation. Choosing left, then right,
    // then left takes the left card through 0, 1, 3 and the right one through 1, 3, 2.
    const bool isFirst = m_innerFrame->GetMulti() == 0;
    if (selected && !isFirst)
        m_innerFrame->SetMulti(3);
    else if (!selected)
        m_innerFrame->SetMulti(isFirst ? 1 : 2);
    PlayAll(m_innerFrame.GetNode());
}

VillageSyncDialog* VillageSyncDialog::Create(const VillageSyncData& left, const VillageSyncData& right,
                                             std::function<void()> keepLeft, std::function<void()> keepRight)
{
    auto* dialog = engine::make<VillageSyncDialog>();
    // Filled before loading, because OnLoaded builds the cards from the choices.
    dialog->m_choices = {{{left, std::move(keepLeft)}, {right, std::move(keepRight)}}};
    if (!RSX::DialogLoader::Instance().Load(dialog, "Dialogs/VillageSyncDialog.rsa", "VillageSyncDialog"))
        return nullptr;
    return dialog;
}

void VillageSyncDialog::OnLoaded()
{
    FillBackgound(m_bgSprite.GetNode());
    m_labelTitle->SetText(tr("T_SYNC_FOUND_CITY"));
    m_labelSelect->SetText(tr("T_SYNC_CHOOSE_CITY"));
    m_labelWarning->SetText("");
    m_labelButtonContinue->SetText(tr("T_SYNC_CONTINUE"));
    AddItem(Left, m_nodeVillage1.GetNode());
    AddItem(Right, m_nodeVillage2.GetNode());
}

void VillageSyncDialog::AddItem(Side side, engine::Node* place)
{
    Choice& choice = m_choices[side];
    // The function holds this window by a bare pointer. That works because the card becomes a
    // child of the window.
    choice.item = VillageSyncDialogItem::Create(choice.village, [this, side] { Choose(side); });
    if (place && choice.item)
        place->addChild(choice.item);
}

void VillageSyncDialog::OnAdded()
{
    m_innerFrame->SetMulti(0);
    PlayAll(m_innerFrame.GetNode());
    m_bgSprite->setOpacity(0);
    m_bgSprite->runAction(engine::FadeTo::create(0.3f, c_dimming));
    SendStat("show", "");
}

void VillageSyncDialog::onTouchEnded(engine::Touch* touch, engine::Event*)
{
    // The side already chosen is skipped, so tapping it again doesn't restart the animations and
    // the warning.
    for (const Side side : {Left, Right})
        if (m_selection != side && IsTouched(m_choices[side].item, touch))
            return Choose(side);
}

void VillageSyncDialog::Choose(Side side)
{
    m_selection = side;
    for (const Side each : {Left, Right})
        if (m_choices[each].item)
            m_choices[each].item->Select(each == side);
    // The warning names the other village, the one that is given up.
    ShowWarning(m_choices[side == Left ? Right : Left].village.caption);
    // Only the first choice gets here: the frame then stays at 1, and later choices leave it
    // alone.
    if (m_innerFrame->GetMulti() == 0)
    {
        m_innerFrame->SetMulti(1);
        PlayAll(m_innerFrame.GetNode());
    }
}

void VillageSyncDialog::ShowWarning(const std::string& lostVillage)
{
    // Connected before Play, so the end can't be missed. The text changes only between the two
    // parts, while the old warning is hidden. A new choice replaces the waiting connection, so the
    // village named is that of the latest one.
    m_warningHidden = m_warning_content->GetAnimationEndedConnection().Connect([this, lostVillage] {
        // Without this, the end of the second part would call the function again, and the warning
        // would play forever.
        m_warningHidden.Disconnect();
        m_labelWarning->SetText(tr("T_SYNC_PAYMENTS_LOST", label::Escape(lostVillage)));
        m_warning_content->Play(c_warningHidden + 1, RSX::StateNode::c_lastState, false, c_speed);
    });
    m_warning_content->Play(0, c_warningHidden, false, c_speed);
}

void VillageSyncDialog::onSelect()
{
    // Also guards the array below, as None is no valid index.
    if (m_selection == None)
        return;
    const Choice& choice = m_choices[m_selection];
    if (choice.keep)
    {
        // Sent before keep, so that the current user id is read before the callback can change the
        // account.
        SendStat("choose", choice.village.villageId);
        choice.keep();
    }
    Close();
}

void VillageSyncDialog::SendStat(const char* event, const std::string& chosen)
{
    const std::string& userId = CredentialsManager::Instance()->GetUserId();
    StatManager::Parameters parameters{{"event", event},
                                       {"current_userId", userId},
                                       {"left_userId", m_choices[Left].village.villageId},
                                       {"right_userId", m_choices[Right].village.villageId}};
    // The "show" event comes before any choice and goes out without this parameter.
    if (!chosen.empty())
        parameters["chosen_userId"] = chosen;
    if (gc())
        gc()->GetStatManager()->SimpleEvent(".client.sync_services_select", userId, parameters);
}
