#include "server/rules/Prices.h"

#include <cmath>

namespace server
{

int TimePrice(const GameData& data, int64_t seconds)
{
    const auto base = static_cast<float>(AsNumber(data.Rule("timeCostBaseFactor")));
    const auto power = static_cast<float>(AsNumber(data.Rule("timeCostPowFactor")));
    if (seconds <= 0 || base <= 0 || power <= 0)
        return 0;
    const float minutes = static_cast<float>(seconds) / base / 60.0f;
    const float exponent = 1.0f / power;
    return static_cast<int>(std::ceil(std::pow(static_cast<double>(minutes), static_cast<double>(exponent))));
}

int64_t ResourcePrice(const GameData& data, int64_t amount)
{
    std::vector<int64_t> amounts;
    std::vector<int64_t> prices;
    FromJson(data.Rule("resourcesAmountCoefficient"), amounts);
    FromJson(data.Rule("resourcesCrystalCoefficient"), prices);
    if (amounts.size() < 2 || amounts.size() != prices.size())
        return 0;

    double price = 0;
    if (amount < amounts.front())
        price = static_cast<double>(prices.front());
    else if (amount > amounts.back())
        price = static_cast<double>(amount) * static_cast<double>(prices.back()) / static_cast<double>(amounts.back());
    else if (amount == amounts.back())
        price = static_cast<double>(prices.back());
    else
    {
        size_t k = 1;
        while (amount >= amounts[k])
            ++k;
        const double step =
            static_cast<double>(amounts[k] - amounts[k - 1]) / static_cast<double>(prices[k] - prices[k - 1]);
        price = static_cast<double>(amount - amounts[k - 1]) / step + static_cast<double>(prices[k - 1]);
    }
    return static_cast<int64_t>(std::ceil(static_cast<float>(price)));
}

int64_t Price(const GameData& data, const Amounts& amounts)
{
    int64_t price = 0;
    for (const auto& [resource, amount] : amounts)
        price += ResourcePrice(data, amount);
    return price;
}

int LevelOf(const GameData& data, int64_t experience)
{
    int level = 0;
    for (const Json& step : Items(data.library, "level"))
    {
        if (experience < Int(step, "experience"))
            break;
        ++level;
    }
    return std::max(level, 1);
}

} // namespace server
