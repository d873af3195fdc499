/*
 * Fills one bubble in three ways: a task, a list of gifts, or a title with text. The public
 * setters first call Prepare, which shows the nodes of the chosen filling and moves the highlight
 * to the new card. They then stack the texts upwards from a base height and fit the background to
 * the upper edge that results. The touch listener from OnStarted hides the bubble, which also
 * releases the card.
 */
#include "battle_pass/windows/BattlePassPopup.h"

#include "battle_pass/windows/BattlePassRewards.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

using namespace battle_pass;
using engine::Event;
using engine::Node;
using engine::Size;
using engine::Touch;

CCB_CLASS(BattlePassPopup);

namespace
{
constexpr float c_margin = 22;
constexpr float c_gap = 10;
} // namespace

BattlePassPopup* BattlePassPopup::Create()
{
    return Dialogs().CreatePart<BattlePassPopup>(Model("BattlePassPopup"), "BattlePassPopup");
}

void BattlePassPopup::OnStarted()
{
    engine::OneByOneListener& listener = m_touches.Add(*this, false);
    // A hidden popup turns the touch down here, so the other handlers run just for touches that
    // began while it was shown.
    listener.began = [this](Touch*, Event*) { return isVisible(); };
    // A finger that drags hides the bubble at once. When it lifts later, Hide runs again and finds
    // no card left to unmark.
    listener.moved = [this](Touch* touch, Event*) {
        if (!IsTap(*touch))
            Hide();
    };
    listener.ended = listener.cancelled = [this](Touch*, Event*) { Hide(); };
}

void BattlePassPopup::Hide()
{
    setVisible(false);
    // The member is emptied before the call, so a repeated Hide doesn't unmark the card twice.
    if (const auto card = std::exchange(m_card, {}))
        card->SetHighlighted(false);
}

void BattlePassPopup::Prepare(Filling filling, IBPPopupHighlight* card)
{
    // Unmark first, mark second: when the same card is told about again, it ends up marked.
    if (m_card)
        m_card->SetHighlighted(false);
    m_card = card;
    if (m_card)
        m_card->SetHighlighted(true);
    m_layoutResource->setVisible(filling == Filling::Task);
    m_labelProgress->setVisible(filling == Filling::Task);
    m_nodeForReward->setVisible(filling == Filling::Reward);
    m_labelTitle->setVisible(filling == Filling::Text);
}

float BattlePassPopup::PlaceText(label::BLLabel& text, float y)
{
    text.setPositionY(y);
    // Counts the scale in: from y 40, a height of 50 at scale 0.8 gives 80. The label has to stand
    // on its lower edge.
    return y + text.contentSize().height * text.scaleY();
}

/// The bubble grows from the middle of its lower edge.
void BattlePassPopup::SetBubbleSize(float width, float top)
{
    m_spriteHintBg->setPreferredSize({width, top + c_margin});
}

void BattlePassPopup::SetTaskData(const std::string& text, int points, int64_t progress, int64_t target,
                                  IBPPopupHighlight* card)
{
    constexpr float c_line = 16; // half of one
    Prepare(Filling::Task, card);
    m_labelTooltip->SetText(text);
    m_labelResource->setString(FormatGrouped(points));
    m_labelResource1->setString(tr("T_BATTLEPASS_POINTS_DESC"));
    m_layoutResource->UpdateLayout();
    // Has to follow Prepare, which shows this label for any task. A task without a target hides
    // it.
    m_labelProgress->setVisible(target > 0);
    m_labelProgress->setString(progress < target ? FormatGrouped(progress) + " / " + FormatGrouped(target)
                                                 : tr("T_BATTLEPASS_TASK_COMPLETED"));
    // Without progress the text moves down into the free place: with the label at 60 it starts at
    // 44 instead of 76.
    const float y = m_labelProgress->positionY() + (target > 0 ? c_line : -c_line);
    SetBubbleSize(contentSize().width, PlaceText(*m_labelTooltip, y));
}

void BattlePassPopup::SetRewardData(const std::string& text, const std::vector<Gift>& gifts, IBPPopupHighlight* card)
{
    Prepare(Filling::Reward, card);
    const Size list = ListGifts(gifts);
    // Negative when the list is wider than the popup, so it sticks out evenly: 300 and 400 give
    // -50, and the bubble becomes 440 wide.
    m_nodeForReward->setPositionX((contentSize().width - list.width) / 2);
    m_labelTooltip->SetText(text);

    float width = std::max(contentSize().width, list.width + 4 * c_gap);
    float top = m_nodeForReward->positionY() + list.height;
    if (!text.empty())
    {
        width = std::max(width, m_labelTooltip->contentSize().width * m_labelTooltip->scaleX());
        top = PlaceText(*m_labelTooltip, top + c_gap);
    }
    SetBubbleSize(width, top);
}

void BattlePassPopup::SetTextData(const std::string& title, const std::string& text)
{
    constexpr float c_titleGap = 4;
    Prepare(Filling::Text, nullptr);
    m_labelTitle->SetText(title);
    m_labelTooltip->SetText(text);
    // The text goes first, since the title stands on its upper edge.
    float top = PlaceText(*m_labelTooltip, m_nodeForReward->positionY());
    if (!title.empty())
        top = PlaceText(*m_labelTitle, top + c_titleGap);
    SetBubbleSize(contentSize().width, top);
}

Size BattlePassPopup::ListGifts(const std::vector<Gift>& gifts)
{
    constexpr size_t c_mostInColumn = 8;
    m_nodeForReward->removeAllChildren();
    if (gifts.empty())
        return {};
    // Both divisions round up: 9 gifts give 2 columns of at most 5 lines, filled with 5 and 4. The
    // return above keeps `columns` from being zero.
    const size_t columns = (gifts.size() + c_mostInColumn - 1) / c_mostInColumn;
    const size_t lines = (gifts.size() + columns - 1) / columns;

    Node* list = Node::create();
    m_nodeForReward->addChild(list);
    Size total;
    float x = 0;
    float y = 0;
    for (size_t i = 0; i < gifts.size(); ++i)
    {
        if (i > 0 && i % lines == 0)
        {
            // The new column starts to the right of the widest gift so far.
            x = total.width + c_gap;
            y = 0;
        }
        Node* gift = BuildRewardDescription(gifts[i]);
        gift->setAnchor({0, 1});
        gift->setPosition(x, -y);
        list->addChild(gift);
        total = {std::max(total.width, x + gift->contentSize().width),
                 std::max(total.height, y + gift->contentSize().height)};
        y += gift->contentSize().height + c_gap;
    }
    // The gifts hang down from the list's origin, so raising it by the full height puts their
    // lower edge on the holder.
    list->setPositionY(total.height);
    return total;
}
