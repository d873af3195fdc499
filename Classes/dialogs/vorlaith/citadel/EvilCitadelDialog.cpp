/*
 * Fills a window with the row of those who fight the next battle and a countdown that decides
 * which of its two halves is shown. The row keeps no list of its own: the table callbacks read the
 * mission's army and the heroes afresh, and an index runs through the soldiers first, then the
 * heroes in the order of their container, then empty places. OnLoaded sets the texts and starts
 * the timer, while OnAdded makes the table, which a signal from the heroes reloads.
 */
#include "dialogs/vorlaith/citadel/EvilCitadelDialog.h"

#include "common/ccb/Layout.h"
#include "common/engine_extras/TileSprite.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/attack/PvpDialogItem.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/CitadelLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"
#include "utils/TimeFormat.h"

using engine::Size;
using engine::TableView;

CCB_CLASS(EvilCitadelDialog);

namespace
{
constexpr const char* c_timer = "timer";
constexpr float c_place = 80; // layout units, as the next two
constexpr float c_placeOfInjured = 220;
constexpr float c_rowHeight = 90;

const HeroManager::Heroes& GetHeroes()
{
    return Heroes().GetHeroes();
}

bool IsInjured(const HeroInfo& hero)
{
    return gc()->GetTimeLeft(hero.availableTimestamp) >= 1;
}

/// Covers a node with a picture that is repeated from left to right.
void FillWithTiledSprite(engine::Node* node, const char* picture)
{
    // A null node gives null tiles as well, so one check covers both.
    TileSprite* tiles = node ? TileSprite::CreateWithName(picture) : nullptr;
    if (!tiles)
        return;
    const Size area = node->contentSize();
    // The picture is fitted by height, and the width is divided by the scale that setScale applies
    // again: an area of 300 by 50 with a picture 100 high gives scale 0.5 and a preferred width of
    // 600, drawn as 300.
    const float scale = area.height / tiles->contentSize().height;
    tiles->SetPreferredSize({area.width / scale, tiles->contentSize().height});
    tiles->setScale(scale);
    Layout::AddAndCenterInParent(node, tiles);
}
} // namespace

// The row

float EvilCitadelDialogDataSource::GetPeopleWidth() const
{
    float width = c_place * float(Citadel().GetNextBattleMission().army.size());
    for (const auto& [id, hero] : GetHeroes())
        width += IsInjured(hero) ? c_placeOfInjured : c_place;
    return width * utils::GetResolutionScale();
}

bool EvilCitadelDialogDataSource::IsScrollEnabled(TableView* table) const
{
    // Empty places do not count here, so a row padded past the edge of the view still does not
    // scroll.
    return GetPeopleWidth() > table->viewSize().width;
}

int EvilCitadelDialogDataSource::numberOfCellsInTableView(TableView* table)
{
    const int people = int(Citadel().GetNextBattleMission().army.size() + GetHeroes().size());
    const int places = int(table->viewSize().width / (c_place * utils::GetResolutionScale()) + 1);
    // At resolution scale 1 a view 500 wide gives int(6.25 + 1) = 7 places, the last one cut by
    // the edge so that no gap is left. Padding also needs the people to be narrower than the view:
    // two soldiers and two injured heroes take 600, so the count stays 4.
    return people < places && GetPeopleWidth() < table->viewSize().width ? places : people;
}

Size EvilCitadelDialogDataSource::tableCellSizeForIndex(TableView*, int index)
{
    // Negative for a soldier, past the last hero for an empty place. Both range checks must stand
    // before std::next, which may not step beyond the end.
    const int hero = index - int(Citadel().GetNextBattleMission().army.size());
    const bool isWide =
        hero >= 0 && hero < int(GetHeroes().size()) && IsInjured(std::next(GetHeroes().begin(), hero)->second);
    return Size(isWide ? c_placeOfInjured : c_place, c_rowHeight) * utils::GetResolutionScale();
}

engine::TableCell* EvilCitadelDialogDataSource::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = ScrollItemCell<PvpDialogItem>::Take(table, "pvp_dialog_item.ccbi");
    if (!cell)
        return nullptr;
    PvpDialogItem& item = *cell->GetItem();
    item.Reset();
    const auto& army = Citadel().GetNextBattleMission().army;
    const int hero = index - int(army.size());
    if (hero < 0)
        item.SetData(army[index].id, army[index].amount);
    else if (hero < int(GetHeroes().size()))
        item.SetHeroData(&std::next(GetHeroes().begin(), hero)->second);
    else
        item.SetEmpty();
    return cell;
}

