/*
 * Runs a card that shows a trap charge to make, a charge in store, or an empty place. m_store
 * tells the first two apart, and m_chargeId is 0 for the last. While the card is held, OnPress
 * lets AppendToQueue add charges, and EndPress sends them to the server; the delete button marks
 * charges through m_store instead. Both repeat by the same timer on the card, so stopping one
 * stops the other. Signals about amounts, buildings and resources refresh the card between these
 * calls.
 */
#include "dialogs/vorlaith/traps/ChargeItem.h"

#include "common/utils/Assert.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

#include <algorithm>

using std::to_string;

CCB_CLASS(ChargeItem);

namespace
{
constexpr const char* c_repeatTimer = "UpdatePressed";
constexpr float c_repeatInterval = 0.1f;
constexpr float c_repeatDelay = 0.5f;
constexpr float c_pressedScale = 1.1f;
constexpr int c_mostDoublings = 10;

const Lib::TrapLib::Data* FindCharge(int id)
{
    // Id 0, the empty card, gives null here, so the updates that signals start leave such a card
    // alone.
    return id > 0 ? Lib::Loc::Get<Lib::TrapLib>()->GetChargeType(id) : nullptr;
}

const ResourceMap& CostOf(const Lib::TrapLib::Data& charge)
{
    return charge.GetCostForTHLevel(Buildings().GetCastleLevel());
}
} // namespace

void RepeatWhileHeld(engine::Node& node, const std::function<void(float)>& step)
{
    // The step first runs after the delay. Callers that want an effect at once also call it
    // themselves.
    node.schedule(step, c_repeatTimer, c_repeatInterval, engine::Scheduler::Forever, c_repeatDelay);
}

void StopRepeating(engine::Node& node)
{
    node.unschedule(c_repeatTimer);
}

ChargeItem* ChargeItem::CreateItem()
{
    return Dialogs().CreatePart<ChargeItem>("Dialogs/Trap/ChargeItem.rsa", "ChargeItem");
}

void ChargeItem::OnLoaded()
{
    m_card.drop = TapArea::Drop::OnLeaving;
    m_card.onPress = [this](bool pressed) { OnPress(pressed); };
    m_card.onTap = [this] {
        // In the store a tap opens the info. At the armory the touch already makes a charge, so a
        // tap does nothing more.
        if (m_store)
            OnInfo();
    };
    m_card.Listen(m_nodeCard.GetNode(), true);
    m_delete.onPress = [this](bool pressed) { OnDelete(pressed); };
    m_delete.Listen(m_nodeDelete.GetNode(), true);
}

void ChargeItem::OnStarted()
{
    m_connections.AddConnection(Traps().GetAmountChangedConnection().Connect([this] { UpdateAmount(); }));
    m_connections.AddConnection(BuildingManager::GetUpdateSignal().Connect([this] { UpdateAvailability(); }));
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int) { UpdateCost(); }));
}

// What it shows

void ChargeItem::SetCharge(int chargeId)
{
    m_store = nullptr;
    if (!QX_ASSERT(FindCharge(chargeId), "Unknown trap charge id(%d)", chargeId))
        return SetEmpty();
    Show(chargeId);
}

void ChargeItem::SetInventoryState(int chargeId, std::shared_ptr<const Store> store)
{
    m_store = std::move(store);
    Show(chargeId);
}

void ChargeItem::SetEmpty()
{
    // Comes before m_canMake is cleared, as EndPress sends the queued charges only while it is
    // set.
    EndPress();
    m_chargeId = 0;
    m_canMake = false;
    m_nodeCard->setVisible(false);
    m_spriteEmpty->setVisible(true);
}

void ChargeItem::Show(int chargeId)
{
    // Comes before the charge changes. A press still going on would otherwise continue with the
    // new charge, and m_canMake must still be that of the old one for its charges to be sent.
    EndPress();
    m_chargeId = chargeId;
    m_nodeCard->setVisible(true);
    m_spriteEmpty->setVisible(false);
    m_nodeDelete->setVisible(m_store != nullptr);
    m_nodeForImage->removeAllChildren();
    utils::image::StretchImageIntoNode(m_nodeForImage.GetNode(), "Trap/ipad_icon_charge_" + to_string(chargeId));
    UpdateAvailability();
    UpdateAmount();
}

