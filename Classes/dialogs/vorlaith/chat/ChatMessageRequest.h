#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"
#include "dialogs/vorlaith/alliance/ClanHelpItems.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "engine/ui/ScrollView.h"
#include "game_logic/alliance/ClanHelpRequest.h"

#include <map>
#include <memory>
#include <vector>

/// The card below a request for soldiers: how much is still wanted, what has been given, and what the player could
/// give, each with a tap. Cards wait with the help manager until a line of the chat needs one.
class ChatMessageRequest final : public CCBLayer
{
public:
    using Request = std::shared_ptr<ClanHelpRequest>;

    /// Null when there is no layout for it.
    static ChatMessageRequest* Create();

    void SetInfo(const Request& request);
    /// Lays it out without a request, to measure it.
    void UpdateState(ClanHelpRequest::RequestState state);
    /// In pixels.
    float GetHeight() const { return m_height; }

private:
    CCB_BUTTON(OnButtonHelp);

    void OnLoaded() override;
    void OnStarted() override;
    void UpdateGui();
    void UpdateState();

    void FillGifted();
    void AddGiftedItem(int unitType, int level, int amount);
    void FillToGive();
    void AddToGiveItems(int armyId, float gap);

    void Give(size_t cell, int unitType);
    size_t AddGifted(int unitType, int level);
    void RunDonateAnimation(const engine::Node& from, const engine::Node& to, int unitType);
    void OnReverted(const std::map<int, int>& amounts);

    CCB_MEMBER(engine::Label, m_labelButtonHelp);
    CCB_MEMBER(engine::Label, m_labelGifted);
    CCB_MEMBER(engine::Label, m_labelProgressCounter);
    CCB_MEMBER(engine::Label, m_labelToGive);
    CCB_MEMBER(engine::Node, m_nodeButtonHelp);
    CCB_MEMBER(engine::Node, m_nodeProgress);
    CCB_MEMBER(engine::Node, m_nodeProgressBar);
    CCB_MEMBER(engine::Node, m_nodeUnits);
    CCB_MEMBER(engine::Node, m_nodeGiftedUnits);
    CCB_MEMBER(engine::Node, m_nodeForTouchListener);
    CCB_MEMBER(engine::Sprite, m_spriteProgressBar);
    CCB_MEMBER(engine::Sprite, m_spriteProgressBarEnding);
    CCB_MEMBER(engine::Sprite, m_spriteProgressHelm);
    CCB_MEMBER(engine::ScrollView, m_scrollGiftedUnits);
    CCB_MEMBER(engine::ScrollView, m_scrollUnitsToGive);
    CCB_MEMBER(engine::NineSlice, m_spriteArmySplitter);

    Request m_request;
    ClanHelpRequest::RequestState m_state = ClanHelpRequest::ClosedRequest;
    float m_height = 0;
    engine::Rect m_fullBar;                // what the whole bar shows of its texture
    float m_helmX = 0;                     // beside the bar
    std::vector<ClanHelpGifted*> m_gifted; // both children of their scroll views
    std::vector<ClanHelpToGive*> m_toGive;
    engine::Node* m_animationLayer = nullptr; // a child, for soldiers on their way
    NodeTouches m_touches;
    ScopedConnection m_requestChanged;
    ScopedConnection m_reverted;
    ScopedConnection m_guiUpdated;
};
