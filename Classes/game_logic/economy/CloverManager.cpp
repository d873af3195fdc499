/*
 * Keeps the player's clovers in a map by type id and answers which of them count now. The map is
 * filled from two sources: the answer to GetClovers replaces it whole, and a clover pushed by the
 * server is added or overwrites the one of its type. The design data supplies the type name and
 * the lots, joined by type id; the name is copied when a record is stored, so that data has to be
 * there before the clovers come. Whether a clover is active is worked out at each lookup.
 */
#include "game_logic/economy/CloverManager.h"

#include "common/network/PushClient.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"

using namespace JsonHelper;

namespace
{
constexpr const char* c_category = "CloverManager";
constexpr const char* c_ident = "getClovers";

CloverData ParseClover(const JsonValue& record)
{
    CloverData clover;
    ReadInt(record, "typeId", clover.typeId);
    // A record that doesn't say counts as used, so isActive stays false for it.
    if (!ReadBool(record, "used", clover.used))
        clover.used = true;
    ReadInt(record, "startTime", clover.startTime);
    ReadInt(record, "endTime", clover.endTime);
    ReadInt(record, "multiplier", clover.multiplier);

    // The look comes in two shapes: an "asset" object that holds the name along with the colours,
    // or the name as a plain string in the record itself. In both the name is under the key
    // "asset".
    const JsonValue& look = HasObject(record, "asset") ? GetObject(record, "asset") : record;
    ReadString(look, "asset", clover.asset);
    DoForObj(record, "asset", [&](const JsonValue& asset) {
        ReadString(asset, "colorBack", clover.colorBack);
        ReadString(asset, "colorText", clover.colorText);
        ReadBool(asset, "hideBest", clover.hideBest);
    });
    return clover;
}

/// Of equal multipliers the lower type id wins.
const CloverData* FindBestActive(const std::map<int, CloverData>& clovers, FunctionRef<bool(int typeId)> counts)
{
    const CloverData* best = nullptr;
    for (const auto& [typeId, clover] : clovers)
    {
        // The map runs by rising type id and the comparison is strict, which settles ties: with
        // types 3 and 7 both at x2, 3 is taken first and 7 doesn't replace it.
        if (clover.isActive() && counts(typeId) && (!best || clover.multiplier > best->multiplier))
            best = &clover;
    }
    return best;
}
} // namespace

bool CloverData::isActive() const
{
    // The start belongs to the period and the end doesn't: with no time left until endTime the
    // clover is already over.
    return !used && gc()->GetTimeLeft(startTime) <= 0 && gc()->GetTimeLeft(endTime) > 0;
}

CloverManager::CloverManager(GameProtocol* protocol, network::IPushClient* pushClient)
    : m_protocol(protocol),
      m_subscriptions(protocol)
{
    m_subscriptions.Add(c_ident, this, &CloverManager::OnGotClovers);
    m_connections.AddConnection(
        pushClient->GetSignalForIdent("clover.found").Connect([this](const JsonValue& body) { OnCloverFound(body); }));
    // The used flag comes from the server's records alone, so what a purchase did to a clover
    // shows here once the new list has arrived.
    m_connections.AddConnection(EventBus::Instance()->m_purchaseCompleted.Connect([this](auto...) {
        LoggerDoLog(ILogger::Info, c_category, "onTransaction");
        GetClovers();
    }));
}

void CloverManager::OnGotLibData(const JsonValue& root)
{
    EnumerateArr(root, "clover", [this](uint64_t, const JsonValue& value) {
        CloverInfo info;
        ReadString(value, "cloverType", info.cloverType);
        // The order of the lots matters, as GetActiveCloverForShop judges a type by the first one.
        ReadNumbers(GetObject(GetObject(value, "data"), "billing"), "ids", info.billingIds);
        m_cloverInfo[ReadInt<int>(GetValue(value, "id"))] = std::move(info);
    });
    EnumerateArr(GetObject(GetObject(root, "rule"), "periodicClover"), "clovers",
                 [this](uint64_t, const JsonValue& id) { m_periodicClovers.insert(ReadInt<int>(id)); });
}

