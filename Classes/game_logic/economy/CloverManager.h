#pragma once

#include "common/utils/MasterSLocator.h"
#include "game_logic/economy/CloverKind.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "network/Subscriptions.h"

#include <map>
#include <set>

class GameProtocol;

namespace network
{
class IPushClient;
}

/// A bonus that multiplies what some lots of the store bring, for a while and once.
struct CloverData
{
    int32_t typeId = 0;
    std::string typeName; // empty when the design data lacks the type
    bool used = true;
    int64_t startTime = 0; // server time, like the next
    int64_t endTime = 0;
    float multiplier = 0;
    std::string asset;
    std::string colorBack;
    std::string colorText;
    bool hideBest = false;

    bool isActive() const;
};

/// A type of clovers in the design data.
struct CloverInfo
{
    std::string cloverType;
    std::vector<int32_t> billingIds; // the lots that it multiplies
};

/// The player's clovers, at most one of each type. Pointers are null for "none" and valid until the next list comes.
class CloverManager final : private GameLibListener
{
public:
    CloverManager(GameProtocol* protocol, network::IPushClient* pushClient);

    /// Asks for the list.
    void GetClovers();

    /// The first by type id.
    const CloverData* GetActiveClover() const;
    /// The one with the highest multiplier.
    const CloverData* GetActiveClover(CloverKind kind) const;
    /// The active clover with the highest multiplier, of those whose first lot the premium shop shows.
    const CloverData* GetActiveCloverForShop() const;
    const CloverData* GetCloverByTypeId(int typeId) const;

    const std::map<int, CloverInfo>& GetCloverInfo() const { return m_cloverInfo; }
    const CloverInfo* GetCloverInfo(int typeId) const;
    /// Empty for an unknown type.
    const std::string& GetCloverType(int typeId) const;
    bool IsCloverForLot(int typeId, int billingId) const;
    bool IsCloverForLot(int typeId, const std::string& storeLot) const;
    /// Whether the type comes again and again.
    bool IsPseudoNewbie(int typeId) const { return m_periodicClovers.contains(typeId); }

    /// The server has pushed a clover of this kind.
    Connectable<CloverKind>& GetNewCloverSignal() { return m_newClover; }
    Connectable<>& GetGotCloversSignal() { return m_gotClovers; }

private:
    void OnGotLibData(const JsonValue& root) override;
    void OnGotClovers(const JsonValue& result);
    void OnCloverFound(const JsonValue& record);
    const CloverData& Store(const JsonValue& record);

    GameProtocol* m_protocol;
    std::map<int, CloverData> m_clovers; // by type id, like the next
    std::map<int, CloverInfo> m_cloverInfo;
    std::set<int> m_periodicClovers;

    Signal<CloverKind> m_newClover;
    Signal<> m_gotClovers;
    ConnectionContainer m_connections;
    Subscriptions m_subscriptions;
};

inline CloverManager& Clovers()
{
    return *Sl::Get<CloverManager>();
}
