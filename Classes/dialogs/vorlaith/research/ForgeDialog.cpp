/*
 * Shows everything a building can research in a scrolling strip, with the running research beside
 * it. ShowDialog widens the layout, binds the building and then pushes the window. From then on
 * signals from the research manager, and new game info, lead to Update, which rebuilds the data
 * source before reloading the strip. The building is kept by id and looked up at each update.
 */
#include "dialogs/vorlaith/research/ForgeDialog.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/research/ResearchProgressNode.h"
#include "dialogs/vorlaith/widgets/Strips.h"
#include "engine/input/Touch.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/GameBuilding.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;

CCB_CLASS(ForgeDialog);

ForgeDialog* ForgeDialog::ShowDialog(const GameBuilding* building)
{
    auto* dialog =
        building ? Dialogs().CreateFromModelAtHome<ForgeDialog>("Dialogs/ForgeDialog/ForgeDialog.rsa") : nullptr;
    if (!dialog)
        return nullptr;
    // Comes before SetBuilding because the column width is worked out from the table, whose view
    // size changes here.
    dialog->FitToScreen();
    dialog->SetBuilding(*building);
    gc()->GetStatManager()->Event("ForgeDialog", {{"action", "open"}});
    return Dialogs().PushDialog(dialog, DialogAction::CloseAll);
}

void ForgeDialog::FitToScreen()
{
    const army_gui::Widening widening = army_gui::WidenToScreen(*this);
    m_isWide = widening.isWide;
    for (const auto* panel : {&m_spriteBgBrown, &m_spriteBgOhra, &m_spriteScrollBg})
        (*panel)->setPreferredSize(widening.Grown((*panel)->contentSize()));
    m_tableView->setViewSize(widening.Grown(m_tableView->viewSize()));
    // The factors are shares of the added width: parts at the right edge move by all of it,
    // centred ones by half. For 200 more, that is 200 and 100.
    widening.Move(1, m_spriteScrollShadeRight, m_spriteArrowRight, m_button_OnClose);
    widening.Move(0.5f, m_labelTitle, m_labelSelect, m_nodeForProgress);
}

void ForgeDialog::AddTouchDelegate()
{
    AddCloseDelegate([this](const Touch* touch) {
        // In the wide layout a touch passes when it lies within the table's width, ends included;
        // its height does not matter. At a view width of 900, an x of 950 fails. In the narrow
        // layout the test passes anywhere.
        const float x = m_tableView->toNode(touch->location()).x;
        return !m_isWide || (x >= 0 && x <= m_tableView->viewSize().width);
    });
}

void ForgeDialog::SetBuilding(const GameBuilding& building)
{
    m_buildingId = building.GetServerId();
    m_buildingConnection = CloseWhenOutdated(*this, building);
    UpdateLabel(m_labelTitle, WithLevel(TextFor("T_BUILDING_", building.GetTypeId()), building.GetLevel()),
                c_objectTitleConfig);
    m_tableView->setDirection(ScrollView::Direction::Horizontal);
    m_tableView->setSource(&m_dataSource);
    m_tableView->setTableDelegate(this);
    // Created before the first Update, which refreshes it too. The window works without it, so
    // later uses check for null.
    if ((m_progressNode = Dialogs().Create<ResearchProgressNode>("research_progress_node.ccbi")))
    {
        // Undoes the window's own scale: at 0.5 the node gets 2.
        m_progressNode->setScale(1 / scaleX()); // it is made in pixels
        m_progressNode->SetBuilding(m_buildingId, this);
        m_nodeForProgress->addChild(m_progressNode);
    }
    Update();

    m_connections.AddConnection(Sl::Get<ResearchManager>()->GetUpdateSignal().Connect([this] { Update(); }));
    m_connections.AddConnection(gc()->GetGotGameInfoSignal().Connect([this] { Update(); }));
    m_connections.AddConnection(Shop().GetBpBoostMismatchConnection().Connect([this] { Close(); }));
}

void ForgeDialog::Update()
{
    const GameBuilding* building = FindHomeBuilding(m_buildingId);
    if (!building)
        return;
    m_dataSource.Update(*building);
    ReloadStrip(*m_tableView);
    // Blank places count as finished, or an odd number of units would keep the list from ever
    // being complete. An empty list is complete as well.
    const bool isComplete = std::ranges::all_of(m_dataSource.GetData(), [](const ForgeDataSource::Data& data) {
        return data.subject.id == 0 || data.subject.IsAtMaxLevel();
    });
    m_labelSelect->setString(tr(isComplete ? "T_RESEARCH_NOTHING_LEFT" : "T_SELECT_TO_UPGRADE"));
    // A running research hides the invitation to choose, whichever of the two texts it holds.
    m_labelSelect->setVisible(!FindRunningResearch(m_buildingId));
    if (m_progressNode)
        m_progressNode->Update();
}

void ForgeDialog::scrollViewDidScroll(ScrollView*)
{
    // The table may be null here, as cellSizeForTable does not use it.
    const float width = m_dataSource.cellSizeForTable(nullptr).width;
    army_gui::ShowScrollHint(*m_spriteScrollShadeLeft, *m_spriteArrowLeft, HiddenAtLeft(*m_tableView), width);
    army_gui::ShowScrollHint(*m_spriteScrollShadeRight, *m_spriteArrowRight, HiddenAtRight(*m_tableView), width);
}