void CloverManager::GetClovers()
{
    LoggerDoLog(ILogger::Info, c_category, "getClovers");
    if (!m_protocol->HaveIdentInBatch(c_ident)) // one answer may deliver several purchases
        m_protocol->AddRequestToBatch(c_ident, "cloverGetAll", true);
}

void CloverManager::OnGotClovers(const JsonValue& result)
{
    // Clovers that the server no longer lists must go, so nothing of the old map is kept.
    m_clovers.clear();
    EnumerateArr(result, [this](uint64_t, const JsonValue& record) {
        const CloverData& clover = Store(record);
        LoggerDoLog(ILogger::Info, c_category,
                    "got clover typeId %d typeName \"%s\" %sused start %ld end %ld x%.2f asset \"%s\"", clover.typeId,
                    clover.typeName.c_str(), clover.used ? "" : "not ", clover.startTime, clover.endTime,
                    double(clover.multiplier), clover.asset.c_str());
    });
    // Called after the last record is stored, so listeners see the whole new list.
    m_gotClovers.Call();
}

void CloverManager::OnCloverFound(const JsonValue& record)
{
    // A clover of another type is stored too, but nobody is told of it.
    const std::string& typeName = Store(record).typeName;
    for (const CloverKind kind : {CloverKind::Billing, CloverKind::NewbieBilling, CloverKind::EventBilling})
    {
        if (typeName == GetName(kind))
            return m_newClover.Call(kind);
    }
}

const CloverData& CloverManager::Store(const JsonValue& record)
{
    // Overwriting by type id is what keeps one clover for each type at most. The returned
    // reference is to the entry in the map, not to the local copy.
    CloverData clover = ParseClover(record);
    clover.typeName = GetCloverType(clover.typeId);
    return m_clovers[clover.typeId] = clover;
}

const CloverData* CloverManager::GetActiveClover() const
{
    const auto found = std::ranges::find_if(m_clovers, [](const auto& entry) { return entry.second.isActive(); });
    return found != m_clovers.end() ? &found->second : nullptr;
}

const CloverData* CloverManager::GetActiveClover(CloverKind kind) const
{
    const std::string name = GetName(kind);
    // A type that the design data lacks has an empty name, and an empty kind name would match it
    // without the first check.
    return FindBestActive(m_clovers, [&](int typeId) { return !name.empty() && GetCloverType(typeId) == name; });
}

const CloverData* CloverManager::GetActiveCloverForShop() const
{
    return FindBestActive(m_clovers, [this](int typeId) {
        const std::vector<int32_t>& lots = utils::FindOrDefault(m_cloverInfo, typeId).billingIds;
        // A type without lots, or whose first lot isn't in the billing table, is left out.
        const auto first = lots.empty() ? nullptr : BillingTable().GetLot(lots.front());
        return first && first->client != 0;
    });
}

const CloverData* CloverManager::GetCloverByTypeId(int typeId) const
{
    return utils::Find(m_clovers, typeId);
}

const CloverInfo* CloverManager::GetCloverInfo(int typeId) const
{
    return utils::Find(m_cloverInfo, typeId);
}

const std::string& CloverManager::GetCloverType(int typeId) const
{
    return utils::FindOrDefault(m_cloverInfo, typeId).cloverType;
}

bool CloverManager::IsCloverForLot(int typeId, int billingId) const
{
    return std::ranges::count(utils::FindOrDefault(m_cloverInfo, typeId).billingIds, billingId) > 0;
}

bool CloverManager::IsCloverForLot(int typeId, const std::string& storeLot) const
{
    const auto lot = BillingTable().GetLot(storeLot);
    // The store's name is turned into the numeric id that the design data uses. A name that the
    // billing table lacks belongs to no clover.
    return lot && IsCloverForLot(typeId, lot->id);
}

GAME_MANAGER(CloverManager);
GAME_SYNC(Clovers, [] { Clovers().GetClovers(); });
