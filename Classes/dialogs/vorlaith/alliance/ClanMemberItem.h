#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/TableViewBasic.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/alliance/ClanInfo.h"

#include <functional>
#include <string>

/// What the player may do with another one: visit him, compare skills and, among members of his own clan, whatever the
/// ranks of the two allow. Each button acts on that player, whatever has become of the row he was tapped in.
class ClanMemberMenu
{
public:
    /// Adds the member's menu to `parent`, within its width: a bubble that points at the middle of his row.
    static void Show(const ClanMemberInfo& member, const engine::Node& row, engine::Node& parent);
    /// The buttons that depend on the ranks. Each asks first; onDismissed comes once the member was sent away.
    static std::vector<ButtonPopup::ButtonPopupParameter> ListRights(const std::string& userId,
                                                                     const std::function<void()>& onDismissed = {});
};

/// A clan whose members are listed.
class ClanMemberItemContainer : public TableViewContainerBasic
{
public:
    void SetInfo(std::shared_ptr<const ClanInfo> clan);
    const std::shared_ptr<const ClanInfo>& GetInfo() const { return m_clan; }
    /// Null for an index without a member.
    const ClanMemberInfo* GetMember(int64_t index) const;
    bool IsSelfClan() const { return m_isOwn; }

    /// Sets the node that the members' menus are added to.
    void SetParent(engine::Node* parent) { m_parent = parent; }
    engine::Node* GetParent() const { return m_parent; }

    int64_t GetSize() const override { return m_clan ? std::ssize(m_clan->members) : 0; }
    std::string GetCCBI() const override { return "clan_member_item_new.ccbi"; }

private:
    std::shared_ptr<const ClanInfo> m_clan;
    bool m_isOwn = false;
    engine::Node* m_parent = nullptr;
};

/// What all rows of members show. A tap opens the member's menu.
class ClanMemberItemCommon : public CCBLayer, public TableViewItemBasic<ClanMemberItemContainer>
{
public:
    void SetData(std::shared_ptr<ClanMemberItemContainer> container, int64_t index) override;
    void Touched() override;

protected:
    virtual void SetMember(const ClanMemberInfo& member, int64_t index) = 0;

    std::shared_ptr<ClanMemberItemContainer> m_container;
    std::string m_userId; // the list may get another order below the rows

private:
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::NineSlice, m_spriteSelf);
    CCB_MEMBER(engine::Node, m_nodeForLeagueIcon);
    CCB_MEMBER(engine::Label, m_labelIndex);
    CCB_MEMBER(engine::Label, m_labelVillage);
    CCB_MEMBER(engine::Label, m_labelRole);
};

/// A member's row on the card of a clan.
class ClanMemberItem final : public ClanMemberItemCommon
{
private:
    CCB_BUTTON(OnReturn);

    void OnLoaded() override;
    void SetMember(const ClanMemberInfo& member, int64_t index) override;
    void ShowAbsence(const ClanMemberInfo& member);

    CCB_MEMBER(engine::Node, m_nodeScore);
    CCB_MEMBER(engine::Label, m_labelScore);
    CCB_MEMBER(engine::Label, m_labelAbsent);
    CCB_MEMBER(engine::Node, m_nodeReturn);
    CCB_MEMBER(engine::Label, m_labelReturn);
    CCB_MEMBER(engine::Label, m_labelSent);
    CCB_MEMBER(engine::ControlButton, m_button_OnReturn);
    CCB_MEMBER(engine::Label, m_labelHelp);
    CCB_MEMBER(engine::Label, m_labelStars);
    CCB_MEMBER(engine::Node, m_nodeRatingUp);
    CCB_MEMBER(engine::Label, m_labelRatingUp);
    CCB_MEMBER(engine::Node, m_nodeRatingDown);
    CCB_MEMBER(engine::Label, m_labelRatingDown);
};
