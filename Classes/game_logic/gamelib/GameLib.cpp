/*
 * Turns one downloaded JSON document, gzipped or plain, into design data: settings kept in GameLib
 * and tables kept by Lib::Loc. Load resets both, checks the file's digest, unpacks and parses it,
 * compares the layout version, and only then lets ReadTables pass the document round. Listeners
 * are called last, so they find the tables filled. The getters search what was read and hand out
 * references and pointers into this object, which the next load makes stale.
 */
#include "game_logic/gamelib/GameLib.h"

#include "Crusade/CrusadeLib.h"
#include "battle_pass/BattlePassLib.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Md5.h"
#include "consumables/ConsumablesLib.h"
#include "engine/files/Files.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/ChatLib.h"
#include "game_logic/gamelib/CitadelLib.h"
#include "game_logic/gamelib/ClanQuestLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RequirementsInjectionLib.h"
#include "game_logic/gamelib/RulesLib.h"
#include "game_logic/gamelib/ScriptLib.h"
#include "game_logic/gamelib/SoundSettingsLib.h"
#include "game_logic/gamelib/StorageViewLib.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/TutorialLib.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/gamelib/battle/BulletLib.h"
#include "game_logic/gamelib/battle/DemoReplayLib.h"
#include "game_logic/gamelib/battle/ReplaySettingsLib.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/gamelib/treasures/RouletteLib.h"
#include "game_logic/perks/PerksLib.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "shop/LotsLib.h"
#include "utils/EventBus.h"

#include <algorithm>
#include <rapidjson/document.h>
#include <typeinfo>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;
using JsonHelper::ReadString;

namespace
{
constexpr const char* c_category = "GameLib";
/// Names the layout of the flat files. The document and the program must mean the same.
constexpr const char* c_flatLibVersion = "59bf2101bd54852b4b2507e99bd71be05c67beac";

// Runs when the last owner of a table lets go. The shared_ptr carries this deleter along, so code
// that knows a table only by its forward declaration can still release it; the full type is needed
// just here.
template <class T>
void SimpleDeleter(T* table)
{
    LoggerDoLog(ILogger::Info, c_category, "Delete type=%s at 0x%zx with SimpleDeleter", typeid(T).name(),
                reinterpret_cast<size_t>(table));
    delete table;
}

template <class... Tables>
void RegisterLibs()
{
    (Lib::Loc::Register<Tables>(std::shared_ptr<Tables>(new Tables, &SimpleDeleter<Tables>)), ...);
}

// The comma fold runs strictly from left to right, so the order of the type list is the order of
// loading. Each table must be registered already, as the result of Get is used at once.
template <class... Tables>
void LoadLibs(const JsonValue& root)
{
    (Lib::Loc::Get<Tables>()->LoadFromJson(root), ...);
}

/// Empty when the file is no good or not the one that the digest names.
engine::Data ReadLibFile(const std::string& path, const std::string& fileMd5)
{
    const engine::Data file = engine::files::readData(path);
    if (file.empty())
        return {};
    LoggerDoLog(ILogger::Info, c_category, "using downloaded file %s", path.c_str());
    // This digest covers the bytes as downloaded, still packed, and the comparison is exact, down
    // to the case of the letters.
    if (utils::md5::GetMd5(file.text()) != fileMd5)
    {
        LoggerDoLog(ILogger::Critical, c_category, "The lib file isn't the one that the resource index names");
        return {};
    }
    return file;
}
} // namespace

// Acts beyond the object itself: even a temporary GameLib replaces the shared tables. A type must
// also stand in QX_LIBS to link here, and one that is missing here has no table for Get to find.
GameLib::GameLib()
{
    using namespace Lib;
    RegisterLibs<BuildingLib, BulletLib, CitadelLib, UnitLib, SoundSettingsLib, PerksLib, StorageViewLib,
                 ReplaySettingsLib, RulesLib, TutorialLib, ChatLib, BattleSettingsLib, BattleEffectLib, SpellLib,
                 BoostLib, ClanQuestLib, RouletteLib, BillingLib, SaleBundleLib, ScriptLib, DiamondLib, HeroSkillLib,
                 HeroPortalLib, ResourceLib, TrapLib, ArmyLib, DemoReplayLib, CrusadeLib, RequirementsInjectionLib,
                 LotsLib, BattlePassLib, Consumables>();
}

