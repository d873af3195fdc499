#include "dialogs/vorlaith/traps/ChargesInventoryDialog.h"

#include "common/utils/Find.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/traps/CreateChargesDialog.h"
#include "dialogs/vorlaith/widgets/EmptyList.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/village/BuildingManager.h"
#include "schemas/buildings_generated.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

#include <algorithm>
#include <numeric>

using std::to_string;

CCB_CLASS(ChargesInventoryDialog);
CCB_CLASS(ChargesStubDialog);

namespace
{
constexpr const char* c_stub = "ChargesStubDialog";

template <class T>
T* Create()
{
    const std::string& name = CCBClass<T>::Name();
    return Dialogs().CreateFromModel<T>("Dialogs/Trap/" + name + ".rsa", name);
}

void Report(const char* window, const char* action)
{
    gc()->GetStatManager()->Event(window, {{"info_action", action}});
}

/// Ten to a page, row by row.
std::vector<ChargePages::Column> ListOwned()
{
    std::vector<ChargePages::Column> columns;
    size_t place = 0;
    for (const auto& [trapType, charges] : Lib::Loc::Get<Lib::TrapLib>()->GetChargesForBuildings())
        for (const auto& charge : charges)
        {
            if (Traps().GetChargeAmount(charge->boostId) <= 0)
                continue;
            const size_t inPage = place % (2 * ChargePages::c_columnsInPage);
            const size_t column = place / (2 * ChargePages::c_columnsInPage) * ChargePages::c_columnsInPage +
                                  inPage % ChargePages::c_columnsInPage;
            columns.resize(std::max(columns.size(), column + 1));
            columns[column][inPage / ChargePages::c_columnsInPage] = charge->boostId;
            ++place;
        }
    return columns;
}
} // namespace

void ShowCharges()
{
    if (!ChargesStubDialog::ShowDialog())
        ChargesInventoryDialog::ShowDialog();
}

// The store

ChargesInventoryDialog* ChargesInventoryDialog::ShowDialog()
{
    return Dialogs().PushDialog(Create<ChargesInventoryDialog>());
}

void ChargesInventoryDialog::OnLoaded()
{
    Report("ChargesInventoryDialog", "open");
    m_fullBar = m_spriteProgress->contentSize();
    m_labelTitle->setString(tr("T_MY_CHARGES"));
    m_labelFillTitle->setString(tr("T_CHARGES_VOLUME"));
    m_labelCancel->setString(tr("T_CANCEL"));
    m_labelDismiss->setString(tr("T_DISMISS"));

    m_store = std::make_shared<const ChargeItem::Store>(
        ChargeItem::Store{[this](int id, int count) { OnItemSignal(id, count); },
                          [this](int id) { return Traps().GetChargeAmount(id) - utils::FindOrDefault(m_marked, id); }});
    m_pages.SetUp(m_tableView.GetNode(), m_button_onLeft.GetNode(), m_button_onRight.GetNode(),
                  [this](ChargeItem& card, int chargeId) {
                      card.setVisible(chargeId > 0);
                      if (chargeId > 0)
                          card.SetInventoryState(chargeId, m_store);
                  });
    UpdateAmounts();
    m_amountConnection = Traps().GetAmountChangedConnection().Connect([this] { UpdateAmounts(); });
}

void ChargesInventoryDialog::OnCloseInternal()
{
    Report("ChargesInventoryDialog", "close");
}

void ChargesInventoryDialog::UpdateAmounts()
{
    const int used = Traps().GetUsedSlots();
    const int room = Traps().GetMaxSlots();
    m_labelFillAmount->setString(to_string(used) + "/" + to_string(room));
    ShowShare(*m_spriteProgress, m_fullBar, room > 0 ? float(used) / float(room) : 1);

    for (auto& [id, count] : m_marked)
        count = std::min(count, Traps().GetChargeAmount(id));
    std::erase_if(m_marked, [](const auto& charge) { return charge.second <= 0; });
    const std::vector<ChargePages::Column> owned = ListOwned();
    m_pages.SetColumns(owned);
    ShowMarked();
    ShowWhetherEmpty(owned.empty());
}

