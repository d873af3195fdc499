// One player's life on one server, from the first start to the castle's last level, with all that comes and goes
// meanwhile. What he pays with is what his village brings, and what he wins.

#include "Chief.h"

TEST(Life, FromTheFirstStartToTheLastCastle)
{
    Chief life;
    Pupil(life.Game()).Follow();
    life.ExpectBalance("tutorial");
    life.Grow(2);
    life.Refill();
    life.Sleep(2h);
    life.Attack("m_ccbMission2", "m_buttonAttack");
    life.Grow(3);
    life.FindFriends(); // there is a clan hall now
    life.HireKnight();
    life.Grow(4);
    life.Sail();
    life.Celebrate();
    life.SeeSeasonEnd();
    life.Grow(5);
}