// The temporary's constructor puts new tables in place, then the move wipes the settings. Both
// happen before the file is read, so no failure below can leave old data behind. Path and file are
// stored after the reset, which would clear them.
bool GameLib::Load(const std::string& path, const std::string& fileMd5)
{
    LoggerDoLog(ILogger::Info, c_category, "GameLib::Load");
    *this = GameLib();

    m_path = path;
    m_file = ReadLibFile(path, fileMd5);

    JsonDocument root;
    if (const engine::Data text = GetText(); !text.empty())
        JsonHelper::CreateFromString(root, text.text());
    // Catches an unread file, a wrong digest and broken JSON alike, since in each case the root
    // never becomes an object.
    if (!root.IsObject())
    {
        LoggerDoLog(ILogger::Critical, c_category, "Failed to parse lib!");
        return false;
    }

    std::string version;
    ReadString(GetValue(root, "rule"), "FlatLibVersion", version);
    // Compared before any table sees the document, so one with another layout is refused whole
    // instead of half read. This isn't the libVersion that GetVersion returns.
    if (version != c_flatLibVersion)
    {
        LoggerDoLog(ILogger::Critical, c_category, "Bad flat lib scheme version client '%s' server '%s'",
                    c_flatLibVersion, version.c_str());
        return false;
    }

    ReadTables(root);
    // The root is local to this call, so a listener must copy what it wants to keep.
    EventBus::Instance()->m_libLoaded.Call(root);
    LoggerDoLog(ILogger::Info, c_category, "Loaded lib file. Version: %s", m_version.c_str());
    return true;
}

// The ending of the path decides, not the content. Nothing is cached: Load and each GetMD5 call
// unpack anew.
engine::Data GameLib::GetText() const
{
    return m_path.ends_with(".gz") ? engine::files::inflateGzip(m_file, m_path) : m_file;
}

// Not comparable with the digest given to Load: this one is keyed and covers the unpacked text.
std::string GameLib::GetMD5() const
{
    const engine::Data text = GetText();
    return text.empty() ? "" : secretmd5(text.text());
}

// Tables with a LoadFromJson go through LoadLibs in groups; the others are called by name between
// them, and two take no document at all. The map environment is optional and is skipped when no
// manager exists. Settings of GameLib itself are read between the groups, so a table loaded early
// can't count on them yet.
void GameLib::ReadTables(const JsonValue& root)
{
    using namespace Lib;
    Loc::Get<RequirementsInjectionLib>()->Load();
    if (MapEnviromentManager* environment = Sl::Get<MapEnviromentManager>())
        environment->OnGotLibData(root);
    LoadLibs<StorageViewLib, UnitLib, SoundSettingsLib, RulesLib, TutorialLib, ChatLib, BattleEffectLib, BuildingLib,
             ResourceLib, ReplaySettingsLib, BattleSettingsLib, BillingLib, SaleBundleLib>(root);
    Loc::Get<BulletLib>()->FromJson(root);
    LoadLibs<SpellLib, ScriptLib, DiamondLib, HeroPortalLib>(root);
    ReadLevels(root);
    ReadProtection(root);
    ReadMissions(root);
    LoadLibs<BoostLib, TrapLib, DemoReplayLib, CrusadeLib, ArmyLib>(root);
    ReadString(GetValue(GetValue(root, "posting"), "sendGift"), "attachment", m_sendGiftId);
    ReadRule(GetValue(root, "rule"));
    ReadChests(root);
    LoadLibs<CitadelLib, PerksLib, ClanQuestLib, RouletteLib>(root);
    Loc::Get<LotsLib>()->Load();
}

void GameLib::ReadLevels(const JsonValue& root)
{
    JsonHelper::EnumerateArr(root, "level", [this](uint64_t, const JsonValue& level) {
        // The slot is added before the value is read, so a record without experience still takes
        // its place and the index stays equal to the level.
        m_levels.push_back(0);
        ReadInt(level, "experience", m_levels.back());
    });
}

void GameLib::ReadProtection(const JsonValue& root)
{
    JsonHelper::EnumerateArr(root, "protection",
                             [this](uint64_t, const JsonValue& value) { m_protection.emplace_back().FromJson(value); });
}

void GameLib::ReadMissions(const JsonValue& root)
{
    JsonHelper::EnumerateArr(root, "mission", [this](uint64_t, const JsonValue& value) {
        Mission mission;
        mission.FromJson(value);
        const bool isHidden = JsonHelper::ReadBool(GetValue(GetValue(value, "special"), "isHidden"));
        // The two maps are filled separately. Within one, emplace keeps the first mission of a
        // repeated id, while ReadChests keeps the last chest.
        auto& missions = isHidden ? m_hiddenMissions : m_missions;
        missions.emplace(mission.id, mission);
    });
}

void GameLib::ReadChests(const JsonValue& root)
{
    JsonHelper::EnumerateArr(root, "chest", [this](uint64_t, const JsonValue& value) {
        ChestInfo chest;
        chest.FromJson(value);
        m_chests.insert_or_assign(chest.id, chest);
    });
}

