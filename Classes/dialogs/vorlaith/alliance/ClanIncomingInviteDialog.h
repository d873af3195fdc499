#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"

#include <functional>
#include <memory>
#include <string>

struct ClanInfo;
struct InviteAllyMessage;

/// The part of the mail's window that shows a clan's invitation. Its host hands it one after another, and decides what
/// follows an answer.
class ClanIncomingInviteDialog final : public CCBLayer
{
public:
    /// Null when there is no layout for it.
    static ClanIncomingInviteDialog* Create();

    /// Shows an invitation. It can be answered once the server has told what has become of the clan.
    void SetData(const InviteAllyMessage* message);
    void SetOnBackCallback(std::function<void()> callback) { m_backCallback = std::move(callback); }
    void SetOnJoinCallback(std::function<void()> callback) { m_joinCallback = std::move(callback); }
    void SetOnRejectCallback(std::function<void()> callback) { m_rejectCallback = std::move(callback); }

private:
    CCB_BUTTON(OnBack);
    CCB_BUTTON(OnClanInfo);
    CCB_BUTTON(OnJoin);
    CCB_BUTTON(OnReject);

    void OnLoaded() override;
    void TurnButtons(bool enable);
    void UpdateDynamicContent(const ClanInfo& clan);
    void OnGotAllianceInfo(const std::shared_ptr<ClanInfo>& clan);
    /// Whether the sender of the invitation may let the player in without asking anybody.
    bool MaySenderLetIn() const;

    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelClanScore);
    CCB_MEMBER(engine::Label, m_labelJoin);
    CCB_MEMBER(engine::Label, m_labelReject);
    CCB_MEMBER(engine::Label, m_labelTotalCount);
    CCB_MEMBER(engine::Label, m_lableClanName);
    CCB_MEMBER(engine::Node, m_nodeForClanIcon);
    CCB_MEMBER(engine::ControlButton, m_buttonJoin);
    CCB_MEMBER(engine::ControlButton, m_buttonReject);

    int64_t m_clanId = -1;
    std::string m_senderId;
    std::shared_ptr<const ClanInfo> m_clan; // as the server has answered
    ScopedConnection m_gotClan;
    ScopedConnection m_joinError;
    std::function<void()> m_backCallback;
    std::function<void()> m_joinCallback;
    std::function<void()> m_rejectCallback;
};
