/*
 * Shows an amount of a resource as an icon with a number and, for the energy, as a bar that fills
 * towards a cap. SetResource comes first: it picks the kind, connects the signals and makes the
 * first update. After that, changes of the resource pass through UpdateResource, while changes
 * from the energy farm go through AnimateProgress, which delays the new numbers with timers. The
 * kept amount and cap are where the last count was headed, so each new count starts from them.
 */
#include "Crusade/widgets/CrusadeGuiProgress.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/windows/CrusadeShopDialog.h"
#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXObject.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "utils/NumberFormat.h"
#include "utils/TimeFormat.h"

namespace
{
constexpr const char* c_model = "Dialogs/Crusade/GuiProgress.rsa";
// Seconds that the energy takes to count from the old numbers to the new ones.
constexpr float c_countTime = 0.7f;
} // namespace

CrusadeGuiProgressBase* CrusadeGuiProgressBase::CreateLeft()
{
    return Dialogs().CreatePart<CrusadeGuiProgressBase>(c_model, "GuiBattleProgressLeft");
}

CrusadeGuiProgressBase* CrusadeGuiProgressBase::CreateRight()
{
    auto* bar = Dialogs().CreatePart<CrusadeGuiProgressBase>(c_model, "GuiBattleProgressRight");
    if (bar)
        bar->m_isLeft = false;
    return bar;
}

// Changes the icon alone, so the number stays that of the former resource until an amount is set.
// Id 5 asks for "icon_resource_5_medium"; without such a sprite the place stays empty.
void CrusadeGuiProgressBase::SetResourceId(int id)
{
    m_resourceId = id;
    m_nodeForIcon->removeAllChildren();
    if (engine::Node* icon = utils::image::CreateSpriteWithId("icon_resource_" + std::to_string(id) + "_medium"))
        m_nodeForIcon->addChild(icon);
}

void CrusadeGuiProgressBase::SetAmount(int64_t amount)
{
    m_amount = amount;
    UpdateLabel(m_labelProgress, FormatGrouped(amount));
}

void CrusadeGuiProgressBase::UpdateAmount()
{
    SetAmount(GetPlayersAmount());
}

int64_t CrusadeGuiProgressBase::GetPlayersAmount() const
{
    return Resources().GetResource(m_resourceId);
}

bool CrusadeGuiProgressBase::IsTouchInside(const engine::Touch* touch) const
{
    return IsTouched(m_nodeSize.GetNode(), touch);
}

// The point lies near the inner end of the bar. At a width of 200 it is at x = 180 for the left
// bar and at x = 20 for the right one, half way up.
engine::Vec2 CrusadeGuiProgressBase::GetPopupPos() const
{
    const engine::Size size = m_nodeSize->contentSize();
    return m_nodeSize->toWorld({size.width * (m_isLeft ? 0.9f : 0.1f), size.height / 2});
}

CrusadeGuiProgress* CrusadeGuiProgress::CreateProgress()
{
    return Dialogs().CreatePart<CrusadeGuiProgress>(c_model, "GuiProgress");
}

void CrusadeGuiProgress::SetResource(int id, Type type)
{
    m_type = type;
    SetResourceId(id);
    // Drops the handlers of an earlier call; otherwise each change would be handled twice.
    m_connections.ClearConnections();
    const bool isEnergy = type == Type::Energy;
    m_nodeProgressFill->setVisible(isEnergy);
    if (isEnergy)
    {
        m_connections.AddConnection(
            Voyage().GetEnergyFarmConnection().Connect(std::bind_front(&CrusadeGuiProgress::AnimateProgress, this)));
        schedule([this](float) { UpdateTime(); }, "UT", 1);
        // Fills the time and the button at once, not just at the timer's first tick.
        UpdateTime();
    }
    else
    {
        m_labelTime->SetText("");
        for (const char* part : {"m_spriteNotice", "m_button_OnPlus", "m_spriteProgressEdge"})
            SetElementVisible(part, false);
    }
    // A negative id passes the filter in UpdateResource, so this fills the bar for whatever
    // resource it has. The energy of a new bar counts up from 0 / 0.
    UpdateResource(-1);
    m_connections.AddConnection(
        Resources().GetResourceChangedConnection().Connect(std::bind_front(&CrusadeGuiProgress::UpdateResource, this)));
}

bool CrusadeGuiProgress::IsTouchInside(const engine::Touch* touch) const
{
    // A hidden button takes nothing away: its area then belongs to the bar again.
    const bool isOnButton = m_button_OnPlus->isVisible() && IsTouched(m_button_OnPlus.GetNode(), touch);
    return CrusadeGuiProgressBase::IsTouchInside(touch) && !isOnButton;
}

void CrusadeGuiProgress::OnPlus()
{
    CrusadeShopDialog::Show();
}

