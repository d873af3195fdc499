/*
 * Shows an alliance's invitation as a row and, on a tap, passes it to the IInviteMessageView found
 * around the row.
 */
#include "dialogs/vorlaith/mail/InviteMessageItem.h"

#include "account/FriendData.h"
#include "common/ccb/CCBClass.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "game_logic/alliance/ClanInfo.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"

CCB_CLASS(InviteMessageItem);

void InviteMessageItem::OnLoaded()
{
    UpdateLabel(m_labelCollect, tr("T_OPEN_UP"));
}

void InviteMessageItem::SetRecord(const std::shared_ptr<InviteAllyMessage>& message, int)
{
    m_data = message;
    AddClanIcon(m_nodeForClanIcon.GetNode(), m_data->alliance ? m_data->alliance->icon : "", false);
    m_nodeSender->setVisible(m_data->sender != nullptr);
    // The name and level below are read from the sender, which may be null.
    if (!m_data->sender)
        return;
    m_labelName->setString(m_data->sender->villageCaption);
    m_star->SetLevel(m_data->sender->level);
    // An alliance with id 0 counts as none here, so its title stays hidden.
    const bool hasAlliance = m_data->alliance && m_data->alliance->id != 0;
    m_labelClan->setVisible(hasAlliance);
    if (hasAlliance)
        m_labelClan->setString(m_data->alliance->title);
}

void InviteMessageItem::OnCollect()
{
    // SetRecord must have run before the tap, as the message is dereferenced below.
    const std::shared_ptr<InviteAllyMessage> message = m_data; // the list may change meanwhile
    if (auto* view = FindAround<IInviteMessageView>(this))
        view->ShowInviteView(*message);
}
