/*
 * Turns each offer or requirement into a call of the dialog that shows it, passing on the
 * continuations and the packer without running or reading them.
 */
#include "game_logic/economy/ShopWindows.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/shop/BuyResourceDialog.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "game_logic/village/BuilderDialogController.h"
#include "utils/Localization.h"

void ShopWindows::OfferStarmoney(std::function<void()> onBought, const WantedContentPacker::Ptr& packer,
                                 bool closeCurrent)
{
    StarmoneyShop2::ShowForAction(std::move(onBought), packer, closeCurrent);
}

void ShopWindows::OfferResources(std::function<void()> purchase, const ResourceMap& missing,
                                 const WantedContentPacker::Ptr& packer)
{
    BuyResourceDialog::ShowDialog(std::move(purchase), missing, packer);
}

void ShopWindows::OfferBuilder(const std::function<void()>& accept, const std::function<void()>& resume, int price,
                               const WantedContentPacker::Ptr& packer)
{
    // Both functions go along because the dialog can end in two ways, by payment or by a builder
    // coming free; the texts are translated here, so the caller supplies only the price.
    Sl::Get<BuilderDialogController>()->ShowReassign(accept, resume, price, tr("T_ALL_BUILDERS_BUSY"),
                                                     tr("T_TRY_UNLOCK_BUILDER"), packer);
}

void ShopWindows::ShowRequirement(const std::string& text)
{
    // Without a home interface the requirement is dropped silently, so callers can't take the call
    // as proof that the player has seen it.
    if (HomeGuiInterface* home = HomeGuiInterface::GetInterface())
        home->ShowRequireDialog(text);
}

void ShopWindows::ShowTrapCatalystRequirement()
{
    if (HomeGuiInterface* home = HomeGuiInterface::GetInterface())
        home->ShowRequireTrapCatalystDialog();
}