void GameLib::ReadRule(const JsonValue& rule)
{
    ReadString(rule, "libVersion", m_version);
    LoggerDoLog(ILogger::Info, c_category, "Lib version: %s", m_version.c_str());
    // A missing border is reported, but the rest of the rule is still read.
    const bool hasBorder = ReadInt(rule, "mapBorderSize", m_mapBorderSize);
    QX_ASSERT(hasBorder, "Element 'mapBorderSize' not found.");
    ReadInt(rule, "timeCostBaseFactor", m_timeCostBaseFactor);
    ReadInt(rule, "timeCostPowFactor", m_timeCostPowFactor);
    ReadInt(rule, "nameLimit", m_nameLimit);
    ReadInt(rule, "timeForFreeGiftCollection", m_timeForFreeGiftCollection);
    JsonHelper::ReadNumbers(rule, "allianceTopWeeklyRewards", m_allianceTopWeeklyRewards);
    // Flattens two levels into one list: triggers with two upgrades and one upgrade give three
    // entries, in document order.
    JsonHelper::EnumerateArr(rule, "rateUs", [this](uint64_t, const JsonValue& trigger) {
        JsonHelper::EnumerateArr(trigger, "upgrade", [this](uint64_t, const JsonValue& value) {
            RateByUpgrade& upgrade = m_rateTriggersByUpgrade.emplace_back();
            ReadInt(value, "id", upgrade.id);
            ReadInt(value, "level", upgrade.level);
        });
    });
    ReadInt(rule, "barracksBoostAvailableLevel", m_barracksBoostAvailableLevel);
    ReadInt(rule, "showFacebookPromoArrow", m_facebookPromoArrowShowCount);
    ReadInt(rule, "EventSendChest", m_eventSendChest);
    JsonHelper::DoForVal(rule, "StaffSettings", [this](const JsonValue& value) { m_staffSettings.FromJson(value); });
    ReadInt(rule, "ruinsRecoveryFactor", m_ruinesRecoveryFactor);
    JsonHelper::EnumerateObj(rule, "googleIds", [this](const char* name, const JsonValue& value) {
        m_googleIds[name] = JsonHelper::ValueAsString(value);
    });
    ReadOptions(rule);
}

void GameLib::ReadOptions(const JsonValue& rule)
{
    // The document holds a number here, not a bool: 0 is off, anything else is on. The town hall
    // level is read only for an enabled button and otherwise stays 0.
    int32_t isButtonEnabled = 0;
    const JsonValue& button = GetValue(rule, "guiFreeGemsButton");
    ReadInt(button, "enabled", isButtonEnabled);
    m_freeGemsButtonInfo.enabled = isButtonEnabled != 0;
    if (m_freeGemsButtonInfo.enabled)
        ReadInt(button, "minTownhallLevel", m_freeGemsButtonInfo.minTownhallLevel);

    ReadInt(rule, "maxBuildersAmount", m_maxBuildersAmount);
    JsonHelper::DoForVal(rule, "tournament", [this](const JsonValue& tournament) {
        JsonHelper::ReadBool(tournament, "enabled", m_tournamentOptions.enabled);
        LoggerDoLog(ILogger::Info, c_category, "Tournament %s", m_tournamentOptions.enabled ? "enabled" : "disabled");
    });

    const JsonValue& timers = GetValue(rule, "onlineAssaultTimers");
    ReadInt(timers, "min", m_onlineAssaultMinTime);
    ReadInt(timers, "max", m_onlineAssaultMaxTime);
}

// Returns the index of the first threshold above the experience, which makes sense only while
// thresholds rise. With 100, 300 and 600, an experience of 99 gives level 0, exactly 100 gives 1,
// and 600 gives 3. That last result equals the number of thresholds, so GetLevelExperience has no
// entry for it.
int64_t GameLib::GetLevelOfExperience(int64_t experience) const
{
    return std::ranges::find_if(m_levels, [=](int64_t needed) { return needed > experience; }) - m_levels.begin();
}

int64_t GameLib::GetLevelExperience(int64_t id) const
{
    // The sign is tested first, because a negative id cast to size_t would turn into a huge index.
    // A bad id is reported and gives 0.
    return QX_ASSERT(id >= 0 && m_levels.size() > size_t(id), "No such level") ? m_levels[size_t(id)] : 0;
}

const Protection& GameLib::GetProtection(int32_t id) const
{
    // Static, so that the reference returned for an unknown id outlives the call.
    static const Protection c_none;
    const auto it = std::find_if(m_protection.begin(), m_protection.end(),
                                 [id](const Protection& protection) { return protection.id == id; });
    return QX_ASSERT(it != m_protection.end(), "Protection id %d not found", id) ? *it : c_none;
}

const Mission* GameLib::GetMission(const std::string& id) const
{
    // A visible mission wins when both maps hold the id.
    const Mission* visible = utils::Find(m_missions, id);
    return visible ? visible : utils::Find(m_hiddenMissions, id);
}

const ChestInfo* GameLib::GetChestInfo(int32_t id) const
{
    return utils::Find(m_chests, id);
}

const std::string* GameLib::GetGoogleId(const std::string& name) const
{
    return utils::Find(m_googleIds, name);
}
