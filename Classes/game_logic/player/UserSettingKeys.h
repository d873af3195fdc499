#pragma once

/// Everything that is kept in the player's settings on the server. They are one object, so no two features may use the
/// same name.
namespace UserSettingKeys
{
// Numbers
inline constexpr const char* SelectableCost = "lastSelectableCost_11"; // the cost option chosen last
inline constexpr const char* AutoReplenish = "lastAutoReplenish";      // the army's choice
inline constexpr const char* PreviousHeroResource = "PrevHeroRes";     // followed by the resource's id
inline constexpr const char* UnreadAllianceChat = "alChatUnCount";
inline constexpr const char* DefenceMailRead = "defenceMailTS"; // server time
inline constexpr const char* CrusadeTutor = "crusadeTutor";
inline constexpr const char* ChestFarmTime = "chest_farm_time"; // server time until which the ruby chest hides
inline constexpr const char* SecondBuilderSaleStart = "2nd_builder_sale_start"; // server time, like the next two
inline constexpr const char* BuilderPromoStart = "promo_builder_sale_start";
inline constexpr const char* ElixirSaleReady = "elixir_sale_ready";

// Texts
inline constexpr const char* BuilderPromoIdent = "promo_builder_ident";

// Flags
inline constexpr const char* PvpUnlocked = "IsPvpUnlocked";
inline constexpr const char* SandToCartTutor = "ShowSand2CartTutor"; // to be shown; deleted then
inline constexpr const char* ArmyDialogTutor = "armyDialogMiniTutor";
inline constexpr const char* PerksWelcomeShown = "perksWelcomeShown"; // or no longer needed

// Objects
inline constexpr const char* DiamondLocks = "diamondLocks";
inline constexpr const char* BigBundleViews = "bigBundleVewOptions";
inline constexpr const char* BundleViews = "bundleVewOptions";
inline constexpr const char* PearlShopVisit = "PearlShopResetTS";
inline constexpr const char* BattlePass = "BattlePass"; // "ShownRewards", "EventStart", "ShowedScore", "Notify"
inline constexpr const char* Crusade =
    "crusade"; // "CrusadeStartShown", "crusadeDeploySets", "crusadeSeen", "crusadeMapState"
} // namespace UserSettingKeys
