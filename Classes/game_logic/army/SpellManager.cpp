#include "game_logic/army/SpellManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Saturate.h"
#include "engine/files/Files.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/player/GameInfo.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/spells_generated.h"

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace
{
int ChoosePictureSpell(int spellId)
{
    const Lib::Spell::Type* type = SpellTable().GetSpellType(spellId);
    if (!type || type->prototypeId() == 0 || !type->name())
        return spellId;
    return engine::files::exists(type->name()->str() + "_128x128.png") ? spellId : type->prototypeId();
}
} // namespace

SpellManager::SpellManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    m_subscriptions.Add("spellList", this, &SpellManager::OnSpellList);
    m_subscriptions.Add("spellUpgrade", this, &SpellManager::OnUpgraded);
}

void SpellManager::GetAvailableSpells()
{
    m_protocol->AddRequestToBatch("spellList", "spellList", false);
}

void SpellManager::OnSpellList(const JsonValue& answer)
{
    m_spells.clear();
    JsonHelper::EnumerateArr(answer, "spell", [this](uint64_t, const JsonValue& value) {
        const int id = ReadInt<int>(GetValue(value, "id"));
        const int level = ReadInt<int>(GetValue(value, "level"));
        QX_ASSERT(level > 0 && SpellTable().GetSpellLevel(id, level), "Wrong spell id %d level %d", id, level);
        m_spells[id] = {level, ReadInt<int>(GetValue(value, "amount")), ReadInt<int>(GetValue(value, "paidAmount"))};
    });
    m_notifySignal.Call();
    m_updateSignal.Call();
}

void SpellManager::Upgrade(int spellId, int buildingId)
{
    ++m_spells[spellId].level;
    m_protocol->AddRequestToBatch(Args{{"spellId", spellId}, {"buildingId", buildingId}}, "spellUpgrade",
                                  "spellUpgrade", false);
    m_protocol->AddStateRequest();
}

void SpellManager::OnUpgraded(const JsonValue& answer)
{
    if (JsonHelper::ReadBool(GetValue(answer, "result")))
        GetAvailableSpells();
    else
        m_protocol->ReportRefusal();
    m_updateSignal.Call();
}

void SpellManager::AddSpell(int spellId, int count, bool silent)
{
    auto& amount = m_spells.try_emplace(spellId, SpellData{.level = 1}).first->second.amount;
    amount = utils::SaturatedSum(amount, count);
    if (!silent)
        m_notifySignal.Call();
}

void SpellManager::UpdateSpellLevels(const JsonValue& researches)
{
    JsonHelper::EnumerateArr(researches, [this](uint64_t, const JsonValue& research) {
        if (int id = 0; ReadInt(research, "spellId", id))
            UpdateSpellLevel(id, ReadInt<int>(GetValue(research, "level")));
    });
}

int SpellManager::GetSpellLevel(int spellId) const
{
    const SpellData* spell = utils::Find(m_spells, spellId);
    return spell ? spell->level : 1;
}

int SpellManager::GetMaxAvailableLevel(int spellId) const
{
    return Buildings().GetMaxAvailableSpellLevel(spellId);
}

int SpellManager::GetMaxLevel(int spellId) const
{
    const Lib::Spell::Info* info = SpellTable().GetSpellInfo(spellId);
    return info && info->levels() ? int(info->levels()->size()) : 0;
}

const Lib::Spell::Level* SpellManager::GetSpellLevelInfo(int spellId) const
{
    return SpellTable().GetSpellLevel(spellId, std::max(GetSpellLevel(spellId), 1));
}

const Lib::Spell::Level* SpellManager::GetNextLevelInfo(int spellId) const
{
    return SpellTable().GetSpellLevel(spellId, std::max(GetSpellLevel(spellId), 1) + 1);
}

ResourceMap SpellManager::GetResearchCost(int spellId) const
{
    const Lib::Spell::Level* next = GetNextLevelInfo(spellId);
    if (!QX_ASSERT(next, "No research cost for spell %i", spellId))
        return {};
    return Boosts().GetBoostedResearchCost(next->researchCost());
}

int64_t SpellManager::GetResearchTime(int spellId) const
{
    const Lib::Spell::Level* next = GetNextLevelInfo(spellId);
    return next ? Boosts().GetBoostedResearchTime(next->researchTime()) : 0;
}

int64_t SpellManager::GetCraftingTime(int spellId) const
{
    const Lib::Spell::Level* level = GetSpellLevelInfo(spellId);
    return level ? level->craftingTime() : 0;
}

int SpellManager::GetPrototypeIdIfNeeded(int spellId) const
{
    const auto [entry, isNew] = m_prototypeCache.try_emplace(spellId);
    if (isNew)
        entry->second = ChoosePictureSpell(spellId);
    return entry->second;
}

std::string SpellManager::GetPrototypeAssetIfNeeded(int spellId) const
{
    const Lib::Spell::Type* type = SpellTable().GetSpellType(GetPrototypeIdIfNeeded(spellId));
    return type && type->name() ? type->name()->str() : std::string();
}

GAME_MANAGER(SpellManager);
GAME_SYNC(Spells, [] { Spells().GetAvailableSpells(); });
GAME_STATE_PART("research", [](const JsonValue& answer) {
    Spells().UpdateSpellLevels(GetValue(answer, "research"));
    ReadResearchMap(answer, "research");
});
