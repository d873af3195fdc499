#pragma once

#include "game_logic/economy/Gift.h"

namespace Lib
{
struct Boost;
}

/// How the rewards of a bundle are presented. `first` stands for the large tile that heads them.
namespace bundles
{
/// The rank of a reward, by its kind: from 1, and lower ones come first.
int GetPriority(const Gift& reward);
/// The rank of a reward, with the two that the offer features before all others.
int GetPriority(const Gift& reward, const Gift& first, const Gift& second);

std::string RewardTitleFromGift(const Gift& reward, bool first);
/// The name of a reward's picture. Empty for artefacts, and unused for decor, which is shown as on the map.
std::string RewardPictureNameFromGift(const Gift& reward, bool first);

bool IsPremium(const Gift& reward);
/// What the decor that a reward stands for gives its neighbours; null when there is no such thing.
const Lib::Boost* GetDecorBoost(const Gift& reward);
/// "+12.5% "
std::string FormatBoost(const Lib::Boost& boost);
/// "+12.5% Big stores"
std::string DescribeBoost(const Lib::Boost& boost);
/// The first boost of an artefact, as in "+12.5% Big stores". Empty without one.
std::string DescribeArtefactBoost(int artefactId);
} // namespace bundles
