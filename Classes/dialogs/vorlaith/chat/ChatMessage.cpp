#include "dialogs/vorlaith/chat/ChatMessage.h"

#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/alliance/ClanInfoDialog.h"
#include "dialogs/vorlaith/chat/ChatMessageRequest.h"
#include "dialogs/vorlaith/chat/ChatMessageShareReplay.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

CCB_CLASS(ChatMessage);

using std::to_string;

namespace
{
constexpr float c_gap = 8; // layout units, below each line

const GameInfo& Player()
{
    return gc()->GetGameInfo();
}

void Report(const std::string& action, StatManager::Parameters details = {})
{
    details["info_action"] = action;
    gc()->GetStatManager()->Event("Chat", details);
}

std::string DescribeAge(int64_t seconds)
{
    const int64_t minutes = seconds / 60;
    if (minutes < 1)
        return tr("T_CHAT_TIME_JUST_NOW");
    if (minutes <= 60)
        return tr("T_CHAT_TIME_MIN", 0, minutes);
    if (minutes < 24 * 60)
        return tr(minutes % 60 ? "T_CHAT_TIME_HR_MIN" : "T_CHAT_TIME_HR", minutes / 60, minutes % 60);
    return tr(minutes < 48 * 60 ? "T_CHAT_TIME_YESTERDAY" : "T_CHAT_TIME_DAYS_AGO");
}
} // namespace

ChatMessage* ChatMessage::Create()
{
    return Dialogs().Create<ChatMessage>("chat_message.ccbi");
}

// Looks

ChatMessage::Look::Look(CCBMemberHolder* holder, const std::string& suffix, bool isTitled, bool isOwn)
    : container(holder, ("m_container" + suffix).c_str()),
      back(holder, ("m_spriteBack" + suffix).c_str()),
      message(holder, ("m_message" + suffix).c_str()),
      leagueIcon(holder, ("m_nodeForLeagueIcon" + suffix).c_str()),
      sender(holder, ("m_labelSender" + suffix).c_str()),
      time(holder, ("m_labelTime" + suffix).c_str()),
      request(holder, ("m_nodeCcbRequest" + suffix).c_str()),
      breakLine(holder, ("m_nodeBreak" + suffix).c_str()),
      share(holder, ("m_nodeShare" + suffix).c_str())
{
    if (isTitled)
    {
        title = std::make_unique<CCBMember<engine::Label>>(holder, ("m_title" + suffix).c_str());
        titleIcon = std::make_unique<CCBMember<engine::Node>>(holder, ("m_nodeForTitleIcon" + suffix).c_str());
    }
    if (!isOwn)
        popup = std::make_unique<CCBMember<engine::Node>>(holder, ("m_nodePopup" + suffix).c_str());
}

ChatMessage::ChatMessage()
    : m_looks{Look(GetMemberHolder(), "Self", false, true), Look(GetMemberHolder(), "SelfTitled", true, true),
              Look(GetMemberHolder(), "Other", false, false), Look(GetMemberHolder(), "OtherTitled", true, false)}
{
}

ChatMessage::~ChatMessage()
{
    if (m_requestCard && Sl::TryGet<ClanHelpManager>())
        UnbindRequest();
}

void ChatMessage::OnLoaded()
{
    for (Look& look : m_looks)
    {
        look.container->setVisible(false);
        look.margins =
            look.back->preferredSize().height - look.message->contentSize().height / utils::GetResolutionScale();
        look.text = ReplaceWithRichText(look.message.GetNode());
        look.text->SetDimensions({look.message->dimensions().width, 0}, label::ResizeMode::FixedWidth);
    }
    m_labelStartMessage->setVisible(false);
}

void ChatMessage::UseLook(bool isOwn, bool isTitled)
{
    Look& look = m_looks[(isOwn ? 0u : 2u) + (isTitled ? 1u : 0u)];
    if (m_look == &look)
        return;
    if (m_look)
        m_look->container->setVisible(false);
    m_labelStartMessage->setVisible(false);
    m_look = &look;
    look.container->setVisible(true);
}

void ChatMessage::SetHeight(float height)
{
    m_height = height;
    m_look->back->setPreferredSize({m_look->back->preferredSize().width, height});
}

void ChatMessage::Grow(float height)
{
    SetHeight(m_height + height / utils::GetResolutionScale());
}

float ChatMessage::GetMessageHeight() const
{
    return (m_height + c_gap) * utils::GetResolutionScale();
}

// What every line shows

