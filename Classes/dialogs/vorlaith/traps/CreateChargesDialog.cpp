#include "dialogs/vorlaith/traps/CreateChargesDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/traps/TrapManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

#include <algorithm>

using std::to_string;

CCB_CLASS(CreateChargesDialog);

namespace
{
void Report(const StatManager::Parameters& parameters)
{
    gc()->GetStatManager()->Event("CreateChargesDialog", parameters);
}

/// Two kinds of traps to a page, one below the other, each with its charges from the simplest on.
std::vector<ChargePages::Column> ListCharges()
{
    std::vector<ChargePages::Column> columns;
    size_t row = 0;
    for (const auto& [trapType, charges] : Lib::Loc::Get<Lib::TrapLib>()->GetChargesForBuildings())
    {
        const size_t page = row / 2 * ChargePages::c_columnsInPage;
        columns.resize(page + ChargePages::c_columnsInPage);
        QX_ASSERT(charges.size() <= ChargePages::c_columnsInPage, "Too many charges for trap %d", trapType);
        for (size_t i = 0; i < std::min(charges.size(), ChargePages::c_columnsInPage); ++i)
            columns[page + i][row % 2] = charges[i]->boostId;
        ++row;
    }
    return columns;
}
} // namespace

CreateChargesDialog* CreateChargesDialog::Show(const std::string& source)
{
    auto* dialog = Dialogs().CreateFromModelAtHome<CreateChargesDialog>("Dialogs/Trap/CreateChargesDialog.rsa");
    if (!Dialogs().PushDialog(dialog, DialogAction::CloseAll))
        return nullptr;
    Report({{"info_action", "open"}, {"source", source}});
    return dialog;
}

void CreateChargesDialog::OnLoaded()
{
    m_labelTitle->setString(tr("T_CREATE_CHARGES"));
    m_labelTimeLeftTitle->setString(tr("T_UNIT_QUEUE_TOTAL_TIME_LEFT"));
    m_labelAccelerate->setString(tr("T_INSTANT_COMPLETE"));
    m_labelDescription->setString(tr("T_EMPTY_CHARGES_QUEUE"));
    m_labelResourceTitle->setString(tr("T_YOUR_CATALIZATOR"));
    m_labelTrapsTitle->setString(tr("T_CHARGED_TRAPS"));
    m_pages.SetUp(m_tableViewCharges.GetNode(), m_button_OnLeft.GetNode(), m_button_OnRight.GetNode(),
                  [](ChargeItem& card, int chargeId) {
                      if (chargeId > 0)
                          card.SetCharge(chargeId);
                      else
                          card.SetEmpty();
                  });
}

void CreateChargesDialog::OnStarted()
{
    m_pages.SetColumns(ListCharges());
    m_connections.AddConnection(Traps().GetQueueChangedConnection().Connect([this] { UpdateQueue(); }));
    m_connections.AddConnection(Traps().GetQueueChargeAddedConnection().Connect([this](int) { UpdateTimer(); }));
    m_connections.AddConnection(
        Traps().GetTrapChargeChangedConnection().Connect([this](int) { UpdateChargedTraps(); }));
    m_connections.AddConnection(Traps().GetAmountChangedConnection().Connect([this] { UpdateTimer(); }));
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int) { UpdateResources(); }));
    schedule([this](float) { UpdateTimer(); }, "UpdateTime", 1);
    UpdateQueue();
    UpdateResources();
    UpdateChargedTraps();
}

void CreateChargesDialog::OnCloseInternal()
{
    Report({{"info_action", "close"}});
}

/// Shows the queue, with the first in line at the right end. A kind that stays keeps its item, and with it the finger
/// that may be on it.
void CreateChargesDialog::UpdateQueue()
{
    const auto before = std::exchange(m_queue, {});
    for (const int id : Traps().GetQueue())
    {
        const auto found = std::ranges::find(before, id, [](const auto& item) { return item->GetChargeId(); });
        engine::RefPtr<ChargeQueueItem> item =
            found != before.end() ? *found : engine::RefPtr<ChargeQueueItem>(ChargeQueueItem::CreateItem(id));
        if (!item)
            continue;
        if (!item->parent())
            m_scrollViewQueue->addChild(item.get());
        m_queue.push_back(item);
    }
    for (const auto& item : before)
        if (std::ranges::find(m_queue, item) == m_queue.end())
            item->removeFromParent();

    const engine::Size view = m_scrollViewQueue->viewSize();
    const engine::Size item = m_queue.empty() ? engine::Size::Zero : m_queue.front()->contentSize();
    const float total = std::max(item.width * float(m_queue.size()), view.width);
    const float fromHead = std::max(m_scrollViewQueue->contentOffset().x - m_scrollViewQueue->minOffset().x, 0.0f);
    m_scrollViewQueue->setContentSize({total, view.height});
    m_scrollViewQueue->setScrollingEnabled(total > view.width);
    m_scrollViewQueue->setContentOffset({std::min(view.width - total + fromHead, 0.0f), 0});
    for (size_t i = 0; i < m_queue.size(); ++i)
        m_queue[i]->setPosition(total - item.width * (float(i) + 0.5f), item.height / 2);
    UpdateTimer();
}

void CreateChargesDialog::UpdateTimer()
{
    const bool isEmpty = Traps().IsQueueEmpty();
    m_labelQueue->setString(
        tr("T_CHARGES_QUEUE_CAP", Traps().GetUsedSlots() + Traps().GetSlotsInQueue(), Traps().GetMaxSlots()));
    m_labelDescription->setVisible(isEmpty);
    m_nodeBuyout->setVisible(!isEmpty);
    for (const auto& item : m_queue)
        item->Update();
    if (isEmpty)
        return;
    m_labelTimeLeftValue->setString(utils::timeFormat::formatTime(gc()->GetTimeLeft(Traps().GetFullTimestamp())));
    m_labelAccelerateCost->setString(FormatGrouped(Traps().GetQueueBuyOutCost()));
    CentreRow(m_spriteRuby.GetNode(), m_labelAccelerateCost.GetNode());
}

void CreateChargesDialog::UpdateResources()
{
    m_labelResourceValue->setString(FormatGrouped(Resources().GetResource(c_resourceCatalyst)));
}

void CreateChargesDialog::UpdateChargedTraps()
{
    m_labelTrapsValue->setString(to_string(Traps().GetChargedTrapsAmount()) + "/" +
                                 to_string(Traps().GetChargedTraps().size()));
}

void CreateChargesDialog::OnLeft()
{
    utils::sound::PlayClickSound();
    m_pages.Turn(-1);
}

void CreateChargesDialog::OnRight()
{
    utils::sound::PlayClickSound();
    m_pages.Turn(1);
}

void CreateChargesDialog::OnAccelerate()
{
    utils::sound::PlayClickSound();
    if (Shop().CheckStarmoney(Traps().GetQueueBuyOutCost(),
                              WantedContentPacker::Create(WantedActionType::CreateCharge)))
        Traps().BuyoutQueue();
}
