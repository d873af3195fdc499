#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/chat/ChatMessageInfo.h"

#include <array>
#include <memory>

class ChatMessageRequest;
class ChatMessageShareReplay;
struct ClanHelpRequest;

/// A line of either chat. It hangs down from its origin, and is used again and again: for what a player says, for a
/// battle that he shows, and for a request for soldiers with its card.
class ChatMessage final : public CCBNode
{
public:
    /// Null when there is no layout for it.
    static ChatMessage* Create();
    ChatMessage();
    ~ChatMessage() override;

    /// Shows a line of the clan's chat. Does nothing outside a clan.
    void SetMessage(const std::shared_ptr<ChatMessageInfo>& info);
    void SetGlobalMessage(const std::shared_ptr<ChatMessageInfo>& info);
    void SetRequestInfo(const std::shared_ptr<ClanHelpRequest>& request);
    /// Shows a request without its card, to measure the line.
    void SetRequestText(const ClanHelpRequest& request);
    /// Gives the request's card back to the help manager, where it waits for another line.
    void UnbindRequest();

    /// The line's height with the gap below it, in pixels.
    float GetMessageHeight() const;
    /// Offers what can be done with the author, unless that is the player. The point is in the world; the menu stands
    /// on the parent, which is the visible part of the list.
    void ShowPopup(engine::Node* parent, const engine::Vec2& touch);

private:
    /// The parts of one look. There is one for the player's lines and one for those of others, each with and without a
    /// line for the author's rank or clan.
    struct Look
    {
        Look(CCBMemberHolder* holder, const std::string& suffix, bool isTitled, bool isOwn);

        CCBMember<engine::Node> container;
        CCBMember<engine::NineSlice> back;
        CCBMember<engine::Label> message;
        CCBMember<engine::Node> leagueIcon;
        CCBMember<engine::Label> sender;
        CCBMember<engine::Label> time;
        CCBMember<engine::Node> request;
        CCBMember<engine::Node> breakLine; // touches below it are for the card
        CCBMember<engine::Node> share;
        std::unique_ptr<CCBMember<engine::Label>> title;
        std::unique_ptr<CCBMember<engine::Node>> titleIcon;
        std::unique_ptr<CCBMember<engine::Node>> popup;

        label::BLLabel* text = nullptr; // in place of the message
        float margins = 0;              // of the background above and below the text, in layout units
    };

    struct Author
    {
        std::string name;
        int32_t leagueId = 0;
        int64_t timestamp = 0;
        bool isCrusade = false;
    };

    void OnLoaded() override;
    void UseLook(bool isOwn, bool isTitled);
    void SetAuthor(const Author& author);
    void SetText(const std::string& markup, const engine::Color4B* color = nullptr);
    void SetTitle(const std::string& title, const std::string& icon = {});
    void SetRank(int roleId);
    void ShowReplay(const std::shared_ptr<ChatMessageInfo>& info);
    void ShowStartMessage(const std::string& text);
    /// Makes room for something below the text.
    void Grow(float height);
    void SetHeight(float height);
    void UpdateTime();
    bool CanShowPopup(const engine::Node& parent, const engine::Vec2& touch) const;

    CCB_MEMBER(engine::Label, m_labelStartMessage);
    CCB_MEMBER(engine::Node, m_nodeStartMessage);
    std::array<Look, 4> m_looks;

    Look* m_look = nullptr;                          // null for the start message
    ChatMessageRequest* m_requestCard = nullptr;     // of the manager's, while it is on this line
    ChatMessageShareReplay* m_shareReplay = nullptr; // a child of one look or another
    float m_height = 0;                              // layout units
    int64_t m_timestamp = 0;
    bool m_isGlobal = false;
    std::string m_userId; // empty for the start message
    int64_t m_clanId = 0; // the author's, in the chat of all players
    int64_t m_messageId = -1;
};
