#pragma once

#include <string>
#include <vector>

class Driver;

/// Sends what the game still holds back, settles, and compares the game's books with the server's: resources, premium
/// currency, buildings, armies, research, heroes, artefacts, diamonds, trap charges and consumables. One line for each
/// difference, and one when the server has refused a call since the last look. The two training clocks may differ by
/// the one item that is in work.
///
///     EXPECT_THAT(Imbalances(game), IsEmpty());
std::vector<std::string> Imbalances(Driver& game);
