/*
 * Sells shields and locks a card while its cooldown runs. SetLot fills the card and ends in
 * UpdateCooldown, which sets m_available and, on a locked card, starts a countdown that calls it
 * again. A tap on an unlocked card leads through a confirmation to Buy, which closes the dialogs
 * and sends the card to the home screen if the purchase succeeds.
 */
#include "dialogs/vorlaith/shop/ShopItemProtection.h"

#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/economy/ShopController.h"
#include "utils/TimeFormat.h"

CCB_CLASS(ShopItemProtection);

using utils::timeFormat::formatTime;

namespace
{
}

std::string ShopItemProtection::GetTitleString(int typeId)
{
    // The ids start at 1, so id 3 takes the last key; 0 and 4 give an empty string.
    static constexpr const char* keys[] = {"T_SHIELD_SHOP_1DAY", "T_SHIELD_SHOP_3DAY", "T_SHIELD_SHOP_7DAY"};
    return typeId >= 1 && typeId <= int(std::size(keys)) ? tr(keys[typeId - 1]) : "";
}

void ShopItemProtection::SetLot(const Protection& shield)
{
    m_typeId = shield.id;
    m_duration = shield.time;
    m_cost = shield.cost;
    m_labelName->setString(GetTitleString(m_typeId));
    m_labelTime->setString(formatTime(m_duration));
    m_labelInfo->setString(tr("T_PROTECTION_DESCRIPTION_1"));
    UpdateLabel(m_labelCDCaption, tr("T_LOCKED"));
    ShowArt(shield.assetKey);
    ShowPrice(utils::gift::ResourceMapFromPair(m_cost));

    UpdateCooldown();
}

void ShopItemProtection::UpdateCooldown()
{
    const int64_t left = gc()->GetProtectionManager()->CheckCooldown(m_typeId);
    // Decides between the two looks: either the price or the cooldown is visible, never both.
    m_available = left <= 0;
    m_nodeCooldown->setVisible(!m_available);
    m_nodePriceHolder->setVisible(m_available);
    SetGrey(!m_available);
    if (m_available)
        return;
    UpdateLabel(m_labelCooldown, "0");
    // The remaining time is turned into an end time. When that comes the manager is asked again,
    // so the card unlocks or starts another countdown.
    Countdown{.end = gc()->GetTime(int(left)), .onEnd = [this] { UpdateCooldown(); }, .format = Countdown::Words}.Run(
        m_labelCooldown);
}

void ShopItemProtection::OnTap()
{
    const StatManager::Parameters lot{{"resource", "protection"}, {"value", std::to_string(m_duration)}};
    // Reported before the check, so taps on a locked shield are counted too.
    Report("tap on lot", lot);
    if (!m_available)
        return gc()->AddNotification(tr("T_SHIELD_LOCKED_SHOP"));
    // The lambdas copy the lot, because they run after this method has returned.
    PressThen([this, lot] {
        Confirm(tr("T_BUY_PROTECTION_" + std::to_string(m_typeId) + "_CONFIRM"), m_cost, lot,
                [this, lot] { Buy(lot); });
    });
}

void ShopItemProtection::Buy(const StatManager::Parameters& lot)
{
    m_busy = true;
    Dialogs().CloseAllDialogs();
    // A refused purchase ends here, with neither a report nor a flight.
    if (!Shop().BuyProtection(m_typeId))
        return;
    Report("accept buy", lot);
    FlyToHud("m_buttonShieldEmpty", 0.3f);
}
