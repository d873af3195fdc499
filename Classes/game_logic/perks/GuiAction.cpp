/*
 * Builds actions from JSON without running them. LoadFromJson finds the description and passes its
 * "type" to the fabric, which looks the kind up in c_kinds and asks Knows whether it may be made.
 * ConstructAction creates the object and lets the kind read its own members, where a false result
 * discards it. The fabric then sets the source, and LoadFromJson adds the common flags last.
 */
#include "game_logic/perks/GuiAction.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/perks/GuiActionKinds.h"

#include <algorithm>
#include <map>

using JsonHelper::ReadInt;

namespace
{
template <class Kind>
std::shared_ptr<GuiAction> ConstructAction([[maybe_unused]] const JsonValue& value)
{
    auto action = std::make_shared<Kind>();
    // A kind that has nothing to read needs no LoadFromJson. The static one of the base class
    // takes three arguments, so it doesn't satisfy this test.
    if constexpr (requires { action->LoadFromJson(value); })
    {
        if (!action->LoadFromJson(value))
            return nullptr;
    }
    return action;
}

// A new kind must be entered here to be made from JSON. The keys are views, so they need texts
// that live as long as the map, as literals do.
const std::map<std::string_view, std::shared_ptr<GuiAction> (*)(const JsonValue&)> c_kinds{
    {"select", ConstructAction<SelectBuildingAction>},   {"shop", ConstructAction<ShopAction>},
    {"upgrade", ConstructAction<UpgradeBuildingAction>}, {"barracks", ConstructAction<BarracksAction>},
    {"battle", ConstructAction<BattleAction>},           {"mail", ConstructAction<MailAction>},
    {"upgradeUnit", ConstructAction<UpgradeUnitAction>}, {"tavern", ConstructAction<TavernAction>},
    {"rating", ConstructAction<RatingAction>},           {"spellUpgrade", ConstructAction<SpellUpgradeAction>},
    {"citadel", ConstructAction<CitadelAction>},         {"brotherhood", ConstructAction<ClanAction>},
    {"starmoney", ConstructAction<StarmoneyAction>},     {"region", ConstructAction<RegionAction>},
    {"artefacts", ConstructAction<ArtefactAction>},      {"url", ConstructAction<UrlAction>},
};

std::string ReadText(const JsonValue& value, std::string_view name)
{
    std::string text;
    JsonHelper::ReadString(value, name, text);
    return text;
}
} // namespace

std::shared_ptr<GuiAction> GuiAction::LoadFromJson(const JsonValue& value, std::string_view name,
                                                   const ActionFabricBase* actionFabric)
{
    if (!QX_ASSERT(actionFabric, "GuiAction::LoadFromJson - NEED ACTION FABRIC (delivered nullptr)"))
        return nullptr;
    const JsonValue& description = JsonHelper::GetValue(value, name);
    // A missing description or type gives an empty kind, which isn't in the map, so the result is
    // null.
    const std::shared_ptr<GuiAction> action = actionFabric->CreateAction(ReadText(description, "type"), description);
    if (!action)
        return nullptr;
    // The flags arrive after the kind has read its members, so HasCommonParam is of use in
    // DoAction but not in the kind's LoadFromJson. An action made directly through CreateAction
    // has none.
    JsonHelper::EnumerateArr(description, "commonParams", [&](uint64_t, const JsonValue& param) {
        if (std::string text = JsonHelper::ReadString(param); !text.empty())
            action->m_commonParams.push_back(std::move(text));
    });
    return action;
}

bool GuiAction::HasCommonParam(std::string_view param) const
{
    return std::ranges::find(m_commonParams, param) != m_commonParams.end();
}

std::shared_ptr<GuiAction> ActionFabricBase::CreateAction(std::string_view kind, const JsonValue& value) const
{
    const auto* construct = utils::Find(c_kinds, kind);
    // Both tests must pass: "url" is in the map, yet ActionFabricPerks doesn't know it and gets
    // null.
    const std::shared_ptr<GuiAction> action = construct && Knows(kind) ? (*construct)(value) : nullptr;
    // Replaces the default source, so the windows opened later report the fabric's own, such as
    // "Perks".
    if (action)
        action->m_source = GetSource();
    return action;
}

// All members are optional here, so this kind is made from any description; DoAction copes with
// what is missing.
bool SelectBuildingAction::LoadFromJson(const JsonValue& value)
{
    ReadInt(value, "buildingId", buildingId);
    ReadInt(value, "levelCap", levelCap);
    // Any number other than 0 sets the flag.
    upgradable = ReadInt<double>(JsonHelper::GetValue(value, "upgradable")) != 0;
    return true;
}

bool ShopAction::LoadFromJson(const JsonValue& value)
{
    ReadInt(value, "buildingId", buildingId);
    ReadInt(value, "tab", tab);
    return true;
}

bool UpgradeBuildingAction::LoadFromJson(const JsonValue& value)
{
    // The cap may be missing. The building may not, so its reading comes last and gives the
    // result.
    ReadInt(value, "levelCap", levelCap);
    return ReadInt(value, "buildingId", buildingId);
}

bool BarracksAction::LoadFromJson(const JsonValue& value)
{
    // The unit is optional, while a description without a building makes no action.
    ReadInt(value, "unitId", unitId);
    return ReadInt(value, "buildingId", buildingId);
}

bool MailAction::LoadFromJson(const JsonValue& value)
{
    // Other names, or none, leave the mode at its default.
    if (ReadText(value, "tab") == "presents")
        mode = c_presents;
    return true;
}

bool UpgradeUnitAction::LoadFromJson(const JsonValue& value)
{
    return ReadInt(value, "unitId", unitId);
}

bool SpellUpgradeAction::LoadFromJson(const JsonValue& value)
{
    return ReadInt(value, "spellId", spellId);
}

bool TavernAction::LoadFromJson(const JsonValue& value)
{
    ReadInt(value, "heroId", heroId);
    return true;
}

bool RatingAction::LoadFromJson(const JsonValue& value)
{
    // The numbers are tab indexes and skip 1, for which there is no name. "exp" opens tab 2, and
    // an unknown name leaves the default.
    static const std::map<std::string, int> c_tabs{{"bd", 0}, {"exp", 2}, {"brotherhood", 3}};
    if (const int* named = utils::Find(c_tabs, ReadText(value, "tab")))
        tab = *named;
    return true;
}

bool ClanAction::LoadFromJson(const JsonValue& value)
{
    const std::string name = ReadText(value, "tab");
    // "chat" and "help" leave the tab at its default and set a flag instead. At most one of the
    // four names can apply.
    tab = name == "search" ? c_searchTab : name == "revenge" ? c_revengeTab : tab;
    chat = name == "chat";
    help = name == "help";
    return true;
}

bool ArtefactAction::LoadFromJson(const JsonValue& value)
{
    tab = ReadText(value, "tab");
    return true;
}

bool UrlAction::LoadFromJson(const JsonValue& value)
{
    url = ReadText(value, "url");
    // An empty address would lead nowhere, so such an action isn't made.
    return !url.empty();
}
