/*
 * Opens a promotion's reward window and collects the gifts of a letter or of a gift building. Both
 * ways choose the window by the promotion's asset, fill in its texts, connect it to the signal
 * that brings the gifts, and request them only once the window has been pushed. When the asset has
 * no model of its own, TopEventEndDialog is asked to show the gifts instead, and they are
 * requested if it agrees.
 */
#include "dialogs/vorlaith/mail/PromoRewardDialog.h"

#include "common/utils/MasterSLocator.h"
#include "common/utils/files/FileHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/rewards/GiftTiles.h"
#include "engine/files/Files.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/village/map/Map.h"
#include "promo_actions/PromoActionsManager.h"
#include "top_event/TopEventEndDialog.h"
#include "utils/Localization.h"

#include <algorithm>
#include <ctime>

CCB_CLASS(PromoRewardDialog);

namespace
{
/// Since 1900, in UTC.
int YearOf(int64_t time)
{
    const time_t seconds = time;
    tm date{};
    gmtime_r(&seconds, &date);
    return date.tm_year;
}

// Picks one of `count` variants, the next one each year: for 2024 tm_year is 124, so of 3 variants
// it takes 123 % 3 = 0, and for 2025 it takes 1. The max keeps a negative year from turning into a
// huge size_t. `count` must not be 0, which both calls check.
size_t ByYear(int64_t time, size_t count)
{
    return size_t(std::max(YearOf(time) - 1, 0)) % count;
}

/// Null when the mail lacks it.
std::shared_ptr<RewardMessageData> FindLetter(const std::string& id)
{
    const auto& letters = Mail().GetPromoRewardMessages();
    const auto found = std::ranges::find(letters, id, &RewardMessageData::id);
    return found != letters.end() ? *found : nullptr;
}
} // namespace

bool PromoRewardDialog::MayOpen()
{
    return HomeGuiInterface::GetInterface() && !Dialogs().IsCurrent<PromoRewardDialog>();
}

PromoRewardDialog* PromoRewardDialog::Create(const std::string& asset)
{
    // An asset whose escaped name is "Winter" needs the model "Dialogs/WinterRewardDialog.rsa".
    // Callers take null as the sign to turn to TopEventEndDialog.
    const std::string name = FileHelper::EscapeFileName(asset);
    const std::string model = "Dialogs/" + name + "RewardDialog.rsa";
    if (name.empty() || !engine::files::exists(model))
        return nullptr;
    return Dialogs().CreateFromModel<PromoRewardDialog>(model, "Anim", "RewardMessages" + name);
}

void PromoRewardDialog::ShowMessageGift(std::string messageId, std::string asset)
{
    if (!MayOpen())
        return;
    MessageManager& mail = Mail();
    PromoRewardDialog* dialog = Create(asset);
    if (!dialog)
    {
        if (TopEventEndDialog::ShowGifts(asset, messageId))
            mail.FarmExpiringReward(messageId);
        return;
    }
    // Has to run before the reward is farmed, while the letter can still be found in the mail.
    const std::string text = dialog->ChooseVariant(messageId);
    dialog->SetTexts(tr("T_LETTER_TITLE_" + asset), tr(text.empty() ? "T_LETTER_TEXT_" + asset : text));
    // Connected before farming, so that an answer given during that call isn't missed. The signal
    // serves other letters too, hence the comparison of ids. The handler holds a bare pointer to
    // the dialog; the scoped connection is the dialog's member and ends with it.
    dialog->m_giftConnection =
        mail.GetExpiringRewardSignal().Connect([=](const std::string& id, const std::vector<Gift>& gifts) {
            if (id == messageId)
                dialog->OnGifts(gifts);
        });
    // If the window can't be pushed, the gifts aren't requested here.
    if (Dialogs().PushDialog(dialog))
        mail.FarmExpiringReward(messageId);
}

void PromoRewardDialog::ShowGiftBuildingGift(int buildingId)
{
    const auto map = gc()->GetHomeMap();
    if (map && GiftBuildingsManager::IsBuildingFarmed(map->GetBuildingByServerId(buildingId)))
        return; // a second tap
    PromoActionsManager& promo = PromoCalendar();
    // The building doesn't name its promotion, so the nearest gift building event supplies the
    // asset and the texts. Without such an event nothing opens and nothing is collected.
    const EventScheduleInfo* run = promo.GetNearestEvent("giftBuilding", false, false);
    const auto* event = run && run->eventId > 0 ? promo.FindData<GiftBuildingPromoEventData>(run->eventId) : nullptr;
    if (!event || !MayOpen())
        return;
    GiftBuildingsManager& buildings = *Sl::Get<GiftBuildingsManager>();
    PromoRewardDialog* dialog = Create(event->GetAsset());
    if (!dialog)
    {
        if (TopEventEndDialog::ShowGifts(event->GetAsset()))
            buildings.FarmBuilding(buildingId);
        return;
    }
    dialog->SetTexts(tr(event->GetRewardDialogTitle()), tr(event->GetRewardDialogMessage()));
    dialog->m_giftConnection =
        buildings.GetFarmSignal().Connect([=](const std::vector<Gift>& gifts) { dialog->OnGifts(gifts); });
    if (Dialogs().PushDialog(dialog))
        buildings.FarmBuilding(buildingId);
}

std::string PromoRewardDialog::ChooseVariant(const std::string& messageId)
{
    const std::shared_ptr<RewardMessageData> letter = FindLetter(messageId);
    if (!letter)
        return {};
    // Picture and text are chosen separately, each by its own count: in 2024, 3 pictures give
    // index 0 while 2 texts give index 1. A missing letter leaves the picture as it is, and the
    // caller falls back to the asset's general text.
    if (m_stateNodeArt->GetStateCount() > 0)
        m_stateNodeArt->SetState(int(ByYear(letter->time, size_t(m_stateNodeArt->GetStateCount()))));
    const auto& texts = Lib::Loc::Get<Lib::RulesLib>()->GetGiftEventContent(letter->promoId);
    return texts.empty() ? std::string() : texts[ByYear(letter->time, texts.size())];
}

void PromoRewardDialog::SetTexts(const std::string& title, const std::string& text)
{
    m_labelTitle->SetText(title);
    m_labelText->SetText(text);
}

void PromoRewardDialog::OnGifts(const std::vector<Gift>& gifts)
{
    if (gifts.empty())
        return scheduleOnce([this](float) { Close(); }, 0, "refused"); // once it is on stage
    ShowGiftTiles(m_nodeReward.GetNode(), gifts);
}

/// The gifts are the player's already.
void PromoRewardDialog::OnCollect()
{
    Close();
}
