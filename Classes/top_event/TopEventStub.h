#pragma once

#include "top_event/TopEventTournament.h"

/// Stands in for the tournament while the player can't take part in it: its rules, and what the places win. A tap at
/// one shows the ornaments.
class TopEventStub final : public TopEventTournamentBase
{
public:
    /// Null, and nothing shown, away from home and while it is open.
    static TopEventStub* Show();

private:
    void OnLoaded() override;
    void OnAdded() override { ShowHeader(); }
    void OnRemoved() override { StopTimers(); }
    void ShowPlaces();

    CCB_MEMBER(engine::Node, m_node1);
    CCB_MEMBER(engine::Node, m_node2);
    CCB_MEMBER(engine::Node, m_node3);
    CCB_MEMBER(engine::Node, m_node4);
    CCB_MEMBER(engine::Label, m_labelPlaces1);
    CCB_MEMBER(engine::Label, m_labelPlaces2);
    CCB_MEMBER(engine::Label, m_labelPlaces3);
    CCB_MEMBER(engine::Label, m_labelPlaces4);
    CCB_MEMBER(engine::Label, m_labelX1);
    CCB_MEMBER(engine::Label, m_labelX2);
    CCB_MEMBER(engine::Label, m_labelX3);
    CCB_MEMBER(engine::Label, m_labelX4);
    CCB_MEMBER(engine::Node, m_nodeLootbox);

    CarouselHelper m_carousel;
};
