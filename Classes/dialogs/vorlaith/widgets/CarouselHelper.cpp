/*
 * Keeps a list of rewards and shows it in a carousel that is made on first use. The derived
 * classes tie small nodes to the cards: a tap goes through OnTouch to the callback or to
 * ShowCarousel. The carousel is given the address of the list, so it has to be detached before the
 * list goes.
 */
#include "dialogs/vorlaith/widgets/CarouselHelper.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/input/Listener.h"
#include "engine/scene/Node.h"
#include "schemas/rewards_generated.h"
#include "top_event/gifts/TopEventGiftsCarousel.h"

#include <algorithm>

using namespace engine;

TopEventRewardsAssortmentInfo TopEventRewardsAssortmentInfo::Of(const Gift& gift, bool isGift)
{
    return {gift.type, gift.subtype, gift.id, 0, 0, gift.type == Lib::RewardType::Artefact, isGift};
}

CarouselHelperBasic::CarouselHelperBasic() = default;

CarouselHelperBasic::~CarouselHelperBasic()
{
    // The carousel must let go of m_rewards before the members are destroyed.
    CloseCarousel();
}

int CarouselHelperBasic::AddReward(const Reward& reward)
{
    m_rewards.push_back(reward);
    return int(m_rewards.size()) - 1;
}

int CarouselHelperBasic::AddUniqueReward(const Reward& reward)
{
    const int index = Find(reward);
    return index >= 0 ? index : AddReward(reward);
}

int CarouselHelperBasic::Find(const Reward& reward) const
{
    const auto found = std::ranges::find_if(m_rewards, [&](const Reward& other) {
        // The level isn't compared, so of two rewards that differ in level alone AddUniqueReward
        // keeps the first.
        return other.type == reward.type && other.subtype == reward.subtype && other.id == reward.id;
    });
    return found == m_rewards.end() ? -1 : int(found - m_rewards.begin());
}

void CarouselHelperBasic::SetData()
{
    if (m_carousel)
        m_carousel->SetData(&m_rewards);
}

void CarouselHelperBasic::CleanCarousel()
{
    CloseCarousel();
    m_rewards.clear();
}

void CarouselHelperBasic::CloseCarousel()
{
    if (!m_carousel)
        return;
    m_carousel->Close();
    m_carousel->SetData(nullptr); // it may outlive the list by a frame
    m_carousel.reset();
}

void CarouselHelperBasic::UseLootbox(const std::string& page)
{
    // The first page that isn't empty stays; CleanCarousel doesn't reset it.
    if (m_lootbox.empty())
        m_lootbox = page;
}

void CarouselHelperBasic::ShowCarousel(int index)
{
    if (m_rewards.empty())
        return;
    if (!m_carousel)
        m_carousel = TopEventGiftsCarousel::CreateDialog();
    if (!m_carousel)
        return;
    // Pushed only when it isn't open yet. A carousel that is already shown just gets the settings
    // and moves to the card.
    if (!Dialogs().IsCurrent<TopEventGiftsCarousel>() && !m_carousel->parent() &&
        !Dialogs().PushDialog(m_carousel.get()))
        return; // another window is opening
    if (!m_lootbox.empty())
        m_carousel->UseLootbox(m_lootbox);
    m_carousel->ShowLevel(m_showLevel);
    m_carousel->SetBottomTooltip(m_bottomTooltip);
    SetData(); // after the push: scripts in its texts know only the current window
    m_carousel->ShowItem(index);
}

void CarouselHelperBasic::ShowCarousel(Lib::RewardType type, Lib::RewardSubtype subtype, int32_t id)
{
    // Find gives -1 for an unknown reward, which becomes the first card.
    ShowCarousel(std::max(0, Find({type, subtype, id})));
}

CarouselHelper::CarouselHelper() = default;
CarouselHelper::~CarouselHelper() = default;

void CarouselHelper::AddItem(const Reward& reward, Node* node)
{
    AddReward(reward);
    AddNode(node);
}

void CarouselHelper::AddNode(Node* node)
{
    m_nodes.emplace_back(node);
}

// Old listeners go first, so a second call doesn't double them. Each listener keeps the place its
// node has now, so nodes that are added or moved later need another call.
void CarouselHelper::AddListeners(bool indexed)
{
    CleanListeners();
    for (size_t place = 0; place < m_nodes.size(); ++place)
    {
        Node* node = m_nodes[place].get();
        // An empty node takes no taps but still takes up a place, which keeps the later indices in
        // step with the rewards.
        if (!node)
            continue;
        OneByOneListener& listener = m_touches.Add(*node, true);
        listener.began = [node](Touch* touch, Event*) { return NodeTouches::IsInside(node, touch); };
        listener.ended = [this, node, index = indexed ? int(place) : 0](Touch* touch, Event*) {
            if (NodeTouches::IsInside(node, touch))
                OnTouch(index);
        };
    }
}

void CarouselHelper::OnTouch(int index)
{
    if (const auto callback = m_touchCallback) // it may set another
        callback(index);
    else
        ShowCarousel(index);
}

void CarouselHelper::CleanNodes()
{
    m_nodes.clear();
}

void CarouselHelper::CleanCarousel()
{
    CleanNodes();
    CleanListeners();
    CarouselHelperBasic::CleanCarousel();
}

void CarouselHelperInsert::InsertItem(const Reward& reward, Node* node, int position)
{
    // The shorter list sets the limit, as nodes and rewards can be added apart. With 3 rewards and
    // 2 nodes, position 3 is beyond 2, so both are appended.
    if (position < 0 || size_t(position) > std::min(m_nodes.size(), m_rewards.size()))
        return AddItem(reward, node);
    m_rewards.insert(m_rewards.begin() + position, reward);
    m_nodes.emplace(m_nodes.begin() + position, node);
}

void CarouselHelperUnique::AddItem(const Reward& reward, Node* node)
{
    // Keeps one entry per added node: rewards A, B, A give the indices 0, 1, 0, and the third node
    // opens the first card.
    m_itemIndices.push_back(AddUniqueReward(reward));
    AddNode(node);
}

void CarouselHelperUnique::OnTouch(int index)
{
    // Turns the place of the node into the index of its card, which is also what the callback
    // gets. A place without an entry, or a negative one, which becomes huge as size_t, leads to
    // card 0.
    CarouselHelper::OnTouch(size_t(index) < m_itemIndices.size() ? m_itemIndices[index] : 0);
}

void CarouselHelperUnique::CleanCarousel()
{
    CarouselHelper::CleanCarousel();
    m_itemIndices.clear();
}