// A negative id means an update regardless of what changed. Changes that come while the bar is
// busy are dropped, not queued; IncreaseAmountAnim makes up for them by reading the player's
// amount afresh.
void CrusadeGuiProgress::UpdateResource(int changedId)
{
    if (m_isBusy || (changedId >= 0 && changedId != GetResourceId()))
        return;
    if (m_type == Type::Energy)
        UpdateEnergyRes(GetPlayersAmount(), Voyage().GetCurrentEnergyCap());
    else
        UpdateAmount();
}

// Counts from the kept numbers to the new ones. The targets are kept before the count begins, so
// GetAmount already gives the new amount while the label is still on its way. From 100 to 160, at
// a progress of 0.25, 0.75 of the way is left: 160 - 0.75 * 60 = 115.
void CrusadeGuiProgress::UpdateEnergyRes(int64_t amount, int64_t cap)
{
    const auto shownAmount = double(GetAmount());
    const auto shownCap = double(m_cap);
    KeepAmount(amount);
    m_cap = cap;
    const auto show = [=, this](float progress) {
        const double left = 1 - double(progress);
        ShowEnergy(std::round(double(amount) - left * (double(amount) - shownAmount)),
                   std::round(double(cap) - left * (double(cap) - shownCap)));
    };
    // Two counts at once would write to the same label by turns.
    m_nodeProgressFill->stopAllActions();
    m_nodeProgressFill->runAction(FuncAnimation::create(show, c_countTime));
}

void CrusadeGuiProgress::ShowEnergy(double amount, double cap)
{
    UpdateLabel(m_labelProgress, FormatGrouped(int64_t(amount)) + " / " + FormatGrouped(int64_t(cap)));
    // A cap below 1 gives an empty bar instead of a division by zero. Energy above the cap fills
    // the bar and no more, though the label tells the true numbers: 150 / 100 has a ratio of 1.
    const float ratio = cap < 1 ? 0 : float(std::min(amount / cap, 1.0));
    ShowShare(*m_spriteProgressFill, m_nodeProgressFill->contentSize(), ratio);
    m_spriteProgressEdge->setVisible(ratio > 0 && ratio < 1);
    // Needs the width that the fill has just been given. With the node at 30 and a fill 80 wide
    // the edge is at 110.
    m_spriteProgressEdge->setPositionX(m_nodeProgressFill->positionX() + m_spriteProgressFill->contentSize().width);
}

// Runs every second, so the lock, the notice and the time follow the shop without a signal. A
// refresh time that has passed shows as zero, not as a negative time.
void CrusadeGuiProgress::UpdateTime()
{
    const bool isLocked = Voyage().IsShopLocked();
    m_spriteNotice->setVisible(!isLocked && Voyage().HaveFreeLotInShop());
    m_button_OnPlus->setVisible(!isLocked);
    m_labelTime->SetText(isLocked ? ""
                                  : utils::timeFormat::formatTime(
                                        std::max<int64_t>(gc()->GetTimeLeft(Voyage().GetShopRefreshTime()), 0)));
}

void CrusadeGuiProgress::AnimateProgress(int change)
{
    // Set before anything else, so that a resource signal can't show the new amount ahead of the
    // animation.
    m_isBusy = true;
    if (change >= 0)
    {
        // The cap goes first. Its count starts at 1.6 + 0.2 seconds and ends 0.7 later, at 2.5, a
        // second before the amount starts to rise.
        scheduleOnce([this](float) { IncreaseCapAnim(); }, 1.6f, "ICA");
        scheduleOnce([this](float) { IncreaseAmountAnim(); }, 3.5f, "IAA");
        return;
    }
    // The player sees what he had, and then how it goes.
    UpdateEnergyRes(GetAmount() - change, Voyage().GetCurrentEnergyCap());
    // A loss. With 70 kept and a change of -30 the bar first goes to 70 + 30 = 100; two seconds
    // later IncreaseAmountAnim, which serves losses too, counts to what the player really has.
    UpdateLabel(m_labelChange, FormatGrouped(change));
    scheduleOnce([this](float) { m_stateChange->Play(0, RSX::StateNode::c_lastState, false, 30); }, 1.6f, "RA");
    scheduleOnce([this](float) { IncreaseAmountAnim(); }, 2, "IAA");
}

void CrusadeGuiProgress::IncreaseCapAnim()
{
    if (engine::Action* swell = RSX::Action::create({c_model, "EnergyBarAction"}))
        m_nodeParent->runAction(swell);
    RSX::Object* shine = RSX::Object::createNonCached(c_model);
    shine->setPosition(m_nodeParent->position());
    // Below zero, so the shine is drawn behind the bar. It removes itself after playing, which is
    // why each call makes its own.
    addChild(shine, -1);
    shine->PlayAnimation("CapIncreaseAnim", RSX::Player::OnceThenRemove);
    // The amount is passed on unchanged, so that just the cap moves here.
    scheduleOnce([this, amount = GetAmount()](float) { UpdateEnergyRes(amount, Voyage().GetCurrentEnergyCap()); }, 0.2f,
                 "UER");
}

void CrusadeGuiProgress::IncreaseAmountAnim()
{
    // Must be cleared first, since UpdateResource does nothing while the bar is busy.
    m_isBusy = false;
    UpdateResource(-1);
}
