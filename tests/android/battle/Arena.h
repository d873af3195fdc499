#pragma once

#include "server/rules/Village.h"
#include "tests/support/driver/JavaSide.h"

#include <gtest/gtest.h>

#include <cmath>
#include <sstream>

/// Battles without a picture: the simulation, and attackers who follow a plan.
namespace arena
{
using server::Cell;

/// Calls into the simulation as it stands.
class Arena
{
public:
    /// The stars that the attacker wins with these commands.
    int Fight(const std::string& config, const std::string& commands) const
    {
        const jstring text = m_env->NewStringUTF((config + "log 1\n" + commands).c_str());
        const jobject battle = m_env->CallStaticObjectMethod(m_battle, m_replayed, text, m_silent);
        EXPECT_FALSE(m_env->ExceptionCheck());
        const jobject outcome = m_env->GetObjectField(battle, m_outcome);
        const int stars = m_env->GetIntField(outcome, m_stars);
        for (const jobject done : {outcome, battle, jobject(text)})
            m_env->DeleteLocalRef(done);
        return stars;
    }

private:
    JNIEnv* m_env = JavaSide::Machine();
    jclass m_battle = m_env->FindClass("com/zandorav/qzk/battle/Battle");
    jclass m_sink = m_env->FindClass("com/zandorav/qzk/battle/Event$Sink");
    jobject m_silent = m_env->GetStaticObjectField(
        m_sink, m_env->GetStaticFieldID(m_sink, "SILENT", "Lcom/zandorav/qzk/battle/Event$Sink;"));
    jmethodID m_replayed = m_env->GetStaticMethodID(
        m_battle, "replayed",
        "(Ljava/lang/String;Lcom/zandorav/qzk/battle/Event$Sink;)Lcom/zandorav/qzk/battle/Battle;");
    jfieldID m_outcome = m_env->GetFieldID(m_battle, "outcome", "Lcom/zandorav/qzk/battle/Outcome;");
    jfieldID m_stars = m_env->GetFieldID(m_env->FindClass("com/zandorav/qzk/battle/Outcome"), "stars", "I");
};

/// What an attacker sees before he deploys anybody.
struct Sight
{
    struct Troop
    {
        std::string kind; // unit, hero or spell
        int type = 0;
        int count = 0;
        int army = 0;
    };

    explicit Sight(const std::string& config)
    {
        std::istringstream lines(config);
        for (std::string line, word; std::getline(lines, line);)
        {
            std::istringstream rest(line);
            rest >> word;
            int type = 0, level = 0, x = 0, y = 0, width = 0, height = 0, kind = 0;
            Troop troop{word};
            if (word == "building" && rest >> type >> level >> x >> y >> width >> height >> kind)
            {
                constexpr int c_turret = 7;
                if (type == server::BuildingKind::c_castle)
                    castle = {x + width / 2, y + height / 2};
                if (kind == c_turret)
                    towers.push_back({x, y});
            }
            else if (int64_t amount = 0; word == "store" && rest >> type >> amount)
                loot += amount;
            else if (word == "unit" || word == "hero")
                rest >> troop.type >> level >> troop.count >> troop.army;
            else if (word == "spell")
                rest >> troop.type >> troop.count >> troop.army;
            if (troop.count > 0 && troop.army < 2)
                troops.push_back(troop);
        }
    }

    /// On the open ground of each side, before the middle of the village.
    std::vector<Cell> Sides() const { return {{castle.x, 5}, {56, castle.y}, {castle.x, 56}, {5, castle.y}}; }

    std::vector<Cell> TowersFrom(Cell side) const
    {
        std::vector<Cell> nearest = towers;
        std::ranges::sort(nearest, {}, [&](Cell tower) { return std::hypot(tower.x - side.x, tower.y - side.y); });
        return nearest;
    }

    Cell castle;
    std::vector<Cell> towers;
    std::vector<Troop> troops;
    int64_t loot = 0;
};

struct Command
{
    int tick;
    int type; // 1 casts, 3 deploys
    int what;
    Cell cell;
    int army;
};

inline std::string Write(std::vector<Command> commands)
{
    std::ranges::stable_sort(commands, {}, &Command::tick);
    std::ostringstream log;
    for (const Command& each : commands)
        log << each.tick << ' ' << each.type << ' ' << each.what << ' ' << each.cell.x << ' ' << each.cell.y << ' '
            << each.army << '\n';
    return log.str();
}

/// Everybody at once and side by side, and the spells on the towers that they meet first.
inline std::string Storm(const Sight& sight, Cell side)
{
    const std::vector<Cell> towers = sight.TowersFrom(side);
    std::vector<Command> commands;
    int deployed = 0, cast = 0;
    for (const Sight::Troop& troop : sight.troops)
        for (int i = 0; i < troop.count; ++i)
        {
            if (troop.kind == "spell" && !towers.empty())
            {
                const Cell tower = towers[std::min<size_t>(size_t(cast) / 2, towers.size() - 1)];
                commands.push_back({100 + 5 * cast++, 1, troop.type, tower, troop.army});
                continue;
            }
            const int along = deployed % 9 - 4;
            const Cell cell = side.x == sight.castle.x ? Cell{side.x + along, side.y} : Cell{side.x, side.y + along};
            commands.push_back({deployed++ / 12, 3, troop.type, cell, troop.army});
        }
    return Write(commands);
}
} // namespace arena
