#include "top_event/gifts/TopEventGifts.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/rewards_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"
#include "top_event/gifts/TopEventChestDialog.h"
#include "top_event/gifts/TopEventItems.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

using Lib::RewardType;

CCB_CLASS(TopEventGifts);

namespace
{
constexpr const char* c_lootbox = "topEventDaily";

/// Rows of tiles, from the upper left corner.
void Arrange(engine::Node& field)
{
    int i = 0;
    for (const auto& tile : field.children())
    {
        const engine::Size& size = tile->contentSize();
        const int columns = std::max(int(field.contentSize().width / size.width), 1);
        tile->setPosition(size.width * float(i % columns),
                          field.contentSize().height - size.height * float(i / columns + 1));
        ++i;
    }
}
} // namespace

TopEventGifts* TopEventGifts::Show(bool closeCurrent)
{
    auto* window = Dialogs().CreateFromModelAtHome<TopEventGifts>(TopEventModel("TopEventGifts"));
    return Dialogs().PushDialog(window, closeCurrent ? DialogAction::CloseCurrent : DialogAction::None);
}

void TopEventGifts::OnLoaded()
{
    for (const auto* place : {&m_nodeLootbox1, &m_nodeLootbox2})
        LootboxButton::CreateInside(place->GetNode(), c_lootbox);
    if (LootboxButton::IsAvailable())
    {
        m_carousel.SetBottomTooltip(tr("T_LOOTBOX_CAROUSEL"));
        m_carousel.UseLootbox(c_lootbox);
    }
    m_connections.AddConnection(TopEvent().GetUpdateSignal().Connect([this] { Update(); }));
    m_connections.AddConnection(TopEvent().GetRewardSignal().Connect([this](const auto&) { Update(); }));
    m_connections.AddConnection(
        Resources().GetResourceChangedConnection().Connect([this](int) { OnResourceChanged(); }));
    Update();
}

void TopEventGifts::Update()
{
    if (!TopEvent().IsEnabled())
        return Close();
    ShowGifts();
    ShowButtons();
    ShowPremium();
}

void TopEventGifts::ShowGifts()
{
    m_carousel.CleanCarousel();
    m_nodeForShards->removeAllChildren();
    m_nodeForGifts->removeAllChildren();
    const int bonusId = TopEvent().GetBonusResourceId();
    for (auto [gift, requiredLevel] : TopEvent().GetGifts())
    {
        const bool isResource = gift.type == RewardType::Resource;
        const bool isShard = isResource && ArtefactsManager::IsShard(gift.id);
        if (isShard)
            gift.amount = 0; // what counts is whose it is
        if (!isResource || gift.id != bonusId)
            AddGift(isShard ? *m_nodeForShards : *m_nodeForGifts, gift, requiredLevel);
    }
    AddGift(*m_nodeForGifts, {RewardType::Resource, Lib::RewardSubtype::Resource, bonusId, 0}, 0);
    Arrange(*m_nodeForShards);
    Arrange(*m_nodeForGifts);
    m_carousel.SetData();
    m_carousel.AddListeners(true);
}

void TopEventGifts::AddGift(engine::Node& field, const Gift& gift, int requiredLevel)
{
    TopEventRSXSmallItem* tile = TopEventRSXSmallItem::Create();
    if (!tile || !tile->SetItem(gift))
        return;
    const bool isGold = gift.type != RewardType::Unit;
    tile->UseGoldFrame(isGold);
    tile->SetRequiredLevel(requiredLevel);
    field.addChild(tile);
    m_carousel.AddItem({.type = gift.type,
                        .subtype = gift.subtype,
                        .id = gift.id,
                        .requiredLevel = requiredLevel,
                        .isGoldFrame = isGold,
                        .isGift = true},
                       tile);
}

void TopEventGifts::ShowButtons()
{
    const TopEventInfo& info = TopEvent().GetTopEventInfo();
    m_stateNodeButtons->setVisible(info.IsInited());
    const bool hasBuilding = TopEvent().GetEventBuilding(); // which brings them
    const bool isFree = !hasBuilding || gc()->GetTimeLeft(info.availableTimestamp) <= 0;
    m_stateNodeButtons->SetState(isFree);
    m_labelFree->setString(tr(hasBuilding ? "T_EVENT_FREE_GIFTS" : "T_EVENT_NEWS_BUILD"));
    const int count = TopEvent().GetMultiGiftCount();
    m_labelMany->setString(tr("T_OPEN_GIFT_MULTIPLE", count));
    m_labelCostOne->setString(FormatGrouped(TopEvent().GetGiftCost()));
    m_labelCostMany->setString(FormatGrouped(TopEvent().GetGiftCost() * count));
    m_layoutOne->UpdateLayout();
    m_layoutMany->UpdateLayout();
    if (!isFree)
        Countdown{.end = info.availableTimestamp, .onEnd = [this] { ShowButtons(); }, .format = Countdown::Clock}.Run(
            m_labelTimer);
}

void TopEventGifts::ShowPremium()
{
    m_labelRubies->setString(FormatGrouped(Resources().GetStarMoney()));
}

/// Resources that were won come later than the news of them.
void TopEventGifts::OnResourceChanged()
{
    ShowPremium();
    for (const auto* field : {&m_nodeForShards, &m_nodeForGifts})
        for (const auto& tile : (*field)->children())
            static_cast<TopEventRSXSmallItem&>(*tile).ShowMark();
}

void TopEventGifts::OnOne()
{
    OpenGifts(1);
}

void TopEventGifts::OnMany()
{
    OpenGifts(TopEvent().GetMultiGiftCount());
}

void TopEventGifts::OnFree()
{
    if (!TopEvent().GetEventBuilding())
    {
        Dialogs().CloseAllDialogs();
        Shop2Dialog::ShowShopFind("eventGifts", TopEvent().GetEventBuildingId());
        return;
    }
    OpenGifts(0);
}

void TopEventGifts::OpenGifts(int count)
{
    TopEventChestDialog::ShowDialog(TopEvent().GetGiftCost(), count);
}
