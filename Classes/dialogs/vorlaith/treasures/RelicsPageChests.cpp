/*
 * Builds a row of chests, one item for each usable place in the manager's library, and shows what
 * an opened chest held. An item for sale has a price, a model and a tap that opens the chest's
 * window; a place kept for an event just says to wait. The gifts arrive through the chest signal,
 * whichever window started the purchase.
 */
#include "dialogs/vorlaith/treasures/RelicsPageChests.h"

#include "common/ccb/Layout.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/rewards/DailyChestPopup.h"
#include "dialogs/vorlaith/treasures/RelicsInfoChest.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/relicChests_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

using namespace engine;
using std::to_string;

CCB_CLASS(RelicsItemChest);
CCB_CLASS(RelicsPageChests);

namespace
{
constexpr int c_eventChest = 9; // names the place that waits
constexpr float c_chestScale = 0.7f;
} // namespace

void RelicsItemChest::SetId(int chestId)
{
    const bool isOnSale = chestId > 0;
    // Chest 3 takes T_RELIC_CHEST_3, and a place with id 0 takes T_RELIC_CHEST_9.
    m_labelTitle->setString(tr("T_RELIC_CHEST_" + to_string(isOnSale ? chestId : c_eventChest)));
    m_nodePrice->setVisible(isOnSale);
    m_labelWait->setVisible(!isOnSale);
    m_labelWait->setString(tr("T_RELIC_PROMO_WAIT"));
    // Returns before the tap is set up, so a waiting place doesn't react to touches.
    if (!isOnSale)
        return;
    ShowChest(chestId);
    m_tap.onTap = [=] { RelicsInfoChest::ShowDialog(chestId); };
    m_tap.onPress = [this](bool pressed) {
        motion::Restart(this, pressed ? ScaleTo::create(0.05f, 1.025f) : ScaleTo::create(0.1f, 1));
    };
    m_tap.Listen(this, true);
}

void RelicsItemChest::ShowChest(int chestId)
{
    const Lib::RelicChest::RelicChest* chest = Artefacts().GetChestInfo(chestId);
    // Without its data a chest keeps its title but gets no price and no model.
    if (!chest)
        return;
    UpdateLabel(m_labelPrice, FormatGrouped(chest->price()));
    CentreRow(m_spriteRuby.GetNode(), m_labelPrice.GetNode());
    if (RSX::FlatPlayer* player = RelicsInfoChest::CreateChest(*chest))
    {
        // Multiplies the scale that the model comes with instead of replacing it: 0.5 becomes
        // 0.35.
        player->setScale(player->scale() * c_chestScale);
        player->setPosition(m_nodeForChest->contentSize().width / 2, 0);
        m_nodeForChest->addChild(player);
    }
}

void RelicsPageChests::OnLoaded()
{
    const ArtefactsManager& artefacts = Artefacts();
    for (const auto& [position, place] : artefacts.GetChestsLib())
    {
        // Id 0 is a place without a chest and needs no data. Any other id is skipped if the
        // manager doesn't know it.
        auto* item = place.chestId == 0 || artefacts.GetChestInfo(place.chestId)
                         ? dynamic_cast<RelicsItemChest*>(
                               Dialogs().CreateDialog("relics_item_chest.ccbi", CCBClass<RelicsItemChest>::Name()))
                         : nullptr;
        if (!item)
            continue;
        item->SetId(place.chestId);
        item->setPositionY(m_nodeForChests->contentSize().height / 2);
        m_nodeForChests->addChild(item);
    }
    // Sets the places along the row, so it has to wait until all the items are in.
    Layout::LayoutChildrenEvenly(m_nodeForChests.GetNode());
    // Connected for the life of the page, not just while it is shown, so the gifts are also told
    // when the player has gone to another tab.
    m_chestConnection =
        Artefacts().GetChestSignal().Connect([this](const std::vector<Gift>& gifts) { OnChestOpened(gifts); });
}

/// Shows what a chest held, unless its own window does. That has gone when the player had to buy rubies first.
void RelicsPageChests::OnChestOpened(const std::vector<Gift>& gifts)
{
    if (!gifts.empty() && !Dialogs().IsCurrent<RelicsInfoChest>())
        DailyChestPopup::Show(gifts, tr("T_TAKE_REWARD"));
}