// The window

EvilCitadelDialog* EvilCitadelDialog::ShowDialog()
{
    if (auto* open = dynamic_cast<EvilCitadelDialog*>(Dialogs().GetCurrentDialog()))
        return open;
    return Dialogs().PushDialog(Dialogs().Create<EvilCitadelDialog>("evil_citadel_dialog.ccbi"));
}

void EvilCitadelDialog::OnLoaded()
{
    Reparent(m_nodeForPrice, m_buttonPay);
    Reparent(m_labelToBattlePay, m_buttonPay);
    UpdateLabel(m_labelTitle, tr("T_DEFEAT_CITADEL"));
    UpdateLabel(m_labelToBattle, tr("T_TO_BATTLE"));
    UpdateLabel(m_labelToBattlePay, tr("T_TO_BATTLE"));
    UpdateLabel(m_labelArmy, tr("T_HEROES_AND_HIRED_ARMY"));
    UpdateLabel(m_labelReward, tr("T_GET_RUNES_AND_OPEN_PORTAL"));
    UpdateLabel(m_labelNotAvailable, tr("T_CITADEL_NEXT_BATTLE"));
    UpdateLabel(m_labelInfo, tr("T_CITADEL_ARTEFACT"));
    FillWithTiledSprite(m_nodeBotTexture.GetNode(), "red_leather_back_new.png");
    FillWithTiledSprite(m_nodeTopTexture.GetNode(), "red_fabric_new.png");
    FillWithTiledSprite(m_nodeForTable.GetNode(), "your_army_back_2_new.png");
    m_labelArmy->setZ(m_labelArmy->z() + 1);
    m_nodeTableRoot->setZ(m_labelArmy->z());

    schedule([this](float) { Citadel().IsCitadelClosed() ? Close() : TimerUpdate(); }, c_timer, 1);
    // Shows the right half without waiting for the first tick, and gives the timer label the text
    // whose width is needed below.
    TimerUpdate();
    const engine::Node* row = m_nodeLabelCenter->parent();
    // Centres text and timer as a pair if the text ends at this node and the timer starts there:
    // with a row of 400, a text of 200 and a timer of 100 the node goes to 250, and the pair runs
    // from 50 to 350.
    m_nodeLabelCenter->setPositionX(((row ? row->contentSize().width : 0) + m_labelNotAvailable->contentSize().width -
                                     m_labelTimer->contentSize().width) /
                                    2);
}

void EvilCitadelDialog::TimerUpdate()
{
    // A time that has passed becomes 0, so exactly one of the two nodes is visible.
    const int64_t timeLeft = std::max<int64_t>(gc()->GetTimeLeft(Citadel().GetNextBattleTime()), 0);
    m_nodeToBattle->setVisible(timeLeft == 0);
    m_nodeClosed->setVisible(timeLeft > 0);
    UpdateLabel(m_labelTimer, utils::timeFormat::formatTimeHMS(timeLeft));
    if (std::exchange(m_cost, Citadel().GetNextBattleCost()) == m_cost)
        return;
    const ResourceMap cost{{c_resourceStarMoney, m_cost}};
    CostGuiHelper{.m_node = m_nodeForPrice.GetNode(), .m_cost = &cost, .m_formatter = FormatGrouped}
        .CreateAndLayoutCostData();
    CentreRow(m_labelToBattlePay.GetNode(), m_nodeForPrice.GetNode(), 12);
}

void EvilCitadelDialog::OnAdded()
{
    // Keeps the first table and its connection if the window is added again.
    if (m_tableView)
        return;
    m_tableView = TableView::create(&m_dataSource, m_nodeForTable->contentSize());
    m_tableView->setDirection(engine::ScrollView::Direction::Horizontal);
    m_nodeTableRoot->addChild(m_tableView);
    m_tableView->setScrollingEnabled(m_dataSource.IsScrollEnabled(m_tableView));
    m_tableView->reload();
    m_heroConnection = Heroes().GetNotifySignal().Connect([this] { m_tableView->reload(); });
}

// The waiting window comes up with the request.

void EvilCitadelDialog::OnStart()
{
    Citadel().StartNextBattle(false);
}

void EvilCitadelDialog::OnBuy()
{
    Citadel().StartNextBattle(true);
}
