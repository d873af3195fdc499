#pragma once

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/ShopDialogTabElement.h"
#include "tests/play/shop/Cards.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/BothScreens.h"
#include "tests/support/driver/JavaSide.h"
#include "tests/support/driver/Screen.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

constexpr int c_rubies = 0, c_gold = 1, c_food = 2, c_pearls = 333;
constexpr int c_mine = 2;

/// Sets what the player holds, before the login.
inline Driver::Change Holding(server::Amounts amounts)
{
    return [amounts](server::Turn& turn) {
        for (const auto& [id, amount] : amounts)
            turn.player.resources[id] = amount;
    };
}

inline server::Building& CastleOf(server::Turn& turn)
{
    return *std::ranges::find(turn.player.buildings, server::BuildingKind::c_castle, &server::Building::typeId);
}

inline void WithoutCloversAndReviews(server::Turn& turn)
{
    for (const char* clover : {"clover 1", "clover 2"})
        turn.player.offers[clover].used = true;
    turn.player.reviews = 0;
}

inline void BuyLot(Driver& game, const char* price, const char* answer)
{
    JavaSide::Set("answer.purchase", answer);
    game.ScrollTo("m_scroll", price);
    game.Tap("StarmoneyShop2", price);
}
