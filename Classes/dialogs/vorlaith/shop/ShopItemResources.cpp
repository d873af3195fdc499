/*
 * Sells packs of gold, food and sand whose size follows from the capacity of the stores. SetLot
 * shows the amount and price of the moment; a tap works the amount out anew and passes it through
 * Ask to Buy, so question, report and purchase agree. The answer comes back through m_delivery,
 * and OnDelivered sends the card to the icon of its resource once the stock has grown. m_available
 * is cleared while a question is pending, which keeps a second tap out.
 */
#include "dialogs/vorlaith/shop/ShopItemResources.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Assert.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/BuildingManager.h"
#include "utils/TextValues.h"

#include <algorithm>

CCB_CLASS(ShopItemResources);

using std::to_string;

namespace
{
// The values are compared with the pack's index, so their order must stay as it is.
enum PackKind
{
    Tenth,
    Half,
    FillUp
};

struct Ware
{
    int resourceId;
    std::string word; // in the keys of its texts
    const char* hudIcon;
};

/// Null after a report for a resource that comes in no packs.
const Ware* FindWare(int resourceId)
{
    // The table is static, so the pointers handed out stay valid.
    static const Ware wares[] = {{c_resourceGold, "GOLD", "m_spriteCoinIcon"},
                                 {c_resourceFood, "FOOD", "m_spriteFoodIcon"},
                                 {c_resourceSand, "SAND", "m_spriteSandIcon"}};
    const Ware* found = std::ranges::find(wares, resourceId, &Ware::resourceId);
    return QX_ASSERT(found != std::end(wares), "Wrong shop item resource id %d", resourceId) ? found : nullptr;
}

int64_t Capacity(const Lib::ResourcePack& pack)
{
    return Buildings().GetMaxResource(pack.resourceId);
}

int64_t Stock(const Lib::ResourcePack& pack)
{
    return gc()->GetGameInfo().GetResource(pack.resourceId);
}

// Everything but Tenth counts as a half, so callers have to check the kind first. A capacity of
// 10000 gives 1000 or 5000.
float ShareOfCapacity(const Lib::ResourcePack& pack)
{
    return float(Capacity(pack)) * (pack.index == Tenth ? 0.1f : 0.5f);
}
} // namespace

bool ShopItemResources::Fits(const Lib::ResourcePack& pack)
{
    // The pack must leave some room: with a capacity of 10000, a tenth fits at a stock of 8999 but
    // not at 9000. A pack that fills the stores fits as long as anything is missing.
    if (pack.index == Tenth || pack.index == Half)
        return float(Stock(pack)) + ShareOfCapacity(pack) < float(Capacity(pack));
    return pack.index == FillUp && Stock(pack) < Capacity(pack);
}

int64_t ShopItemResources::GetLotResourceAmount(const Lib::ResourcePack& pack)
{
    // A tenth or a half depends on the capacity alone. The filling pack brings the difference:
    // 10000 - 7500 = 2500, and zero or less if the stores are full or over, which OnTap catches.
    if (pack.index == Tenth || pack.index == Half)
        return int64_t(ShareOfCapacity(pack));
    return QX_ASSERT(pack.index == FillUp, "Unknown resource pack type.") ? Capacity(pack) - Stock(pack) : 0;
}

std::string ShopItemResources::GetTitleString(const Lib::ResourcePack& pack)
{
    const Ware* ware = FindWare(pack.resourceId);
    // The index starts at 0 and the keys at 1, so a tenth of gold has the key M_GOLD_FILL_1.
    return ware ? tr("M_" + ware->word + "_FILL_" + to_string(pack.index + 1)) : "";
}

std::string ShopItemResources::GetResourceNameString(int resourceId)
{
    const Ware* ware = FindWare(resourceId);
    return ware ? tr("T_" + ware->word + "_SHOP_RES") : "";
}

void ShopItemResources::SetLot(const Lib::ResourcePack& pack)
{
    m_pack = pack;
    m_typeId = pack.id;
    m_available = true;
    const int64_t amount = GetLotResourceAmount(pack);
    m_labelName->setString(GetTitleString(pack));
    m_labelInfo->setString(tr("T_RESOURCE_DESCRIPTION_" + to_string(pack.resourceId)));
    m_labelReward->setString(FormatGrouped(amount));
    m_labelRewardCaption->setString(GetResourceNameString(pack.resourceId));
    m_spriteRewardIcon->setFrame(getResourceSpriteFrame(pack.resourceId, ResourceSpriteSize::Small));
    CentreRow(m_spriteRewardIcon.GetNode(), m_labelReward.GetNode());
    ShowArt(pack.name);
    ShowPrice({{c_resourceStarMoney, ShopController::ResourcesToStarmoney(pack.resourceId, amount)}});
}

void ShopItemResources::OnTap()
{
    // Computed again, since the stock or the capacity may have changed since SetLot; the amount
    // can therefore differ from the one on the card.
    const int64_t amount = GetLotResourceAmount(m_pack);
    const StatManager::Parameters lot{
        {"resource", to_string(m_pack.resourceId)},
        {"value", to_string(amount)},
        {"resourceLotClass", to_string(m_pack.index)},
        {"ruby", to_string(ShopController::ResourcesToStarmoney(m_pack.resourceId, amount))}};
    Report("tap on lot", lot);
    if (!m_available || !Shop().CheckNothingOnItsWay())
        return;
    if (amount < 1) // the stores have filled since the card was made
        return gc()->AddNotification(tr("T_RESOURCE_STORE_FULL"));
    // Blocks further taps until the question is answered or can't be put.
    m_available = false;
    PressThen([this, amount, lot] { Ask(amount, lot); });
}

void ShopItemResources::Ask(int64_t amount, const StatManager::Parameters& lot)
{
    const std::string message = tr("T_BUY_RES_" + to_string(m_pack.resourceId) + "_CONFIRM", FormatGrouped(amount));
    const CostPair price{c_resourceStarMoney, ShopController::ResourcesToStarmoney(m_pack.resourceId, amount)};
    // The card is free again before the purchase starts, so a refusal leaves it ready for another
    // try.
    const auto accept = [this, amount, lot] {
        m_available = true;
        Report("accept buy", lot);
        Buy(amount);
    };
    // If the question was put, the card stays blocked until one of the two callbacks runs; if not,
    // it is free at once.
    m_available = !Confirm(message, price, lot, accept, [this] { m_available = true; });
}

void ShopItemResources::Buy(int64_t amount)
{
    const ResourceMap wanted{{m_pack.resourceId, amount}};
    const auto packer = WantedContentPacker::Create(m_pack.index == Tenth  ? WantedActionType::BuyResourcePack10
                                                    : m_pack.index == Half ? WantedActionType::BuyResourcePack50
                                                                           : WantedActionType::BuyResourcePack100);
    packer->PackPair(WantedParamType::Amount, ToString(wanted));
    // The stock is noted before the request goes out. With 8000 before, an answer that finds 9000
    // counts as delivered, and one that still finds 8000 does nothing.
    m_delivery.SetCallback([this, before = Stock(m_pack)] {
        if (Stock(m_pack) > before) // a refusal is answered, too
            OnDelivered();
    });
    Shop().BuyResources(wanted, packer, false, -1, m_delivery.GetCallback(), false);
}

void ShopItemResources::OnDelivered()
{
    m_available = false;
    // The answer may come when the card is no longer on the screen; then there is nothing to fly.
    if (const Ware* ware = FindWare(m_pack.resourceId); ware && isRunning())
        FlyToHud(ware->hudIcon, 0.25f);
}
