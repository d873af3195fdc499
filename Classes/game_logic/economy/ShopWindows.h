#pragma once

#include "game_logic/economy/Gift.h"
#include "game_logic/economy/WantedContent.h"

/// What the shop controller shows a player who lacks something. A test stands in here to take the offers.
class ShopWindows
{
public:
    virtual ~ShopWindows() = default;

    /// The shop of premium currency. The function runs after a purchase there. The packer may be empty.
    virtual void OfferStarmoney(std::function<void()> onBought, const WantedContentPacker::Ptr& packer,
                                bool closeCurrent);
    /// Offers to buy the missing resources. The function buys them.
    virtual void OfferResources(std::function<void()> purchase, const ResourceMap& missing,
                                const WantedContentPacker::Ptr& packer);
    /// The first function pays the price to free a builder; the second runs when one comes free meanwhile.
    virtual void OfferBuilder(const std::function<void()>& accept, const std::function<void()>& resume, int price,
                              const WantedContentPacker::Ptr& packer);
    /// What has to be built first.
    virtual void ShowRequirement(const std::string& text);
    virtual void ShowTrapCatalystRequirement();
};
