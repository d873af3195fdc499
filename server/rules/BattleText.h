#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "server/data/GameData.h"
#include "server/state/Player.h"

namespace server
{

/// Writes what the battle simulation is told: plain lines of a word and whole numbers.
class BattleText
{
public:
    BattleText(const GameData& data, std::string_view type, int seconds);

    void Score(int won, int lost) { Line("score", {won, lost}); }

    /// The village with what each building holds of the loot.
    void Village(const std::vector<Building>& buildings, const Amounts& loot);

    void Unit(std::string_view kind, int typeId, int level, int count, int army);
    void Spell(int typeId, int level, int count, int army, int price);
    void Cost(const Amounts& cost);
    void Star(int star, const Amounts& brings);

    /// Both armies, the heroes that are well, and the alliance's help.
    void ArmiesOf(const Player& player, int64_t now);

    const std::string& Text() const { return m_text; }

private:
    void Line(std::string_view word, std::initializer_list<int64_t> numbers);

    const GameData& m_data;
    std::string m_text;
};

/// The last lines of a battle's log: how it ended.
struct BattleReport
{
    struct Used
    {
        std::string kind; // unit, hero, spell or clan
        int type = 0;
        int level = 1;
        int amount = 0;
        int army = 0;
    };

    bool ended = false; // false when the log has no end
    bool victory = false;
    int stars = 0;
    int progress = 0;
    int64_t score = 0;
    Amounts got;
    Amounts spent;
    std::vector<Used> used;
};

/// Reads a report. Nothing in it goes beyond what the battle's configuration offered.
BattleReport ReadBattleReport(const std::string& config, const std::string& log);

} // namespace server
