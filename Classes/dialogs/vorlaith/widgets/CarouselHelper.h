#pragma once

#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "game_logic/economy/Gift.h"

#include <functional>

class TopEventGiftsCarousel;

/// One card of the gifts carousel.
struct TopEventRewardsAssortmentInfo
{
    Lib::RewardType type{};
    Lib::RewardSubtype subtype{};
    int32_t id = 0;
    int32_t level = 0;         // below 1: the player's own level of the unit or spell
    int32_t requiredLevel = 0; // in the top event
    bool isGoldFrame = false;
    bool isGift = false; // units and spells get a mark

    /// Artefacts get the gold frame.
    static TopEventRewardsAssortmentInfo Of(const Gift& gift, bool isGift = true);
};

/// Collects the rewards that a window shows small, and opens the carousel that shows them large.
class CarouselHelperBasic
{
public:
    using Reward = TopEventRewardsAssortmentInfo;

    CarouselHelperBasic();
    virtual ~CarouselHelperBasic();
    CarouselHelperBasic(const CarouselHelperBasic&) = delete;

    /// Adds a reward, and gives the index of its card. AddUniqueReward adds nothing when the same thing is there,
    /// whatever its level.
    int AddReward(const Reward& reward);
    int AddUniqueReward(const Reward& reward);
    const std::vector<Reward>& GetRewards() const { return m_rewards; }
    /// Hands the rewards to the carousel. To be called when the list is complete.
    void SetData();
    /// Closes the carousel and forgets the rewards.
    virtual void CleanCarousel();

    void ShowLevel(bool show) { m_showLevel = show; }
    /// Sets the page that tells the chances. Does nothing after the first time.
    void UseLootbox(const std::string& page);
    void SetBottomTooltip(const std::string& text) { m_bottomTooltip = text; }

    /// Opens the carousel on a card. Does nothing without rewards.
    void ShowCarousel(int index);
    /// Opens the carousel on the card of a reward, or on the first card when there is none for it.
    void ShowCarousel(Lib::RewardType type, Lib::RewardSubtype subtype, int32_t id);

protected:
    std::vector<Reward> m_rewards;

private:
    int Find(const Reward& reward) const;
    void CloseCarousel();

    engine::RefPtr<TopEventGiftsCarousel> m_carousel; // made when it is first shown
    bool m_showLevel = false;
    std::string m_lootbox;
    std::string m_bottomTooltip;
};

/// A CarouselHelperBasic that also keeps the small nodes, and opens the carousel on a tap at one of them.
class CarouselHelper : public CarouselHelperBasic
{
public:
    CarouselHelper();
    ~CarouselHelper() override;

    virtual void AddItem(const Reward& reward, engine::Node* node);
    void AddItem(const Gift& gift, engine::Node* node) { AddItem(Reward::Of(gift), node); }
    /// Adds a node whose reward is added apart.
    void AddNode(engine::Node* node);
    const std::vector<engine::RefPtr<engine::Node>>& GetNodes() const { return m_nodes; }

    /// Makes the nodes that are there now take taps. Not indexed, each opens the first card.
    void AddListeners(bool indexed);
    /// Sets what a tap calls, with the card's index. Without it a tap opens the carousel.
    void SetTouchCallback(std::function<void(int)> callback) { m_touchCallback = std::move(callback); }

    void CleanListeners() { m_touches.Clear(); }
    void CleanNodes();
    /// Closes the carousel, and forgets the rewards, nodes and listeners. The callback stays.
    void CleanCarousel() override;

protected:
    /// Called by a tap on a node, with its place in the list. Always 0 unless AddListeners was told to index them.
    virtual void OnTouch(int index);

    std::vector<engine::RefPtr<engine::Node>> m_nodes;

private:
    std::function<void(int)> m_touchCallback;
    NodeTouches m_touches;
};

class CarouselHelperInsert final : public CarouselHelper
{
public:
    /// Adds a reward and its node at a position, or at the end when there is no such position.
    void InsertItem(const Reward& reward, engine::Node* node, int position);
};

/// A CarouselHelper in which nodes that show the same thing share a card.
class CarouselHelperUnique final : public CarouselHelper
{
public:
    using CarouselHelper::AddItem;
    void AddItem(const Reward& reward, engine::Node* node) override;
    void CleanCarousel() override;

protected:
    void OnTouch(int index) override;

private:
    std::vector<int> m_itemIndices; // the card of each node
};
