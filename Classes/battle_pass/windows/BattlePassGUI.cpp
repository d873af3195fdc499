/*
 * Keeps the button at home in step with the battle pass: visible while an event id is above zero
 * or bank messages wait, hidden otherwise. OnStarted connects the signals, hides the container and
 * calls Update, which later signals call again. m_isShown remembers the state between these calls,
 * so the appearing animation plays only on the change from hidden to shown.
 */
#include "battle_pass/windows/BattlePassGUI.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassDialogBase.h"
#include "battle_pass/windows/BattlePassEndDialog.h"
#include "battle_pass/windows/BattlePassParts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/mail/MessageManager.h"

using namespace battle_pass;

CCB_CLASS(BattlePassGUI);

namespace
{
// The sets of the container's states.
constexpr int c_appearing = 0;
constexpr int c_resting = 1;
constexpr int c_hidden = 9; // of the resting ones
} // namespace

BattlePassGUI* BattlePassGUI::Create()
{
    return Dialogs().CreatePart<BattlePassGUI>(Model("BattlePassGUI"), "BattlePassGUI");
}

bool BattlePassGUI::IsNeeded()
{
    return BattlePass().GetEventId() > 0 || BattlePass().HasBankMessages();
}

void BattlePassGUI::OnStarted()
{
    // The signals pass different arguments and the handlers take none, so the inner lambda drops
    // them.
    const auto on = [this](auto& signal, auto handler) {
        m_connections.AddConnection(signal.Connect([this, handler](const auto&...) { (this->*handler)(); }));
    };
    on(BattlePass().GetDateUpdateConnection(), &BattlePassGUI::Update);
    on(Mail().GetMailSignal(), &BattlePassGUI::Update);
    on(Resources().GetResourceChangedConnection(), &BattlePassGUI::UpdateMarker);
    on(BattlePass().GetMarkerConnection(), &BattlePassGUI::UpdateMarker);
    on(gc()->GetGuiUpdateSignal(), &BattlePassGUI::UpdateCaption);
    // Must come before Update: m_isShown is still false, so Hide would return without touching the
    // container.
    m_stateContainer->SetMulti(c_resting);
    m_stateContainer->SetState(c_hidden);
    Update();
}

void BattlePassGUI::Update()
{
    const bool hasGold = BattlePass().OwnsGoldPass();
    m_spriteIcon->setVisible(!hasGold);
    m_spriteIconGold->setVisible(hasGold);
    UpdateMarker();
    if (!IsNeeded())
        return Hide();
    // Update also runs for each mail signal. Without this check the button would appear anew every
    // time.
    if (std::exchange(m_isShown, true))
        return;
    m_stateContainer->SetMulti(c_appearing);
    m_stateContainer->Play(0, RSX::StateNode::c_lastState, false, c_frameRate);
}

/// After a change of language.
void BattlePassGUI::UpdateCaption()
{
    m_labelCaption->setString(tr("T_BATTLEPASS_HOME"));
}

void BattlePassGUI::Hide()
{
    // Clearing the flag lets the next Update play the appearance again.
    if (!std::exchange(m_isShown, false))
        return;
    m_stateContainer->SetMulti(c_resting);
    m_stateContainer->SetState(c_hidden);
}

void BattlePassGUI::UpdateMarker()
{
    const BattlePassManager& pass = BattlePass();
    m_nodeMarker->setVisible(pass.HasNewEvent() || pass.HasBankMessages() || pass.HasRewardMarker() ||
                             pass.HasTaskMarker() || pass.HasRewardNotifyMarker());
}

void BattlePassGUI::OnButton()
{
    // A running event goes first, even if bank messages wait as well.
    if (BattlePass().GetEventId() > 0)
        BattlePassDialogBase::Show();
    else
        BattlePassEndDialog::Show();
}
