#include "dialogs/vorlaith/shop/Clovers.h"

#include "common/utils/StringUtils.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

CCB_CLASS(BonusDialog);

using utils::timeFormat::formatTimeHMS;

namespace
{
const CloverData* EventClover()
{
    return Clovers().GetActiveClover(CloverKind::EventBilling);
}
} // namespace

CloverShopItem* CloverShopItem::Create()
{
    const CloverData* clover = Clovers().GetActiveCloverForShop();
    if (!clover)
        return nullptr;
    const std::string& asset = clover->asset;
    const bool hasOwnLook = !asset.empty() && asset.find_first_of("/\\.,") == std::string::npos; // it goes into paths
    auto* tile = Dialogs().CreateFromModel<CloverShopItem>(
        "anims/CloverDialog" + (hasOwnLook ? asset : "Basic") + ".rsa", "Anim", hasOwnLook ? "Clover" + asset : "");
    if (!tile)
        return nullptr;
    tile->m_labelModifier->setString("x" + FormatDecimal(clover->multiplier, 1));
    tile->m_endTime = clover->endTime;
    return tile;
}

void CloverShopItem::OnAdded()
{
    schedule([this](float) { UpdateTimer(); }, "CloverShopItem::UpdateTimer", 1);
    UpdateTimer();
}

void CloverShopItem::UpdateTimer()
{
    const int64_t left = gc()->GetTimeLeft(m_endTime);
    const bool wasRunning = std::exchange(m_timerShown, left >= 0);
    setVisible(m_timerShown);
    if (m_timerShown)
        m_labelTime->setString(formatTimeHMS(left));
    else if (wasRunning)
        Store().RequestLotAmount(StarmoneyShop2::GetLotNames());
}

BonusDialog* BonusDialog::ShowDialog()
{
    return EventClover() ? Dialogs().PushDialog(Dialogs().CreateAtHome<BonusDialog>("bonus_dialog.ccbi")) : nullptr;
}

std::string BonusDialog::FormatMultiplier(float multiplier)
{
    return multiplier < 2 ? "+" + std::to_string(int((multiplier - 0.999f) * 100)) + "%"
                          : "x" + FormatDecimal(multiplier);
}

void BonusDialog::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_BONUS_CLOVER_TITLE_FARM"));
    UpdateLabel(m_labelForButton, tr("T_BONUS_CLOVER_CLAIM_FARM"));
    m_labelMultiplierTitle->setString(tr("T_BONUS_CLOVER_MULTIPLIER"));
    m_labelTimerTitle->setString(tr("T_BONUS_CLOVER_TIMER"));
    ReplaceWithRichText(m_labelDescription.GetNode())->SetText(tr("T_BONUS_CLOVER_DESCRIPTION_FARM"));
    if (const CloverData* clover = EventClover())
    {
        m_cloverId = clover->typeId;
        UpdateLabel(m_labelMultiplierValue, FormatMultiplier(clover->multiplier));
        UpdateLabel(m_labelTimerValue, "0");
        Countdown{.end = clover->endTime, .format = Countdown::Clock}.Run(m_labelTimerValue);
    }
}

void BonusDialog::Report(const char* action) const
{
    gc()->GetStatManager()->Event("bonusDialog", {{"action", action}, {"cloverId", std::to_string(m_cloverId)}});
}

void BonusDialog::OnUse()
{
    Report("use");
    gc()->GetStatManager()->Event(
        "billingWindow", {{"action", "open"}, {"from", "clover"}, {"haveCloverId", std::to_string(m_cloverId)}});
    StarmoneyShop2::ShowDialog(true);
    Close();
}

void BonusDialog::OnClose()
{
    Report("close");
    Close();
}
