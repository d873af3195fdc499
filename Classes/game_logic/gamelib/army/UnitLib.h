#pragma once

#include "common/utils/Json.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/LibLocator.h"

#include <vector>

namespace Lib
{
namespace Units
{
// schemas/units_generated.h
struct Info;
struct Level;
struct Type;
struct Units;
} // namespace Units

/// The unit types with their levels, heroes among them.
class UnitLib
{
public:
    using Infos = FlatList<Units::Info>;
    using Levels = FlatList<Units::Level>;

    /// Where the skull of a dead unit flies: from the first to the second value, in points.
    struct SkullScatter
    {
        float delay = 0;
        std::vector<int> x;
        std::vector<int> y;
    };

    UnitLib();
    void LoadFromJson(const JsonValue& root);

    const SkullScatter& GetSkullScatter() const { return m_skullScatter; }

    // Null when there is no such thing; an unknown id is reported, too.

    const Infos* GetAllUnits() const;
    const Units::Info* GetUnitInfo(int id) const;
    const Units::Type* GetUnitType(int id) const;
    const Levels* GetUnitLevels(int id) const;
    /// Levels count from 1.
    const Units::Level* GetUnitLevel(int id, int level) const;

    /// Whether it's drawn among the flying things.
    bool IsFlyingSortingOrder(int id) const;

private:
    FlatRoot<Units::Units> m_file;
    SkullScatter m_skullScatter;
};
} // namespace Lib

inline const Lib::UnitLib& UnitTable()
{
    return *Lib::Loc::Get<Lib::UnitLib>();
}