void ChargeItem::UpdateAvailability()
{
    const Lib::TrapLib::Data* charge = FindCharge(m_chargeId);
    if (!charge)
        return;
    // Three cases follow: in store, neither cost nor requirement shows; with the building, the
    // cost shows; without it, the picture is grey and the requirement shows.
    m_canMake = !m_store && Buildings().GetBuildingsCountOfType(charge->buildingId, 1, true) > 0;
    const bool isLocked = !m_store && !m_canMake;
    m_nodeCost->setVisible(m_canMake);
    m_labelInactive->setVisible(isLocked);
    m_labelInactive->setString(tr("T_REQUIREMENT_TRAP", TextFor("T_BUILDING_", charge->buildingId)));
    if (isLocked)
        renderGrey(m_nodeForImage.GetNode(), true);
    else
        renderNormal(m_nodeForImage.GetNode(), true);
    // Last, because it depends on m_canMake. It also brings the cost up to date when the castle's
    // level has changed.
    UpdateCost();
}

void ChargeItem::UpdateCost()
{
    const Lib::TrapLib::Data* charge = FindCharge(m_chargeId);
    if (charge && m_canMake)
        CostGuiHelper{.m_node = m_nodeForCost.GetNode(),
                      .m_cost = &CostOf(*charge),
                      .m_available = PlayerResources(),
                      .m_fontSize = 20}
            .FitIntoNode();
}

void ChargeItem::UpdateAmount()
{
    if (m_chargeId == 0)
        return;
    const int owned = Traps().GetChargeAmount(m_chargeId);
    const int left = m_store ? m_store->countLeft(m_chargeId) : owned;
    // In the store a zero is written out as "x0"; at the armory it leaves the label empty. With 5
    // owned and 2 marked the store shows "x3", in the other colour because 3 differs from 5.
    m_labelAmount->setString(m_store || left > 0 ? "x" + to_string(left) : "");
    m_labelAmount->setTextColor(left == owned ? engine::Color4B{115, 70, 30, 255} : c_obstacleColor);
}

void ChargeItem::OnInfo()
{
    InfoGameObjectDialog::ShowTrapChargeInfo(m_chargeId);
}

// Making charges

void ChargeItem::OnPress(bool pressed)
{
    if (!m_canMake)
        return;
    if (!pressed)
        return EndPress();
    m_nodeCard->setScale(c_pressedScale);
    // Started before the first charge is added: AppendToQueue may call EndPress, which has to find
    // the timer running to stop it.
    RepeatWhileHeld(*this, [this](float) { AppendToQueue(); });
    AppendToQueue();
}

/// Ends the making of charges, and tells the server what it has brought.
void ChargeItem::EndPress()
{
    m_nodeCard->setScale(1);
    StopRepeating(*this);
    if (m_canMake)
        Traps().SendDiff();
}

void ChargeItem::AppendToQueue()
{
    const Lib::TrapLib::Data* charge = FindCharge(m_chargeId);
    if (!charge || !QX_ASSERT(!CostOf(*charge).empty(), "Charge(%d) with no cost", m_chargeId))
        return EndPress();
    // Queued charges count as well as finished ones. With 60 slots, 50 used and 8 queued, a charge
    // of capacity 2 still fits, while one of 3 ends the press with a notice.
    if (Traps().GetMaxSlots() < Traps().GetUsedSlots() + Traps().GetSlotsInQueue() + charge->capacity)
    {
        gc()->AddNotification(tr("T_ARMORY_FULL"));
        return EndPress();
    }
    // Keeps the id, not the card: the shop may call back when the card is gone or shows another
    // charge.
    const auto add = [id = m_chargeId] { Traps().AddCharge(id); };
    // By then the press has ended and EndPress has already sent its changes, so this one sends its
    // own.
    const auto addLater = [=] {
        add();
        Traps().SendDiff();
    };
    if (Shop().CheckResources(CostOf(*charge), WantedContentConsumer::CreatePermanentCallback(addLater),
                              WantedContentPacker::Create(WantedActionType::CreateCharge)))
        add();
    else
        EndPress(); // the shop asks once, and brings one charge
}

// Marking charges

/// Marks charges to be destroyed: ever more at a step, the longer the finger stays.
void ChargeItem::OnDelete(bool pressed)
{
    // Done for a press as well as a release, so each press starts with a fresh timer.
    StopRepeating(*this);
    m_nodeDelete->setScale(pressed ? c_pressedScale : 1);
    if (!pressed || !m_store)
        return;
    m_heldTime = 0;
    const auto mark = [this](int count) {
        m_store->mark(m_chargeId, count);
        UpdateAmount();
    };
    mark(1);
    RepeatWhileHeld(*this, [=, this](float elapsed) {
        m_heldTime += elapsed;
        // The step doubles with each full second: 1 at first, 2 after one second, 8 after three.
        // The cap of 10 doublings holds it at 1024 and keeps the shift in range.
        mark(1 << std::min(int(m_heldTime), c_mostDoublings));
        // Ends the repetition once nothing is left to mark, even if the finger stays.
        if (m_store->countLeft(m_chargeId) <= 0)
            StopRepeating(*this);
    });
}
