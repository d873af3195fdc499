#pragma once

#include "Crusade/CrusadeConstants.h"
#include "game_logic/economy/Gift.h"

namespace engine
{
class Node;
}

/// What the screens of the crusade share.
namespace Crusade
{
// What they remember of the running event in the player's settings. A getter is false, and leaves the value alone,
// when there is none.
bool GetIntUserSetting(const std::string& key, int64_t& value);
bool GetBoolUserSetting(const std::string& key, bool& value);
bool GetStringUserSetting(const std::string& key, std::string& value);
/// Null when there is none; valid until the next change.
const JVal& GetJsonUserSetting(const std::string& key);
void SetIntUserSetting(const std::string& key, int64_t value);
void SetBoolUserSetting(const std::string& key, bool value);
void SetStringUserSetting(const std::string& key, const std::string& value);
void SetJsonUserSetting(const std::string& key, const JVal& value);
void DeleteUserSetting(const std::string& key);
/// Forgets all of it when it belongs to an earlier event.
void CheckUserSettingsKey();

/// Bits; they outlast the events.
enum TutorStep : uint32_t
{
    ToSkelet = 0x2,
    MapIntro = 0x4,
    ShopIsland = 0x8,
    TavernIsland = 0x10,
    AddUnits = 0x20,
    LoseRetry = 0x40,
    WinRetry = 0x80,
    BattleCostRaise = 0x200,
    FirstBattle = 0x400,
    ChangeUnits = 0x800,
    ShopPaidLot = 0x1000,
    FreeResource = 0x2000,
    UnitSlot = 0x8000,
    HeroSlot = 0x10000,
    RewardCart = 0x20000
};

/// Of several: all of them.
bool IsTutorStepCompleted(uint32_t steps);
void SetTutorStepCompleted(uint32_t steps, bool completed);

/// Ids of the resources that this player is shown, in their order.
std::span<const int> GetResourcesSortOrder();
/// Into that order, without what only members of an alliance get if he is none.
void SortReward(std::vector<Gift>& rewards);

/// Keeps a map that is scaled about the screen's middle over the whole screen, or within it when it is smaller.
void ClampPosForRectAndScale(engine::Vec2& position, const engine::Rect& rect, float scale);
/// What skulls are good for.
std::string ExplainTournament();
/// When the running one began; 0 while none runs.
int64_t GetRunStart();
/// For news of a promo type: when the run that a screen was made for is over, says so and offers the way home.
bool CheckAndShowCrusadeEndedDialog(const std::string& promoType, int64_t runStart);

/// A white flash again and again, to point at something.
void SetBlinking(engine::Node* node);
/// It then looks as it did before, if that was plain.
void SetUnblinking(engine::Node* node);
} // namespace Crusade
