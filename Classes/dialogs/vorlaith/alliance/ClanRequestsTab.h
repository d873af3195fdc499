#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/framework/TableViewBasic.h"
#include "game_logic/alliance/ClanInfo.h"

/// The players who ask to join the own clan, the weakest first.
class ClanRequestContainer final : public TableViewContainerBasic
{
public:
    /// Takes the requests from the alliance manager.
    void Reload();
    const ClanMemberInfo& GetUser(int64_t index) const { return m_users[size_t(index)]; }
    /// Sets the node that the players' menus are added to.
    void SetParent(engine::Node* parent) { m_parent = parent; }
    engine::Node* GetParent() const { return m_parent; }

    int64_t GetSize() const override { return std::ssize(m_users); }
    std::string GetCCBI() const override { return "clan_request_item.ccbi"; }

private:
    std::vector<ClanMemberInfo> m_users;
    engine::Node* m_parent = nullptr;
};

/// The row of a player who asks to join. A tap offers to visit him and to let him in or not.
class ClanRequestItem final : public CCBLayer, public TableViewItemBasic<ClanRequestContainer>
{
public:
    void SetData(std::shared_ptr<ClanRequestContainer> container, int64_t index) override;
    void Touched() override;

private:
    CCB_MEMBER(engine::Label, m_labelIndex);
    CCB_MEMBER(engine::Label, m_labelVillage);
    CCB_MEMBER(engine::Label, m_labelScore);

    std::string m_userId;
    engine::Node* m_parent = nullptr;
};

/// The page of the clans' window that lists the players who ask to join.
class ClanRequestsTab final : public CCBLayer
{
private:
    void OnLoaded() override;
    void OnAdded() override;
    void ReloadRequests();

    CCB_MEMBER(engine::Node, m_nodeRequests);
    CCB_MEMBER(engine::Node, m_nodeNoMessages);
    CCB_MEMBER(engine::NineSlice, m_noMsgBorder);
    CCB_MEMBER(engine::Label, m_labelNoMessages);
    CCB_MEMBER(engine::Label, m_labelCaption);

    TableViewDataSourceBasic<ClanRequestItem, ClanRequestContainer> m_requests{
        std::make_shared<ClanRequestContainer>()};
    engine::TableView* m_table = nullptr; // a child
    ScopedConnection m_requestsChanged;
    ScopedConnection m_joinError;
};
