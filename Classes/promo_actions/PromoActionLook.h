#pragma once

#include "promo_actions/PromoAction.h"

struct CloverData;

/// The words in which the promo windows speak of a sale.
namespace promo
{
struct Texts
{
    std::string title;
    std::string description;
};

/// For the list of sales.
Texts GetTexts(const PromoAction& action);
/// As in "25%".
std::string GetDiscountText(int64_t price, int64_t fullPrice);
/// The clover of that sale when it has pictures and texts of its own, else null.
const CloverData* FindThemedClover(const PromoAction& action);
} // namespace promo
