#pragma once

#include "common/ccb/CCBElement.h"

#include <array>
#include <memory>
#include <string>

struct ChatMessageInfo;
struct ChatMessageShareReplayInfoBase;
struct ChatMessageShareReplayInfoPvp;

/// A battle that a member of the clan shows: against whom, how it ended, and a button to watch it.
class ChatMessageShareReplay final : public CCBLayer
{
public:
    /// Null when there is no layout for it.
    static ChatMessageShareReplay* CreateMessage();

    void SetInfo(const std::shared_ptr<ChatMessageInfo>& info);

private:
    enum StarType
    {
        PvpStars,
        BastionStars,
        CrusadeStars
    };

    CCB_BUTTON(OnReplay);

    void SetBattle(const ChatMessageShareReplayInfoBase& battle, StarType type, const std::string& title,
                   const std::string& enemy);
    void SetPvpInfo(const ChatMessageShareReplayInfoPvp& battle);
    void UpdateStars(int stars, StarType type);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelEnemyName);
    CCB_MEMBER(engine::Label, m_labelClan);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::Label, m_labelScore);
    CCB_MEMBER(engine::Node, m_nodeForClanIcon);
    CCB_MEMBER(engine::Node, m_nodeStars);
    CCB_MEMBER(engine::Node, m_nodePvpScore);
    CCB_MEMBER(engine::Node, m_nodeClan);

    bool m_isCrusade = false;
    std::string m_battleId;
};