void ChatMessage::SetAuthor(const Author& author)
{
    EllipsizeLabel(m_look->sender, author.name, m_look->sender->fitSize().width);
    m_timestamp = author.timestamp;
    UpdateTime();
    schedule([this](float) { UpdateTime(); }, "ChatMessage::UpdateTime", 0.9f);

    engine::Node* holder = m_look->leagueIcon.GetNode();
    holder->removeAllChildren();
    if (author.isCrusade)
        utils::image::StretchImageIntoNode(holder, "crusade_replay_icon.png");
    else if (engine::Sprite* icon = Leagues().GetLeagueSmallIcon(author.leagueId))
        utils::image::StretchIntoNode(holder, icon);
}

void ChatMessage::UpdateTime()
{
    if (m_look)
        m_look->time->setString(DescribeAge(gc()->GetTime(0) - m_timestamp));
}

void ChatMessage::SetText(const std::string& markup, const engine::Color4B* color)
{
    if (!m_look->text)
        return;
    m_look->text->SetTextColor(color ? *color : m_look->message->textColor());
    m_look->text->SetText(markup);
    SetHeight(m_look->text->contentSize().height / utils::GetResolutionScale() + m_look->margins);
}

void ChatMessage::SetRank(int roleId)
{
    SetTitle(roleId > 0 ? Alliance().GetRole(roleId).GetTitle() : "");
}

void ChatMessage::SetTitle(const std::string& title, const std::string& icon)
{
    if (!m_look->title)
        return;
    engine::Node* holder = m_look->titleIcon->GetNode();
    holder->removeAllChildren();
    const bool hasIcon = utils::image::StretchImageIntoNode(holder, icon);
    const float scale = utils::GetResolutionScale();
    EllipsizeLabel(*m_look->title, title, 220 * scale);
    (*m_look->title)->setPositionX(holder->positionX() + (hasIcon ? holder->contentSize().width + 5 * scale : 0));
}

// The clan's chat

void ChatMessage::SetMessage(const std::shared_ptr<ChatMessageInfo>& info)
{
    const std::shared_ptr<ClanInfo> clan = Player().GetClanInfo();
    if (!clan)
        return;
    const bool isOwn = info->userId == Player().GetId();
    const int role = clan->GetClanMember(info->userId).allianceRole;
    UseLook(isOwn, role > 0);
    SetAuthor({.name = isOwn ? Player().GetVillageCaption() : info->villageCaption,
               .leagueId = info->leagueTypeId,
               .timestamp = info->timestamp,
               .isCrusade = info->GetMessageType() == ChatMessageInfo::CrusadeReplay});
    SetText(info->FormatMessage(), info->GetColor());
    SetRank(role);
    m_look->share->setVisible(info->IsReplay());
    if (info->IsReplay())
        ShowReplay(info);
    m_isGlobal = false;
    m_userId = info->userId;
    m_messageId = info->id;
    UnbindRequest();
}

void ChatMessage::ShowReplay(const std::shared_ptr<ChatMessageInfo>& info)
{
    if (!m_shareReplay)
        m_shareReplay = ChatMessageShareReplay::CreateMessage();
    if (!m_shareReplay || !m_look->text)
        return;
    const engine::RefPtr<engine::Node> kept(m_shareReplay);
    m_shareReplay->removeFromParent(false);
    m_look->share->addChild(m_shareReplay);
    m_shareReplay->SetInfo(info);
    m_shareReplay->setPosition(0, -m_look->text->contentSize().height);
    Grow(m_shareReplay->contentSize().height);
}

void ChatMessage::SetRequestText(const ClanHelpRequest& request)
{
    const std::shared_ptr<ClanInfo> clan = Player().GetClanInfo();
    if (!clan)
        return;
    const ClanMemberInfo& member = clan->GetClanMember(request.userId);
    const bool isOwn = request.userId == Player().GetId();
    UseLook(isOwn, member.allianceRole > 0);
    SetAuthor({.name = member.villageCaption, .leagueId = member.leagueTypeId, .timestamp = request.createTimestamp});
    SetRank(member.allianceRole);
    m_look->share->setVisible(false);
    SetText(request.message);
    m_isGlobal = false;
    m_userId = request.userId;
    m_messageId = -1;
}

void ChatMessage::SetRequestInfo(const std::shared_ptr<ClanHelpRequest>& request)
{
    if (!request || !Player().GetClanInfo())
        return;
    SetRequestText(*request);
    if (!m_requestCard)
        m_requestCard = ClanHelp().GetRequestCCB();
    if (!m_requestCard || !m_look->text)
        return;
    if (m_requestCard->parent() != m_look->request.GetNode())
    {
        m_requestCard->removeFromParent(false); // the line holds it
        m_look->request->addChild(m_requestCard);
    }
    m_requestCard->SetInfo(request);
    m_requestCard->setPosition(0, -m_look->text->contentSize().height);
    Grow(m_requestCard->GetHeight());
}

