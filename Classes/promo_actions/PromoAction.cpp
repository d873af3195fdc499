/*
 * Compares sales and writes them as text. The comparison checks the fields that sales share, then
 * id or ident where the type needs it. The text joins the type's name, the details of that type
 * and the time left. Both use GetName, where an empty name means that the type is no sale.
 */
#include "promo_actions/PromoAction.h"

#include "common/utils/Assert.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/EnumNames.h"

using enum PromoAction::Type;

namespace
{
/// Empty for what is no sale.
std::string_view GetName(PromoAction::Type type)
{
    // The position is the enum's value, so index 9 is an empty filler between SaleBundleBig (8)
    // and Offer (10). A new type needs its name at its own index.
    static constexpr std::array names = {"",
                                         "BuilderSale",
                                         "CitadelRunesBilling",
                                         "TopEventBilling",
                                         "CloverNewbie",
                                         "Clover44",
                                         "CloverMass",
                                         "SaleBundle",
                                         "SaleBundleBig",
                                         "",
                                         "Offer",
                                         "Roulette",
                                         "PvpEvent",
                                         "ElixirSale"};
    return NameOf(names, type);
}

std::string Member(const char* name, const std::string& text)
{
    // The leading comma lets members follow one another after the type. Numbers are quoted too: a
    // price of 500 becomes , "price" : "500".
    return std::string(", \"") + name + "\" : \"" + text + '"';
}

std::string Details(const PromoAction& action)
{
    switch (action.type)
    {
    case BuilderSale:
        // The builder on sale is the next one: a player with 3 builders gets "4".
        return Member("builderId", std::to_string(Buildings().GetBuilders() + 1)) +
               Member("price", std::to_string(action.price));
    case CloverNewbie:
    case Clover44:
    case CloverMass:
        return Member("cloverId", std::to_string(action.id));
    case SaleBundle:
    case SaleBundleBig:
        return Member("bundleId", std::to_string(action.id));
    case PvpEvent:
        return Member("ident", action.ident);
    default:
        return {};
    }
}
} // namespace

bool PromoAction::operator==(const PromoAction& other) const
{
    if (type != other.type || timestampEnd != other.timestampEnd || fullPrice != other.fullPrice ||
        price != other.price)
        return false;
    if (type == SaleBundle)
        return id == other.id;
    if (type == SaleBundleBig || type == PvpEvent)
        return ident == other.ident;
    // For the other named types the fields above decide. A type without a name makes the
    // comparison false, even against an identical record.
    return QX_ASSERT(!GetName(type).empty(), "new promo type o_O");
}

std::string toString(const PromoAction& action)
{
    const std::string name(GetName(action.type));
    // The remaining time is taken at the call, so the same sale gives a different text later.
    return "{ \"type\" : \"" + (name.empty() ? "Undefined" : name) + '"' + Details(action) +
           ", \"timestampEnd\" : " + std::to_string(action.timestampEnd) +
           ", \"remainingTime\" : " + std::to_string(int(gc()->GetTimeLeft(action.timestampEnd))) + " }";
}
