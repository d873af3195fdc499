#include "game_logic/perks/PerksLib.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/perks/GuiAction.h"
#include "network/CredentialsManager.h"
#include "utils/NumberFormat.h"

#include <cctype>
#include <cmath>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace Lib
{
namespace
{
constexpr float c_perMille = 1000;

PerkPopupConfig ReadConfig(const JsonValue& rule, std::string_view name)
{
    using Direction = PerkPopupConfig::Direction;
    PerkPopupConfig config;
    JsonHelper::DoForVal(rule, name, [&](const JsonValue& value) {
        std::string direction;
        JsonHelper::ReadString(value, "direction", direction);
        config.direction = direction == "x" ? Direction::X : direction == "y" ? Direction::Y : Direction::None;
        ReadInt(value, "posX", config.posX);
        ReadInt(value, "posY", config.posY);
        JsonHelper::ReadBool(value, "percentX", config.percentX);
    });
    return config;
}
} // namespace

void PerksLib::LoadFromJson(const JsonValue& root)
{
    *this = {};
    JsonHelper::EnumerateArr(root, "perk", [this](uint64_t, const JsonValue& value) { ReadPerk(value); });
    ReadTemplates(root);
    JsonHelper::EnumerateArr(root, "perkTask", [this](uint64_t, const JsonValue& value) { ReadTask(value); });
    ReadRules(GetValue(root, "rule"));
}

void PerksLib::ReadPerk(const JsonValue& value)
{
    using Type = PerkDescription::PerkType;
    static const std::map<std::string, Type> c_types{{"attacker", Type::Attacker},
                                                     {"citadel", Type::Citadel},
                                                     {"defender", Type::Defender},
                                                     {"starmoney", Type::Starmoney}};
    const int id = ReadInt<int>(GetValue(value, "id"));
    if (id < 1)
        return;

    PerkDescription& perk = m_perks[id];
    if (const int tab = ReadInt<int>(GetValue(value, "tab")); tab >= 1)
        perk.tab = tab;
    perk.midPower = int32_t(ReadInt<float>(GetValue(value, "midPower")) * c_perMille);
    perk.highPower = int32_t(ReadInt<float>(GetValue(value, "highPower")) * c_perMille);
    ReadInt(value, "order", perk.order);
    std::string typeName;
    JsonHelper::ReadString(value, "perkType", typeName);
    if (const Type* type = utils::Find(c_types, typeName))
        perk.perkType = *type;
}

void PerksLib::ReadTemplates(const JsonValue& root)
{
    const ActionFabricPerks fabric;
    JsonHelper::EnumerateArr(root, "perkTaskTemplate", [&](uint64_t, const JsonValue& value) {
        const int id = ReadInt<int>(GetValue(value, "id"));
        if (id < 1)
            return;
        PerkTaskTemplate& taskTemplate = m_templates[id];
        taskTemplate.special = ReadInt<int>(GetValue(value, "special")) == 1;
        taskTemplate.clientFarm = ReadInt<int>(GetValue(value, "clientFarm")) == 1;
        taskTemplate.filter.LoadFromJson(value);
        taskTemplate.follow = GuiAction::LoadFromJson(value, "follow", &fabric);
        ReadInt(value, "asset", taskTemplate.asset);
    });
}

void PerksLib::ReadTask(const JsonValue& value)
{
    int id = 0;
    PerkTask task;
    if (!ReadInt(value, "id", id) || !ReadInt(value, "templateId", task.templateId) ||
        !QX_ASSERT(m_templates.contains(task.templateId), "perkTask: templateId not found"))
        return;

    // A task strengthens one perk: that of its first boost.
    JsonHelper::EnumerateArr(value, "boosts", [&](uint64_t, const JsonValue& boostId) {
        const Boost* boost = BoostTable().GetBoost(ReadInt<int>(boostId));
        if (!boost || !m_perks.contains(boost->perkType) || (task.perk && task.perk != boost->perkType))
            return;
        task.perk = boost->perkType;
        task.boosts.push_back(boost->id);
        AddPerkValue(task.perkValue, boost->modifierValue);
    });
    ReadInt(value, "progress", task.progress);
    ReadInt(value, "power", task.power);
    ReadInt(value, "value", task.value);
    task.requirements.FromJson(value, "requirements");

    // A repeated id isn't counted: the player could never finish them all.
    const PerkDescription* perk = GetPerkDescription(task.perk);
    if (m_tasks.emplace(id, std::move(task)).second && perk)
        ++m_taskCounts[perk->tab];
}

void PerksLib::ReadRules(const JsonValue& rule)
{
    std::vector<int> levels{100};
    JsonHelper::ReadNumbers(rule, "perksPopupLevels", levels);
    m_popupLevels = {levels.begin(), levels.end()};
    if (int milliseconds = 0; ReadInt(rule, "perksPopupTimeout", milliseconds))
        m_popupTimeout = float(milliseconds) / 1000;
    ReadInt(rule, "perksMinCastle", m_minCastle);
    ReadInt(rule, "perksMinCastleWelcome", m_minCastleWelcome);
    ReadInt(rule, "perksPopupCap", m_popupCap);
    m_popupConfig = ReadConfig(rule, "perksPopupConfig");
    m_popupConfigEven = ReadConfig(rule, "perksPopupConfigEven");
}

const PerkTask* PerksLib::GetPerkTask(int id) const
{
    return utils::Find(m_tasks, id);
}

const PerkTaskTemplate* PerksLib::GetPerkTaskTemplate(int id) const
{
    return utils::Find(m_templates, id);
}

const PerkDescription* PerksLib::GetPerkDescription(int id) const
{
    return utils::Find(m_perks, id);
}

int PerksLib::GetPerkTaskCount() const
{
    int sum = 0;
    for (const auto& [tab, count] : m_taskCounts)
        sum += count;
    return sum;
}

int PerksLib::GetPerkTaskCount(int tab) const
{
    return utils::FindOrDefault(m_taskCounts, tab);
}

int64_t PerksLib::GetPopupNextProgress(int64_t progress, int64_t target) const
{
    for (const int level : m_popupLevels)
    {
        if (const int64_t threshold = level * target / 100; threshold > std::min(progress, target))
            return threshold;
    }
    return target + 1;
}

const PerkPopupConfig& PerksLib::GetPopupConfig() const
{
    const std::string& userId = CredentialsManager::Instance()->GetUserId();
    if (m_popupConfigEven.direction == PerkPopupConfig::Direction::NotConfigured || userId.empty())
        return m_popupConfig;
    const unsigned char last = userId.back();
    return std::isdigit(last) && (last - '0') % 2 ? m_popupConfig : m_popupConfigEven;
}

void PerksLib::AddPerkValue(int32_t& value, float multiplier)
{
    value += int32_t(std::lround((multiplier - 1) * c_perMille));
}

std::string PerksLib::GetPerkPercent(int32_t value)
{
    return (value >= 0 ? "+" : "") + FormatDecimal(double(value) / 10) + "%";
}
} // namespace Lib
