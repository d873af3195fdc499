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
// The running event's part of the player's settings. A getter is false, and leaves the value alone, when the key is
// missing.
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
/// Deletes the crusade's part of the player's settings when it belongs to an earlier event.
void CheckUserSettingsKey();

/// The tutorial's steps, as bits. What is completed stays so in later events.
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

/// Whether the player has completed all these steps.
bool IsTutorStepCompleted(uint32_t steps);
void SetTutorStepCompleted(uint32_t steps, bool completed);

/// Ids of the resources that this player is shown, in their order.
std::span<const int> GetResourcesSortOrder();
/// Sorts gifts in the order of the resources. Removes what only members of a clan get if the player is none.
void SortReward(std::vector<Gift>& rewards);

/// Keeps a map that is scaled about the screen's middle over the whole screen, or within it when it is smaller.
void ClampPosForRectAndScale(engine::Vec2& position, const engine::Rect& rect, float scale);
/// What skulls are good for.
std::string ExplainTournament();
/// When the running crusade began; 0 while none runs.
int64_t GetRunStart();
/// Tells the player that the crusade is over, and offers the way home. False, and nothing shown, for news of another
/// promo type and while the run that began at `runStart` lasts.
bool CheckAndShowCrusadeEndedDialog(const std::string& promoType, int64_t runStart);

/// A white flash again and again, to point at something.
void SetBlinking(engine::Node* node);
/// Ends the flash. The node gets its plain scale, opacity and colour back, whatever it had before.
void SetUnblinking(engine::Node* node);
} // namespace Crusade
