#pragma once

#include <cstdint>
#include <string>

/// One sale that the home screen offers at the moment.
struct PromoAction
{
    enum class Type : int32_t
    {
        Undefined,
        BuilderSale,
        CitadelRunesBilling,
        TopEventBilling,
        CloverNewbie,
        Clover44,
        CloverMass,
        SaleBundle,
        SaleBundleBig,
        Offer = 10,
        Roulette,
        PvpEvent,
        ElixirSale
    };

    Type type = Type::Undefined;
    int64_t timestampEnd = 0; // server time
    int32_t id = 0;           // of a clover's type, or of a bundle
    int32_t fullPrice = 0;    // of the builder's house, like the next
    int32_t price = 0;
    std::string ident = {}; // of the promo event; the type of a roulette or a big bundle

    /// Whether both are the same sale. Comparing two empty records is reported.
    bool operator==(const PromoAction& other) const;
};

/// For logs and analytics.
std::string toString(const PromoAction& action);
