#pragma once

#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/Requirements.h"

#include <cstdint>
#include <utility>

namespace Lib
{
namespace Diamond
{
// schemas/diamonds_generated.h
struct Diamonds;
struct Info;
struct Level;
struct Type;
} // namespace Diamond

/// The diamonds: lasting upgrades of one unit or building type.
class DiamondLib
{
public:
    using Infos = FlatList<Diamond::Info>;

    DiamondLib();
    void LoadFromJson(const JsonValue& root);

    // Null when there is no such thing. Types and levels count from 1; lower ones are reported.

    const Infos* GetDiamonds() const;
    const Diamond::Info* GetDiamondInfo(int typeId) const;
    const Diamond::Type* GetDiamondType(int typeId) const;
    const Diamond::Level* GetDiamondLevel(int typeId, int level) const;

    bool IsMaxLevel(int typeId, int level) const;
    /// The resource and the amount that the first level costs; (-1, 0) after a report when there is none.
    std::pair<int32_t, int32_t> GetUnlock(int typeId) const;
    /// The skill that it brings, or -1.
    int32_t GetAbilityId(int typeId) const;

    /// Whether the player may use diamonds at all.
    bool CheckRequirements() const { return m_requirements.MeetsRequirements(); }
    const CostPair& GetRecycleCost() const { return m_recycleCost; }
    bool IsHideFirstSkillLvl() const { return m_hideFirstSkillLvl; }

private:
    FlatRoot<Diamond::Diamonds> m_file;
    JsonRequirements m_requirements;
    CostPair m_recycleCost;
    bool m_hideFirstSkillLvl = true;
};
} // namespace Lib

inline const Lib::DiamondLib& DiamondTable()
{
    return *Lib::Loc::Get<Lib::DiamondLib>();
}
