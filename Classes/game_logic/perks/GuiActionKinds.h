#pragma once

#include "game_logic/perks/GuiAction.h"

// An action that needs a building which the player lacks leads to the shop; one whose building isn't finished shows it
// on the map. Building ids are those of types. Each LoadFromJson is false when the description lacks something.

/// Selects the highest building below a level, of one type or of all.
struct SelectBuildingAction final : GuiAction
{
    int buildingId = 0;
    int levelCap = 0;        // 0: none
    bool upgradable = false; // of any type: only those that may be raised now

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

/// The shop at a building, else at a tab, else its main page.
struct ShopAction final : GuiAction
{
    int buildingId = -1;
    int tab = -1;

    ShopAction() = default;
    ShopAction(int shopTab, int buildingType) : buildingId(buildingType), tab(shopTab) {}
    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

struct UpgradeBuildingAction final : GuiAction
{
    int buildingId = 0;
    int levelCap = 0;

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

/// The army's window, once barracks can train the unit.
struct BarracksAction final : GuiAction
{
    int unitId = -1;
    int buildingId = 0;

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

struct MailAction final : GuiAction
{
    static constexpr int c_presents = 3;
    int mode = 1; // the window's tab

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

struct UpgradeUnitAction final : GuiAction
{
    int unitId = 0;

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

struct SpellUpgradeAction final : GuiAction
{
    int spellId = 0;

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

struct TavernAction final : GuiAction
{
    int heroId = -1;

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

struct RatingAction final : GuiAction
{
    int tab = -1;

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

/// The alliance's window; for a member its chat or the request for help, when the flags say so.
struct ClanAction final : GuiAction
{
    static constexpr int c_searchTab = 0;
    static constexpr int c_revengeTab = 3;
    int tab = 5; // the window chooses
    bool chat = false;
    bool help = false;

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

struct ArtefactAction final : GuiAction
{
    std::string tab;

    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

/// Opens a page of the web or of the store, and nothing else.
struct UrlAction final : GuiAction
{
    std::string url;

    UrlAction() = default;
    explicit UrlAction(std::string link) : url(std::move(link)) {}
    bool LoadFromJson(const JsonValue& value);
    void DoAction() override;
};

struct BattleAction final : GuiAction
{
    void DoAction() override;
};

struct CitadelAction final : GuiAction
{
    void DoAction() override;
};

struct StarmoneyAction final : GuiAction
{
    void DoAction() override;
};

/// Selects the region that can be cleared first.
struct RegionAction final : GuiAction
{
    void DoAction() override;
};

// Made in code only.

struct OpenInfoDialogAction final : GuiAction
{
    int serverId;

    explicit OpenInfoDialogAction(int buildingServerId) : serverId(buildingServerId) {}
    void DoAction() override;
};

/// Says that the crusade is over, on top of all windows.
struct CrusadeEndAction final : GuiAction
{
    void DoAction() override;
};
