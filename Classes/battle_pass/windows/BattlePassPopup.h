#pragma once

#include "battle_pass/windows/BattlePassParts.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "game_logic/economy/Gift.h"

/// A bubble that tells about one thing in the window. Its owner places and shows it; the next touch hides it again.
class BattlePassPopup final : public CCBNode
{
public:
    /// Null without its model.
    static BattlePassPopup* Create();

    // Each replaces what it told before. The card is marked until the popup is hidden or tells about another one.

    void SetTaskData(const std::string& text, int points, int64_t progress, int64_t target, IBPPopupHighlight* card);
    void SetRewardData(const std::string& text, const std::vector<Gift>& gifts, IBPPopupHighlight* card);
    void SetTextData(const std::string& title, const std::string& text);

    /// The size of the bubble, which stands on the popup's position.
    engine::Size GetSize() const { return m_spriteHintBg->contentSize(); }

private:
    enum class Filling
    {
        Task,
        Reward,
        Text
    };

    void OnStarted() override;
    void Prepare(Filling filling, IBPPopupHighlight* card);
    void Hide();
    /// Puts the text there, and gives the height up to its upper edge.
    float PlaceText(label::BLLabel& text, float y);
    void SetBubbleSize(float width, float top);
    /// Lists the gifts in columns, and gives the size of the whole list.
    engine::Size ListGifts(const std::vector<Gift>& gifts);

    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelTooltip);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::Label, m_labelResource);
    CCB_MEMBER(engine::Label, m_labelResource1);
    CCB_MEMBER(LinearLayoutNode, m_layoutResource);
    CCB_MEMBER(engine::Node, m_nodeForReward);
    CCB_MEMBER(engine::NineSlice, m_spriteHintBg);

    engine::RefPtr<IBPPopupHighlight> m_card; // its list may have dropped it meanwhile
    NodeTouches m_touches;
};
