#pragma once

#include "common/utils/JsonHelper.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/map/Map.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

// Of the sample game.
constexpr int c_premium = 0, c_gold = 1, c_food = 2, c_catalyst = 320, c_pearls = 333;
constexpr int c_castle = 1, c_goldMine = 2, c_farm = 3, c_laboratory = 9, c_tower = 10, c_wall = 11;
constexpr int c_fighter = 1, c_guard = 4;
constexpr int c_cheapBuilding = 2;

inline int64_t Held(int resourceId)
{
    return Resources().GetResource(resourceId);
}

/// On both sides.
inline void Hold(Driver& game, const server::Amounts& resources)
{
    game.Settle();
    game.OnServer([&](server::Turn& turn) {
        for (const auto& [id, amount] : resources)
            turn.player.resources[id] = amount;
    });
    game.Give({});
}

/// What the map layer does with a building that is bought.
inline void Place(int typeId)
{
    const auto map = gc()->GetHomeMap();
    const engine::Vec2 cell = map->GetBuildPlace(typeId);
    gc()->StartBuilding(typeId, map->GetNextIdForRealBuilding(), int(cell.x), int(cell.y), false);
}

/// Takes the place of the shop's windows: notes what the player is shown, and keeps the last offer.
struct Offers final : ShopWindows
{
    static Offers& Watch()
    {
        auto* offers = new Offers;
        Shop().SetWindows(std::unique_ptr<ShopWindows>(offers));
        return *offers;
    }

    /// What was shown since the last look.
    std::string Shown() { return std::exchange(m_shown, {}); }
    bool IsOpen() const { return bool(m_accept); }
    void Close() { m_accept = nullptr; }
    void Accept() { std::exchange(m_accept, nullptr)(); }

    void OfferStarmoney(std::function<void()> onBought, const WantedContentPacker::Ptr& packer, bool) override
    {
        bought = std::move(onBought);
        wanted = packer->GenerateStringMap();
        m_shown += "premium " + wanted["required_rubies"] + ";";
    }
    void OfferResources(std::function<void()> purchase, const ResourceMap& missing,
                        const WantedContentPacker::Ptr& packer) override
    {
        wanted = packer->GenerateStringMap();
        m_accept = std::move(purchase);
        m_shown += "resources " + ToString(missing) + ";";
    }
    void OfferBuilder(const std::function<void()>& accept, const std::function<void()>&, int price,
                      const WantedContentPacker::Ptr&) override
    {
        m_accept = accept;
        m_shown += "builder " + std::to_string(price) + ";";
    }
    void ShowRequirement(const std::string& text) override { m_shown += text + ";"; }
    void ShowTrapCatalystRequirement() override { m_shown += "catalyst;"; }

    std::map<std::string, std::string> wanted;
    std::function<void()> bought; // what follows a purchase in the last premium shop

private:
    std::string m_shown;
    std::function<void()> m_accept;
};