void ChatMessage::UnbindRequest()
{
    ClanHelp().StoreRequestCCB(std::exchange(m_requestCard, nullptr));
}

// The chat of all players

void ChatMessage::SetGlobalMessage(const std::shared_ptr<ChatMessageInfo>& info)
{
    m_isGlobal = true;
    m_messageId = info->id;
    UnbindRequest();
    if (info->GetMessageType() != ChatMessageInfo::Player)
        return ShowStartMessage(info->FormatMessage());

    const bool isOwn = info->userId == Player().GetId();
    UseLook(isOwn, !info->GetClanTitle().empty());
    SetAuthor({.name = info->villageCaption, .leagueId = info->leagueTypeId, .timestamp = info->timestamp});
    SetText(info->FormatMessage(), info->GetColor());
    m_look->share->setVisible(false);
    SetTitle(info->GetClanTitle(), info->GetClanIcon());
    m_clanId = info->GetClanId();
    m_userId = info->userId;
}

void ChatMessage::ShowStartMessage(const std::string& text)
{
    if (m_look)
        m_look->container->setVisible(false);
    m_look = nullptr;
    m_labelStartMessage->setVisible(true);
    m_labelStartMessage->setString(text);
    m_height = (m_nodeStartMessage->contentSize().height + m_labelStartMessage->boundingBox().height) /
               utils::GetResolutionScale();
    m_clanId = 0;
    m_userId.clear();
}

// What can be done with the author

bool ChatMessage::CanShowPopup(const engine::Node& parent, const engine::Vec2& touch) const
{
    if (m_userId.empty() || m_userId == Player().GetId() || !m_look || !m_look->popup)
        return false;
    const float bottom = parent.toWorld({}).y;
    const float top = parent.toWorld(engine::Vec2(parent.contentSize())).y;
    const float place = (*m_look->popup)->toWorld({}).y;
    const float limit = m_requestCard ? m_look->breakLine->toWorld({}).y : touch.y;
    return touch.y > bottom && touch.y < top && touch.y >= limit && place > bottom && place < top;
}

void ChatMessage::ShowPopup(engine::Node* parent, const engine::Vec2& touch)
{
    if (!parent || !CanShowPopup(*parent, touch))
        return;
    const auto alliances = Sl::Get<AllianceManager>();
    const auto chat = Sl::Get<ChatManager>();
    const std::string source = m_isGlobal ? "global" : "clan";
    std::vector<ButtonPopup::ButtonPopupParameter> buttons;
    const auto add = [&](ButtonPopup::Button look, const char* key, std::function<void()> action) {
        buttons.push_back({look, tr(key), [action = std::move(action)] {
                               action();
                               ButtonPopup::Remove();
                           }});
    };
    add(ButtonPopup::GlamBrown, "M_VISIT", [userId = m_userId, source] {
        Report("context_visit", {{"info_source", source}});
        Scenes().VisitVillage(userId);
    });
    const bool hasClan = m_look->title && !(*m_look->title)->string().empty();
    if (m_isGlobal && m_clanId >= 1)
        add(ButtonPopup::GlamBrown, "T_BROTHERHOOD", [clanId = m_clanId] {
            Report("context_clan");
            ClanInfoDialog::ShowClan(clanId, false, false);
            Sl::Get<ChatManager>()->HideChat();
        });
    if (m_isGlobal && !hasClan && Player().IsInClan() && !alliances->IsInvited(m_userId) &&
        alliances->DoesMemberHasAccess(AllianceManager::RoleAction::BegPlayerToEnter))
        add(ButtonPopup::GlamGreen, "M_CLAN_INVITE", [userId = m_userId] {
            Report("context_invite");
            Alliance().SendInvite({userId});
        });
    if (m_isGlobal && m_messageId >= 0 && chat->CanComplain(m_messageId))
        add(ButtonPopup::GlamBrown, "T_GLOBAL_COMPLAIN",
            [id = m_messageId] { Sl::Get<ChatManager>()->ComplainMessage(id); });
    if (m_isGlobal && chat->IsMutable(m_userId))
        add(ButtonPopup::GlamRed, "T_CHAT_MUTE", [userId = m_userId] { Sl::Get<ChatManager>()->MuteUser(userId); });

    const std::shared_ptr<ClanInfo> clan = Player().GetClanInfo();
    Report("context_menu",
           {{"info_source", source},
            {"player_role", to_string(clan ? clan->GetClanMember(Player().GetId()).allianceRole : -1)}});
    ButtonPopup* popup = ButtonPopup::Create(buttons);
    if (!popup)
        return;
    popup->setPosition(parent->toNode((*m_look->popup)->toWorld({})));
    parent->addChild(popup);
}
