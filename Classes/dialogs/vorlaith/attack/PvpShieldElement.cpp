/*
 * Keeps the shield's cost up to date: UpdateShield runs when the element is added and again at
 * each signal of the protection manager. The button opens an explanation, which a listener on a
 * node in front closes when the next touch ends.
 */
#include "dialogs/vorlaith/attack/PvpShieldElement.h"

#include "common/ccb/CCBClass.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "engine/input/Listener.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "utils/Localization.h"
#include "utils/TextValues.h"

CCB_CLASS(PvpShieldElement);

void PvpShieldElement::OnLoaded()
{
    // The open explanation takes the next touch, wherever it is.
    auto* front = engine::make<engine::Node>();
    addChild(front, 999);
    engine::OneByOneListener& listener = m_touches.Add(*front, true);
    // The touch is claimed only while the explanation is open; otherwise it goes on to what lies
    // below.
    listener.began = [this](engine::Touch*, engine::Event*) { return m_nodePopup->isVisible(); };
    listener.ended = [this](engine::Touch*, engine::Event*) { m_nodePopup->setVisible(false); };
}

void PvpShieldElement::OnAdded()
{
    UpdateShield();
    m_shieldChanged = gc()->GetProtectionManager()->GetNotificationSignal().Connect([this] { UpdateShield(); });
}

void PvpShieldElement::UpdateShield()
{
    const GameInfo& player = gc()->GetGameInfo();
    m_nodeShield->setVisible(gc()->GetTimeLeft(player.GetProtectionExpireTime()) > 0);
    if (!m_nodeShield->isVisible())
        return;
    // Seconds become whole hours, rounded down: 5400 gives 1.
    const int hours = BattleSettingsTable().GetShieldReduce(player.GetAttacksInRow()) / 3600;
    m_labelShield->setString("-" + tr("T_ROUNDED_HOURS", hours));
    // With the frame shown, the row keeps its place from the layout.
    if (!m_spriteFrame->isVisible())
        CentreRow(m_nodeButtonWrapper.GetNode(), m_labelShield.GetNode());
}

void PvpShieldElement::OnShield()
{
    m_nodePopup->setVisible(true);
}
