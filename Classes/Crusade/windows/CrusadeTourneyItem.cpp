/*
 * Fills one reusable row of the tournament's list, either with an alliance or with a member of
 * one. Both SetTopData and SetMemberData first call ResetLook, which drops what the previous use
 * left behind, then pick the state of the row's model and set the texts. Only the row of the
 * player's own alliance listens to the highlight signal, which plays a flash on it. Rewards come
 * from the server's data for a result, and from the crusade's table otherwise.
 */
#include "Crusade/windows/CrusadeTourneyItem.h"

#include "Crusade/CrusadeLib.h"
#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXModel.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/GameController.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

CCB_CLASS(CrusadeTourneyItem);

namespace
{
constexpr const char* c_model = "Dialogs/Crusade/CrusadeTourneyItem.rsa";

// The values are passed to m_stateNode as state indexes, so their order has to match the states in
// the model.
enum Look
{
    AllianceLook,
    MemberLook
};

void SetNumber(const CCBMember<label::BLLabel>& label, int64_t number)
{
    label->SetText(FormatGrouped(number));
}
} // namespace

void ShowCrusadeRank(RSX::StateNode& sign, int icon)
{
    // The sign's last state means no icon. With 5 states, icons 1 to 4 select states 0 to 3, while
    // 0, 5 or a negative number selects state 4.
    const int none = sign.GetStateCount() - 1;
    sign.SetState(icon > 0 && icon <= none ? icon - 1 : none);
}

CrusadeTourneyItem* CrusadeTourneyItem::CreateFromRSX()
{
    return Dialogs().CreatePart<CrusadeTourneyItem>(c_model, "CrusadeTourneyItem");
}

CrusadeTourneyItem::CrusadeTourneyItem()
{
    DialogAtlasLoader::LoadLists("CrusadeGui");
}

/// A row that lit up may show another alliance by now.
void CrusadeTourneyItem::ResetLook()
{
    m_highlightConnection.Disconnect();
    // SetMemberData leaves it at -1, so a row with a member carries no alliance id.
    m_allianceId = -1;
    stopAllActions();
    setScale(1);
    setColors(255, engine::Color3B::White, {0, 0, 0, 0});
}

void CrusadeTourneyItem::OnHighlight()
{
    // The action is null when it can't be made from the model; the row then simply doesn't flash.
    if (engine::Action* flash = RSX::Action::create({c_model, "HighlightAction"}))
        runAction(flash);
}

void CrusadeTourneyItem::SetTopData(const CrusadeTopData& alliance, Connectable<>& highlight, bool isResult)
{
    ResetLook();
    m_stateNode->SetState(AllianceLook);
    m_nodeMultiplier->setVisible(false);
    m_labelOffline->SetText("");
    m_allianceId = alliance.allianceId;
    m_allianceName = alliance.title;
    m_allianceIcon = alliance.icon;

    const auto& reward = CrusadeTable().GetTournamentReward(alliance.place);
    ShowCrusadeRank(*m_stateNodeRank, isResult ? alliance.rewardIcon : reward.icon);
    SetNumber(m_labelRewardAmount, isResult ? alliance.reward : reward.amount);
    SetNumber(m_labelPlace, alliance.place);
    SetNumber(m_labelResAmount, alliance.skulls);
    // The label gets the escaped title, while m_allianceName keeps the title as it came.
    m_labelName->SetText(label::Escape(alliance.title));
    m_labelAmount->SetText(std::to_string(alliance.members) + "/" +
                           std::to_string(Alliance().GetAllianceMembersLimit()));
    AddClanIcon(m_nodeForIcon.GetNode(), alliance.icon, false);

    // Null when the player has no alliance; then no row is marked as his.
    const auto own = gc()->GetGameInfo().GetClanInfo();
    const bool isOwn = own && own->id == alliance.allianceId;
    m_spriteMe->setVisible(isOwn);
    if (isOwn)
        m_highlightConnection = highlight.Connect([this] { OnHighlight(); });
}

void CrusadeTourneyItem::SetMemberData(int place, const CrusadeTopAllianceMember& member, bool isResult, int baseReward)
{
    ResetLook();
    m_stateNode->SetState(MemberLook);
    ShowCrusadeRank(*m_stateNodeRank, 0);
    m_labelAmount->SetText("");
    SetNumber(m_labelPlace, place);
    SetNumber(m_labelResAmount, member.skulls);
    m_labelName->SetText(label::Escape(member.villageCaption));
    const float multiplier = isResult ? member.multiplier : CrusadeTable().GetTournamentMultiplier(member.skulls);
    // The fraction is cut off: a base of 250 with a multiplier of 1.25 gives 312.5, shown as 312.
    SetNumber(m_labelRewardAmount, int(multiplier * float(baseReward)));
    ShowMultiplier(multiplier);
    m_spriteMe->setVisible(member.id == gc()->GetGameInfo().GetId());
    ShowOffline(member.id);
}

void CrusadeTourneyItem::ShowMultiplier(float multiplier)
{
    // The part above 1 in whole percent: 1.25 gives 25, shown as "+25%". At 1 or below, and for
    // less than a full percent, the sign stays hidden.
    const int bonus = int(multiplier * 100 - 100);
    m_nodeMultiplier->setVisible(bonus > 0);
    m_labelMultiplier->SetText("+" + std::to_string(bonus) + "%");
}

/// Only of the own alliance's members is it known.
void CrusadeTourneyItem::ShowOffline(const std::string& userId)
{
    const auto own = gc()->GetGameInfo().GetClanInfo();
    const ClanMemberInfo member = own ? own->GetClanMember(userId) : ClanMemberInfo();
    // The id is compared because the info is a blank one without an own alliance; it must not pass
    // for this member.
    const bool isAway = member.id == userId && member.isLongOffline;
    const std::string time = isAway ? utils::timeFormat::formatTime(-gc()->GetTimeLeft(member.lastLoginTime)) : "";
    m_labelOffline->SetText(isAway ? tr("T_ALLIANCE_LONG_TIME_AGO_MOB", " " + time) : "");
}

engine::Vec2 CrusadeTourneyItem::GetPopupWordPos() const
{
    // The right end of the name at half its height, in the label's own space: for a name of 120 by
    // 30 it is (120, 15).
    const engine::Size name = m_labelName->contentSize();
    return m_labelName->toWorld({name.width, name.height / 2});
}

bool CrusadeTourneyItem::IsTouchInside(const engine::Touch* touch) const
{
    return IsTouched(this, touch);
}
