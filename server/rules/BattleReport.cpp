#include "server/rules/BattleReport.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <tuple>

namespace server
{

namespace
{

/// Calls read(word, rest) for each line, and answers whether the rest had all that was asked of it.
template <class Read>
bool ReadLines(const std::string& text, Read read)
{
    std::istringstream lines(text);
    for (std::string line, word; std::getline(lines, line);)
    {
        std::istringstream rest(line);
        if (rest >> word && (read(word, rest), rest.fail()))
            return false;
    }
    return true;
}

template <class Value = int>
Value Next(std::istream& line)
{
    Value value{};
    line >> value;
    return value;
}

void AddAmount(std::istream& line, Amounts& amounts)
{
    const int resource = Next(line);
    amounts[resource] += Next(line);
}

/// What a configuration puts at stake.
struct Offer
{
    using Key = std::tuple<std::string, int, int, int>; // kind, type, level (0 for spells), army
    struct Stock
    {
        Key key;
        int64_t count = 0;
        int64_t price = 0; // of one more; 0: there are no more
        Amounts cost;      // of using any
    };

    Offer(const std::string& config, int stars)
    {
        ReadLines(config, [&](const std::string& word, std::istream& line) {
            if (word == "store" || (word == "star" && Next(line) <= stars))
                AddAmount(line, loot);
            else if (word == "top" && stars > 0)
            {
                const int64_t resource = Next(line), amount = Next(line);
                loot[static_cast<int>(resource)] += amount * Next(line) / 100;
            }
            else if (word == "score")
                line >> scoreWon >> scoreLost;
            else if (word == "cost" && !stocks.empty())
                AddAmount(line, stocks.back().cost);
            else if (word == "unit" || word == "hero" || word == "clan" || word == "spell")
            {
                const int type = Next(line), level = word == "spell" ? 0 : Next(line), count = Next(line);
                const int army = Next(line);
                stocks.push_back({{word, type, level, army}, count, word == "spell" ? Next(line) : 0, {}});
            }
        });
    }

    Amounts loot;              // with so many stars
    std::vector<Stock> stocks; // there may be equal ones: they are used in their order
    int64_t scoreWon = 0;
    int64_t scoreLost = 0;
};

/// A star comes at half the village, one for the castle, and one for all of it.
bool IsOutcomePossible(const BattleReport& report, const Offer& offer)
{
    const int most = report.progress == 100 ? 3 : report.progress >= 50 ? 2 : 1;
    return report.progress >= 0 && report.progress <= 100 && report.stars >= 0 && report.stars <= most &&
           report.victory == (report.stars > 0) &&
           report.score == (report.victory ? offer.scoreWon * report.stars / 3 : -offer.scoreLost);
}

/// Whether no amount of the first is negative or above that of the second.
bool IsWithin(const Amounts& amounts, Amounts most)
{
    return std::ranges::all_of(amounts,
                               [&](const auto& part) { return part.second >= 0 && part.second <= most[part.first]; });
}

/// Whether the offer held all that was used, and the player paid for it. Notes what of it was bought.
bool IsUsePossible(BattleReport& report, Offer offer)
{
    Amounts due;
    std::set<int> armies;
    for (BattleReport::Used& used : report.used)
    {
        const Offer::Key key{used.kind, used.type, used.level, used.army};
        const auto stock = std::ranges::find(offer.stocks, key, &Offer::Stock::key);
        if (stock == offer.stocks.end() || used.amount <= 0)
            return false;
        const int64_t bought = std::max<int64_t>(used.amount - stock->count, 0);
        if (bought > 0 && stock->price == 0)
            return false;
        used.bought = static_cast<int>(bought);
        due[Resource::c_premium] += std::min<int64_t>(bought * stock->price, INT32_MAX + int64_t(1));
        for (const auto& [resource, amount] : stock->cost)
            due[resource] += amount;
        offer.stocks.erase(stock);
        if (used.army > 0)
            armies.insert(used.army);
    }
    return armies.size() <= 1 && IsWithin(due, report.spent) && IsWithin(report.spent, report.spent);
}

} // namespace

std::optional<BattleReport> ReadBattleReport(const std::string& config, const std::string& log)
{
    if (log.size() > c_longestBattleLog)
        return std::nullopt;
    BattleReport report;
    int ends = 0;
    const bool whole = ReadLines(log, [&](const std::string& word, std::istream& line) {
        if (word == "end")
        {
            ++ends;
            Next(line); // the tick
            line >> report.victory >> report.stars >> report.progress >> report.score;
        }
        else if (word == "got" || word == "spent")
            AddAmount(line, word == "got" ? report.got : report.spent);
        else if (word == "used")
            report.used.push_back({Next<std::string>(line), Next(line), Next(line), Next(line), Next(line)});
        else if (word == "sprung")
            report.sprungTraps.push_back({Next(line), Next(line)});
        else if (word == "razed")
            report.razed.push_back({Next(line), Next(line)});
    });
    for (Amounts* amounts : {&report.got, &report.spent}) // single lines may add up to nothing
        std::erase_if(*amounts, [](const auto& part) { return part.second == 0; });
    const Offer offer(config, report.stars);
    if (whole && ends == 1 && IsOutcomePossible(report, offer) && IsWithin(report.got, offer.loot) &&
        IsUsePossible(report, offer))
        return report;
    return std::nullopt;
}

Amounts OfferedFor(const std::string& config, int stars)
{
    return Offer(config, stars).loot;
}

} // namespace server
