#pragma once

#include "dialogs/vorlaith/mail/MessageItemBase.h"
#include "dialogs/vorlaith/widgets/PlayerLevelStar.h"
#include "game_logic/alliance/InviteAllyMessage.h"

/// An alliance's invitation. Its button opens it.
class InviteMessageItem final : public CCBNode, public RegularItem<InviteAllyMessage>
{
public:
    using CollectCallback = std::function<void(const std::shared_ptr<InviteAllyMessage>&)>;
    void SetCollectCallback(CollectCallback callback) { m_collectCallback = std::move(callback); }

    void Refresh() override;

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnCollect);
    CCB_MEMBER(PlayerLevelStar, m_star);
    CCB_MEMBER(engine::Label, m_labelClan);
    CCB_MEMBER(engine::Label, m_labelCollect);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Node, m_nodeSender);

    CollectCallback m_collectCallback;
};
