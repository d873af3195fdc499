#pragma once

#include <string>

namespace Lib
{
/// What tables ask about the player to choose between their records. Each answer given here is that for a player who
/// has nothing; the game overrides them from its managers.
class PlayerView
{
public:
    struct Roulette
    {
        std::string type;
        std::string asset;
    };

    virtual ~PlayerView() = default;

    virtual int GetCastleLevel() const { return 0; }
    virtual int GetUnitLevel(int) const { return 1; }
    /// The unit type whose pictures stand in for a type that has none.
    virtual int GetPictureUnit(int unitId) const { return unitId; }
    /// The diamond that gives a unit type an ability; -1 without one.
    virtual int GetAbilityDiamond(int) const { return -1; }
    virtual int GetDiamondLevel(int) const { return 0; }
    /// The roulette of the running event.
    virtual Roulette GetRoulette() const { return {}; }
};

/// Sets whose answers count from now on. Null: those for a player who has nothing.
void SetPlayerView(const PlayerView* view);
const PlayerView& GetPlayerView();
} // namespace Lib
