#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/PlayerLevelStar.h"
#include "game_logic/alliance/InviteAllyMessage.h"

/// The window that lists the invitations. It shows one in full when its row asks for that.
struct IInviteMessageView
{
    virtual ~IInviteMessageView() = default;
    virtual void ShowInviteView(const InviteAllyMessage& message) = 0;
};

/// An alliance's invitation.
class InviteMessageItem final : public CCBNode
{
public:
    void SetRecord(const std::shared_ptr<InviteAllyMessage>& message, int);
    static const std::string& KeyOf(const std::shared_ptr<InviteAllyMessage>& message) { return message->allianceId; }

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnCollect);
    CCB_MEMBER(PlayerLevelStar, m_star);
    CCB_MEMBER(engine::Label, m_labelClan);
    CCB_MEMBER(engine::Label, m_labelCollect);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Node, m_nodeForClanIcon);
    CCB_MEMBER(engine::Node, m_nodeSender);

    std::shared_ptr<InviteAllyMessage> m_data;
};
