#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/alliance/ClanMemberItem.h"
#include "dialogs/vorlaith/alliance/ClanPage.h"
#include "dialogs/vorlaith/widgets/touch/TooltipPopup.h"

/// Says that members of this clan come in by request.
class ClanLockTooltip final : public TooltipPopup
{
public:
    void AddTooptipNode(engine::Node* node, bool swallow);

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_labelHint);
};

/// A clan's card: what it is, its members, and the ways in and out. As a page it shows the player's own.
class ClanInfoDialog final : public ClanPage
{
public:
    ClanInfoDialog() : ClanPage("clan_info") {}

    /// Opens the card of a clan. Invited: the player may come in without asking. Null when one is on top already.
    static ClanInfoDialog* ShowClan(int64_t clanId, bool closeCurrent, bool invited);
    /// Tells the player why he can't join, unless another message is open.
    static void ShowJoinError(const std::string& reason);

private:
    enum class Record
    {
        Missing,
        Requested,
        Shown
    };

    CCB_BUTTON(OnButtonSettings);
    CCB_BUTTON(OnButtonLeave);
    CCB_BUTTON(OnButtonJoin);

    void OnLoaded() override;
    void OnAdded() override;
    void OnClanChanged();
    void RequestClan();
    void ShowWaiting(const char* text);

    void SetClanInfo(std::shared_ptr<const ClanInfo> clan);
    void AdjustButtons(const ClanInfo& clan);
    void AdjustJoinButton(const ClanInfo& clan);
    void AdjustClanInfo(const ClanInfo& clan);
    void ShowMembers(std::shared_ptr<const ClanInfo> clan);

    CCB_MEMBER(engine::Label, m_labelBD);
    CCB_MEMBER(engine::Label, m_labelBdText);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelHeader);
    CCB_MEMBER(engine::Label, m_labelHeaderScore);
    CCB_MEMBER(engine::Label, m_labelJoin);
    CCB_MEMBER(engine::Label, m_labelAsked);
    CCB_MEMBER(engine::Label, m_labelLeave);
    CCB_MEMBER(engine::Label, m_labelLoading);
    CCB_MEMBER(engine::Label, m_labelMembersCount);
    CCB_MEMBER(engine::Label, m_labelMembersText);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelSettings);
    CCB_MEMBER(engine::Node, m_nodeHead);
    CCB_MEMBER(engine::Node, m_nodeIcon);
    CCB_MEMBER(engine::Node, m_nodeLeave);
    CCB_MEMBER(engine::Node, m_nodeJoin);
    CCB_MEMBER(engine::Node, m_nodeName);
    CCB_MEMBER(engine::Node, m_nodeScroll);
    CCB_MEMBER(engine::Node, m_nodeSettings);
    CCB_MEMBER(engine::Node, m_spriteLocked);
    CCB_MEMBER(engine::ControlButton, m_buttonJoin);
    CCB_MEMBER(ClanLockTooltip, m_ccbClanLockTooltip);
    CCB_MEMBER(engine::Label, m_labelHelp);
    CCB_MEMBER(engine::Label, m_labelStars);
    CCB_MEMBER(engine::Label, m_labelExp);
    CCB_MEMBER(engine::Sprite, m_spriteClanBD);

    TableViewDataSourceBasic<ClanMemberItem, ClanMemberItemContainer> m_members{
        std::make_shared<ClanMemberItemContainer>()};
    engine::TableView* m_table = nullptr;   // a child
    std::shared_ptr<const ClanInfo> m_clan; // a foreign one
    int64_t m_clanId = 0;
    bool m_isOwn = true;
    bool m_isInvited = false;
    Record m_record = Record::Missing;
    ScopedConnection m_gotClan;
    ScopedConnection m_joinAnswered;
    ScopedConnection m_joinError;
    ScopedConnection m_roleChanged;
    ScopedConnection m_clanChanged;
};
