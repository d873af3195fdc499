#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/files/FileHelper.h"
#include "common/utils/files/FileWrapper.h"
#include "engine/files/Files.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "utils/JsonArgs.h"

int ArtefactsManager::GetArtefactMarkerAmount() const
{
    const int64_t runes = Resources().GetResource(c_resourceRuneArtefact);
    return int(std::ranges::count_if(m_artefactsLib, [&](const auto& entry) {
        const CostPair& cost = entry.second.cost;
        return cost.HasCost() && cost.amount <= runes && !HasArtefact(entry.first);
    }));
}

/// Those whose next level the player can afford, and that have never been shown as new.
std::vector<int32_t> ArtefactsManager::GetNewRelics() const
{
    const auto* resources = Sl::Get<ResourceManager>();
    std::vector<int32_t> ids;
    for (const auto& [id, relic] : m_relicsLib)
    {
        const RelicInfo::Level* next = relic.GetLevel(GetRelicLevel(id) + 1);
        if (next && !m_seenRelics.contains(id) && resources->GetResource(c_resourceGold) >= next->researchCost.amount &&
            resources->GetResource(relic.shardResourceId) >= next->shardCost)
            ids.push_back(id);
    }
    return ids;
}

bool ArtefactsManager::IsRelicOverlay(bool toCreate) const
{
    return std::ranges::any_of(GetNewRelics(), [&](int id) { return (GetRelicLevel(id) == 0) == toCreate; });
}

void ArtefactsManager::SetArtefactPageShown()
{
    const int amount = GetArtefactMarkerAmount();
    if (std::exchange(m_lastSeenArtefactAmount, amount) != amount)
        OnMarkersChanged();
}

void ArtefactsManager::SetRelicPageShown()
{
    const std::vector<int32_t> shown = GetNewRelics();
    m_seenRelics.insert(shown.begin(), shown.end());
    if (!shown.empty())
        OnMarkersChanged();
}

/// Waits for the player's list: when the design data is loaded, nobody has logged in yet.
void ArtefactsManager::LoadMarkers()
{
    const std::string path =
        engine::files::writablePath() + "/QXMarkers/Artefact" + FileHelper::EscapeFileName(gc()->GetGameInfo().GetId());
    if (std::exchange(m_markersPath, path) == path)
        return;
    m_lastSeenArtefactAmount = 0;
    m_seenRelics.clear();
    if (!engine::files::exists(path))
        return;

    const JsonDocument saved = JsonHelper::FromString(engine::files::readText(path));
    JsonHelper::ReadInt(saved, "aAmount", m_lastSeenArtefactAmount);
    JsonHelper::EnumerateArr(
        saved, "rAmount", [this](uint64_t, const JsonValue& id) { m_seenRelics.insert(JsonHelper::ReadInt<int>(id)); });
}

void ArtefactsManager::OnMarkersChanged()
{
    JVal relics(rapidjson::kArrayType);
    for (const int32_t id : m_seenRelics)
        JsonHelperWrite::PushBack(relics, JVal(id));
    const Args saved{{"aAmount", m_lastSeenArtefactAmount}, {"rAmount", std::move(relics)}};
    if (FileWrapper file(m_markersPath); file.Open("w"))
        file.WriteString(JsonHelperWrite::AsString(saved, true));
    m_markersUpdateSignal.Call();
}