void ChargesInventoryDialog::ShowWhetherEmpty(bool empty)
{
    if (empty && !m_emptyNote)
    {
        const auto make = [] { CreateChargesDialog::Show("ChargesInventoryDialog"); };
        m_emptyNote = EmptyList::Create({tr("T_ARSENAL_NO_CHARGES"), tr("T_BTN_NO_CHARGES"), make});
        if (!m_emptyNote)
            return;
        m_emptyNote->setScale(1 / utils::GetResolutionScale()); // this window is enlarged as a whole
        PlaceOver(*m_tableView, *m_emptyNote);
    }
    if (m_emptyNote)
        m_emptyNote->setVisible(empty);
}

/// No more than there are.
void ChargesInventoryDialog::OnItemSignal(int chargeId, int count)
{
    const int owned = Traps().GetChargeAmount(chargeId);
    if (owned <= 0)
        return;
    int& marked = m_marked[chargeId];
    marked = std::min(marked + count, owned);
    ShowMarked();
}

int ChargesInventoryDialog::CountMarked() const
{
    return std::accumulate(m_marked.begin(), m_marked.end(), 0,
                           [](int sum, const auto& charge) { return sum + charge.second; });
}

void ChargesInventoryDialog::ShowMarked()
{
    const int count = CountMarked();
    m_nodeTwoButtons->setVisible(count > 0);
    ShowButton(m_button_onDismiss, count == 0);
    m_labelDelete->setString(count > 0 ? tr("T_DESTROY_N_CHARGES", count) : tr("T_DELETE"));
}

void ChargesInventoryDialog::onLeft()
{
    utils::sound::PlayClickSound();
    m_pages.Turn(-1);
}

void ChargesInventoryDialog::onRight()
{
    utils::sound::PlayClickSound();
    m_pages.Turn(1);
}

void ChargesInventoryDialog::onDismiss()
{
    Close();
}

void ChargesInventoryDialog::onClose()
{
    Close();
}

void ChargesInventoryDialog::onCancel()
{
    Report("ChargesInventoryDialog", "cancel_delete");
    utils::sound::PlayClickSound();
    m_marked.clear();
    UpdateAmounts();
}

void ChargesInventoryDialog::onDelete()
{
    if (CountMarked() == 0)
        return;
    Report("ChargesInventoryDialog", "delete");
    Question{.title = tr("T_DESTROY_CHARGES_HEADER", CountMarked()),
             .message = tr("T_DESTROY_CHARGES_TEXT"),
             .yes = tr("T_DESTROY_N_CHARGES", CountMarked()),
             .destroys = true,
             .onYes = [this] { Traps().RequestDeleteCharges(std::exchange(m_marked, {})); },
             .host = this}
        .Ask();
}

// The notice

ChargesStubDialog* ChargesStubDialog::ShowDialog()
{
    if (!Traps().GetChargedTraps().empty() && !Traps().GetCharges().empty())
        return nullptr;
    return Dialogs().PushDialog(Create<ChargesStubDialog>());
}

void ChargesStubDialog::OnLoaded()
{
    Report(c_stub, "open");
    m_hasTraps = !Traps().GetChargedTraps().empty();
    m_labelTitle->setString(tr("T_CREATE_CHARGES"));
    m_labelNothing->setString(tr(m_hasTraps ? "T_ARSENAL_NO_CHARGES" : "T_ARSENAL_NO_TRAPS"));
    m_labelAction->setString(tr(m_hasTraps ? "T_BTN_NO_CHARGES" : "T_BTN_NO_TRAPS"));
}

void ChargesStubDialog::OnCloseInternal()
{
    Report(c_stub, "close");
}

void ChargesStubDialog::onAction()
{
    if (m_hasTraps)
    {
        CreateChargesDialog::Show(c_stub);
        return;
    }
    const std::vector<uint16_t> types = BuildingTable().BuildingTypeIdsFromClass(Lib::Buildings::Class::Trap);
    const auto allowed = std::ranges::find_if(types, [](int type) { return Buildings().CanHaveMoreBuildings(type); });
    if (allowed != types.end())
        Shop2Dialog::ShowShopFind(c_stub, *allowed);
    else
        Shop2Dialog::ShowShopAny(c_stub);
}

void ChargesStubDialog::onClose()
{
    Close();
}
