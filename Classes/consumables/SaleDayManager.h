#pragma once

#include "game_logic/gamelib/GameLibListener.h"

#include <string>

struct BuilderSalePromoEventData;
struct EventScheduleInfo;

/// Sales of one more builder: that of the second builder, which the server starts, and that of a promo event, which
/// runs from when the player first sees it. None runs until the player's settings have come.
class SaleDayManager final : private GameLibListener
{
public:
    enum class SaleState
    {
        Active,
        Available,
        Cooldown
    };

    SaleDayManager();

    /// Signals when a sale runs.
    void UpdateState();
    /// The state of a sale of the second builder that began at this server time.
    SaleState GetSaleState(int64_t saleStart) const;
    /// The first running event that is for this player, or null.
    const EventScheduleInfo* GetActiveBuilderSaleInfo() const;
    /// The terms of the event that GetActiveBuilderSaleInfo gives, or null.
    const BuilderSalePromoEventData* GetActiveBuilderSaleData() const;
    /// Whether the sale of a promo event runs. Starts that of an event which is new to the player.
    bool IsBuilderPromoActive();
    /// Whether a sale runs: that of the second builder or that of a promo event.
    bool IsBuilderSaleActive();
    /// Seconds left; 0 or less when it is over.
    int64_t GetBuilderSaleTime() const;

    /// Fired when a sale may have begun or changed.
    Connectable<>& GetSaleStartSignal() { return m_saleStart; }

private:
    void OnGotLibData(const JsonValue& root) override;
    void OnGotSettings();
    int64_t GetPromoTimeLeft() const;

    int64_t m_duration = 0; // seconds, like the next
    int64_t m_cooldown = 0;
    bool m_settingsReceived = false;
    int64_t m_secondBuilderStart = 0; // server time, like the next
    int64_t m_promoStart = 0;
    std::string m_promoIdent;
    SafeSignal<> m_saleStart;
    ConnectionContainer m_connections;
};
