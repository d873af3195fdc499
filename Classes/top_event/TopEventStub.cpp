/*
 * Fills the window that shows what the tournament's places win. OnLoaded sets the title, the
 * lootbox button and the rows, then fills the carousel that the rows open. ShowPlaces walks the
 * reward bands from place 1 and gives each its own row, up to four. The title and the time are
 * kept up to date by the base class between OnAdded and OnRemoved.
 */
#include "top_event/TopEventStub.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/player/PromoEvents.h"
#include "schemas/topEvent_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"

using std::to_string;

CCB_CLASS(TopEventStub);

TopEventStub* TopEventStub::Show()
{
    return Dialogs().PushDialog(
        Dialogs().CreateFromModelAtHome<TopEventStub>(TopEventModel("TopEventStub"), "TopEventTournament"));
}

void TopEventStub::OnLoaded()
{
    SetupFirst(true);
    SetTournamentLootbox(m_nodeLootbox.GetNode());
    // Hands the visible rows to the carousel, so it comes before the listeners are added.
    ShowPlaces();
    FillTournamentCarousel(m_carousel);
    m_carousel.AddListeners(false);
}

/// Bands of places, from the first one on, as long as they win ornaments.
void TopEventStub::ShowPlaces()
{
    struct Row
    {
        engine::Node* node;
        engine::Label* places;
        engine::Label* amount;
    };
    const Row rows[] = {{m_node1.GetNode(), m_labelPlaces1.GetNode(), m_labelX1.GetNode()},
                        {m_node2.GetNode(), m_labelPlaces2.GetNode(), m_labelX2.GetNode()},
                        {m_node3.GetNode(), m_labelPlaces3.GetNode(), m_labelX3.GetNode()},
                        {m_node4.GetNode(), m_labelPlaces4.GetNode(), m_labelX4.GetNode()}};
    const TopEventManager& event = TopEvent();
    const EventScheduleInfo* run = event.GetPromoInfo(false);
    // The first place of the band to show next. With bands ending at 1, 3 and 10, the rows read
    // "1", "2 - 3" and "4 - 10", and the fourth is hidden if place 11 wins no ornaments.
    int first = 1;
    for (const Row& row : rows)
    {
        const int64_t amount = run ? CountTournamentOrnaments(run->eventId, first) : 0;
        row.node->setVisible(amount > 0);
        // The place doesn't move on here, so all later rows ask for the same one and are hidden
        // too. Without a run this hides every row.
        if (amount == 0)
            continue;
        // An amount other than 0 can only come from a band, so there is one to read the last place
        // from.
        const int last = event.GetContestReward(run->eventId, first)->lastPlace();
        row.places->setString(first < last ? to_string(first) + " - " + to_string(last) : to_string(first));
        row.amount->setString("x" + to_string(amount));
        m_carousel.AddNode(row.node);
        first = last + 1;
    }
}
